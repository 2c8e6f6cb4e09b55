# How a folder becomes a target. Each takes the sources of its folder and of those subfolders that
# have no CMakeLists.txt of their own.

include(GoogleTest)

# Adds every subfolder that has a CMakeLists.txt.
function(pellora_add_subdirectories)
    file(GLOB lists CONFIGURE_DEPENDS "*/CMakeLists.txt")
    foreach(list IN LISTS lists)
        cmake_path(GET list PARENT_PATH folder)
        add_subdirectory("${folder}")
    endforeach()
endfunction()

# A main.cpp belongs to a program, never to the folder's library.
function(_pellora_folder_sources result)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS "*.cpp" "*.h")
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
    file(GLOB lists CONFIGURE_DEPENDS "*/CMakeLists.txt")
    foreach(list IN LISTS lists)
        cmake_path(GET list PARENT_PATH folder)
        file(GLOB_RECURSE foreign "${folder}/*")
        list(REMOVE_ITEM sources ${foreign})
    endforeach()
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

function(_pellora_precompiled_header name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "HEADERS;DEPENDS")
    file(CONFIGURE OUTPUT "${PROJECT_BINARY_DIR}/pch/empty.cpp" CONTENT "")
    add_library(${name} OBJECT EXCLUDE_FROM_ALL "${PROJECT_BINARY_DIR}/pch/empty.cpp")
    target_link_libraries(${name} PRIVATE ${arg_DEPENDS})
    list(TRANSFORM arg_HEADERS REPLACE "(.+)" "<\\1>")
    target_precompile_headers(${name} PRIVATE ${arg_HEADERS})
endfunction()

set(_core_headers
    algorithm chrono functional map memory optional ranges set span unordered_map variant vector
    QCoreApplication QDateTime QDebug QDir QFile QFuture QHash QJsonArray QJsonDocument QJsonObject
    QPointer QRegularExpression QSet QStringList QTimer QUrl QVariant)
set(_widget_headers
    ${_core_headers} any coroutine stop_token QCoroFuture QCoroTask QtConcurrentRun QAbstractButton
    QAccessibleWidget QAction QApplication QBoxLayout QComboBox QDialog QKeyEvent QLabel QLineEdit
    QListView QMenu QPainter QPainterPath QPushButton QScrollArea QScrollBar QStyledItemDelegate
    QTreeView QUrlQuery QVariantAnimation QWidget)
set(_widget_libraries Qt6::Widgets Qt6::Concurrent QCoro6::Core)

_pellora_precompiled_header(pch_core HEADERS ${_core_headers} DEPENDS Qt6::Core)
_pellora_precompiled_header(pch_widgets HEADERS ${_widget_headers} DEPENDS ${_widget_libraries})
_pellora_precompiled_header(pch_tests HEADERS ${_widget_headers} QTest gmock/gmock.h gtest/gtest.h
                            DEPENDS ${_widget_libraries} Qt6::Test GTest::gmock)

# Test code spends its time in the libraries under test; optimising it would only slow the build.
target_compile_options(pch_tests PRIVATE -O0)

# AUTOMOC runs again only when a file that it has seen changes, so it would miss a header that is new.
function(_pellora_rerun_automoc_for_new_files name sources)
    string(SHA1 listed "${sources}")
    if(NOT listed STREQUAL "${_pellora_listed_${name}}")
        file(REMOVE "${CMAKE_CURRENT_BINARY_DIR}/${name}_autogen/timestamp")
        set(_pellora_listed_${name} ${listed} CACHE INTERNAL "")
    endif()
endfunction()

# pellora_library(<name> [NO_WIDGETS] [DEPENDS <public>...] [USES <private>...])
function(pellora_library name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "NO_WIDGETS" "" "DEPENDS;USES")
    _pellora_folder_sources(sources)
    add_library(${name} STATIC ${sources})
    set_target_properties(${name} PROPERTIES AUTOMOC ON)
    _pellora_rerun_automoc_for_new_files(${name} "${sources}")
    target_include_directories(${name} PUBLIC "${PROJECT_SOURCE_DIR}/src")
    target_link_libraries(${name} PUBLIC Qt6::Core ${arg_DEPENDS} PRIVATE ${arg_USES})
    if(arg_NO_WIDGETS)
        target_precompile_headers(${name} REUSE_FROM pch_core)
    else()
        target_link_libraries(${name} PUBLIC ${_widget_libraries})
        target_precompile_headers(${name} REUSE_FROM pch_widgets)
    endif()
endfunction()

# pellora_worker(<program> [FOR_TESTS] DEPENDS <target>...): a program that ConfinedProcess can start, made
# of the folder's main.cpp. The library that starts it names it in add_dependencies.
function(pellora_worker name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "FOR_TESTS" "" "DEPENDS")
    add_executable(${name} main.cpp)
    target_link_libraries(${name} PRIVATE process ${arg_DEPENDS})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}/libexec/pellora")
    if(NOT arg_FOR_TESTS)
        install(TARGETS ${name} DESTINATION libexec/pellora)
    endif()
endfunction()

function(_pellora_test_code name)
    target_include_directories(${name} PUBLIC "${PROJECT_SOURCE_DIR}/tests")
    target_link_libraries(${name} PUBLIC ${_widget_libraries} Qt6::Test GTest::gmock ${ARGN})
    target_compile_options(${name} PRIVATE -O0
                           "SHELL:-Xclang -include -Xclang support/Printers.h")
    target_precompile_headers(${name} REUSE_FROM pch_tests)
endfunction()

# pellora_test_library(<name> DEPENDS <target>...): fixtures that several test programs share.
function(pellora_test_library name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "DEPENDS")
    _pellora_folder_sources(sources)
    add_library(${name} STATIC ${sources})
    _pellora_test_code(${name} ${arg_DEPENDS})
endfunction()

# pellora_tests(<name> DEPENDS <target>...): builds <name>_tests; CTest runs each case in a process
# of its own, labelled <name>.
function(pellora_tests name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "DEPENDS")
    _pellora_folder_sources(sources)
    add_executable(${name}_tests ${sources})
    _pellora_test_code(${name}_tests test_main ${arg_DEPENDS})
    set_target_properties(${name}_tests PROPERTIES RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}/tests")
    gtest_discover_tests(${name}_tests DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
                         PROPERTIES LABELS ${name} TIMEOUT 600)
endfunction()

# pellora_benchmarks(<name> DEPENDS <target>...): builds <name>_bench, which `make bench` runs.
function(pellora_benchmarks name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "DEPENDS")
    _pellora_folder_sources(sources)
    add_executable(${name}_bench EXCLUDE_FROM_ALL ${sources})
    _pellora_test_code(${name}_bench bench_main ${arg_DEPENDS})
    set_target_properties(${name}_bench PROPERTIES RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}/bench")
    add_dependencies(benchmarks ${name}_bench)
endfunction()
