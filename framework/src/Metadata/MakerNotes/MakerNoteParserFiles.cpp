#include "Metadata/MakerNotes/MakerNoteParserFiles.h"

#include <Vyk/Foundation/FileSystem.h>

#include "Foundation/FrameworkLog.h"
#include "Metadata/MakerNotes/DjiParserFactory.h"
#include "Metadata/MakerNotes/SonyParserFactory.h"

#include <stdexcept>

#include <nlohmann/json.hpp>

namespace Vyk
{

std::shared_ptr<IMakerNoteParserFactory> MakerNoteParserFromFileFactoryProvider::GetFactory(
    const MakerNoteIdentifier& id)
{
    constexpr const char* kFunction = "Vyk::MakerNoteParserFromFileFactoryProvider::GetFactory";
    // The names come from an image, which must not choose the folder.
    const std::string name = "MN_" + id.make + "_" + id.model + ".json";
    const std::string path = dataFolder_ + "/MakerNote/" + name;
    if (name.find_first_of("/\\") != std::string::npos || !IsExistingFile(path)) return nullptr;

    std::string text;
    if (!ReadFileIntoString(path, text))
    {
        LogErrorFmt("{}::{} : Error reading file {}", kFunction, __LINE__, path);
        return nullptr;
    }
    nlohmann::json document;
    std::string codec;
    try
    {
        document = nlohmann::json::parse(text);
        codec = document.at("MakerNote").get<std::string>();
    }
    catch (const nlohmann::json::parse_error& error)
    {
        LogErrorFmt("{}::{} : Error parsing json file {} : {}", kFunction, __LINE__, path, error.what());
        return nullptr;
    }
    catch (const nlohmann::json::out_of_range& error)
    {
        LogErrorFmt("{}::{} : Error getting MakerNote from json file {} : {}", kFunction, __LINE__, path,
                    error.what());
        return nullptr;
    }
    LogInfoFmt("{}::{} : Creating Codec {} from file {}.", kFunction, __LINE__, codec, path);
    if (codec == "DJI") return std::make_shared<MakerNoteParserFactory_DJI>(document);
    if (codec == "Sony") return std::make_shared<MakerNoteParserFactory_Sony>(document);
    throw std::runtime_error("Unknown maker note codec from file: " + codec);
}

}  // namespace Vyk
