# How every folder of the suite is built: one `suite_library` or `suite_program` a folder, whose LINKS are the whole map
# of who may use whom. Sources are the *.cpp of the folder and its subfolders; each test/ is a test program.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)
set(CMAKE_LINK_LIBRARIES_ONLY_TARGETS ON) # A misspelt folder is an error; the system's libraries are written -lname.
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

add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -Wno-missing-designated-field-initializers)
# Debian 12's std::stable_sort calls a function that its own library marks as deprecated.
add_compile_options(-Wno-deprecated-declarations)
add_compile_definitions(QT_NO_KEYWORDS QT_NO_CAST_FROM_ASCII)

include_directories(${CMAKE_SOURCE_DIR})

# The programs and sounds as an installation holds them. `./run` and the tests across programs copy it.
set(STAGE ${CMAKE_BINARY_DIR}/stage)
add_custom_target(stage)
file(GLOB sounds CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/platform/desktop/sounds/*.wav)
file(MAKE_DIRECTORY ${STAGE}/fox)
foreach(sound IN LISTS sounds)
    configure_file(${sound} ${STAGE}/fox/ COPYONLY)
endforeach()

# suite_level(level folder...): builds the folders. Their levels go to levels.txt, for tools/check-includes.
file(WRITE ${CMAKE_BINARY_DIR}/levels.txt "")
function(suite_level level)
    foreach(folder IN LISTS ARGN)
        file(APPEND ${CMAKE_BINARY_DIR}/levels.txt "${level} ${folder}\n")
        add_subdirectory(${folder})
    endforeach()
endfunction()

# After the last level: no folder's library links one of its own level or above.
function(suite_check_links)
    get_property(libraries GLOBAL PROPERTY SUITE_LIBRARIES)
    foreach(name IN LISTS libraries)
        get_target_property(level ${name} SUITE_LEVEL)
        get_target_property(links ${name} INTERFACE_LINK_LIBRARIES)
        foreach(link IN LISTS links)
            string(REGEX REPLACE "^\\$<LINK_ONLY:(.*)>$" "\\1" link ${link})
            if(link IN_LIST libraries)
                get_target_property(other ${link} SUITE_LEVEL)
                if(NOT other LESS level)
                    message(SEND_ERROR "${name} links ${link}, which is not below it.")
                endif()
            endif()
        endforeach()
    endforeach()
endfunction()

# The current folder's name as a target: platform_text.
function(suite_name result folder)
    file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR} ${folder})
    string(REPLACE "/" "_" name ${name})
    set(${result} ${name} PARENT_SCOPE)
endfunction()

# suite_library([PLAIN_TESTS] [LINKS ...]): the folder as a static library named after its path (platform_text), without
# its main.cpp. Each test/ in it becomes a test program (shared_stock_history_test), which has Qt's event loop and a
# display of its own unless its tests are plain.
function(suite_library)
    cmake_parse_arguments(A "PLAIN_TESTS" "" "LINKS" ${ARGN})
    suite_name(name ${CMAKE_CURRENT_SOURCE_DIR})
    file(GLOB_RECURSE all CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp)

    set(sources ${all})
    list(FILTER sources EXCLUDE REGEX "(^|/)(test/|fuzz/|probe/|main\\.cpp$)")
    if(sources)
        add_library(${name} STATIC ${sources})
        target_link_libraries(${name} PUBLIC ${A_LINKS})
    else()
        add_library(${name} INTERFACE)
        target_link_libraries(${name} INTERFACE ${A_LINKS})
    endif()
    set_target_properties(${name} PROPERTIES SUITE_LEVEL ${level})
    set_property(GLOBAL APPEND PROPERTY SUITE_LIBRARIES ${name})

    list(FILTER all INCLUDE REGEX "(^|/)test/[^/]*$")
    foreach(source IN LISTS all)
        get_filename_component(folder ${source} DIRECTORY)
        suite_name(tests ${CMAKE_CURRENT_SOURCE_DIR}/${folder})
        if(NOT TARGET ${tests})
            suite_tests(${tests} ${name} ${A_PLAIN_TESTS})
        endif()
        target_sources(${tests} PRIVATE ${source})
    endforeach()
endfunction()

function(suite_tests tests library plain)
    add_executable(${tests})
    target_link_libraries(${tests} PRIVATE ${library} GTest::gmock GTest::gtest)
    if(plain)
        target_link_libraries(${tests} PRIVATE GTest::gtest_main)
    else()
        target_link_libraries(${tests} PRIVATE testing_main)
        set(display ${CMAKE_SOURCE_DIR}/tools/own-display)
        if(NOT library MATCHES "^platform_")
            target_link_libraries(${tests} PRIVATE testing)
        endif()
    endif()
    add_test(NAME ${tests} COMMAND ${display} $<TARGET_FILE:${tests}> --gtest_brief=1)
    set_tests_properties(${tests} PROPERTIES TIMEOUT 1800)
endfunction()

# suite_program(file [LINKS ...]): the folder as a library with its tests, and its main.cpp as a program in the staged
# installation. `file` is its place there: Brackmoor, fox/zorv.
function(suite_program file)
    suite_library(${ARGN})
    suite_name(library ${CMAKE_CURRENT_SOURCE_DIR})
    get_filename_component(name ${file} NAME)
    get_filename_component(folder ${STAGE}/${file} DIRECTORY)
    add_executable(${name} main.cpp)
    target_link_libraries(${name} PRIVATE ${library})
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${folder})
    add_dependencies(stage ${name})
endfunction()

# suite_tool(name source [link...]): a program that no installation holds.
function(suite_tool name source)
    add_executable(${name} ${source})
    target_link_libraries(${name} PRIVATE ${ARGN})
endfunction()
