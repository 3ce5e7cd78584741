# Generates the record classes from the descriptions in records/. Headers are included as "records/<class>.h".
# Hand-written record methods live next to their description.

set(generated ${CMAKE_BINARY_DIR}/generated)

function(rail_records)
    file(GLOB_RECURSE descriptions CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/records/*.rec)
    file(GLOB generator ${CMAKE_SOURCE_DIR}/tools/records/*.py)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${descriptions} ${generator})
    execute_process(
        COMMAND python3 -B ${CMAKE_SOURCE_DIR}/tools/records/generate.py records ${generated}
        WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} RESULT_VARIABLE failed ERROR_VARIABLE errors)
    if(failed)
        message(FATAL_ERROR "${errors}")
    endif()

    file(GLOB by_hand CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/records/*.cpp)
    file(GLOB sources ${generated}/records/*.cpp)
    list(APPEND sources ${by_hand})
    rail_batch(sources)
    add_library(records STATIC ${sources})
    target_precompile_headers(records REUSE_FROM precompiled_std)
    target_link_libraries(records PUBLIC data)

    add_custom_target(test_records)
    add_test(NAME records COMMAND python3 -B ${CMAKE_SOURCE_DIR}/tests/records/generator_test.py)
endfunction()
