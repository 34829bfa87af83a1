/*
 * Gives a test its own folder on disk and moves whole files to and from strings, in binary mode so
 * that no byte is translated.
 */
#include "Support/TemporaryFolder.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace VykTest
{

TemporaryFolder::TemporaryFolder()
{
    // mkdtemp replaces the six X in place, so it needs a writable string that holds the final name
    // afterwards.
    std::string pattern = (std::filesystem::temp_directory_path() / "vyk-test-XXXXXX").string();
    if (!mkdtemp(pattern.data())) throw std::runtime_error("cannot make a temporary folder");
    path_ = pattern;
}

TemporaryFolder::~TemporaryFolder()
{
    // The overload with an error code reports file system errors without throwing out of the
    // destructor.
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
}

std::string ReadFile(const std::filesystem::path& path)
{
    std::ifstream stream(path, std::ios::binary);
    if (!stream) throw std::runtime_error("cannot read " + path.string());
    return {std::istreambuf_iterator<char>(stream), {}};
}

void WriteFile(const std::filesystem::path& path, const std::string& content)
{
    std::ofstream stream(path, std::ios::binary);
    stream.write(content.data(), static_cast<std::streamsize>(content.size()));
    if (!stream) throw std::runtime_error("cannot write " + path.string());
}

}  // namespace VykTest
