/*
 * Gives Canon maker note tags, and the elements inside them, readable names and turns their
 * numbers into text. kCanonTagNames is the way in: each row has a tag number and a name, and may
 * add a table of texts, a nested table for the elements of an array tag, or a function that
 * formats the raw value. Rows of a nested table can point to texts or functions in the same way,
 * so the path runs from tag to element to text. Every table closes with an empty entry, and new
 * rows belong above it.
 */
#include "Metadata/MakerNotes/CanonTagNames.h"

#include "Metadata/MakerNotes/MakerNoteTags.h"

#include <fmt/format.h>

namespace
{

// Reads the 16-bit word at a position counted in words, not bytes. A null item, null data or too
// few bytes give an empty result: with a size of 3, word 0 can be read, but word 1 needs 4 bytes
// and cannot. The formatters below hand over their item unchecked and rely on this.
std::optional<std::uint16_t> ReadWord(const VYKPropertyItem* item, std::size_t index)
{
    constexpr std::size_t kSize = sizeof(std::uint16_t);
    if (!item || !item->value || item->size < (index + 1) * kSize) return std::nullopt;
    // The byte order flag is fixed, because a formatter is handed the item alone and not the byte
    // order of the file.
    return ReadWithByteOrder<std::uint16_t>(item->value + index * kSize, true);
}

// Joins two words into one serial number, with the second word in front: a low word of 12345 and a
// high word of 42 give "0042-12345". The widths 4 and 5 are minimums that pad with zeros, so a
// larger high word such as 12345 is shown in full.
std::string FormatSerialNumber(const VYKPropertyItem* item)
{
    const auto low = ReadWord(item, 0);
    const auto high = ReadWord(item, 1);
    // Word 1 can be read only if word 0 can, so the test of high covers low as well. An item that
    // is too short gives an empty text.
    return high ? fmt::format("{:04}-{:05}", *high, *low) : "";
}

// An empty text means that the value could not be read, while "Off" means that it was read and is
// 0. The two must stay distinct.
std::string FormatSelfTimer(const VYKPropertyItem* item)
{
    const auto tenths = ReadWord(item, 0);
    if (!tenths) return "";
    // Whole-number division turns tenths into seconds and drops the rest: 100 gives "10 sec" and
    // 25 gives "2 sec".
    return *tenths == 0 ? "Off" : fmt::format("{} sec", *tenths / 10);
}

std::string FormatFlashBias(const VYKPropertyItem* item)
{
    const auto bias = ReadWord(item, 0);
    return bias ? fmt::format("{} EV", *bias) : "";
}

// Code 2 is the one with a text here; code 1 has no row.
constexpr TagInterpretation kMacroModeTexts[] = {{2, "Off"}, {}};

constexpr TagInterpretation kQualityTexts[] = {{2, "Normal"}, {3, "Fine"}, {4, "RAW"}, {5, "SuperFine"}, {}};

// Rows carry their own code, so the jump from 6 to 16 needs no filler. The position of a row is
// not its code: "External flash" is the eighth row.
constexpr TagInterpretation kFlashModeTexts[] = {{0, "Off"},
                                                 {1, "Auto"},
                                                 {2, "On"},
                                                 {3, "Red-eye reduction"},
                                                 {4, "Slow-sync"},
                                                 {5, "Red-eye reduction (Auto)"},
                                                 {6, "Red-eye reduction (On)"},
                                                 {16, "External flash"},
                                                 {}};

constexpr TagInterpretation kDriveModeTexts[] = {{0, "Single"}, {1, "Continuous"}, {}};

// Codes 3 and 6 share one text, so the text cannot be turned back into a code.
constexpr TagInterpretation kFocusModeTexts[] = {
    {0, "One-shot AF"}, {1, "AI Servo AF"}, {2, "AI Focus AF"},  {3, "Manual Focus"},
    {4, "Single"},      {5, "Continuous"},  {6, "Manual Focus"}, {}};

// Code 0 is a real value here, as in many of these tables, so a code of 0 alone cannot be taken
// for the closing entry.
constexpr TagInterpretation kImageSizeTexts[] = {{0, "Large"}, {1, "Medium"}, {2, "Small"}, {}};

constexpr TagInterpretation kEasyModeTexts[] = {{0, "Full auto"},
                                                {1, "Manual"},
                                                {2, "Landscape"},
                                                {3, "Fast shutter"},
                                                {4, "Slow shutter"},
                                                {5, "Night"},
                                                {6, "Black & White"},
                                                {7, "Sepia"},
                                                {8, "Portrait"},
                                                {9, "Sports"},
                                                {10, "Macro"},
                                                {11, "Pan focus"},
                                                {}};

constexpr TagInterpretation kDigitalZoomTexts[] = {{0, "None"}, {1, "x2"}, {2, "x4"}, {3, "Other"}, {}};

// Contrast has a text for the neutral setting only; other values have no row.
constexpr TagInterpretation kContrastTexts[] = {{0, "Normal"}, {}};

// These codes are not ISO values. From 16 to 19 each step doubles the speed, starting at 50: code
// 18 is 50 x 2 x 2 = 200. Code 0 has a text that sends the reader to the ISO of the shot.
constexpr TagInterpretation kISOTexts[] = {
    {0, "Use shot ISO instead"}, {15, "Auto"}, {16, "50"}, {17, "100"}, {18, "200"}, {19, "400"}, {}};

constexpr TagInterpretation kMeteringModeTexts[] = {
    {0, "Default"}, {1, "Spot"}, {3, "Evaluative"}, {4, "Partial"}, {5, "Center-weighted averaging"}, {}};

constexpr TagInterpretation kFocusTypeTexts[] = {{0, "Manual"},
                                                 {1, "Auto (1)"},
                                                 {2, "Auto (2)"},
                                                 {3, "Macro Mode"},
                                                 {7, "Infinity Mode"},
                                                 {8, "Locked (Pan Mode)"},
                                                 {}};

// The codes look arbitrary in decimal but fall into groups in hexadecimal: 8197 is 0x2005, 12288
// to 12292 are 0x3000 to 0x3004, and 16385 is 0x4001. Within 0x3000 they are plain numbers here,
// whereas kIxusAfpointTexts combines bits. Code 12290 is "Right" in this table and "Center" in
// that one, so the two cannot be merged.
constexpr TagInterpretation kAfPointTexts[] = {{8197, "Manual AF point selection"},
                                               {12288, "None (MF)"},
                                               {12289, "Auto-selected"},
                                               {12290, "Right"},
                                               {12291, "Center"},
                                               {12292, "Left"},
                                               {16385, "Auto AF point selection"},
                                               {}};

// Code 0 says no more than "Easy"; the scene programs have their texts in kEasyModeTexts, used for
// element 11 of the same array.
constexpr TagInterpretation kExposureModeTexts[] = {{0, "Easy"},
                                                    {1, "Program AE"},
                                                    {2, "Shutter Speed Priority AE"},
                                                    {3, "Aperture-Priority AE"},
                                                    {4, "Manual"},
                                                    {5, "Depth-of-field AE"},
                                                    {}};

// A lens number does not always point to one lens. Numbers 10 and 161 are shared by two models, so
// their texts list both, and the number alone cannot tell which was mounted. A lens with an
// extender can have numbers of its own: 165 is the bare 70-200mm f/2.8, 166 the same with x1.4 and
// 167 with x2.
constexpr TagInterpretation kLensTypeTexts[] = {
    {1, "Canon EF 50mm f/1.8"},
    {2, "Canon EF 28mm f/2.8"},
    {4, "Sigma UC Zoom 35-135mm f/4-5.6"},
    {6, "Tokina AF193-2 19-35mm f/3.5-4.5"},
    {10, "Sigma 50mm f/2.8 EX / 28mm f/1.8"},
    {21, "Canon EF 80-200mm f/2.8L"},
    {26, "Cosina 100mm f/3.5 Macro AF"},
    {28, "Tamron AF Aspherical 28-200mm f/3.8-5.6"},
    {29, "Canon EF 50mm f/1.8 MkII"},
    {39, "Canon EF 75-300mm f/4-5.6"},
    {40, "Canon EF 28-80mm f/3.5-5.6"},
    {125, "Canon TS-E 24mm f/3.5L"},
    {131, "Sigma 17-35mm f2.8-4 EX Aspherical HSM"},
    {135, "Canon EF 200mm f/1.8L"},
    {136, "Canon EF 300mm f/2.8L"},
    {139, "Canon EF 400mm f/2.8L"},
    {141, "Canon EF 500mm f/4.5L"},
    {150, "Sigma 20mm EX f/1.8"},
    {151, "Canon EF 200mm f/2.8L USM"},
    {155, "Canon EF 85mm f/1.8 USM"},
    {156, "Canon EF 28-105mm f/3.5-4.5 USM"},
    {160, "Canon EF 20-35mm f/3.5-4.5 USM"},
    {161, "Canon EF 28-70mm f/2.8mm L USM / Sigma 24-70mm EX f/2.8"},
    {165, "Canon EF 70-200mm f/2.8 L"},
    {166, "Canon EF 70-200mm f/2.8 L + x1.4"},
    {167, "Canon EF 70-200mm f/2.8 L + x2"},
    {169, "Sigma 15-30mm f/3.5-4.5 EX DG Aspherical"},
    {173, "Sigma 180mm EX HSM Macro f/3.5"},
    {176, "Canon EF 24-85mm f/3.5-4.5 USM"},
    {178, "Canon EF 28-135mm f/3.5-5.6 IS"},
    {182, "Canon EF 100-400mm f/4.5-5.6 L IS + x2"},
    {183, "Canon EF 100-400mm f/4.5-5.6 L IS"},
    {190, "Canon EF 100mm f/2.8 Macro"},
    {197, "Canon EF 75-300mm f/4-5.6 IS"},
    {202, "Canon EF 28-80 f/3.5-5.6 USM IV"},
    {213, "Canon EF 90-300mm f/4.5-5.6"},
    {231, "Canon EF 17-40mm f/4L"},
    {}};

// Only 0 can be put into words here; for other values there is no row.
constexpr TagInterpretation kFlashActivityTexts[] = {{0, "Off"}, {}};

// The numbers are positions in the array of tag 1, and element 0 is the array's own size.
// Positions such as 6, 8 and 9 have no row and so no name. "FocusMode" stands at both 7 and 32, so
// an element must be told by its number, not by its name. Element 15 is the one that
// ReadSharpening takes for compacts.
constexpr TagName kCameraSettingsNames[] = {{0, "Size"},
                                            {1, "MacroMode", kMacroModeTexts},
                                            {2, "SelfTimer", FormatSelfTimer},
                                            {3, "Quality", kQualityTexts},
                                            {4, "FlashMode", kFlashModeTexts},
                                            {5, "DriveMode", kDriveModeTexts},
                                            {7, "FocusMode", kFocusModeTexts},
                                            {10, "ImageSize", kImageSizeTexts},
                                            {11, "Easy Mode", kEasyModeTexts},
                                            {12, "DigitalZoom", kDigitalZoomTexts},
                                            {13, "Contrast", kContrastTexts},
                                            {14, "Saturation"},
                                            {15, "Sharpness"},
                                            {16, "ISO", kISOTexts},
                                            {17, "MeteringMode", kMeteringModeTexts},
                                            {18, "FocusType", kFocusTypeTexts},
                                            {19, "AF Point", kAfPointTexts},
                                            {20, "ExposureMode", kExposureModeTexts},
                                            {22, "Lens Type", kLensTypeTexts},
                                            {23, "Lens focal max"},
                                            {24, "Lens focal min"},
                                            {25, "FocalUnitPermm"},
                                            {28, "FlashActivity", kFlashActivityTexts},
                                            {29, "FlashDetails"},
                                            {32, "FocusMode"},
                                            {36, "ZoomedResolution"},
                                            {37, "ZoomedResolutionBase"},
                                            {42, "Tone"},
                                            {}};

// Names begin at element 1; element 0 has no row, and is not listed as a size as it is in the
// camera settings.
constexpr TagName kFocalLengthNames[] = {{1, "LensFocalLength"}, {2, "SensorWidth"}, {3, "SensorHeight"}, {}};

constexpr TagName kId3Names[] = {{0, "ISOSensitivity"}, {}};

// Used for element 7 of the shot infos and for element 8 of the color infos, so a changed text
// shows up in both. Codes 10 to 13, 15 and 16 have no row.
constexpr TagInterpretation kWhiteBalanceTexts[] = {{0, "Auto"},
                                                    {1, "Daylight"},
                                                    {2, "Cloudy"},
                                                    {3, "Tungsten"},
                                                    {4, "Fluorescent"},
                                                    {5, "Flash"},
                                                    {6, "Custom"},
                                                    {7, "Black & White"},
                                                    {8, "Shade"},
                                                    {9, "Manual temp"},
                                                    {14, "Daylight Fluorescent"},
                                                    {17, "Underwater"},
                                                    {}};

// Here the low three bits over 12288 (0x3000) are flags: 1 is right, 2 is center and 4 is left.
// 12293 is 0x3000 + 4 + 1, hence "Left+Right", and 12295 has all three set.
constexpr TagInterpretation kIxusAfpointTexts[] = {
    {12288, "None (MF)"},    {12289, "Right"}, {12290, "Center"},
    {12291, "Center+Right"}, {12292, "Left"},  {12293, "Left+Right"},
    {12294, "Left+Center"},  {12295, "All"},   {}};

// 65535 is a 16-bit word with all bits set, which would be -1 if read as signed. The row matches
// only if the element reaches the lookup as an unsigned number.
constexpr TagInterpretation kAutoExposureBrackettingTexts[] = {{0, "Off"}, {65535, "On"}, {}};

// Codes 1 to 3 are the quarter turns that UpdateG9Orientation maps to Exif orientations 6, 3 and
// 8. 65535 is again the unsigned form of -1, and has no orientation there.
constexpr TagInterpretation kAutoRotateTexts[] = {
    {0, "None"}, {1, "Rotate 90"}, {2, "Rotate 180"}, {3, "Rotate 270"}, {65535, "Rotated by Software"}, {}};

// Positions in the array of tag 4. Element 27 is the one UpdateG9Orientation reads, so the number
// here and the one there must stay the same.
constexpr TagName kShotInfosNames[] = {{0, "Size"},
                                       {2, "__ISO_Compute"},
                                       {4, "__FNumber_Compute"},
                                       {5, "__ExpTime_Compute"},
                                       {7, "WhiteBalance", kWhiteBalanceTexts},
                                       {9, "Sequence Number"},
                                       {14, "IXUS AFPoint", kIxusAfpointTexts},
                                       {15, "FlashBias", FormatFlashBias},
                                       {16, "Auto Exposure Bracketting", kAutoExposureBrackettingTexts},
                                       {17, "AEB Bracket Value"},
                                       {19, "SubjectDistanceMax"},
                                       {20, "SubjectDistanceMin"},
                                       {21, "Aperture"},
                                       {22, "ShutterSpeed"},
                                       {24, "Bulb Duration"},
                                       {27, "Auto Rotate", kAutoRotateTexts},
                                       {29, "Self Timer"},
                                       {}};

// Elements 0 and 1 have no row, and after 5 the next name is at 22. The numbers are positions in
// the array and must not be closed up.
constexpr TagName kPictureInfosNames[] = {{2, "CanonImageWidth"},       {3, "CanonImageHeight"},
                                          {4, "CanonImageWidthAsShot"}, {5, "CanonImageHeightAsShot"},
                                          {22, "AF Points Used"},       {}};

constexpr TagName kFileInfosNames[] = {{0, "Size"},
                                       {2, "FileNameIndex"},
                                       {8, "LongExposureNoiseReduction2"},
                                       {10, "WB Bracket BA"},
                                       {11, "WB Bracket MG"},
                                       {20, "FocusDistanceUpper"},
                                       {21, "FocusDistanceLower"},
                                       {}};

// "AdobeRGB" is code 4 in this table but code 2 in kColorSpaceTexts, so the codes of the two tags
// must not be mixed.
constexpr TagInterpretation kColorMatrixTexts[] = {
    {1, "Standard"},   {2, "Portrait"}, {3, "Haute Sat"}, {4, "AdobeRGB"},
    {5, "Faible Sat"}, {6, "Manual 1"}, {7, "Manual 2"},  {}};

// ReadSharpening takes element 2 of this array for the bodies that are not compacts. Elements 4 to
// 7 are without a name.
constexpr TagName kColorInfosNames[] = {{0, "Size"},
                                        {1, "ToneCurve"},
                                        {2, "Sharpness Intensity"},
                                        {3, "Sharpness Object"},
                                        {8, "WhiteBalance", kWhiteBalanceTexts},
                                        {9, "Manual Temperature"},
                                        {10, "ColorMatrix", kColorMatrixTexts},
                                        {11, "DigitalExposureCompensation"},
                                        {12, "WB Bracket BA (EFU)"},
                                        {13, "WB Bracket MG (EFU)"},
                                        {}};

// Names just the leading size; the rest of the array has no names.
constexpr TagName kWhitebalanceTableNames[] = {{0, "Size"}, {}};

// The two greens have an element each, so the order is R, G1, G2, B and blue is at 4, not at 3.
constexpr TagName kScalesNames[] = {{0, "Size"}, {1, "R"}, {2, "G1"}, {3, "G2"}, {4, "B"}, {}};

// The positions that SetCropMargins reads. The right and bottom elements name the last row or
// column that belongs to the picture, so the picture is right - left + 1 wide: 5 to 94 makes 90
// columns.
constexpr TagName kSensorInfosNames[] = {
    {0, "Size"},     {1, "SensorWidth"}, {2, "SensorHeight"}, {5, "ImageLeft"},
    {6, "ImageTop"}, {7, "ImageRight"},  {8, "ImageBottom"},  {}};

// The numbers are signed 32-bit values. Those from 0x80000000 up do not fit, so the EOS rows that
// need it are cast to the negative number with the same bits: 0x80000001 becomes -2147483647. A
// lookup must compare the tag as signed too, or these rows never match. Some rows list several
// names because one model was sold under different names by region.
constexpr TagInterpretation kCanonBodyIdTexts[] = {
    {0x01010000, "PowerShot A30"},
    {0x01040000, "PowerShot S300 / Digital IXUS 300 / IXY Digital 300"},
    {0x01060000, "PowerShot A20"},
    {0x01080000, "PowerShot A10"},
    {0x01090000, "PowerShot S110 / Digital IXUS v / IXY Digital 200"},
    {0x01100000, "PowerShot G2"},
    {0x01110000, "PowerShot S40"},
    {0x01120000, "PowerShot S30"},
    {0x01130000, "PowerShot A40"},
    {0x01140000, "EOS D30"},
    {0x01150000, "PowerShot A100"},
    {0x01160000, "PowerShot S200 / Digital IXUS v2 / IXY Digital 200a"},
    {0x01170000, "PowerShot A200"},
    {0x01180000, "PowerShot S330 / Digital IXUS 330 / IXY Digital 300a"},
    {0x01190000, "PowerShot G3"},
    {0x01210000, "PowerShot S45"},
    {0x01230000, "PowerShot SD100 / Digital IXUS II / IXY Digital 30"},
    {0x01240000, "PowerShot S230 / Digital IXUS v3 / IXY Digital 320"},
    {0x01250000, "PowerShot A70"},
    {0x01260000, "PowerShot A60"},
    {0x01270000, "PowerShot S400 / Digital IXUS 400 / IXY Digital 400"},
    {0x01290000, "PowerShot G5"},
    {0x01300000, "PowerShot A300"},
    {0x01310000, "PowerShot S50"},
    {0x01340000, "PowerShot A80"},
    {0x01350000, "PowerShot SD10 / Digital IXUS i / IXY Digital L"},
    {0x01360000, "PowerShot S1 IS"},
    {0x01370000, "PowerShot Pro1"},
    {0x01380000, "PowerShot S70"},
    {0x01390000, "PowerShot S60"},
    {0x01400000, "PowerShot G6"},
    {0x01410000, "PowerShot S500 / Digital IXUS 500 / IXY Digital 500"},
    {0x01420000, "PowerShot A75"},
    {0x01440000, "PowerShot SD110 / Digital IXUS IIs / IXY Digital 30a"},
    {0x01450000, "PowerShot A400"},
    {0x01470000, "PowerShot A310"},
    {0x01490000, "PowerShot A85"},
    {0x01520000, "PowerShot S410 / Digital IXUS 430 / IXY Digital 450"},
    {0x01530000, "PowerShot A95"},
    {0x01540000, "PowerShot SD300 / Digital IXUS 40 / IXY Digital 50"},
    {0x01550000, "PowerShot SD200 / Digital IXUS 30 / IXY Digital 40"},
    {0x01560000, "PowerShot A520"},
    {0x01570000, "PowerShot A510"},
    {0x01590000, "PowerShot SD20 / Digital IXUS i5 / IXY Digital L2"},
    {0x01640000, "PowerShot S2 IS"},
    {0x01650000, "PowerShot SD430 / IXUS Wireless / IXY Wireless"},
    {0x01660000, "PowerShot SD500 / Digital IXUS 700 / IXY Digital 600"},
    {0x01668000, "EOS D60"},
    {0x01700000, "PowerShot SD30 / Digital IXUS i zoom / IXY Digital L3"},
    {0x01740000, "PowerShot A430"},
    {0x01750000, "PowerShot A410"},
    {0x01760000, "PowerShot S80"},
    {0x01780000, "PowerShot A620"},
    {0x01790000, "PowerShot A610"},
    {0x01800000, "PowerShot SD630 / Digital IXUS 65 / IXY Digital 80"},
    {0x01810000, "PowerShot SD450 / Digital IXUS 55 / IXY Digital 60"},
    {0x01870000, "PowerShot SD400 / Digital IXUS 50 / IXY Digital 55"},
    {0x01880000, "PowerShot A420"},
    {0x01900000, "PowerShot SD550 / Digital IXUS 750 / IXY Digital 700"},
    {0x01920000, "PowerShot A700"},
    {0x01940000, "PowerShot SD700 IS / Digital IXUS 800 IS"},
    {0x01950000, "PowerShot S3 IS"},
    {0x01960000, "PowerShot A540"},
    {0x01970000, "PowerShot SD600 / Digital IXUS 60 / IXY Digital 70"},
    {0x01990000, "PowerShot A530"},
    {0x02020000, "PowerShot A710 IS"},
    {0x02030000, "PowerShot A640"},
    {0x02040000, "PowerShot A630"},
    {0x03010000, "PowerShot Pro90 IS"},
    {0x04040000, "PowerShot G1"},
    {0x06040000, "PowerShot S100 / Digital IXUS / IXY Digital"},
    {0x4007D675, "HV10"},
    {static_cast<std::int32_t>(0x80000001), "EOS-1D"},
    {static_cast<std::int32_t>(0x80000167), "EOS-1DS"},
    {static_cast<std::int32_t>(0x80000168), "EOS 10D"},
    {static_cast<std::int32_t>(0x80000170), "EOS Digital Rebel / 300D / Kiss Digital"},
    {static_cast<std::int32_t>(0x80000174), "EOS-1D Mark II"},
    {static_cast<std::int32_t>(0x80000175), "EOS 20D"},
    {static_cast<std::int32_t>(0x80000188), "EOS-1Ds Mark II"},
    {static_cast<std::int32_t>(0x80000189), "EOS Digital Rebel XT / 350D / Kiss Digital N"},
    {static_cast<std::int32_t>(0x80000213), "EOS 5D"},
    {static_cast<std::int32_t>(0x80000232), "EOS-1D Mark II N"},
    {static_cast<std::int32_t>(0x80000234), "EOS 30D"},
    {static_cast<std::int32_t>(0x80000236), "EOS Digital Rebel XTi / 400D / Kiss Digital X"},
    {}};

constexpr TagInterpretation kColorSpaceTexts[] = {{1, "sRGB"}, {2, "AdobeRGB"}, {}};

}  // namespace

