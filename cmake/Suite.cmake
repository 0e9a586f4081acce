# How every folder of the suite is built: one `suite_library` or `suite_program` a folder, whose LINKS are the whole map
# of who may use whom. Sources are the folder's own *.cpp; tests are those in its test/.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE RelWithDebInfo)
endif()
set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1")

find_program(CCACHE ccache)
if(CCACHE)
    # The checkout as base folder: a second build folder is filled from the first one's results.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

option(SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)
if(SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
    add_link_options(-fsanitize=address,undefined)
endif()

add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers)
add_compile_definitions(QT_NO_KEYWORDS QT_NO_CAST_FROM_ASCII)

# Folders that have a CMakeLists.txt, in the order given.
function(suite_folders)
    foreach(folder IN LISTS ARGN)
        if(EXISTS ${CMAKE_SOURCE_DIR}/${folder}/CMakeLists.txt)
            add_subdirectory(${folder})
        endif()
    endforeach()
endfunction()

# The one main() of all tests that need Qt's event loop or windows.
add_library(qt_test_main STATIC ${CMAKE_SOURCE_DIR}/tools/qt_test_main.cpp)
target_link_libraries(qt_test_main PUBLIC Qt6::Widgets Qt6::Test GTest::gmock GTest::gtest)

# suite_tests(name folder main): the folder's *.cpp as the test program `name`, linked with the library `link`.
function(suite_tests name folder main link)
    file(GLOB tests CONFIGURE_DEPENDS ${folder}/*.cpp)
    if(tests)
        add_executable(${name} ${tests})
        target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
        target_link_libraries(${name} PRIVATE ${link} ${main} GTest::gmock GTest::gtest)
        add_test(NAME ${name} COMMAND ${name} --gtest_brief=1)
        set_tests_properties(${name} PROPERTIES TIMEOUT 600)
        if(main STREQUAL qt_test_main)
            # They share one display, and only one window at a time has the keyboard.
            set_tests_properties(${name} PROPERTIES RESOURCE_LOCK display)
        endif()
    endif()
endfunction()

# suite_library([QT_TESTS] [SUBFOLDERS a b] [LINKS ...]): the folder, with the named subfolders, as a static library named
# after its path (platform_text). test/ and each subfolder's test/ become test programs of their own.
function(suite_library)
    cmake_parse_arguments(A "QT_TESTS" "" "SUBFOLDERS;LINKS" ${ARGN})
    file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    string(REPLACE "/" "_" name ${name})
    set(patterns *.cpp)
    foreach(sub IN LISTS A_SUBFOLDERS)
        list(APPEND patterns ${sub}/*.cpp)
    endforeach()
    file(GLOB sources CONFIGURE_DEPENDS ${patterns})
    if(sources)
        add_library(${name} STATIC ${sources})
        set(scope PUBLIC)
    else()
        add_library(${name} INTERFACE)
        set(scope INTERFACE)
    endif()
    target_include_directories(${name} ${scope} ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} ${scope} ${A_LINKS})

    set(main GTest::gtest_main)
    if(A_QT_TESTS)
        set(main qt_test_main)
    endif()
    suite_tests(${name}_test test ${main} ${name})
    foreach(sub IN LISTS A_SUBFOLDERS)
        suite_tests(${name}_${sub}_test ${sub}/test ${main} ${name})
    endforeach()
endfunction()

# suite_program(name [SOURCES ...] [LINKS ...]): a program from the named sources of this folder.
function(suite_program name)
    cmake_parse_arguments(A "" "" "SOURCES;LINKS" ${ARGN})
    add_executable(${name} ${A_SOURCES})
    target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} PRIVATE ${A_LINKS})
endfunction()
