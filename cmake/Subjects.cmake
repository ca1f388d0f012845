# subject(NAME [QML] [USES OTHER...] [LIBRARIES TARGET...])
# One folder below src/ is one library. USES names the folders it may include from. A link check builds each
# library alone, whole, with only what USES allows, so that a wrong direction fails the build.
# The tests share the libraries, or each would hold most of the application (BUILD_SHARED_LIBS in CMakePresets.json).
# QML makes it the module Brivanta.NAME too: its .qml files, and its C++ classes that have a QML_ELEMENT.
function(subject name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "QML" "" "USES;LIBRARIES")
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${CMAKE_CURRENT_SOURCE_DIR}/${name}/*.cpp"
       "${CMAKE_CURRENT_SOURCE_DIR}/${name}/*.h")
  add_library(${name} ${sources})
  use_precompiled(CommonHeaders ${sources})
  # Otherwise a new class is overlooked as long as no other header changes.
  file(REMOVE "${CMAKE_CURRENT_BINARY_DIR}/${name}_autogen/timestamp")
  add_dependencies(Headers ${name}_autogen)
  target_include_directories(${name} PUBLIC "${PROJECT_SOURCE_DIR}/src")
  # A coroutine that nobody awaits or starts would never run.
  target_compile_options(${name} PRIVATE -Werror=unused-result)
  target_link_libraries(${name} PUBLIC ${arg_USES} ${arg_LIBRARIES})
  if(arg_QML)
    add_qml_module(${name})
  endif()

  file(GENERATE OUTPUT "${CMAKE_CURRENT_BINARY_DIR}/links/${name}.cpp" CONTENT "int main() {}\n")
  add_executable(Links${name} "${CMAKE_CURRENT_BINARY_DIR}/links/${name}.cpp")
  set_target_properties(Links${name} PROPERTIES AUTOMOC OFF)
  target_link_libraries(Links${name} PRIVATE "$<LINK_LIBRARY:WHOLE_ARCHIVE,${name}>")
endfunction()

function(add_qml_module name)
  set(folder "${CMAKE_CURRENT_SOURCE_DIR}/${name}")
  file(GLOB_RECURSE files CONFIGURE_DEPENDS "${folder}/*.qml")
  file(GLOB_RECURSE pictures CONFIGURE_DEPENDS "${folder}/*.svg")
  foreach(file IN LISTS files pictures)
    get_filename_component(alias "${file}" NAME)
    file(STRINGS "${file}" singleton REGEX "^pragma Singleton")
    set_source_files_properties("${file}" PROPERTIES QT_RESOURCE_ALIAS "${alias}")
    if(singleton)
      set_source_files_properties("${file}" PROPERTIES QT_QML_SINGLETON_TYPE TRUE)
    endif()
  endforeach()
  set_target_properties(${name} PROPERTIES QT_QMLCACHEGEN_EXECUTABLE "${PROJECT_SOURCE_DIR}/scripts/lib/qmlcachegen")
  qt_add_qml_module(${name} URI Brivanta.${name} VERSION 1.0 QML_FILES ${files} RESOURCES ${pictures}
                    NO_PLUGIN DEPENDENCIES QtQuick IMPORT_PATH "${PROJECT_BINARY_DIR}/qml"
                    RESOURCE_PREFIX /qt-project.org/imports
                    OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}/qml/Brivanta/${name}")

  # The generated list of the C++ types includes their headers without a folder.
  file(GLOB_RECURSE folders LIST_DIRECTORIES TRUE "${folder}/*")
  list(FILTER folders EXCLUDE REGEX "\\.[a-z]+$")
  target_include_directories(${name} PRIVATE "${folder}" ${folders})
  # And the linker takes from a static library only what is named somewhere, but nobody names that list.
  set(types "qml_register_types_Brivanta_${name}")
  string(LENGTH "${types}" length)
  target_link_options(${name} INTERFACE "LINKER:--undefined=_Z${length}${types}v")
endfunction()

# program(NAME SUBJECT...)
# What Programs/NAME/main.cpp starts. The application finds its helper programs beside itself.
function(program name)
  add_executable(${name} "Programs/${name}/main.cpp")
  target_include_directories(${name} PRIVATE "${PROJECT_SOURCE_DIR}/src")
  target_link_libraries(${name} PRIVATE ${ARGN})
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}/bin")
endfunction()

# link_artwork(FOLDER)
# The characters' pictures, for the programs in that folder: they look for them beside themselves.
function(link_artwork folder)
  file(MAKE_DIRECTORY "${folder}")
  file(CREATE_LINK "${PROJECT_SOURCE_DIR}/artwork/CharacterMotionV2" "${folder}/CharacterMotionV2" SYMBOLIC)
endfunction()
