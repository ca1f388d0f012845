# What `cmake --install` puts where, and the Debian package that `cpack` makes of it. The programs find each other, the
# artwork and the catalog of downloads beside themselves, so all of that lies in one folder.
set(home "lib/${PROJECT_NAME}")
install(TARGETS brivanta brivanta-screenshot brivanta-sphinx DESTINATION "${home}")
install_whisper(brivanta-whisper "${home}")
install(CODE "
  set(bin \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/bin\")
  file(MAKE_DIRECTORY \"\${bin}\")
  file(CREATE_LINK \"../${home}/brivanta\" \"\${bin}/brivanta\" SYMBOLIC)")

set(ASSET_CATALOG "" CACHE PATH "The folder RuntimeAssets of scripts/make-asset-catalog, for builds with an ASSET_SERVER")
if(ASSET_SERVER)
  install(DIRECTORY "${ASSET_CATALOG}" DESTINATION "${home}")
  set(downloaded PATTERN irvessa EXCLUDE)
endif()
install(DIRECTORY artwork/CharacterMotionV2 DESTINATION "${home}" ${downloaded})
install(DIRECTORY artwork/icons DESTINATION share)
install(FILES packaging/app.brivanta.mac.desktop DESTINATION share/applications)

set(PACKAGE_CONTACT "Pemble <pemble@localhost>" CACHE STRING "Name and e-mail address of who answers for the package")
set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_CONTACT "${PACKAGE_CONTACT}")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Learns a piece of office work from one demonstration")
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_STRIP_FILES ON)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_RELEASE "${BUILD_NUMBER}")
set(CPACK_DEBIAN_PACKAGE_SECTION misc)
# Keys, what is in other windows, and updates
set(CPACK_DEBIAN_PACKAGE_RECOMMENDS "gnome-keyring | kwalletmanager, at-spi2-core, pkexec")
set(CPACK_PROJECT_CONFIG_FILE "${PROJECT_SOURCE_DIR}/cmake/PackageDependencies.cmake")
set(CPACK_PROGRAMS "${PROJECT_BINARY_DIR}/bin")
set(CPACK_PACKAGE_LIST "${PROJECT_SOURCE_DIR}/scripts/packages")
include(CPack)
