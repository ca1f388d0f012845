# The headers that almost every file includes are read once for the whole build: a compiler spends most of its time
# in them. CMake's own target_precompile_headers would write the build folder's path into each call of the compiler,
# so that ccache could not share results between clones. Here the precompiled file is the same in all of them; that
# is why its source is a system header.
find_file(COMMON_HEADERS_SOURCE QString PATHS ${Qt6Core_INCLUDE_DIRS} NO_DEFAULT_PATH REQUIRED)
set_source_files_properties("${COMMON_HEADERS_SOURCE}" PROPERTIES LANGUAGE CXX)
add_library(CommonHeaders OBJECT "${COMMON_HEADERS_SOURCE}")
set_target_properties(CommonHeaders PROPERTIES AUTOMOC OFF)
target_link_libraries(CommonHeaders PRIVATE Qt6::Core)
target_compile_options(CommonHeaders PRIVATE "SHELL:-x c++-header" -fpch-instantiate-templates)
foreach(header IN ITEMS QJsonArray QJsonObject QObject QUuid algorithm functional map memory optional vector)
  target_compile_options(CommonHeaders PRIVATE "SHELL:-include ${header}")
endforeach()
set(COMMON_HEADERS "${PROJECT_BINARY_DIR}/CommonHeaders.pch")
add_custom_command(OUTPUT "${COMMON_HEADERS}" DEPENDS $<TARGET_OBJECTS:CommonHeaders>
                   COMMAND ${CMAKE_COMMAND} -E copy $<TARGET_OBJECTS:CommonHeaders> "${COMMON_HEADERS}")
add_custom_target(CommonHeadersFile DEPENDS "${COMMON_HEADERS}")

function(use_common_headers)
  set_source_files_properties(${ARGN} PROPERTIES COMPILE_OPTIONS "-include-pch;${COMMON_HEADERS}"
                              OBJECT_DEPENDS "${COMMON_HEADERS}")
endfunction()
