# Finds out, while cpack runs, what the Debian package needs: the libraries of the programs, and what scripts/packages
# lists under "To run". Not the libraries of whisper.cpp, which may come with their own C library.
set(work "${CPACK_PROGRAMS}/../package")
file(WRITE "${work}/debian/control" "")
execute_process(COMMAND dpkg-shlibdeps -O "${CPACK_PROGRAMS}/brivanta" "${CPACK_PROGRAMS}/brivanta-screenshot"
                        "${CPACK_PROGRAMS}/brivanta-sphinx"
                WORKING_DIRECTORY "${work}" OUTPUT_VARIABLE libraries COMMAND_ERROR_IS_FATAL ANY ERROR_QUIET)
string(REGEX REPLACE "^shlibs:Depends=|\n" "" libraries "${libraries}")

file(READ "${CPACK_PACKAGE_LIST}" list)
string(REGEX MATCH "# To run\n([^#]+)\n\n" section "${list}")
string(REPLACE "\n" ", " others "${CMAKE_MATCH_1}")
set(CPACK_DEBIAN_PACKAGE_DEPENDS "${libraries}, ${others}")
