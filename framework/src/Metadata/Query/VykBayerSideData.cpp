/*
 * Keeps a dictionary of side data together with a root folder in one Exif tag, written as the text
 * of a Lua table. In the tag the root folder is an entry of the dictionary; in memory it is a
 * field of its own. LoadFrom takes that entry out, WriteTo puts it back, and ResolvePath resolves
 * relative paths against it.
 */
#include <Vyk/Foundation/Files/PathResolution.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/VykBayerSideData.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/LuaText.h"
#include "Metadata/Exif/TagPaths.h"

#include <string_view>

namespace
{

constexpr const char* kRootFolderKey = "__rootFolderPath__";

}  // namespace

bool VykBayerSideData::LoadFrom(const VYKExif& exif)
{
    constexpr const char* kFunction = "VykBayerSideData::LoadFrom";
    // A missing tag is no error. The object is emptied, so nothing from an earlier load remains.
    if (!exif.HasTag(Tags::kVykBayerSideData))
    {
        *this = {};
        return true;
    }
    if (exif.GetTagType(Tags::kVykBayerSideData) != kPropertyTypeAscii)
        return Vyk::FailFmt("{}: Side data tag has unexpected type", kFunction);
    const std::string text = exif.GetTagValue(Tags::kVykBayerSideData).AsCStr();
    if (text.empty()) return false;
    // The text is only the right side of an assignment. The prefix gives the table a global name
    // under which it can be fetched.
    const Vyk::Value value = Vyk::ReadLuaGlobal("sideData = " + text, "sideData");
    if (value.Type() != Vyk::ValueType::Dictionary)
        return Vyk::FailFmt("{}: Invalid side data dictionary: '{}'", kFunction, text);
    // From here on the fields are replaced, even if the root folder turns out to be missing and
    // the result is false. The earlier failures leave the object as it was.
    dictionary_ = value.AsDictionary();
    bool hasRootFolder = false;
    rootFolderPath_ = dictionary_.GetValueForKey(kRootFolderKey).AsCStr(&hasRootFolder);
    if (hasRootFolder)
        dictionary_.RemoveValueForKey(kRootFolderKey);
    else
        Vyk::LogErrorFmt("{}: Side data dictionary must contain a valid '{}' key", kFunction, kRootFolderKey);
    return hasRootFolder;
}

bool VykBayerSideData::WriteTo(VYKExif& exif) const
{
    // The entry is added to a copy, so that dictionary_ itself never holds the reserved key.
    Vyk::Dictionary stored = dictionary_;
    stored.SetValueForKey(kRootFolderKey, rootFolderPath_);
    if (exif.SetTagValue(Tags::kVykBayerSideData, stored.StringRepr())) return true;
    return Vyk::FailFmt("{}: failed to set tag {}.", "VykBayerSideData::WriteTo",
                        Tags::kVykBayerSideData.ToString());
}

std::string VykBayerSideData::ResolvePath(const std::string& path) const
{
    return Vyk::ToFileSystem(Vyk::ResolveRelativePathWithInternalConvention(
        Vyk::FromFileSystem(path), Vyk::FromFileSystem(rootFolderPath_), true));
}
