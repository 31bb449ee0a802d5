# Everything that the system calls but doesn't build.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(fmt REQUIRED)
find_package(Eigen3 3.4 REQUIRED NO_MODULE)
find_package(nlohmann_json 3.11 REQUIRED)
find_package(Qt6 6.4 REQUIRED COMPONENTS Core DBus Gui Network Widgets)
find_package(QCoro6 REQUIRED COMPONENTS Core)

function(z_pkgconfig nazwa)
  pkg_check_modules(${nazwa}_pc REQUIRED IMPORTED_TARGET ${ARGN})
  add_library(${nazwa} INTERFACE)
  target_link_libraries(${nazwa} INTERFACE PkgConfig::${nazwa}_pc)
endfunction()

z_pkgconfig(ffmpeg libavformat libavcodec libavfilter libswresample libavutil)
z_pkgconfig(fftw fftw3 fftw3f)
z_pkgconfig(icu icu-uc)
z_pkgconfig(sodium libsodium)
z_pkgconfig(openssl libcrypto)
z_pkgconfig(curl libcurl)
z_pkgconfig(secret libsecret-1)
z_pkgconfig(pulse libpulse)
z_pkgconfig(klawiatura xcb xkbcommon)

# ONNX Runtime has no Debian package. Its library travels in the runnable folder.
add_library(onnxruntime SHARED IMPORTED)
set_target_properties(onnxruntime PROPERTIES
  IMPORTED_LOCATION ${MURAVEL_ONNXRUNTIME}/lib/libonnxruntime.so.1
  IMPORTED_SONAME libonnxruntime.so.1
  INTERFACE_INCLUDE_DIRECTORIES ${MURAVEL_ONNXRUNTIME}/include)
file(COPY ${MURAVEL_ONNXRUNTIME}/lib/libonnxruntime.so.1 DESTINATION ${MURAVEL_FOLDER})
