# Every target that follows begins its files with precompiled.h, which is compiled once for tests and once for the rest.
#
# GCC finds the folder precompiled.h.gch on its include path and takes the file that fits its options, or else the text.
# The compiler cache and editors only ever see the text: unlike with target_precompile_headers, checkouts share the
# cache, and it need not be told to be sloppy.
set(folder ${CMAKE_BINARY_DIR}/precompiled)
set(header ${CMAKE_CURRENT_LIST_DIR}/precompiled.h)
file(MAKE_DIRECTORY ${folder}/precompiled.h.gch)
set_source_files_properties(${header} PROPERTIES LANGUAGE CXX COMPILE_OPTIONS -xc++-header)

add_library(precompiled INTERFACE)
foreach(kind code tests)
  add_library(precompiled_${kind} OBJECT ${header})
  set(link ${folder}/precompiled.h.gch/${kind})
  add_custom_command(
    OUTPUT ${link}
    COMMAND ${CMAKE_COMMAND} -E create_symlink $<TARGET_OBJECTS:precompiled_${kind}> ${link}
    DEPENDS precompiled_${kind} $<TARGET_OBJECTS:precompiled_${kind}>
    COMMENT "" VERBATIM)
  add_custom_target(precompiled_${kind}_link DEPENDS ${link})
  add_dependencies(precompiled precompiled_${kind}_link)
endforeach()
target_link_libraries(precompiled_tests PRIVATE GTest::gmock)
target_compile_definitions(precompiled_tests PRIVATE LUMORA_TEST)

link_libraries(precompiled)
include_directories(${folder} ${CMAKE_CURRENT_LIST_DIR})
add_compile_options("SHELL:-include precompiled.h")
