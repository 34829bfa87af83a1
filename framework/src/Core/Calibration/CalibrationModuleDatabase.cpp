/*
 * Answers questions about calibration modules from an index that Load has to open first. Most
 * calls go straight to index_; those that describe modules turn its rows, keyed by column alias,
 * into dictionaries keyed by ModuleInfoKeys. A single module and the full list share
 * ConvertModuleInfos, so both yield the same keys.
 */
#include <Vyk/Core/Calibration/CalibrationModuleDatabase.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace Vyk
{

namespace
{

using Keys = ModuleInfoKeys;

// The result is a single path component: an id that holds a slash, a backslash or a NUL gives an
// empty string, which callers take as "no file name".
std::string FileNameOf(const Dictionary& row)
{
    const std::string id = row["cid"].AsString();
    const bool isWhole = row["cid"] == Value(id);  // AsString stops at a NUL
    return isWhole && id.find_first_of("/\\") == std::string::npos ? id + ".caf" : std::string();
}

void ConvertThumbnailId(const std::string& text, Dictionary& info)
{
    // from_chars leaves the 0 in place when the text does not start with a digit or the number
    // overflows, so the test for 0 catches both. Leading digits are enough: "12x" gives 12.
    unsigned int id = 0;
    std::from_chars(text.data(), text.data() + text.size(), id);
    if (id == 0 || id == std::numeric_limits<unsigned int>::max())
        return LogErrorFmt("{}: failed to convert a string thumbnail id value to an uint",
                           "ConvertModuleInfos");
    info.SetValueForKey(Keys::kModuleLensThumbnailId, id);
}

void ConvertModuleInfos(const Dictionary& row, Dictionary& info)
{
    char version = 0;
    unsigned int revision = 0;
    // An id that cannot be parsed leaves the version and revision keys unset; the other keys are
    // still filled in.
    if (CAFList::ParseCAFId(row["cid"].AsString(), nullptr, &version, &revision))
    {
        info.SetValueForKey(Keys::kModuleVersion, std::string(1, version));
        info.SetValueForKey(Keys::kModuleRevision, revision);
    }
    info.SetValueForKey(Keys::kModuleBodyBrand, row["maker"]);
    info.SetValueForKey(Keys::kModuleBodyName, row["model"]);
    info.SetValueForKey(Keys::kModuleBodyIdentifier, row["bid"]);
    info.SetValueForKey(Keys::kModuleBodyType, static_cast<int>(BodyNameToBodyType(row["bid"].AsCStr())));
    info.SetValueForKey(Keys::kModuleLensName, row["lens"]);
    info.SetValueForKey(Keys::kModuleDescription, fmt::format("{} {} + {}", row["maker"].AsCStr(),
                                                              row["model"].AsCStr(), row["lens"].AsCStr()));
    // Any text other than "0" counts as true, an empty one too.
    info.SetValueForKey(Keys::kBridge, row["bridge"].AsString() != "0");
    if (const Value& id = row["lensthumbnailid"]; id.IsValid()) ConvertThumbnailId(id.AsString(), info);
    if (const std::string name = FileNameOf(row); !name.empty())
        info.SetValueForKey(Keys::kModuleFileName, name);
}

}  // namespace

bool CalibrationModuleDatabase::Load(const std::string& path) { return index_.LoadDB(path); }

std::string CalibrationModuleDatabase::GetVersion() const { return index_.GetVersion(); }

std::string CalibrationModuleDatabase::GetVersion(const std::string& path)
{
    return CAFList(path).GetVersion();
}

bool CalibrationModuleDatabase::CheckIfDBContainsLensThumb() const
{
    return index_.CheckIfDBContainsLensThumb();
}

bool CalibrationModuleDatabase::GetAvailableModules(std::vector<std::string>* ids) const
{
    return (ids && index_.GetAvailableModules(*ids)) ||
           FailFmt("{} failed", "Vyk::CalibrationModuleDatabase::GetAvailableModules");
}

bool CalibrationModuleDatabase::GetMatchingModules(const Exif& exif, std::vector<std::string>* ids) const
{
    return ids && index_.GetMatchingModules(exif, *ids);
}

bool CalibrationModuleDatabase::IsModuleOutOfDate(const std::string& id) const
{
    return index_.IsProfileOutOfDate(id);
}

// An empty row means that the index does not know the id; info is then left untouched.
bool CalibrationModuleDatabase::GetModuleInfo(const std::string& id, Dictionary* info) const
{
    if (!info) return false;
    const Dictionary row = index_.GetModuleInfo(id);
    if (row.Empty()) return false;
    ConvertModuleInfos(row, *info);
    return true;
}

bool CalibrationModuleDatabase::GetModulesInfos(std::vector<Dictionary*>* infos) const
{
    if (!infos) return false;
    std::vector<Dictionary> rows = index_.GetModulesInfos();
    // Reserving first means that push_back cannot reallocate and throw, which would lose the
    // dictionary just created. The new entries follow those already in the list, and the caller
    // has to delete them.
    infos->reserve(infos->size() + rows.size());
    for (Dictionary& row : rows)
    {
        infos->push_back(new Dictionary{{kModuleId, row["cid"]}});
        ConvertModuleInfos(row, *infos->back());
        row = Dictionary();  // or both would fill the memory
    }
    // The loop empties the rows but does not remove them, so this still tells whether the index
    // returned some.
    return !rows.empty();
}

std::vector<std::string> CalibrationModuleDatabase::GetModuleFileNames(const std::string& id) const
{
    std::vector<std::string> names;
    for (const Dictionary& revision : index_.GetRevisions(id))
        if (std::string name = FileNameOf(revision); !name.empty()) names.push_back(std::move(name));
    // Puts the highest revision first: 2, 5 and 3 become 5, 3, 2. A name that yields no revision
    // counts as 0 and goes last, and equal revisions keep the order of the index.
    std::ranges::stable_sort(names, std::greater(), [](const std::string& name) {
        unsigned int revision = 0;
        CAFList::ParseCAFId(name, nullptr, nullptr, &revision);
        return revision;
    });
    return names;
}

}  // namespace Vyk
