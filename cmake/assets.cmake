# Runs the built program to pack the sample game's assets into bundles and convert its tables to binary, whenever they
# or the program change.

function(rail_pack_assets program)
    set(sources ${CMAKE_SOURCE_DIR}/content/GameRes)
    set(packaged ${CMAKE_SOURCE_DIR}/content/streaming)
    set(patch ${CMAKE_SOURCE_DIR}/content/patch)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS
        ${sources}/Res/* ${sources}/Config/* ${patch}/Config/* ${packaged}/Script/FactoryRegister/*)
    set(list ${CMAKE_CURRENT_BINARY_DIR}/assets.txt)  # detects deleted files
    file(CONFIGURE OUTPUT ${list} CONTENT "${files}")
    set_property(TARGET ${program} APPEND PROPERTY
        LINK_DEPENDS ${files} ${list} ${packaged}/Config/PackingStrategy.data)
    add_custom_command(TARGET ${program} POST_BUILD
        COMMAND ${program} pack ${sources}/Res ${packaged}
        COMMAND ${program} table ${sources}/Config ${packaged}/BinaryConfig
        COMMAND ${program} table ${patch}/Config ${patch}/BinaryConfig
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Packing the assets" VERBATIM)
endfunction()
