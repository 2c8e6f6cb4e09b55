# Language level, warnings, and the tools that keep rebuilds short.

if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    message(FATAL_ERROR "Pellora needs Clang: Debian 12's GCC mishandles its coroutines. Use a preset.")
endif()

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}")

# A precompiled header is only usable with the flags it was made with, so all targets share these.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -fPIC -pthread -fstack-protector-strong)
add_compile_definitions(QT_DISABLE_DEPRECATED_BEFORE=0x060400 QT_NO_FOREACH)
add_link_options(LINKER:-z,relro,-z,now LINKER:--as-needed)

set(PELLORA_SANITIZERS "" CACHE STRING "Value for -fsanitize, such as address,undefined")
if(PELLORA_SANITIZERS)
    # The web engine's objects carry no C++ type information, which the check of virtual calls needs.
    add_compile_options(-fsanitize=${PELLORA_SANITIZERS} -fno-sanitize=vptr -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${PELLORA_SANITIZERS})
endif()

find_program(MOLD_PROGRAM mold)
if(MOLD_PROGRAM)
    add_link_options(-fuse-ld=mold)
endif()

find_program(CCACHE_PROGRAM ccache)
if(CCACHE_PROGRAM)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_DEPEND=1 CCACHE_INODECACHE=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime "${CCACHE_PROGRAM}")
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
endif()
