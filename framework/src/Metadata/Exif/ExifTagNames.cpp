/*
 * Holds the constant tables that turn Exif tag numbers into names and coded values into readable
 * text. The value tables come first, and EXIFTagNames refers to them, to formatter functions or to
 * a nested tag table through its optional third field. Each table ends with an empty entry, which
 * has to stay last. Interoperability and GPS tags have tables of their own because their small
 * numbers overlap.
 */
#include <Vyk/Metadata/Exif/TagNames.h>

#include "Metadata/Exif/TagFormatters.h"
#include "Metadata/Exif/TagNameTables.h"

namespace
{

// 65535 is the largest value a 16-bit short can hold, far from the only other row, so values have
// to be searched for and cannot serve as an index.
constexpr TagInterpretation kColorSpace[] = {
    {1, "sRGB"},
    {65535, "Uncalibrated"},
    {},
};

// 0 is a real value here, with a text. The closing empty entry has the number 0 as well, so a
// reader cannot recognise the end by the number alone.
constexpr TagInterpretation kExposureProgram[] = {
    {0, "Not defined"},
    {1, "Manual"},
    {2, "Normal program"},
    {3, "Aperture priority"},
    {4, "Shutter priority"},
    {5, "Creative program"},
    {6, "Action program"},
    {7, "Portrait mode"},
    {8, "Landscape mode"},
    {9, "Bulb"},
    {},
};

// Values 4 to 7 name combinations of the first three: 4 is 1 with 2, 5 is 1 with 3, 6 is 2 with 3,
// and 7 is all of them. They are not bit flags, since 3 means ISO Speed alone and not 1 with 2.
constexpr TagInterpretation kSensitivityType[] = {
    {0, "Unknown"},
    {1, "Standard Output Sensitivity"},
    {2, "Recommended Exposure Index"},
    {3, "ISO Speed"},
    {4, "Standard Output Sensitivity and Recommended Exposure Index"},
    {5, "Standard Output Sensitivity and ISO Speed"},
    {6, "Recommended Exposure Index and ISO Speed"},
    {7, "Standard Output Sensitivity, Recommended Exposure Index and ISO Speed"},
    {},
};

// Jumps from 6 to 255, so a value such as 7 has no row.
constexpr TagInterpretation kMeteringMode[] = {
    {0, "Unknown"}, {1, "Average"},   {2, "Center weighted average"},
    {3, "Spot"},    {4, "MultiSpot"}, {5, "MultiSegment"},
    {6, "Partial"}, {255, "Other"},   {},
};

// The numbers have gaps, at 5 to 8, at 16 and from 25 to 254. Value 9 stands at index 5, so a row
// is found by its number and not by its position.
constexpr TagInterpretation kLightSource[] = {
    {0, "Unknown"},
    {1, "Daylight"},
    {2, "Fluorescent"},
    {3, "Tungsten"},
    {4, "Flash"},
    {9, "Fine weather"},
    {10, "Cloudy weather"},
    {11, "Shade"},
    {12, "Daylight fluorescent (D 5700-7100 K)"},
    {13, "Day white fluorescent (N 4600-5400 K)"},
    {14, "Cool white fluorescent (W 3900-4500 K)"},
    {15, "White fluorescent (WW 3200-3700 K)"},
    {17, "Standard light A"},
    {18, "Standard light B"},
    {19, "Standard light C"},
    {20, "D55"},
    {21, "D65"},
    {22, "D75"},
    {23, "D50"},
    {24, "ISO studio tungsten"},
    {255, "Other"},
    {},
};

// The value is a set of bits, but the table lists whole combinations. Bit 0 means fired, bits 1
// and 2 the return light, bits 3 and 4 the mode, bit 5 no flash function and bit 6 red-eye
// reduction. For example, 89 is 64 + 24 + 1: red-eye reduction, auto mode, fired. A combination
// without a row, such as 3, gets no text from here, so a new one needs its own line.
constexpr TagInterpretation kFlash[] = {
    {0, "Flash did not fire."},
    {1, "Flash fired."},
    {5, "Strobe return light not detected."},
    {7, "Strobe return light detected."},
    {8, "On, Did not fire."},
    {9, "Flash fired, compulsory flash mode"},
    {13, "Flash fired, compulsory flash mode, return light not detected"},
    {15, "Flash fired, compulsory flash mode, return light detected"},
    {16, "Flash did not fire, compulsory flash mode"},
    {20, "Off, Did not fire, Return not detected"},
    {24, "Flash did not fire, auto mode"},
    {25, "Flash fired, auto mode"},
    {29, "Flash fired, auto mode, return light not detected"},
    {31, "Flash fired, auto mode, return light detected"},
    {32, "No flash function"},
    {48, "Off, No flash function"},
    {65, "Flash fired, red-eye reduction mode"},
    {69, "Flash fired, red-eye reduction mode, return light not detected"},
    {71, "Flash fired, red-eye reduction mode, return light detected"},
    {72, "On, Did not fire, Red-eye reduction"},
    {73, "Flash fired, compulsory flash mode, red-eye reduction mode"},
    {77, "Flash fired, compulsory flash mode, red-eye reduction mode, return light not detected"},
    {79, "Flash fired, compulsory flash mode, red-eye reduction mode, return light detected"},
    {80, "Off, Red-eye reduction"},
    {88, "Auto, Did not fire, Red-eye reduction"},
    {89, "Flash fired, auto mode, red-eye reduction mode"},
    {93, "Flash fired, auto mode, return light not detected, red-eye reduction mode"},
    {95, "Flash fired, auto mode, return light detected, red-eye reduction mode"},
    {},
};

// Value 6 has no row; the list goes from 5 to 7.
constexpr TagInterpretation kSensingMethod[] = {
    {1, "Not defined"},
    {2, "One-chip color area sensor"},
    {3, "Two-chip color area sensor"},
    {4, "Three-chip color area sensor"},
    {5, "Color sequential sensor"},
    {7, "Trilinear sensor"},
    {8, "Color sequential linear sensor"},
    {},
};

// Only 3 has a text. ExifMap lists this tag, 0xa300 or 41728, as kUndefined, so the value comes as
// raw data and not as a short like most coded values here.
constexpr TagInterpretation kFileSource[] = {
    {3, "DSC"},
    {},
};

constexpr TagInterpretation kSceneType[] = {
    {1, "A directly photographed image"},
    {},
};

constexpr TagInterpretation kCustomRendered[] = {
    {0, "Normal process"},
    {1, "Custom process"},
    {},
};

constexpr TagInterpretation kExposureMode[] = {
    {0, "Auto exposure"},
    {1, "Manual exposure"},
    {2, "Auto bracket"},
    {},
};

constexpr TagInterpretation kWhiteBalance[] = {
    {0, "Auto white balance"},
    {1, "Manual white balance"},
    {},
};

constexpr TagInterpretation kSceneCaptureType[] = {
    {0, "Standard"}, {1, "Landscape"}, {2, "Portrait"}, {3, "Night scene"}, {},
};

// The number does not rise with the gain: 2 is high gain up, while 3 is low gain down. Comparing
// values by size would mislead.
constexpr TagInterpretation kGainControl[] = {
    {0, "None"}, {1, "Low gain up"}, {2, "High gain up"}, {3, "Low gain down"}, {4, "High gain down"}, {},
};

// 0 is the middle setting and not the lowest, with soft at 1 and hard at 2. Saturation and
// sharpness follow the same pattern.
constexpr TagInterpretation kContrast[] = {
    {0, "Normal"},
    {1, "Soft"},
    {2, "Hard"},
    {},
};

constexpr TagInterpretation kSaturation[] = {
    {0, "Normal"},
    {1, "Low saturation"},
    {2, "High saturation"},
    {},
};

// Has the same texts as kContrast but belongs to another tag, so either table can change without
// touching the other.
constexpr TagInterpretation kSharpness[] = {
    {0, "Normal"},
    {1, "Soft"},
    {2, "Hard"},
    {},
};

// From 1 to 3 the distance grows, but 0 means unknown and not nearest.
constexpr TagInterpretation kSubjectDistanceRange[] = {
    {0, "Unknown"}, {1, "Macro"}, {2, "Close view"}, {3, "Distant view"}, {},
};

}  // namespace

