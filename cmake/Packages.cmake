# The libraries that several folders use. A library that one folder needs is found by that folder.

find_package(Qt6 6.4 REQUIRED COMPONENTS Concurrent Core DBus Gui Network Pdf PrintSupport Svg Test
                                         WebChannel WebEngineCore WebEngineWidgets Widgets)
find_package(QCoro6 REQUIRED COMPONENTS Core Coro DBus Network)
find_package(PkgConfig REQUIRED)
find_package(SQLite3 REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)

# Qt Test defines each target's own folder as a macro, which would rule out a shared header.
set_property(TARGET Qt6::Test PROPERTY INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)
