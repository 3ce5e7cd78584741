# The target `assets` packs the sample game's assets and tables whenever they or the program change.

function(rail_pack_assets program)
    set(sources ${CMAKE_SOURCE_DIR}/content/GameRes)
    set(packaged ${CMAKE_SOURCE_DIR}/content/streaming)
    set(patch ${CMAKE_SOURCE_DIR}/content/patch)
    set(script ${CMAKE_SOURCE_DIR}/tools/pack.sh)
    file(GLOB_RECURSE files CONFIGURE_DEPENDS
        ${sources}/Res/* ${sources}/Config/*
        ${patch}/Asset/* ${patch}/Config/* ${patch}/Script/* ${patch}/Translate/*.xml ${packaged}/Translate/*.xml
        ${packaged}/Script/FactoryRegister/* ${packaged}/Script/*ViewFunction.lua
        ${packaged}/Script/*LuaBehaviour.lua)
    set(list ${CMAKE_CURRENT_BINARY_DIR}/assets.txt)  # detects deleted files
    file(CONFIGURE OUTPUT ${list} CONTENT "${files}")
    add_custom_command(OUTPUT assets.packed
        COMMAND ${script} $<TARGET_FILE:${program}>
        COMMAND ${CMAKE_COMMAND} -E touch assets.packed
        DEPENDS ${program} ${script} ${files} ${list} ${packaged}/Config/PackingStrategy.data
            ${CMAKE_SOURCE_DIR}/content/GameSetting.txt
        COMMENT "Packing the assets" VERBATIM)
    add_custom_target(assets ALL DEPENDS assets.packed)
endfunction()
