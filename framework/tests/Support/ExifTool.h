#pragma once

#include <string>

#include <gtest/gtest.h>

namespace VykTest
{

/// What exiftool writes for these arguments; empty where it is not installed.
std::string RunExifTool(const std::string& arguments);

}  // namespace VykTest

#define VYK_SKIP_WITHOUT_EXIFTOOL() \
    if (VykTest::RunExifTool("-ver").empty()) GTEST_SKIP() << "There is no exiftool."
