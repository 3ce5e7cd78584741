# Each folder of src/ is a room: one static library of all sources below it. Its CMakeLists.txt says what it needs:
#     rail_room(engine NEEDS base LIBS lua curl png)
# NEEDS names the rooms it may include; `platform` stands for all those below `ui`. tests/layout checks both.
# Adding a source, a test or a benchmark touches no list.

find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)

function(rail_room room)
    cmake_parse_arguments(ARG "" "" "NEEDS;LIBS" ${ARGN})

    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")  # built by rail_program
    if(sources)
        rail_batch(sources)
    else()
        file(CONFIGURE OUTPUT empty.cpp CONTENT "")
        set(sources ${CMAKE_CURRENT_BINARY_DIR}/empty.cpp)
    endif()
    add_library(${room} STATIC ${sources})
    target_precompile_headers(${room} REUSE_FROM precompiled_std)
    target_link_libraries(${room} PUBLIC Threads::Threads)
    rail_link_libraries(${room} ${ARG_LIBS})

    list(TRANSFORM ARG_NEEDS REPLACE "^platform$" "base;engine;core;data;framework;resources;script;records")
    set(needs ${ARG_NEEDS})
    list(REMOVE_ITEM needs ${room})
    target_link_libraries(${room} PUBLIC ${needs})

    rail_add_tests(${room} ${ARG_LIBS})
    rail_add_benchmarks(${room} ${ARG_LIBS})
endfunction()

# An executable built from the folder's main.cpp and its room.
function(rail_program name room)
    add_executable(${name} main.cpp)
    target_precompile_headers(${name} REUSE_FROM precompiled_std)
    target_link_libraries(${name} PRIVATE ${room})
endfunction()

# A module loaded at run time: a shared library whose undefined symbols resolve against the executable.
function(rail_code_module name source)
    add_library(${name} MODULE ${source})
    set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR})
endfunction()

# Test code compiles a third faster unoptimized. The code under test keeps the preset's optimization.
set(testOptions -O0)

# Tests run in the project root, so that they find content/. A source named ..._module.cpp is a code module that a test
# loads. The game rooms' tests register all classes, as the program does.
function(rail_add_tests room)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${room}/*.cpp)
    set(modules ${sources})
    list(FILTER modules INCLUDE REGEX "_module\\.cpp$")
    list(FILTER sources EXCLUDE REGEX "_module\\.cpp$")
    if(NOT sources)
        return()
    endif()
    list(LENGTH sources fileCount)
    rail_batch(sources)
    set(frame)
    if(room STREQUAL base)
        set(frame GTest::gtest_main)
    elseif(room STREQUAL engine)
        list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/engine_tests.cpp)
    else()
        set(frame app)
        list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/game_tests.cpp)
    endif()
    if(room STREQUAL story)  # tutorials run in real battles
        foreach(fixture battle_tables battle_rows battle_fixture sample_battle)
            list(APPEND sources ${CMAKE_SOURCE_DIR}/tests/battle/${fixture}.cpp)
        endforeach()
    endif()
    add_executable(test_${room} ${sources})
    if(frame STREQUAL app)
        add_dependencies(test_${room} assets)  # of the sample game, which some tests play
    endif()
    target_compile_options(test_${room} PRIVATE ${testOptions})
    foreach(source IN LISTS modules)
        cmake_path(GET source STEM name)
        rail_code_module(${name} ${source})
        add_dependencies(test_${room} ${name})
    endforeach()
    target_precompile_headers(test_${room} REUSE_FROM precompiled_std_and_gtest)
    target_include_directories(test_${room} PRIVATE ${CMAKE_SOURCE_DIR})
    target_link_libraries(test_${room} PRIVATE ${room} GTest::gmock GTest::gtest ${frame})
    rail_link_libraries(test_${room} ${ARGN})

    # A large room's tests run as several processes, named room.0, room.1 and so on.
    math(EXPR lastShard "${fileCount} / 8")
    math(EXPR shards "${lastShard} + 1")
    foreach(shard RANGE ${lastShard})
        add_test(NAME ${room}.${shard} COMMAND test_${room} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
        set_tests_properties(${room}.${shard} PROPERTIES
            TIMEOUT 600 ENVIRONMENT "GTEST_TOTAL_SHARDS=${shards};GTEST_SHARD_INDEX=${shard};GTEST_BRIEF=1")
    endforeach()
endfunction()

# As with tests, the game rooms' benchmarks register all classes.
function(rail_add_benchmarks room)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${room}/*.cpp)
    if(NOT sources)
        return()
    endif()
    if(room STREQUAL base OR room STREQUAL engine)
        set(frame benchmark::benchmark_main)
    else()
        set(frame app)
        list(APPEND sources ${CMAKE_SOURCE_DIR}/bench/game_benchmarks.cpp ${CMAKE_SOURCE_DIR}/bench/allocations.cpp)
    endif()
    if(room MATCHES "^(battle|train)$")  # real battles and journeys need the tests' fixtures
        file(GLOB fixtures CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${room}/*.cpp)
        list(APPEND sources ${fixtures})
        list(APPEND frame GTest::gtest)
    endif()
    add_executable(bench_${room} EXCLUDE_FROM_ALL ${sources})
    add_dependencies(benchmarks bench_${room})
    target_precompile_headers(bench_${room} REUSE_FROM precompiled_std)
    target_include_directories(bench_${room} PRIVATE ${CMAKE_SOURCE_DIR})
    target_link_libraries(bench_${room} PRIVATE ${room} benchmark::benchmark ${frame})
    rail_link_libraries(bench_${room} ${ARGN})
endfunction()

# Compiles each header alone, to show which of ours it forgot to include. The preset `includes` finds the missing
# standard headers, and what a source gets only from its batch.
function(rail_add_header_check)
    file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/src/*.h)
    set(sources)
    foreach(header IN LISTS headers)
        file(CONFIGURE OUTPUT headers/${header}.cpp CONTENT "#include \"${header}\"\n")
        list(APPEND sources ${CMAKE_CURRENT_BINARY_DIR}/headers/${header}.cpp)
    endforeach()
    add_library(headers OBJECT EXCLUDE_FROM_ALL ${sources})
    target_precompile_headers(headers REUSE_FROM precompiled_std)
endfunction()

function(rail_add_rooms)
    rail_precompile(precompiled_std std.h)
    rail_precompile(precompiled_std_and_gtest std_and_gtest.h GTest::gtest)
    target_compile_options(precompiled_std_and_gtest PRIVATE ${testOptions})
    add_custom_target(benchmarks)
    file(GLOB rooms CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/*/CMakeLists.txt)
    foreach(room IN LISTS rooms)
        cmake_path(GET room PARENT_PATH folder)
        add_subdirectory(${folder})
    endforeach()
    rail_add_header_check()

    add_custom_target(test_layout)
    foreach(check includes patch_points)
        add_test(NAME layout.${check} COMMAND python3 ${CMAKE_SOURCE_DIR}/tests/layout/${check}_test.py)
    endforeach()
endfunction()
