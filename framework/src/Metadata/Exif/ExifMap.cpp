/*
 * Builds one table of known Exif tags, keyed by property path, that tells the key text, value
 * type, count and, for some tags, the matching XMP property. The constant rows are grouped by
 * directory; the constructor joins each directory path with its row tags and then attaches the XMP
 * matches to entries that exist by then. GetTheMap builds the table on first use, and lookups by
 * path and by key text both go through FindEntry. Entries of type 0 can be looked up but are left
 * out of the lists of supported keys and matches.
 */
#include <Vyk/Metadata/Exif/ExifMap.h>
#include <Vyk/Metadata/Exif/PropertyItem.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <span>

namespace Vyk
{

namespace
{

// One tag inside a directory. The number alone does not identify a tag: 1 is kAscii in
// kInteroperabilityRows but kShort in kMakerNoteRows, so it has a meaning only together with the
// path of its Directory.
struct Row
{
    int tag;
    // Zero keeps the entry findable but out of the lists of supported keys and XMP matches.
    std::uint16_t type;
    // Goes into the entry unchanged; the map itself checks no item against it.
    std::uint32_t count;
};

// Ties a set of rows to the path they hang under. The span only refers to the rows, so they have
// to outlive it, as the static arrays below do.
struct Directory
{
    VYKPropertyID path;
    std::span<const Row> rows;
};

// Adds an XMP property to a tag. The path must also come out of kDirectories, since the
// constructor looks it up and does not create it.
struct XmpRow
{
    VYKPropertyID path;
    URI ns;
    const char* property;
};

constexpr std::uint16_t kByte = kPropertyTypeByte;
constexpr std::uint16_t kAscii = kPropertyTypeAscii;
constexpr std::uint16_t kShort = kPropertyTypeShort;
constexpr std::uint16_t kLong = kPropertyTypeLong;
constexpr std::uint16_t kRational = kPropertyTypeRational;
constexpr std::uint16_t kUndefined = kPropertyTypeUndefined;
constexpr std::uint16_t kSShort = kPropertyTypeSShort;
constexpr std::uint16_t kSLong = kPropertyTypeSLong;
constexpr std::uint16_t kSRational = kPropertyTypeSRational;
constexpr std::uint16_t kFloat = kPropertyTypeFloat;
constexpr std::uint16_t kDouble = kPropertyTypeDouble;

// A tag should occur once per directory: emplace keeps the first row and drops a later one without
// a message. The rows stand in ascending order, which makes a duplicate easy to spot.
constexpr Row kMainRows[] = {
    {254, kLong, 1},        {255, kShort, 1},       {256, kLong, 0},        {257, kLong, 0},
    {258, kShort, 0},       {259, kShort, 0},       {262, kShort, 0},       {270, kAscii, 0},
    {271, kAscii, 0},       {272, kAscii, 0},       {273, kLong, 0},        {274, kShort, 0},
    {277, kShort, 0},       {278, kLong, 0},        {279, kLong, 0},        {282, kRational, 0},
    {283, kRational, 0},    {284, kShort, 0},       {296, kShort, 0},       {305, kAscii, 0},
    {306, kAscii, 0},       {315, kAscii, 0},       {317, kShort, 0},       {318, kRational, 0},
    {319, kRational, 6},    {322, kShort, 0},       {323, kShort, 0},       {324, kLong, 0},
    {325, kLong, 0},        {330, kLong, 0},        {338, kShort, 0},       {339, kShort, 0},
    {513, kLong, 0},        {514, kLong, 0},        {531, kShort, 0},       {700, kByte, 0},
    {18246, kShort, 0},     {18249, kShort, 0},     {33422, kByte, 4},      {33432, kAscii, 0},
    {33723, kUndefined, 0}, {34377, kByte, 0},      {34665, kLong, 0},      {34675, kUndefined, 0},
    {34853, kLong, 1},      {40092, kByte, 0},      {50721, kSRational, 9}, {50722, kSRational, 9},
    {50723, kSRational, 9}, {50724, kSRational, 9}, {50727, kRational, 3},  {50730, kSRational, 1},
    {50740, kUndefined, 0}, {50778, kShort, 1},     {50779, kShort, 1},     {50932, kAscii, 0},
    {50936, kAscii, 1},     {50937, kLong, 3},      {50938, kFloat, 0},     {50939, kFloat, 0},
    {50940, kFloat, 0},     {50964, kSRational, 9}, {50965, kSRational, 9}, {50981, kLong, 3},
    {50982, kFloat, 0},     {51008, kUndefined, 0}, {51041, kDouble, 0},    {51107, kLong, 1},
    {51108, kLong, 1},      {51110, kLong, 1},      {53504, kLong, 0},      {53505, kLong, 0},
    {53506, kLong, 0},      {53507, kLong, 0},      {53759, kLong, 0},      {65006, kAscii, 0}};
// Tag 65006 also closes kMainRows. The two rows stay apart because each is stored under its own
// directory path.
constexpr Row kThumbnailRows[] = {{65006, kAscii, 0}};
constexpr Row kExifRows[] = {
    {33434, kRational, 0},  {33437, kRational, 0},  {34850, kShort, 0},     {34855, kShort, 0},
    {36864, kUndefined, 0}, {36867, kAscii, 0},     {36868, kAscii, 0},     {36880, kAscii, 0},
    {36881, kAscii, 0},     {36882, kAscii, 0},     {37121, kUndefined, 0}, {37377, kSRational, 0},
    {37378, kRational, 0},  {37379, kSRational, 1}, {37380, kSRational, 0}, {37381, kRational, 0},
    {37382, kRational, 1},  {37383, kShort, 0},     {37385, kShort, 0},     {37386, kRational, 0},
    {37500, kUndefined, 0}, {37510, kUndefined, 0}, {37520, kAscii, 0},     {37521, kAscii, 0},
    {37522, kAscii, 0},     {40960, kUndefined, 0}, {40961, kShort, 0},     {40962, kShort, 0},
    {40963, kShort, 0},     {40965, kLong, 0},      {41486, kRational, 0},  {41487, kRational, 0},
    {41488, kShort, 0},     {41495, kShort, 0},     {41728, kUndefined, 0}, {41985, kShort, 0},
    {41986, kShort, 0},     {41987, kShort, 0},     {41988, kRational, 0},  {41989, kShort, 0},
    {41990, kShort, 0},     {41994, kShort, 0},     {42033, kAscii, 0},     {42036, kAscii, 0},
    {42240, kRational, 1}};
constexpr Row kInteroperabilityRows[] = {{1, kAscii, 0}, {2, kUndefined, 0}};
constexpr Row kMakerNoteRows[] = {{1, kShort, 0},  {2, kShort, 0},   {3, kRational, 0}, {4, kShort, 0},
                                  {5, kShort, 0},  {6, kShort, 0},   {7, kAscii, 0},    {8, kRational, 0},
                                  {9, kShort, 0},  {10, kShort, 0},  {11, kShort, 0},   {28, kSShort, 0},
                                  {30, kShort, 1}, {5121, kShort, 1}};
// Hangs under maker note tag 1, so that path is both an entry from kMakerNoteRows and a directory
// here. When the parent holds an array, VYKExif_GetPropertyItem reads tag 20 as the element at
// index 20.
constexpr Row kCameraSettingsRows[] = {{20, kShort, 1}};
constexpr Row kGpsRows[] = {{0, kByte, 0},       {1, kAscii, 0},     {2, kRational, 3},  {3, kAscii, 0},
                            {4, kRational, 3},   {5, kByte, 1},      {6, kRational, 0},  {7, kRational, 0},
                            {8, kAscii, 0},      {9, kAscii, 0},     {10, kAscii, 0},    {11, kRational, 0},
                            {12, kAscii, 0},     {13, kRational, 0}, {14, kAscii, 0},    {15, kRational, 0},
                            {16, kAscii, 0},     {17, kRational, 0}, {18, kAscii, 0},    {19, kAscii, 0},
                            {20, kRational, 0},  {21, kAscii, 0},    {22, kRational, 0}, {23, kAscii, 0},
                            {24, kRational, 0},  {25, kAscii, 0},    {26, kRational, 0}, {27, kUndefined, 0},
                            {28, kUndefined, 0}, {29, kAscii, 0},    {30, kShort, 0},    {31, kRational, 0}};
// Used for two directories, so each row makes two entries: tag 5 is found below 0, 33723, 2 and
// again below 0, 34377, 1028, 2. A change here alters both.
constexpr Row kIptcRows[] = {{4, kAscii, 0},   {5, kAscii, 0},   {12, kAscii, 0},  {15, kAscii, 0},
                             {20, kAscii, 0},  {25, kAscii, 0},  {40, kAscii, 0},  {80, kAscii, 0},
                             {85, kAscii, 0},  {90, kAscii, 0},  {92, kAscii, 0},  {95, kAscii, 0},
                             {100, kAscii, 0}, {101, kAscii, 0}, {103, kAscii, 0}, {105, kAscii, 0},
                             {110, kAscii, 0}, {115, kAscii, 0}, {116, kAscii, 0}, {120, kAscii, 0},
                             {122, kAscii, 0}};
constexpr Row kPhotoshopRows[] = {{1028, kUndefined, 0}, {1035, kUndefined, 0}};
// Row 29 has type 0: FindEntry and GetExifKeyName know it, while GetAllSupportedKeys passes over
// it.
constexpr Row kPrivateRows[] = {
    {0, kLong, 1},       {1, kAscii, 0},     {2, kSLong, 0},     {6, kLong, 1},      {8, kLong, 1},
    {9, kLong, 1},       {11, kLong, 1},     {12, kLong, 1},     {13, kLong, 1},     {17, kLong, 1},
    {19, kLong, 1},      {20, kRational, 0}, {21, kShort, 0},    {22, kRational, 4}, {23, kRational, 1},
    {24, kLong, 1},      {26, kShort, 1},    {27, kLong, 0},     {28, kLong, 0},     {29, 0, 1},
    {30, kUndefined, 0}, {31, kLong, 36},    {32, kLong, 1},     {33, kLong, 0},     {45, kSLong, 1},
    {46, kSLong, 1},     {47, kSShort, 4},   {48, kSLong, 0},    {50, kAscii, 0},    {51, kAscii, 0},
    {52, kAscii, 0},     {53, kLong, 1},     {54, kSShort, 1},   {56, kRational, 1}, {57, kLong, 4},
    {59, kSShort, 4},    {60, kShort, 1},    {61, kRational, 1}, {62, kLong, 0},     {63, kLong, 1},
    {64, kLong, 1},      {66, kByte, 1},     {67, kRational, 1}, {68, kLong, 1},     {69, kAscii, 0},
    {70, kLong, 1},      {71, kShort, 1}};
// No tag here repeats one from kPrivateRows, and the two sets have separate paths. Moving a row
// from one to the other changes the key text of that tag.
constexpr Row kParsedRows[] = {{5, kLong, 1},       {7, kLong, 1},  {10, kShort, 1}, {14, kShort, 0},
                               {18, kSLong, 1},     {25, kLong, 1}, {55, kShort, 1}, {65, kUndefined, 0},
                               {72, kUndefined, 0}, {73, kLong, 1}, {99, kAscii, 0}};
// The three kMinolta sets nest, as they belong to the paths 11, then 11, 0 and 11, 1. Tag 2 of
// kMinoltaRows is therefore another entry than tag 2 of kMinoltaRows1: path 11, 2 against 11, 1,
// 2.
constexpr Row kMinoltaRows0[] = {{1, kShort, 2}};
constexpr Row kMinoltaRows1[] = {{0, kRational, 1}, {1, kRational, 1}, {2, kRational, 1}, {3, kRational, 1}};
constexpr Row kMinoltaRows[] = {{2, kShort, 4}};
constexpr Row kOlympusRows[] = {{1, kLong, 1}};

// A directory may lie inside another, such as 0, 34377, 1028, 2 below tag 1028 of kPhotoshopRows.
// The order of the lines has no effect as long as no two of them produce the same path.
constexpr Directory kDirectories[] = {
    {kMainDirectory, kMainRows},
    {kThumbnailDirectory, kThumbnailRows},
    {kExifDirectory, kExifRows},
    {kInteroperabilityDirectory, kInteroperabilityRows},
    {kMakerNoteDirectory, kMakerNoteRows},
    {kMakerNoteDirectory + 1, kCameraSettingsRows},
    {kGpsDirectory, kGpsRows},
    {{0, 33723, 2}, kIptcRows},
    {{0, 34377}, kPhotoshopRows},
    {{0, 34377, 1028, 2}, kIptcRows},
    {kPrivateDirectory, kPrivateRows},
    {kParsedDirectory + 1, kParsedRows},
    {{11}, kMinoltaRows},
    {{11, 0}, kMinoltaRows0},
    {{11, 1}, kMinoltaRows1},
    {{14}, kOlympusRows},
};

// Several tags may share a property: kImageWidth, kPixelWidth and kVykImageWidth all map to
// PixelXDimension. The table leads from a tag to its property, but a property does not lead back
// to a single tag.
constexpr XmpRow kXmpRows[] = {
    {Tags::kImageWidth, XmpNamespace::kExif, "PixelXDimension"},
    {Tags::kImageLength, XmpNamespace::kExif, "PixelYDimension"},
    {Tags::kMake, XmpNamespace::kTiff, "Make"},
    {Tags::kModel, XmpNamespace::kTiff, "Model"},
    {Tags::kFocalLength, XmpNamespace::kExif, "FocalLength"},
    {Tags::kPixelWidth, XmpNamespace::kExif, "PixelXDimension"},
    {Tags::kPixelHeight, XmpNamespace::kExif, "PixelYDimension"},
    {Tags::kFocalPlaneXResolution, XmpNamespace::kExif, "FocalPlaneXResolution"},
    {Tags::kFocalPlaneYResolution, XmpNamespace::kExif, "FocalPlaneYResolution"},
    {Tags::kFocalPlaneResolutionUnit, XmpNamespace::kExif, "FocalPlaneResolutionUnit"},
    {Tags::kFocalLengthIn35mmFilm, XmpNamespace::kExif, "FocalLengthIn35mmFilm"},
    {Tags::kVykImageWidth, XmpNamespace::kExif, "PixelXDimension"},
    {Tags::kVykImageHeight, XmpNamespace::kExif, "PixelYDimension"},
    {Tags::kVykFocalLength, XmpNamespace::kExif, "FocalLength"},
};

}  // namespace

// Runs in two passes, since the XMP rows need the entries of the first pass.
ExifMap::ExifMap()
{
    for (const Directory& directory : kDirectories)
    {
        for (const Row& row : directory.rows)
        {
            const VYKPropertyID path = directory.path + row.tag;
            // The key text is made once and stored in the entry, which lets GetExifKeyName hand
            // out a pointer instead of a new string.
            entries_.emplace(path, ExifAssociations{path.ToString(), row.type, row.count, std::nullopt});
        }
    }
    // The call to at throws std::out_of_range for a path without an entry, so an XMP row for an
    // unlisted tag shows up on the first use of the map instead of being lost.
    for (const XmpRow& row : kXmpRows)
        entries_.at(row.path).xmpMatch = XmpMatch{row.ns, row.property};
}

// The first call builds the map. Initialisation of a local static runs once even when several
// threads arrive together, so callers need no lock of their own.
const ExifMap& ExifMap::GetTheMap()
{
    // Never destroyed: the keys it gave away stay valid to the end of the process.
    static const ExifMap& map = *new ExifMap;
    return map;
}

// Gives null for an unknown path. The pointer refers into the map, whose entries no method here
// changes after construction.
const ExifMap::ExifAssociations* ExifMap::FindEntry(const VYKPropertyID& path) const
{
    const auto found = entries_.find(path);
    return found == entries_.end() ? nullptr : &found->second;
}

// The set orders the keys by their text, which need not be the order of the rows.
std::set<std::string> ExifMap::GetAllSupportedKeys() const
{
    std::set<std::string> keys;
    for (const auto& [path, entry] : entries_)
        if (entry.type != 0) keys.insert(entry.key);
    return keys;
}

// Skips entries without an XMP property as well as those of type 0. The set holds copies, so a
// caller cannot reach the map through it.
std::set<ExifMap::ExifAssociations> ExifMap::GetAllSupportedXmpMatches() const
{
    std::set<ExifAssociations> matches;
    for (const auto& [path, entry] : entries_)
        if (entry.type != 0 && entry.xmpMatch) matches.insert(entry);
    return matches;
}

// Turns the key text into a path and has three outcomes: false without a message for a tag the map
// does not know, false with a warning for a known tag without a property, and true with match
// filled in. On false, match is left as it was.
bool ExifMap::GetXmpMatch(const std::string& key, XmpMatch& match) const
{
    const ExifAssociations* entry = FindEntry(VYKPropertyID(key));
    if (!entry) return false;
    if (!entry->xmpMatch)
    {
        LogWarningFmt("Unknown Xmp match for EXIF key {}", key);
        return false;
    }
    match = *entry->xmpMatch;
    return true;
}

// Never returns null: an unknown path gives an empty text. The pointer belongs to the map and must
// not be freed.
const char* GetExifKeyName(const VYKPropertyID& path)
{
    const ExifMap::ExifAssociations* entry = ExifMap::GetTheMap().FindEntry(path);
    return entry ? entry->key.c_str() : "";
}

// Puts a colon between the namespace text and the property, so the match of Tags::kMake ends in
// ":Make".
std::string ToString(const XmpMatch& match)
{
    return std::string(match.namespaceUri.Text()) + ":" + match.property;
}

}  // namespace Vyk
