# whisper.cpp comes from the system, or from the private folder that scripts/lib/install-whisper fills where the system
# has no package of it. There it lies beside the newer C library that it needs.
find_package(whisper 1.9 REQUIRED HINTS "${PROJECT_SOURCE_DIR}/build/whisper/usr")

# link_whisper(PROGRAM)
# With the private folder, the program starts with the loader in there and takes every library from beside it. So it can
# use no other library of the system, and no sanitizers.
function(link_whisper program)
  target_link_libraries(${program} PRIVATE whisper)
  if(WHISPER_LIB_DIR MATCHES "^/usr/lib/")
    return()
  endif()
  file(GLOB loader "${WHISPER_LIB_DIR}/ld-linux*")
  target_compile_definitions(${program} PRIVATE GGML_BACKENDS="${WHISPER_LIB_DIR}/ggml/backends0")
  target_compile_options(${program} PRIVATE -fno-sanitize=all)
  target_link_options(${program} PRIVATE -fno-sanitize=all
    "LINKER:--allow-shlib-undefined,--disable-new-dtags,-rpath,${WHISPER_LIB_DIR},--dynamic-linker=${loader}")
  set_target_properties(${program} PROPERTIES SKIP_BUILD_RPATH ON)
endfunction()
