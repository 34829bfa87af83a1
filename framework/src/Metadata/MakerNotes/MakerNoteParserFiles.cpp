/*
 * Chooses the factory for a camera by a JSON document that is looked up by make and model. The
 * text under "MakerNote" names the codec, and the factory of that codec gets the whole parsed
 * document.
 */
#include "Metadata/MakerNotes/MakerNoteParserFiles.h"

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/CameraDocument.h"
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
    const auto file = ReadCameraDocument(dataFolder_ + "/MakerNote/MN_", id.make, id.model, kFunction);
    // Null is no error here: MakerNoteParserProvider then asks its next provider.
    if (!file) return nullptr;
    nlohmann::json document;
    std::string codec;
    try
    {
        document = nlohmann::json::parse(file->text);
        // A missing key throws out_of_range, which has its own handler below, so that the log
        // tells it from a syntax error.
        codec = document.at("MakerNote").get<std::string>();
    }
    catch (const nlohmann::json::parse_error& error)
    {
        return FailFmt<nullptr>("{}::{} : Error parsing json file {} : {}", kFunction, __LINE__, file->path,
                                error.what());
    }
    catch (const nlohmann::json::out_of_range& error)
    {
        return FailFmt<nullptr>("{}::{} : Error getting MakerNote from json file {} : {}", kFunction,
                                __LINE__, file->path, error.what());
    }
    LogInfoFmt("{}::{} : Creating Codec {} from file {}.", kFunction, __LINE__, codec, file->path);
    if (codec == "DJI") return std::make_shared<MakerNoteParserFactory_DJI>(document);
    if (codec == "Sony") return std::make_shared<MakerNoteParserFactory_Sony>(document);
    // Throwing, unlike null, keeps the search from going on to the built-in factory when the
    // document names an unknown codec.
    throw std::runtime_error("Unknown maker note codec from file: " + codec);
}

}  // namespace Vyk
