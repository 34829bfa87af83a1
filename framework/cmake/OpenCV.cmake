# Debian keeps OpenCV's own CMake package in libopencv-dev, which brings all modules and some hundred megabytes.
find_path(VYK_OPENCV_INCLUDE_DIR opencv2/imgproc.hpp PATH_SUFFIXES opencv4 REQUIRED)
find_library(VYK_OPENCV_CORE opencv_core REQUIRED)
find_library(VYK_OPENCV_IMGPROC opencv_imgproc REQUIRED)
