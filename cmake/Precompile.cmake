# precompile(NAME [HEADER...]) reads the headers that almost every file includes, and those given, once for the whole
# build; use_precompiled(NAME SOURCE...) spares these files from reading them again. That is most of a compiler's time.
#
# CMake's own target_precompile_headers makes a file that differs from clone to clone, so that ccache could not share
# what is compiled with it. This one is the same everywhere; that is why its source is a header of the system.
find_file(QSTRING_HEADER QString PATHS ${Qt6Core_INCLUDE_DIRS} NO_DEFAULT_PATH REQUIRED)

function(precompile name)
  set_source_files_properties("${QSTRING_HEADER}" PROPERTIES LANGUAGE CXX)
  add_library(${name} OBJECT "${QSTRING_HEADER}")
  set_target_properties(${name} PROPERTIES AUTOMOC OFF)
  target_link_libraries(${name} PRIVATE Qt6::Core)
  target_compile_options(${name} PRIVATE "SHELL:-x c++-header" -fpch-instantiate-templates)
  foreach(header IN ITEMS QJsonArray QJsonObject QObject QUuid algorithm functional map memory optional vector ${ARGN})
    target_compile_options(${name} PRIVATE "SHELL:-include ${header}")
  endforeach()

  set(file "${PROJECT_BINARY_DIR}/${name}.pch")
  add_custom_command(OUTPUT "${file}" DEPENDS $<TARGET_OBJECTS:${name}>
                     COMMAND ${CMAKE_COMMAND} -E copy $<TARGET_OBJECTS:${name}> "${file}")
  add_custom_target(${name}File DEPENDS "${file}")
  add_dependencies(Headers ${name}File)
endfunction()

function(use_precompiled name)
  set(file "${PROJECT_BINARY_DIR}/${name}.pch")
  set_source_files_properties(${ARGN} PROPERTIES COMPILE_OPTIONS "-include-pch;${file}" OBJECT_DEPENDS "${file}")
endfunction()
