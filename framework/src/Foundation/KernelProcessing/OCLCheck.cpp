#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/KernelProcessing/OCLCheck.h>

#include <filesystem>

std::string GetOCLCheckPath(const std::string& path)
{
    if (!path.empty()) return path;
    return std::filesystem::path(Vyk::GetExePath()).replace_filename("oclcheck.exe").string();
}

std::string GetOCLCheckCacheFile(const std::string& path) { return path.empty() ? "./oclcheck.cache" : path; }
