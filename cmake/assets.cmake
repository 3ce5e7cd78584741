# The program packs the sample game's assets into the bundles that it then loads, after each build that follows a
# change of the assets or of the program.

function(rail_pack_assets program)
    set(assets ${CMAKE_SOURCE_DIR}/content/GameRes/Res)
    set(packaged ${CMAKE_SOURCE_DIR}/content/streaming)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${assets}/*)
    set(list ${CMAKE_CURRENT_BINARY_DIR}/assets.txt)  # tells of files that are gone
    file(CONFIGURE OUTPUT ${list} CONTENT "${files}")
    set_property(TARGET ${program} APPEND PROPERTY
        LINK_DEPENDS ${files} ${list} ${packaged}/Config/PackingStrategy.data)
    add_custom_command(TARGET ${program} POST_BUILD
        COMMAND ${program} pack ${assets} ${packaged}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMENT "Packing the assets" VERBATIM)
endfunction()
