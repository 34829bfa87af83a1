/*
 * Finds the calibration modules that fit the body, lens and settings recorded in an image's
 * metadata. GetMatchingModules turns away unsupported bodies and plain linear DNGs, then passes
 * the body's name and the shooting parameters to CreateCAFIdsArray. That method queries the
 * database in stages: body and raw state, lens name, lens identifier, and finally the lens ranges.
 * A later stage runs only while nothing has been found. The first two stages accept only a single
 * module, while the last two may yield several. The resulting identifiers are normalized, unique
 * and sorted.
 */
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Core/Calibration/CafList.h>
#include <Vyk/Foundation/Threads/Locks.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/MakerNotes/LensParams.h>

#include "Cameras/FindCameraBody.h"
#include "Core/Calibration/CalibrationQuery.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Vyk
{

/// Where the bodies of some makers are matched in another way.
struct CafExceptions
{
    // Unidentified Sony bodies are left out of the wide tolerance, and one Samsung body is treated
    // like those of Pentax.
    explicit CafExceptions(BodyType body)
        : lensIdStandsForFocal(IsBodyOfMaker(body, MakerType::Pentax) || body == SamsungGX20),
          wideApertureTolerance(IsBodyOfMaker(body, MakerType::Sony) && body != UnidentifiedSony),
          bodyFallback(std::ranges::count(kBodiesWithoutLensData, body) != 0)
    {
    }

    static constexpr BodyType kBodiesWithoutLensData[] = {SamsungNX10,  SamsungNX100,  SamsungNX200,
                                                          SamsungNX20,  SamsungNX11,   SamsungNX300,
                                                          SamsungNX210, SamsungNX1000, SamsungNX1100};

    bool lensIdStandsForFocal;   ///< one lens records no focal length
    bool wideApertureTolerance;  ///< when lenses share an identifier
    bool bodyFallback;           ///< without lens data, every module of the body matches
};

namespace
{

using Ids = std::vector<std::string>;

constexpr const char* kOperation = "Vyk::CAFList::GetMatchingModules";

// Logs at debug level and returns false, so that a check can log and leave in one statement.
template <class... Arguments>
bool NoMatch(const char* format, const Arguments&... arguments)
{
    LogDebugFmt(format, arguments...);
    return false;
}

// The status affects only the log. Matching goes on with whatever tags are present.
void LogMakerNoteStatus(const Exif& exif)
{
    bool known = false;
    const unsigned int status = exif.GetValue(Exif::kMetaDataVykIsMakerNoteLoadedKey).AsUnsignedInt(&known);
    if (!known) LogDebugFmt("MakerNote was NOT attempted to be parsed. CAFMatching may fail.");
    if (status != 1) LogDebugFmt("MakerNote parsing failed. CAFMatching may fail as well.");
}

/// What the index calls the body. A body that is described by a file brings its own name.
std::optional<std::string> GetBodyIdentifier(BodyType type, const VYKExif& exif)
{
    const std::string name = BodyNameFromBodyType(type);
    // Types without a name of their own share the name of the unknown type, so comparing names
    // catches all of them. Only then is the body looked up from the metadata.
    if (name != BodyNameFromBodyType(UnknownOrUndefined)) return name;
    const ICameraBody* const body = FindCameraBody(exif);
    return body ? std::optional(body->GetCafBodyIdentifier()) : std::nullopt;
}

CafImageParams ReadImageParams(const Exif& exif)
{
    CafImageParams params;
    params.isRaw = exif.GetValue(Exif::kMetaDataVykIsRawKey).AsBool();

    const Value lens = exif.GetValue(Exif::kMetaDataVykLensInfoKey);
    // The four values are the shortest and longest focal length, then the widest aperture at each.
    // A lens of 18 to 55 mm with f/3.5 to f/5.6 is stored as 18, 55, 3.5, 5.6. With any other
    // count the ranges keep their defaults.
    if (const ValueArray& ranges = lens.AsValueArray(); ranges.Count() == 4)
    {
        params.minFocal = ranges[0].As<float>();
        params.maxFocal = ranges[1].As<float>();
        params.apertureAtMinFocal = ranges[2].As<float>();
        params.apertureAtMaxFocal = ranges[3].As<float>();
    }

    params.focal = exif.GetValue(Exif::kMetaDataVykFocalLengthKey).AsDouble();
    // Zero counts as not recorded, so the second tag is tried. If that gives zero too,
    // CreateCAFIdsArray rejects the image, save for its one exception.
    if (params.focal == 0) params.focal = exif.GetValue(Exif::kMetaDataFocalLengthKey).AsDouble();
    params.fNumber = exif.GetValue(Exif::kMetaDataApertureKey).AsDouble();

    Value apex = exif.GetValue(Exif::kMetaDataMaxApertureKey);
    if (!apex.IsValid()) apex = exif.GetValue(Exif::kMetaDataMaxApertureAlternateKey);
    // The tag holds an APEX value, and the f-number is 2 to the power of half of it: 4 gives f/4,
    // and 3 gives about f/2.83.
    params.apexAperture = std::exp2(apex.AsDouble() / 2);

    params.lensId = exif.GetValue(Exif::kMetaDataLensIDKey).AsString();
    params.lensName = exif.GetValue(Exif::kMetaDataLensNameKey).AsString();
    return params;
}

/// A statement that fails selects nothing.
Ids Select(SQLite& database, const SqlStatement& statement)
{
    database.Execute(statement);
    Ids ids;
    for (const SQLite::Row& row : database.GetResults())
        ids.push_back(row.front());
    return ids;
}

// Revisions that normalize to the same identifier collapse in the set, which also sorts the
// result.
Ids WithoutRevisions(const Ids& ids)
{
    std::set<std::string> sorted;
    for (const std::string& id : ids)
        sorted.insert(CAFList::NormalizeCAFId(id));
    return {sorted.begin(), sorted.end()};
}

/// Revisions of one module count as one.
Ids SelectIfUnique(SQLite& database, const SqlStatement& statement)
{
    // Several modules are treated like none, so the caller moves on to the next stage instead of
    // guessing.
    const Ids ids = WithoutRevisions(Select(database, statement));
    return ids.size() == 1 ? ids : Ids();
}

// Expects four numbers in the first cells and the module's identifier in the last. A cell that
// does not begin with a number discards the whole lens.
std::optional<SLensInfo> ToLens(const SQLite::Row& row)
{
    std::array<float, 4> ranges{};
    for (std::size_t i = 0; i < ranges.size(); ++i)
    {
        const std::string& cell = row[i];
        // std::from_chars does not skip leading blanks, so this does: for " 18.0" parsing starts
        // at the 1. In a blank cell the start equals the end, and parsing fails as it should. Text
        // after the number is ignored.
        const char* const start = cell.data() + std::min(cell.find_first_not_of(" \t"), cell.size());
        if (std::from_chars(start, cell.data() + cell.size(), ranges[i]).ec != std::errc()) return {};
    }
    SLensInfo lens{row.back(), {}};
    lens.SetParams(ranges[0], ranges[1], ranges[2], ranges[3]);
    return lens;
}

/// Of modules whose lenses share an identifier, keeps those that fit the shot best, if any does.
bool KeepSuitableCAFIds(SQLite& database, Ids& ids, const std::string& body, const CafImageParams& params,
                        bool wideTolerance)
{
    // A failed statement ends the whole match, because the caller returns false without touching
    // its output.
    if (!database.Execute(
            CalibrationQuery::ForGettingLensesParams(body, ids, params.focal, params.apexAperture)))
        return false;
    std::vector<SLensInfo> lenses;
    for (const SQLite::Row& row : database.GetResults())
        if (const std::optional<SLensInfo> lens = ToLens(row)) lenses.push_back(*lens);

    lenses = FindLensesMatchingParams(lenses, static_cast<float>(params.focal),
                                      static_cast<float>(params.apexAperture), wideTolerance);
    // If no lens fits, the candidates stay as they were, so the result is ambiguous rather than
    // empty. Otherwise the names that ToLens took from the last column replace them.
    if (!lenses.empty()) ids.clear();
    for (const SLensInfo& lens : lenses)
        ids.push_back(lens.name);
    return true;
}

}  // namespace

bool CAFList::GetMatchingModules(const Exif& exif, std::vector<std::string>& ids) const
{
    const VYKExif& tags = *exif.GetInternalExif();
    const BodyType type = GetBodyType(&tags);
    if (type == UnknownOrUndefined) return NoMatch("No Caf matching for unsupported camera !");
    // Enhanced DNGs are linear as well, but they still go through matching.
    if (const DngPropertyID dng(tags); IsLinearDngImage(dng) && !IsEnhancedDngImage(dng))
        return NoMatch("{} - Skipping Caf matching for linear DNG.", kOperation);
    LogMakerNoteStatus(exif);

    const std::optional<std::string> body = GetBodyIdentifier(type, tags);
    if (!body) return FailFmt("{} - No identification of the body possible.", kOperation);
    return CreateCAFIdsArray(ids, *body, ReadImageParams(exif), CafExceptions(type));
}

/// Tries the most specific evidence first.
bool CAFList::CreateCAFIdsArray(std::vector<std::string>& ids, const std::string& body,
                                const CafImageParams& params, const CafExceptions& exceptions) const
{
    using namespace CalibrationQuery;
    constexpr float kUnknownUpTo = 0.005f;
    // Only bodies with this exception may lack a focal length, and only if the lens identifier
    // contains this text.
    const bool needsNoFocal =
        exceptions.lensIdStandsForFocal && params.lensId.find("8 18") != std::string::npos;
    // Values up to 0.005 count as missing: 0.004 is rejected and 0.01 passes. The negated
    // comparison also rejects NaN, which "<=" would let through.
    if (!(params.focal > kUnknownUpTo) && !needsNoFocal) return NoMatch("No focal length information!");
    if (!(params.fNumber > kUnknownUpTo)) return NoMatch("No aperture information!");

    // One lock spans all stages. LoadDB replaces the database object, so the reference below is
    // valid only while the lock is held.
    const ScopeLocker lock(CriticalSection());
    SQLite& database = *database_;
    Ids found = SelectIfUnique(database, ForCheckingBodyAndBridge(body, params.isRaw));
    if (found.empty() && !params.lensName.empty())
        found = SelectIfUnique(database, ForCheckingExtendedParamsAndLensName(body, params));
    if (found.empty() && !params.lensId.empty())
    {
        found = Select(database, ForCheckingExtendedParamsAndLensId(body, params));
        // Revisions have not been merged yet, so two revisions of one module also lead to this
        // filter.
        if (found.size() > 1 &&
            !KeepSuitableCAFIds(database, found, body, params, exceptions.wideApertureTolerance))
            return false;
    }
    // The last stage needs lens ranges to compare, or a listed body whose image names no lens.
    if (found.empty() && (params.HasLensRanges() || (exceptions.bodyFallback && params.lensId.empty())))
        found = Select(database, ForCheckingExtendedParams(body, params));

    // The output is assigned only here. Earlier exits leave the caller's list alone, while a
    // search that finds nothing empties it.
    ids = WithoutRevisions(found);
    return !ids.empty() || NoMatch("No Caf ID found in cafs data base !");
}

}  // namespace Vyk
