/*
 * Narrows a body that is known only by its brand down to a model, by the number in the maker note.
 * Each row of kMakers ties such a body to the tag that holds the number and to the table that
 * explains it. GetMakernoteModelTagValue picks the row, parses the maker note into a copy of the
 * Exif data and looks the number up. When a step fails or the number is not listed, the body that
 * was passed in comes back, so callers see no error, just a less exact answer.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <iterator>
#include <span>

namespace
{

// Cameras whose name says less than the number in their maker note.

struct ModelRow
{
    // It is unsigned because many Canon numbers, from 0x80000167 on, do not fit into a signed
    // 32-bit integer.
    std::uint32_t id;
    BodyType body;
};

// Numbers have a meaning only within their brand, so each brand has a table of its own, and a
// number is never looked up in that of another.
struct MakerRow
{
    // The key of the row. It is one of the unidentified bodies, never a single model.
    BodyType maker;
    // Serves twice: as the filter for the parser and as the tag that is read from the result.
    VYKPropertyID tag;
    // A view, so that tables of different lengths fit into one type of row. It owns nothing, and
    // the tables must live as long as the row does.
    std::span<const ModelRow> models;
};

// Several numbers may lead to one body: 0x1090000 and 0x3360000 both give CanonS110, and 0x3110000
// and 0x6040000 both give CanonS100. The opposite is not possible, since the search stops at the
// first row with a number and a second one would never be reached. The rows are sorted for the
// reader; the search is linear and does not rely on it.
constexpr ModelRow kCanonModels[] = {
    {0x412, CanonM50},           {0x804, CanonG5XMkII},      {0x808, CanonG7XMkIII},
    {0x811, CanonM6MkII},        {0x812, CanonM200},         {0x1090000, CanonS110},
    {0x1640000, CanonS2IS},      {0x1668000, CanonD60},      {0x2230000, CanonG9},
    {0x2490000, CanonG10},       {0x2700000, CanonG11},      {0x2720000, CanonS90},
    {0x2920000, CanonG12},       {0x2950000, CanonS95},      {0x3080000, CanonG1X},
    {0x3110000, CanonS100},      {0x3330000, CanonG15},      {0x3340000, CanonSX50HS},
    {0x3360000, CanonS110},      {0x3540000, CanonG16},      {0x3550000, CanonS120},
    {0x3640000, CanonG1XMkII},   {0x3740000, CanonM3},       {0x3750000, CanonSX60HS},
    {0x3780000, CanonG7X},       {0x3840000, CanonM10},      {0x3850000, CanonG3X},
    {0x3930000, CanonG9X},       {0x3940000, CanonM5},       {0x3950000, CanonG5X},
    {0x3970000, CanonG7XMkII},   {0x3980000, CanonM100},     {0x4070000, CanonM6},
    {0x4100000, CanonG9XMkII},   {0x4180000, CanonG1XMkIII}, {0x6040000, CanonS100},
    {0x40000218, CanonR5C},      {0x80000167, Canon1Ds},     {0x80000168, Canon10D},
    {0x80000169, Canon1DMkIII},  {0x80000170, Canon300D},    {0x80000174, Canon1DMkII},
    {0x80000175, Canon20D},      {0x80000176, Canon450D},    {0x80000188, Canon1DsMkII},
    {0x80000189, Canon350D},     {0x80000190, Canon40D},     {0x80000213, Canon5D},
    {0x80000215, Canon1DsMkIII}, {0x80000218, Canon5DMkII},  {0x80000232, Canon1DMkIIN},
    {0x80000234, Canon30D},      {0x80000236, Canon400D},    {0x80000250, Canon7D},
    {0x80000252, Canon500D},     {0x80000254, Canon1000D},   {0x80000261, Canon50D},
    {0x80000269, Canon1DX},      {0x80000270, Canon550D},    {0x80000281, Canon1DMkIV},
    {0x80000285, Canon5DMkIII},  {0x80000286, Canon600D},    {0x80000287, Canon60D},
    {0x80000288, Canon1100D},    {0x80000289, Canon7DMkII},  {0x80000301, Canon650D},
    {0x80000302, Canon6D},       {0x80000325, Canon70D},     {0x80000326, Canon700D},
    {0x80000327, Canon1200D},    {0x80000328, Canon1DXMk2},  {0x80000331, CanonM},
    {0x80000346, Canon100D},     {0x80000347, Canon760D},    {0x80000349, Canon5DMkIV},
    {0x80000350, Canon80D},      {0x80000355, CanonM2},      {0x80000382, Canon5DS},
    {0x80000393, Canon750D},     {0x80000401, Canon5DSR},    {0x80000404, Canon1300D},
    {0x80000405, Canon800D},     {0x80000406, Canon6DMkII},  {0x80000408, Canon77D},
    {0x80000417, Canon200D},     {0x80000421, CanonR5},      {0x80000422, Canon4000D},
    {0x80000424, CanonR},        {0x80000428, Canon1DXMk3},  {0x80000432, Canon2000D},
    {0x80000433, CanonRP},       {0x80000435, Canon850D},    {0x80000436, Canon250D},
    {0x80000437, Canon90D},      {0x80000450, CanonR3},      {0x80000453, CanonR6},
    {0x80000464, CanonR7},       {0x80000465, CanonR10},     {0x80000468, CanonM50MkII},
    {0x80000480, CanonR50},      {0x80000481, CanonR6MkII},  {0x80000487, CanonR8},
    {0x80000498, CanonR100},
};

// Here too some bodies have two numbers: 257 and 262 give SonyA900, 269 and 270 give SonyA850. The
// numbers have gaps, so the position of a row cannot replace its id.
constexpr ModelRow kSonyModels[] = {
    {2, SonyR1},         {256, SonyA100},    {257, SonyA900},     {258, SonyA700},    {259, SonyA200},
    {260, SonyA350},     {261, SonyA300},    {262, SonyA900},     {263, SonyA380},    {264, SonyA330},
    {265, SonyA230},     {266, SonyA290},    {269, SonyA850},     {270, SonyA850},    {273, SonyA550},
    {274, SonyA500},     {275, SonyA450},    {278, SonyNEX5},     {279, SonyNEX3},    {280, SonyA33},
    {281, SonyA55},      {283, SonyA580},    {284, SonyNEXC3},    {285, SonyA35},     {286, SonyA65},
    {287, SonyA77},      {288, SonyNEX5N},   {289, SonyNEX7},     {291, SonyA37},     {292, SonyA57},
    {293, SonyNEXF3},    {294, SonyA99},     {295, SonyNEX6},     {296, SonyNEX5R},   {297, SonyRX100},
    {298, SonyRX1},      {302, SonyA3000},   {303, SonyA58},      {305, SonyNEX3N},   {306, SonyA7},
    {307, SonyNEX5T},    {308, SonyRX100II}, {309, SonyRX10},     {310, SonyRX1R},    {311, SonyA7R},
    {312, SonyA6000},    {313, SonyA5000},   {317, SonyRX100III}, {318, SonyA7S},     {319, SonyA77II},
    {339, SonyA5100},    {340, SonyA7II},    {341, SonyRX100IV},  {342, SonyRX10II},  {344, SonyRX1RII},
    {347, SonyA7RII},    {350, SonyA7SII},   {353, SonyA68},      {354, SonyA99II},   {355, SonyRX10III},
    {356, SonyRX100V},   {357, SonyA6300},   {358, SonyA9},       {360, SonyA6500},   {362, SonyA7RIII},
    {363, SonyA7III},    {365, SonyRX10IV},  {366, SonyRX100VI},  {369, SonyRX100VA}, {371, SonyA6400},
    {374, SonyRX100VII}, {375, SonyA7RIV},   {376, SonyA9Mk2},    {378, SonyA6600},   {379, SonyA6100},
    {380, SonyZV1},      {381, SonyA7C},     {382, SonyZVE10},    {383, SonyA7SIII},  {384, SonyA1},
    {385, SonyFX3},      {386, SonyA7RIIIA}, {387, SonyA7RIVA},   {388, SonyA7IV},    {390, SonyA7RV},
    {391, SonyFX30},     {393, SonyZVE1},    {394, SonyA6700},    {395, SonyZV1II},   {396, SonyA7CR},
    {397, SonyA7CII},
};

// The numbers are decimal here, unlike those of Canon. Two Ricoh bodies, 78350 and 78490, stand in
// this table as well and are therefore found only when the caller passes UnidentifiedPentax.
constexpr ModelRow kPentaxModels[] = {
    {76830, PentaxK10D},  {77010, PentaxK20D},  {77050, PentaxK200D}, {77171, PentaxKm},  {77240, PentaxK7},
    {77310, PentaxKx},    {77320, Pentax645D},  {77420, PentaxKr},    {77430, PentaxK5},  {77560, PentaxK01},
    {77650, PentaxK30},   {77680, PentaxK5II},  {77681, PentaxK5IIs}, {77700, PentaxMX1}, {77750, PentaxK50},
    {77760, PentaxK3},    {77770, PentaxK500},  {77840, Pentax645Z},  {77850, PentaxKS1}, {77860, PentaxKS2},
    {77970, PentaxK1},    {77980, PentaxK3II},  {78350, RicohGRIII},  {78370, PentaxK70}, {78380, PentaxKP},
    {78400, PentaxK1Mk2}, {78420, PentaxK3Mk3}, {78490, RicohGRIIIx}, {78520, PentaxKF},
};

// A further brand needs a row here and a table of models; the function below works with whatever
// the row names.
constexpr MakerRow kMakers[] = {
    {UnidentifiedCanon, Tags::Canon::kModelId, kCanonModels},
    {UnidentifiedSony, Tags::Sony::kModelId, kSonyModels},
    {UnidentifiedPentax, Tags::Pentax::kModelId, kPentaxModels},
};

}  // namespace

BodyType GetMakernoteModelTagValue(BodyType body, const VYKExif& exif)
{
    constexpr const char* kOperation = "GetMakernoteModelTagValue";
    // A body that is already a single model, such as CanonR5, has no row and returns at once,
    // before anything is copied or parsed.
    const auto* maker = std::ranges::find(kMakers, body, &MakerRow::maker);
    if (maker == std::end(kMakers)) return body;

    // The parser puts what it finds into the Exif data that it is given, and the caller's is
    // const. The copy takes the result and is dropped at the end.
    VYKExifLocal copy;
    if (!VYKExif_Copy(&exif, &copy, false))
    {
        Vyk::LogErrorFmt("{}: Failed to copy Exif.", kOperation);
        return body;
    }
    // Only the number is of interest, so its tag is the sole filter. The list has a name because
    // the parser gets a pointer to it, which must stay valid during the call.
    const std::vector<VYKPropertyID> filters{maker->tag};
    if (!VYKMakerNote_ParseBuffer(copy, body, nullptr, &filters, nullptr))
    {
        Vyk::LogDebugFmt("{}: Failed to parse maker note to get modelID.", kOperation);
        return body;
    }
    // Parsing may succeed without the tag being there, so the value needs a check of its own
    // before it is read as a number.
    const Vyk::Value id = copy.GetTagValue(maker->tag);
    if (!id.IsValid())
    {
        Vyk::LogDebugFmt("{}: Failed to get modelID from exif.", kOperation);
        return body;
    }
    // For UnidentifiedCanon, 0x80000213 gives Canon5D; for UnidentifiedSony, 306 gives SonyA7. A
    // number without a row, such as 1 for Sony, leaves the body at UnidentifiedSony.
    const auto model = std::ranges::find(maker->models, id.AsUnsignedInt(), &ModelRow::id);
    return model == maker->models.end() ? body : model->body;
}
