# The headers only declare the types of these two; a host that uses them includes their headers.
include(CMakeFindDependencyMacro)
find_dependency(nlohmann_json)
find_dependency(tl-expected)

include(${CMAKE_CURRENT_LIST_DIR}/VykFrameworkTargets.cmake)
