#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace VykTest
{

/// Folder of the real image files, or an empty path where they are not present.
/// The environment variable VYK_SAMPLES names another one.
std::filesystem::path SamplesFolder();

/// The file below the samples folder, or an empty path.
std::filesystem::path Sample(const std::string& relativePath);

/// All sample files below a folder ("" for all) with one of the extensions (lower case, with dot), sorted.
std::vector<std::filesystem::path> SamplesIn(const std::string& folder,
                                             const std::vector<std::string>& extensions = {});

}  // namespace VykTest

#define VYK_SKIP_WITHOUT_SAMPLES() \
    if (VykTest::SamplesFolder().empty()) GTEST_SKIP() << "The sample images are not present."
