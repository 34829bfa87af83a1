/*
 * Compares how fast Vyk and Exiv2 read the metadata of the same sample files. The list is made
 * before the timing starts and holds just the files that both libraries can read, so neither side
 * gets ahead by giving up on a file. A timed pass then reads the whole list with one library.
 */
#include <Vyk/Foundation/Log/Log.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Support/Ratio.h"

#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include <exiv2/exiv2.hpp>

namespace fs = std::filesystem;

namespace
{

bool Read(const std::string& path) { return Vyk::Exif().Load(path, {}, nullptr, nullptr); }

// Exiv2 reports failures as exceptions. They become false here, so that both readers fit the
// function pointer that readAll takes.
bool ReadWithExiv2(const std::string& path)
{
    try
    {
        const auto image = Exiv2::ImageFactory::open(path);
        image->readMetadata();
        return true;
    }
    catch (const Exiv2::Error&)
    {
        return false;
    }
}

/// The sample images that both libraries can read. The environment variable VYK_SAMPLES names their folder.
std::vector<std::string> ListFiles()
{
    const char* const chosen = std::getenv("VYK_SAMPLES");
    std::vector<std::string> files;
    // The iterator throws if the folder does not exist. Exiv2 is asked only about files that Vyk
    // has read.
    for (const auto& entry : fs::recursive_directory_iterator(chosen ? chosen : VYK_SAMPLES_FOLDER))
        if (entry.is_regular_file() && Read(entry.path()) && ReadWithExiv2(entry.path()))
            files.push_back(entry.path());
    return files;
}

void ReadExif(benchmark::State& state)
{
    Vyk::SetCurrentLogger(nullptr);
    Exiv2::LogMsg::setLevel(Exiv2::LogMsg::mute);
    const std::vector<std::string> files = ListFiles();
    const auto readAll = [&files](bool (*read)(const std::string&)) {
        for (const std::string& file : files)
            read(file);
    };
    CompareTimes(
        state, [&] { readAll(Read); }, [&] { readAll(ReadWithExiv2); });
    state.counters["files"] = static_cast<double>(files.size());
}

}  // namespace

BENCHMARK(ReadExif)->UseManualTime()->Unit(benchmark::kMillisecond);