// The third field decides how a value is shown: a value table such as kFlash looks it up, a
// function such as trFNumber formats it, and InteropTagNames names the tags one level down. Rows
// without it give only a name. The rows are not sorted, as 0x927c comes before 0x9000, so a binary
// search would fail. ExifMap writes the same tags in decimal: 0x829a here is 33434 there. One
// formatter may serve several tags, as trApertureValue does for 0x9202 and 0x9205. With constinit
// the table is ready before any run-time initialisation.
constinit const TagName EXIFTagNames[] = {
    {0x927c, "MakerNote"},
    {0xa005, "InteroperabilityOffset", InteropTagNames},
    {0x9000, "ExifVersion", trExifVersion},
    {0xa000, "FlashPixVersion", trFlashPixVersion},
    {0xa001, "ColorSpace", kColorSpace},
    {0xa500, "Gamma"},
    {0x9101, "ComponentsConfiguration"},
    {0x9102, "CompressedBitsPerPixel"},
    {0xa002, "ExifImageWidth"},
    {0xa003, "ExifImageLength"},
    {0x9286, "UserComment"},
    {0xa004, "RelatedSoundFile"},
    {0x9003, "DateTimeOriginal"},
    {0x9004, "DateTimeDigitalized"},
    {0x9010, "OffsetTime"},
    {0x9011, "OffsetTimeOriginal"},
    {0x9012, "OffsetTimeDigitized"},
    {0x9290, "SubSecTime"},
    {0x9291, "SubSecTimeOriginal"},
    {0x9292, "SubSecTimeDigitized"},
    {0x829a, "ExposureTime", trExposureTime},
    {0x829d, "FNumber", trFNumber},
    {0x8822, "ExposureProgram", kExposureProgram},
    {0x8824, "SpectralSensitivity"},
    {0x8827, "ISOSpeedRatings"},
    {0x8830, "SensitivityType", kSensitivityType},
    {0x8831, "StandardOutputSensitivity"},
    {0x8832, "RecommendedExposureIndex"},
    {0x8833, "ISOSpeed"},
    {0x8828, "OECF"},
    {0x9201, "ShutterSpeedValue", trShutterSpeedValue},
    {0x9202, "ApertureValue", trApertureValue},
    {0x9203, "BrightnessValue", trBrightnessValue},
    {0x9204, "ExposureBiasValue", trExposureBiasValue},
    {0x9205, "MaxApertureValue", trApertureValue},
    {0x9206, "SubjectDistance", trSubjectDistance},
    {0x9207, "MeteringMode", kMeteringMode},
    {0x9208, "LightSource", kLightSource},
    {0x9209, "Flash", kFlash},
    {0x920a, "FocalLength", trFocalLength},
    {0x9214, "SubjectArea"},
    {0xa20b, "FlashEnergy"},
    {0xa20c, "SpatialFrequencyResponse"},
    {0xa20e, "FocalPlaneXResolution"},
    {0xa20f, "FocalPlaneYResolution"},
    {0xa210, "FocalPlaneResolutionUnit", kResolutionUnitTexts},
    {0xa214, "SubjectLocation"},
    {0xa215, "ExposureIndex"},
    {0xa217, "SensingMethod", kSensingMethod},
    {0xa300, "FileSource", kFileSource},
    {0xa301, "SceneType", kSceneType},
    {0xa302, "CFAPattern"},
    {0xa401, "CustomRendered", kCustomRendered},
    {0xa402, "ExposureMode", kExposureMode},
    {0xa403, "WhiteBalance", kWhiteBalance},
    {0xa404, "DigitalZoomRatio"},
    {0xa405, "FocalLength(35mm)"},
    {0xa406, "SceneCaptureType", kSceneCaptureType},
    {0xa407, "GainControl", kGainControl},
    {0xa408, "Contrast", kContrast},
    {0xa409, "Saturation", kSaturation},
    {0xa40a, "Sharpness", kSharpness},
    {0xa40b, "DeviceSettingDescription"},
    {0xa40c, "SubjectDistanceRange", kSubjectDistanceRange},
    {0xa420, "ImageUniqueID"},
    {0xa430, "OwnerName"},
    {0xa431, "SerialNumber"},
    {0xa432, "LensInfo"},
    {0xa433, "LensMake"},
    {0xa434, "LensModel"},
    {0xea1c, "Padding"},
    {},
};

