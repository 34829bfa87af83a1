# The revision is read when the build is configured; an exported archive without history gets zeros.
execute_process(COMMAND git rev-parse HEAD WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                OUTPUT_VARIABLE VYK_REVISION OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(NOT VYK_REVISION MATCHES "^[0-9a-f]+$")
  string(REPEAT "0" 40 VYK_REVISION)
endif()
configure_file(cmake/BuildSettings.h.in generated/BuildSettings.h @ONLY)
target_include_directories(VykObjects PUBLIC ${CMAKE_CURRENT_BINARY_DIR}/generated)