// The table for the directory itself, keyed by tag number; the nested tables above are keyed by
// element position instead. It is outside the unnamed namespace for use by other files, but a
// const array is local to its file unless an extern declaration comes first, so the one in the
// header has to be included here. Tags with a name alone have no texts or element names to offer.
const TagName kCanonTagNames[] = {
    {1, "Camera Settings", kCameraSettingsNames},
    {2, "Focal Length", kFocalLengthNames},
    {3, "ID:3", kId3Names},
    {4, "Shot Infos", kShotInfosNames},
    {6, "Image Type"},
    {7, "Firmware Version"},
    {8, "Image Number"},
    {9, "Owner Name"},
    {10, "Color Infos (D30)"},
    {12, "Serial Number", FormatSerialNumber},
    {14, "Canon File Length"},
    {15, "Custom Functions"},
    {16, "Canon Body ID", kCanonBodyIdTexts},
    {18, "Picture Infos", kPictureInfosNames},
    {19, "ThumbnailImageValidArea"},
    {21, "Serial Number Format"},
    {128, "Raw Thumbnail Offset"},
    {129, "Raw Image Offset"},
    {130, "Jpeg Screennail Offset"},
    {131, "Original Decision Data"},
    {144, "Custom Functions (1D)"},
    {147, "File Infos", kFileInfosNames},
    {149, "Lens Description"},
    {150, "Lens Serial"},
    {151, "Dust Removal Data"},
    {160, "Color Infos", kColorInfosNames},
    {169, "WhiteBalance Table", kWhitebalanceTableNames},
    {170, "Scales", kScalesNames},
    {174, "Color Temperature"},
    {180, "Color Space", kColorSpaceTexts},
    {182, "Thumbnail Image Infos"},
    {224, "SensorInfos", kSensorInfosNames},
    {16385, "Color Balance"},
    {},
};
