/*
 * Locates sample images on disk for tests. The other two functions build on SamplesFolder, which
 * reads the environment anew at each call and answers with an empty path when there is no such
 * folder.
 */
#include "Support/Samples.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

namespace VykTest
{

namespace fs = std::filesystem;

fs::path SamplesFolder()
{
    const char* chosen = std::getenv("VYK_SAMPLES");
    const fs::path folder = chosen ? fs::path(chosen) : fs::path(VYK_PROJECT_FOLDER) / "../shared/samples";
    // canonical throws for a path that does not exist, so the check comes first.
    return fs::is_directory(folder) ? fs::canonical(folder) : fs::path();
}

fs::path Sample(const std::string& relativePath)
{
    const fs::path path = SamplesFolder() / relativePath;
    return fs::exists(path) ? path : fs::path();
}

std::vector<fs::path> SamplesIn(const std::string& folder, const std::vector<std::string>& extensions)
{
    std::vector<fs::path> files;
    const fs::path top = SamplesFolder();
    if (top.empty()) return files;
    for (const auto& entry : fs::recursive_directory_iterator(top / folder))
    {
        // Lowering the extension lets a file named a.TIF match ".tif".
        std::string extension = entry.path().extension().string();
        std::transform(extension.begin(), extension.end(), extension.begin(),
                       [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
        const bool wanted = extensions.empty() ||
                            std::find(extensions.begin(), extensions.end(), extension) != extensions.end();
        if (entry.is_regular_file() && wanted) files.push_back(entry.path());
    }
    // Directory iteration has no specified order; sorting makes the result repeatable.
    std::sort(files.begin(), files.end());
    return files;
}

}  // namespace VykTest
