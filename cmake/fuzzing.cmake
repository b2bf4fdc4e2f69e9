# For the preset "fuzz": build a program *_fuzz and run it with a folder where it keeps the inputs it finds interesting.
#
# libFuzzer is a part of Clang (package libclang-rt-14-dev) and hears only of the paths that code
# takes if Clang compiled it; fuzz_coverage.cpp tells it of ours.
file(GLOB archives /usr/lib/llvm-*/lib/clang/*/lib/linux/libclang_rt.fuzzer-${CMAKE_HOST_SYSTEM_PROCESSOR}.a)
if(NOT archives)
  message(FATAL_ERROR "The preset fuzz needs the package libclang-rt-14-dev")
endif()
list(GET archives 0 archive)
execute_process(
  COMMAND ${CMAKE_OBJCOPY} --weaken-symbol=__sanitizer_cov_trace_pc ${archive} ${CMAKE_BINARY_DIR}/libfuzzer.a
  COMMAND_ERROR_IS_FATAL ANY)

add_library(fuzz_coverage OBJECT cmake/fuzz_coverage.cpp)
link_libraries(fuzz_coverage)
add_compile_options(-fsanitize-coverage=trace-pc)