// Reached through tag 0xa005 in EXIFTagNames. A name here does not make a tag supported: of these
// numbers, ExifMap lists only 1 and 2 in its interoperability rows.
constinit const TagName InteropTagNames[] = {
    {0x0001, "InteroperabilityIndex"},  {0x0002, "InteroperabilityVersion"},
    {0x1000, "RelatedImageFileFormat"}, {0x1001, "RelatedImageWidth"},
    {0x1002, "RelatedImageHeight"},     {},
};

// The numbers mean something only inside the GPS directory: 0x0001 is GPSLatitudeRef here but
// InteroperabilityIndex in InteropTagNames. The first row uses number 0, so here too the end of
// the table cannot be told by the number. No row has a third field, so the table supplies names
// and leaves values such as the reference letters without a text. Compared with kGpsRows in
// ExifMap, 0x001d here is 29 there.
constinit const TagName GPSInfosTagNames[] = {
    {0x0000, "GPSVersionID"},       {0x0001, "GPSLatitudeRef"},
    {0x0002, "GPSLatitude"},        {0x0003, "GPSLongitudeRef"},
    {0x0004, "GPSLongitude"},       {0x0005, "GPSAltitudeRef"},
    {0x0006, "GPSAltitude"},        {0x0007, "GPSTimeStamp"},
    {0x0008, "GPSSatellites"},      {0x0009, "GPSStatus"},
    {0x000a, "GPSMeasureMode"},     {0x000b, "GPSDOP"},
    {0x000c, "GPSSpeedRef"},        {0x000d, "GPSSpeed"},
    {0x000e, "GPSTrackRef"},        {0x000f, "GPSTrack"},
    {0x0010, "GPSImgDirectionRef"}, {0x0011, "GPSImgDirection"},
    {0x0012, "GPSMapDatum"},        {0x0013, "GPSDestLatitudeRef"},
    {0x0014, "GPSDestLatitude"},    {0x0015, "GPSDestLongitudeRef"},
    {0x0016, "GPSDestLongitude"},   {0x0017, "GPSDestBearingRef"},
    {0x0018, "GPSDestBearing"},     {0x0019, "GPSDestDistanceRef"},
    {0x001a, "GPSDestDistance"},    {0x001b, "GPSProcessingMethod"},
    {0x001c, "GPSAreaInformation"}, {0x001d, "GPSDateStamp"},
    {0x001e, "GPSDifferential"},    {},
};
