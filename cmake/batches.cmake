# lumora_batches(VARIABLE NAME FILES...), whose paths count from the top of the tree
#
# Reading the headers takes longer than compiling most of our files, so neighbours share one reading: VARIABLE becomes a
# list of made files, each of which includes some of FILES. A batch stays small enough to be compiled again in seconds.
# The preset "alone" (alone.cmake) proves that it does not matter which files share a batch.
function(lumora_batches variable name)
  set(limit 40000)  # bytes of source
  if(name MATCHES "_test$")
    set(limit 24000)  # every claim of a test is a macro that grows a lot
  endif()

  set(batches)
  set(together)
  set(number 0)
  set(bytes ${limit})
  foreach(path ${ARGN})
    set(file ${CMAKE_SOURCE_DIR}/${path})
    get_source_file_property(options ${file} COMPILE_OPTIONS)
    if(options)
      list(APPEND batches ${file})
      continue()
    endif()
    file(SIZE ${file} size)
    math(EXPR bytes "${bytes} + ${size}")
    if(bytes GREATER limit)
      math(EXPR number "${number} + 1")
      set(bytes ${size})
    endif()
    # From the top of the tree, so that all checkouts make the same text and share the compiler cache.
    string(APPEND text${number} "#include \"${path}\"\n")
    string(APPEND together "#include \"${path}\"\n")
  endforeach()
  if(LUMORA_ALONE AND number GREATER 1)
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/together/${name}.cpp CONTENT "${together}")
    set_property(GLOBAL APPEND PROPERTY lumora_together ${CMAKE_BINARY_DIR}/together/${name}.cpp)
  endif()

  while(number GREATER 0)
    set(batch ${CMAKE_CURRENT_BINARY_DIR}/batches/${name}_${number}.cpp)
    file(CONFIGURE OUTPUT ${batch} CONTENT "${text${number}}")
    list(PREPEND batches ${batch})
    math(EXPR number "${number} - 1")
  endwhile()
  set(${variable} ${batches} PARENT_SCOPE)
endfunction()
