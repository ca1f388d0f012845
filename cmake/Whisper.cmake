# whisper.cpp comes from the system, or from the private folder that scripts/lib/install-whisper fills where the system
# has no package of it. There it lies beside the newer C library that it needs.
find_package(whisper 1.9 QUIET HINTS "${PROJECT_SOURCE_DIR}/build/whisper/usr")
if(NOT whisper_FOUND)
  message(FATAL_ERROR "whisper.cpp is missing. scripts/run and scripts/test fetch it: start one of them once.")
endif()
if(NOT WHISPER_LIB_DIR MATCHES "^/usr/lib/")
  set(WHISPER_IS_PRIVATE TRUE)
  file(GLOB WHISPER_LOADER "${WHISPER_LIB_DIR}/ld-linux*")
endif()

# link_whisper(PROGRAM)
# With the private folder, the program starts with the loader in there and takes every library from beside it. So it can
# use no other library of the system, and no sanitizers.
function(link_whisper program)
  target_link_libraries(${program} PRIVATE whisper)
  if(NOT WHISPER_IS_PRIVATE)
    return()
  endif()
  target_compile_definitions(${program} PRIVATE WHISPER_IS_PRIVATE)
  target_compile_options(${program} PRIVATE -fno-sanitize=all)
  target_link_options(${program} PRIVATE -fno-sanitize=all
    "LINKER:--allow-shlib-undefined,--disable-new-dtags,--dynamic-linker=${WHISPER_LOADER}")
  # No folder of the computer that has built it may be searched elsewhere.
  set_target_properties(${program} PROPERTIES BUILD_RPATH "${WHISPER_LIB_DIR}" INSTALL_RPATH "$ORIGIN")
endfunction()

# install_whisper(PROGRAM FOLDER)
# The private folder's libraries are installed too, and a script that starts the program with them.
function(install_whisper program folder)
  if(NOT WHISPER_IS_PRIVATE)
    install(TARGETS ${program} DESTINATION "${folder}")
    return()
  endif()
  install(TARGETS ${program} DESTINATION "${folder}/whisper")
  install(PROGRAMS "${PROJECT_SOURCE_DIR}/packaging/${program}" DESTINATION "${folder}")
  install(PROGRAMS "${WHISPER_LOADER}" DESTINATION "${folder}/whisper")
  install(DIRECTORY "${WHISPER_LIB_DIR}/" DESTINATION "${folder}/whisper" FILES_MATCHING
          PATTERN "lib*.so.*" PATTERN "libggml-cpu-*.so"
          PATTERN "libparakeet*" EXCLUDE PATTERN "libnss_*" EXCLUDE
          PATTERN cmake EXCLUDE PATTERN gconv EXCLUDE PATTERN pkgconfig EXCLUDE)
  install(DIRECTORY "${WHISPER_LIB_DIR}/../../share/doc/" DESTINATION "share/doc/${PROJECT_NAME}/whisper" FILES_MATCHING
          PATTERN copyright)
endfunction()
