# Every system package the build uses, found in one place: configuring stops at the first missing one.
find_package(PkgConfig REQUIRED)
find_package(Qt6 6.4 REQUIRED COMPONENTS Core Gui Widgets Network Qml Quick QuickControls2 Svg Multimedia DBus)
find_package(ICU 72 REQUIRED COMPONENTS uc i18n)
find_package(OpenSSL REQUIRED)
find_package(ZLIB REQUIRED)
find_package(Qt6Keychain REQUIRED)

# pkg-config packages become targets named PkgConfig::NAME.
foreach(package IN ITEMS xcb xcb-randr xcb-xfixes xcb-shm xcb-composite xcb-xinput xcb-record xcb-res xcb-shape
                         xcb-dpms xcb-keysyms xkbcommon-x11 gio-unix-2.0 libavcodec libavformat libavutil libheif
                         libisal libpulse libswresample)
  pkg_check_modules(${package} REQUIRED IMPORTED_TARGET ${package})
endforeach()

# Symbols: Debian's package bootstrap-icons
find_path(SYMBOL_DRAWINGS plus-lg.svg PATHS /usr/share/bootstrap-icons/svg REQUIRED)

# Speech recognition. The package's pkg-config file names folders that don't exist.
find_path(POCKETSPHINX_HEADERS pocketsphinx.h PATH_SUFFIXES pocketsphinx REQUIRED)
find_library(POCKETSPHINX pocketsphinx REQUIRED)
find_library(SPHINXBASE sphinxbase REQUIRED)
