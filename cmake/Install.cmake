# What `cmake --install` puts where, and the Debian package that `cpack` makes of it. The programs find each other, the
# artwork and the catalog of downloads beside themselves, so all of that lies in one folder.
set(home "lib/${PROJECT_NAME}")
install(TARGETS brivanta brivanta-free-pointer brivanta-screenshot brivanta-sphinx DESTINATION "${home}")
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

if(UPDATE_FEED)
  install(TARGETS brivanta-install-update DESTINATION "${home}")
  configure_file(packaging/app.brivanta.mac.policy "${PROJECT_BINARY_DIR}/app.brivanta.mac.policy" @ONLY)
  install(FILES "${PROJECT_BINARY_DIR}/app.brivanta.mac.policy" DESTINATION share/polkit-1/actions)
endif()

set(PACKAGE_CONTACT "Pemble <pemble@localhost>" CACHE STRING "Name and e-mail address of who answers for the package")

# What Debian asks of a package: who made it, what has changed, and a page for `man`
string(TIMESTAMP date "%a, %d %b %Y %H:%M:%S +0000" UTC)
foreach(text copyright changelog brivanta.1)
  configure_file("packaging/${text}" "${PROJECT_BINARY_DIR}/packaging/${text}" @ONLY)
endforeach()
foreach(text changelog brivanta.1)
  file(ARCHIVE_CREATE OUTPUT "${PROJECT_BINARY_DIR}/packaging/${text}.gz" PATHS "${PROJECT_BINARY_DIR}/packaging/${text}"
       FORMAT raw COMPRESSION GZip COMPRESSION_LEVEL 9)
endforeach()
install(FILES "${PROJECT_BINARY_DIR}/packaging/copyright" DESTINATION "share/doc/${PROJECT_NAME}")
install(FILES "${PROJECT_BINARY_DIR}/packaging/changelog.gz" DESTINATION "share/doc/${PROJECT_NAME}"
        RENAME changelog.Debian.gz)
install(FILES "${PROJECT_BINARY_DIR}/packaging/brivanta.1.gz" DESTINATION share/man/man1)

set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_CONTACT "${PACKAGE_CONTACT}")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Learns a piece of office work from one demonstration")
# Who opens the package reads this before anything tells what the application is called.
set(CPACK_PACKAGE_DESCRIPTION "Pemble watches a piece of office work that you do once and explain
aloud. It makes a work bundle of it: one file that tells a desktop AI
agent step by step what to do.
It needs a desktop with X11 and a microphone.")
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_STRIP_FILES ON)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_RELEASE "${BUILD_NUMBER}")
set(CPACK_DEBIAN_PACKAGE_SECTION misc)
# Keys, updates, and the colours and file dialogs of desktops with GTK
set(CPACK_DEBIAN_PACKAGE_RECOMMENDS "gnome-keyring | kwalletmanager, pkexec, qt6-gtk-platformtheme")
set(CPACK_PROJECT_CONFIG_FILE "${PROJECT_SOURCE_DIR}/cmake/PackageDependencies.cmake")
set(CPACK_PROGRAMS "${PROJECT_BINARY_DIR}/bin")
set(CPACK_PACKAGE_LIST "${PROJECT_SOURCE_DIR}/scripts/packages")
include(CPack)
