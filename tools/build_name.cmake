# Writes a header with the name of the build: the commit and whether files have changed since, the compiler, and the
# kind of build.
cmake_minimum_required(VERSION 3.25)
execute_process(COMMAND git describe --always --dirty WORKING_DIRECTORY ${SOURCES}
                OUTPUT_VARIABLE commit OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(NOT commit)
  set(commit "of an unknown commit")
endif()
file(CONFIGURE OUTPUT ${HEADER} CONTENT "constexpr char BuildName[] = \"@commit@, @COMPILER@, @TYPE@\";\n" @ONLY)
