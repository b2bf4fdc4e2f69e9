# Sourced by ./check or by hand: any report of a sanitizer ends the program with a status that
# no program of ours uses.
# The search for leaks takes some of the libraries' own storage of threads for a much larger one, and ends the program.
export ASAN_OPTIONS=halt_on_error=1:exitcode=66:detect_leaks=1:detect_stack_use_after_return=1:intercept_tls_get_addr=0
# Undefined behaviour is an illegal instruction: texts that tell more of it would make the programs twice as large.
ASAN_OPTIONS+=:handle_sigill=1
export TSAN_OPTIONS=halt_on_error=1:exitcode=66:second_deadlock_stack=1

# Nothing is suppressed. The software renderer (swrast_dri.so) hands its fences from thread to thread in ways that the
# sanitizer cannot follow, so it draws without threads of its own.
export LP_NUM_THREADS=0
# Likewise the sound server's library (libpulse), which OpenAL would try out although the tests only play into memory.
export ALSOFT_DRIVERS=null
