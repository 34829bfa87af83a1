include(GNUInstallDirs)
include(CMakePackageConfigHelpers)

install(TARGETS VykFramework EXPORT VykFrameworkTargets)
install(DIRECTORY include/Vyk DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})

set(package_folder ${CMAKE_INSTALL_LIBDIR}/cmake/VykFramework)
install(EXPORT VykFrameworkTargets NAMESPACE Vyk:: DESTINATION ${package_folder})
write_basic_package_version_file(${CMAKE_CURRENT_BINARY_DIR}/VykFrameworkConfigVersion.cmake
                                 COMPATIBILITY SameMajorVersion)
install(FILES cmake/VykFrameworkConfig.cmake ${CMAKE_CURRENT_BINARY_DIR}/VykFrameworkConfigVersion.cmake
        DESTINATION ${package_folder})

# The package finds its folders from where it lies, so the prefix may still change when it is installed.
file(RELATIVE_PATH VYK_PREFIX_FROM_PC /${CMAKE_INSTALL_LIBDIR}/pkgconfig /)
configure_file(cmake/VykFramework.pc.in VykFramework.pc @ONLY)
install(FILES ${CMAKE_CURRENT_BINARY_DIR}/VykFramework.pc DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
