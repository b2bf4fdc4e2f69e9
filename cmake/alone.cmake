# For the preset "alone": proves what batches and the precompiled header hide, and makes no programs. It uses Clang, with
# which phones are built for: so both compilers take the whole tree.
#   - Each .cpp file and each header includes what it uses.
#   - No local names clash, even with all files of a room in one batch.
#   - Nothing refers to a temporary that is gone, as far as Clang sees it: GCC does not look.

# All that any target of a folder, or of those below it, tells the compiler.
function(lumora_take_over_options folder)
  get_directory_property(targets DIRECTORY ${folder} BUILDSYSTEM_TARGETS)
  list(REMOVE_ITEM targets alone)
  foreach(target ${targets})
    get_target_property(type ${target} TYPE)
    if(type MATCHES "EXECUTABLE|STATIC_LIBRARY")
      target_include_directories(alone PRIVATE $<TARGET_PROPERTY:${target},INCLUDE_DIRECTORIES>)
      target_compile_definitions(alone PRIVATE $<TARGET_PROPERTY:${target},COMPILE_DEFINITIONS>)
    endif()
  endforeach()
  get_directory_property(folders DIRECTORY ${folder} SUBDIRECTORIES)
  foreach(below ${folders})
    lumora_take_over_options(${below})
  endforeach()
endfunction()

get_property(sources GLOBAL PROPERTY lumora_together)
get_directory_property(rooms SUBDIRECTORIES)
foreach(room ${rooms})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${room}/*.cpp)
  list(APPEND sources ${files})
  file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${room}/*.h)
  foreach(header ${headers})
    # A header that its own .cpp file begins with needs no other proof.
    string(REGEX REPLACE "h$" "cpp" own ${header})
    set(first)
    if(EXISTS ${CMAKE_SOURCE_DIR}/${own})
      file(STRINGS ${own} first REGEX "^#include" LIMIT_COUNT 1)
    endif()
    if(NOT first STREQUAL "#include \"${header}\"")
      file(CONFIGURE OUTPUT headers/${header}.cpp CONTENT "#include \"${header}\"\n")
      list(APPEND sources ${CMAKE_BINARY_DIR}/headers/${header}.cpp)
    endif()
  endforeach()
endforeach()
list(REMOVE_DUPLICATES sources)

add_library(alone OBJECT ${sources})
add_dependencies(alone backend_code)
target_compile_options(alone PRIVATE -Werror=dangling)
lumora_take_over_options(${CMAKE_SOURCE_DIR})
set_target_properties(alone PROPERTIES CXX_COMPILER_LAUNCHER ${CMAKE_CURRENT_LIST_DIR}/syntax_only.sh)
