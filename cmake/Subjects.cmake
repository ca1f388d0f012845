# subject(NAME [USES OTHER...] [LIBRARIES TARGET...])
# One folder below src/ is one static library. USES names the folders it may include from. A link check
# builds each library alone, whole, with only what USES allows, so that a wrong direction fails the build.
function(subject name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "USES;LIBRARIES")
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${CMAKE_CURRENT_SOURCE_DIR}/${name}/*.cpp"
       "${CMAKE_CURRENT_SOURCE_DIR}/${name}/*.h")
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC "${PROJECT_SOURCE_DIR}/src")
  target_compile_definitions(${name} PUBLIC QT_NO_CAST_FROM_ASCII QT_NO_KEYWORDS QT_NO_FOREACH)
  target_compile_options(${name} PRIVATE -Wall -Wextra -Wpedantic -Wno-missing-designated-field-initializers
                         -Werror=return-type -Werror=switch
                         -Werror=unused-result)  # a coroutine that nobody awaits or starts would never run
  target_link_libraries(${name} PUBLIC ${arg_USES} ${arg_LIBRARIES})

  file(GENERATE OUTPUT "${CMAKE_CURRENT_BINARY_DIR}/links/${name}.cpp" CONTENT "int main() {}\n")
  add_executable(Links${name} "${CMAKE_CURRENT_BINARY_DIR}/links/${name}.cpp")
  set_target_properties(Links${name} PROPERTIES AUTOMOC OFF)
  target_link_libraries(Links${name} PRIVATE "$<LINK_LIBRARY:WHOLE_ARCHIVE,${name}>")
endfunction()
