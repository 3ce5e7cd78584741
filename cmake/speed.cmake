# What keeps the build fast: a shared compiler cache, a fast linker, precompiled headers, sources compiled in batches.

# The cache is shared between checkouts, so no absolute path may reach the compiler: ccache makes paths relative to the
# build folder, and the prefix maps remove the rest from the objects.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_ABSSTDERR=1 CCACHE_PCH_EXTSUM=1
            CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
            ${CCACHE})
endif()
file(RELATIVE_PATH toRoot ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR})
add_compile_options(
    -ffile-prefix-map=${CMAKE_BINARY_DIR}=. -ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=${toRoot}=
    -ffile-prefix-map=batches/../${toRoot}=)

find_program(MOLD mold)
find_program(LLD ld.lld)
if(MOLD)
    add_link_options(-fuse-ld=mold)
elseif(LLD)
    add_link_options(-fuse-ld=lld)
endif()

# Rooms share one precompiled standard library header. Tests use a second that adds GoogleTest.
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    add_compile_options(-fpch-preprocess)  # lets ccache see that a precompiled header is used
    add_compile_options(-Wno-subobject-linkage)  # takes a source that a batch includes for a header
    add_compile_options(--param=ggc-min-heapsize=524288)  # no garbage collection in the compiler below 512 MB
else()
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")  # lets clang use a precompiled header from the cache
endif()

function(rail_precompile name header)  # further arguments are the libraries that the header needs
    file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
    add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/${header})
    target_link_libraries(${name} PRIVATE ${ARGN})

    # Precompiled headers aren't reproducible, so the cache would miss across checkouts. ccache uses this checksum
    # instead of their bytes.
    file(GLOB headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/*.h)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${headers})
    set(sum "GoogleTest ${GTest_VERSION}")
    foreach(file IN LISTS headers)
        file(SHA256 ${file} hash)
        string(APPEND sum " ${hash}")
    endforeach()
    file(CONFIGURE OUTPUT CMakeFiles/${name}.dir/cmake_pch.hxx${CMAKE_PCH_EXTENSION}.sum CONTENT "${sum}")
endfunction()

# Replaces the sources in the variable `list` by files that each include a few sources of one folder. That halves the
# build, because shared headers and templates are compiled once a batch. The price: file-local names must be unique in
# their folder. CMake's own batching writes absolute paths, which would keep checkouts from sharing the cache.
option(RAIL_BATCHES "Compile the sources of a folder in batches" ON)
set(batchSize 8)

function(rail_batch list)
    if(NOT RAIL_BATCHES)
        return()
    endif()
    set(all ${${list}})
    set(folders ${all})
    list(TRANSFORM folders REPLACE "/[^/]*$" "")
    list(REMOVE_DUPLICATES folders)
    set(batches)
    foreach(folder IN LISTS folders)
        set(sources)
        foreach(source IN LISTS all)
            cmake_path(GET source PARENT_PATH parent)
            if(parent STREQUAL folder)
                list(APPEND sources ${source})
            endif()
        endforeach()
        list(LENGTH sources count)
        math(EXPR last "${count} - 1")
        file(RELATIVE_PATH name ${CMAKE_SOURCE_DIR} ${folder})
        string(REGEX REPLACE "^(build/[^/]*|src)/" "" name ${name})
        string(REPLACE "/" "." name ${name})
        foreach(first RANGE 0 ${last} ${batchSize})
            list(SUBLIST sources ${first} ${batchSize} members)
            set(content "")
            foreach(member IN LISTS members)
                file(RELATIVE_PATH path ${CMAKE_BINARY_DIR}/batches ${member})
                string(APPEND content "#include \"${path}\"\n")
            endforeach()
            set(batch ${CMAKE_BINARY_DIR}/batches/${name}.${first}.cpp)
            file(CONFIGURE OUTPUT ${batch} CONTENT "${content}")
            list(APPEND batches ${batch})
        endforeach()
    endforeach()
    set(${list} ${batches} PARENT_SCOPE)
endfunction()
