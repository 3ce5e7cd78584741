# What keeps the build fast: a shared compiler cache, a fast linker, headers compiled once.

# The cache serves every checkout of the same code, so no absolute path may reach a compile: ccache makes the paths
# below the checkout relative to the build folder, and the prefix maps take the rest out of the objects.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_ABSSTDERR=1
            CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
            ${CCACHE})
endif()
file(RELATIVE_PATH toRoot ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR})
add_compile_options(
    -ffile-prefix-map=${CMAKE_BINARY_DIR}=. -ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=${toRoot}=)

find_program(MOLD mold)
find_program(LLD ld.lld)
if(MOLD)
    add_link_options(-fuse-ld=mold)
elseif(LLD)
    add_link_options(-fuse-ld=lld)
endif()

if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
    add_compile_options(-fpch-preprocess)  # without it ccache can't see into a precompiled header
endif()

# Rooms reuse one precompiled standard library, tests another one with GoogleTest in it.
function(rail_precompile name header)  # after that the libraries that the header needs
    file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
    add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/${header})
    target_link_libraries(${name} PRIVATE ${ARGN})
endfunction()
