/*
 * Holds constant tables that give names to property paths and words to their values. They form a
 * tree that starts at IFDNames, with one table for each element of a path. The third field of a
 * row leads to the next table of names, to a list of numbers with their texts, or to a formatter
 * function. An empty row marks the end of every table, so a new row has to go before it. For
 * example, 9 and then 19 lead to kWhiteBalanceMode, where the value 17 reads "Underwater".
 */
#include <Vyk/Metadata/Exif/TagNames.h>

#include "Metadata/Exif/TagFormatters.h"
#include "Metadata/Exif/TagNameTables.h"

namespace
{

// The families start at multiples of 16 and their variants count up from there, as 145 does from
// 144. Row 210 stands before 209, so a search must not rely on ascending numbers.
constexpr TagInterpretation kRawType[] = {
    {0, "kRGB"},
    {16, "kRawCanon"},
    {17, "kRawCanonSRaw"},
    {18, "kRawCanonCRW"},
    {19, "kRawCanonCRAW"},
    {20, "kRawCanonCR2"},
    {24, "kRawCanonCR3"},
    {32, "kRawNikon"},
    {33, "kRawNikonNRW"},
    {34, "kRawNikonSRaw"},
    {48, "kRawMinolta"},
    {64, "kRawSony"},
    {65, "kRawSonyCRaw"},
    {66, "kRawSonySRaw"},
    {80, "kRawPanasonic"},
    {96, "kRawKodak"},
    {112, "kRawOlympus"},
    {128, "kRawSamsung"},
    {144, "kRawFujiBayer"},
    {145, "kRawFujiXTrans"},
    {160, "kRawPentax"},
    {176, "kRawLeica"},
    {192, "kRawCFA"},
    {208, "kRawDNGBayer"},
    {210, "kRawDNGXtrans"},
    {209, "kLinearDNG"},
    {224, "kRawDRF"},
    {240, "kRawVykBayer"},
    {256, "kRawVKR"},
    {272, "kRawMCR"},
    {288, "kRawTIFF"},
    {304, "kRawGeneral"},
    {320, "kRawHasselblad"},
    {},
};

// The first row needs the numbers to be signed. 4 and 5 have no text.
constexpr TagInterpretation kColorSpace[] = {
    {-2, "Invalid"},  {0, "sRGB"},         {1, "AdobeRGB"}, {2, "Rec2020"},  {3, "ProPhotoRGB"},
    {6, "DisplayP3"}, {7, "VykWideGamut"}, {8, "File"},     {9, "Embedded"}, {},
};

// 25 to 99 have no text, as 100 stands apart for an unknown mode.
constexpr TagInterpretation kWhiteBalanceMode[] = {
    {0, "Auto"},
    {1, "Daylight"},
    {2, "Cloudy"},
    {3, "Tungsten"},
    {4, "Fluorescent"},
    {5, "Flash"},
    {6, "Shade"},
    {7, "Manual Temperature"},
    {8, "Custom"},
    {9, "Special"},
    {10, "DaylightFluorescent"},
    {11, "DayWhiteFluorescent"},
    {12, "WhiteFluorescent"},
    {13, "CoolWhiteFluorescent"},
    {14, "MercuryLampFluorescent"},
    {15, "SodiumLampFluorescent"},
    {16, "WarmWhiteFluorescent"},
    {17, "Underwater"},
    {18, "ISOStudioTungsten"},
    {19, "FineWeather"},
    {20, "ColorTemperatureEnhancement"},
    {21, "Auto (cool)"},
    {22, "Auto (white priority)"},
    {23, "Auto (ambiance priority)"},
    {24, "MultiAuto"},
    {100, "Unknown"},
    {},
};

// Only 1 is a front lens; 0, 2 and 3 are kinds of back lens.
constexpr TagInterpretation kLensType[] = {
    {0, "Back lens"}, {1, "Front lens"}, {2, "Back lens, telephoto"}, {3, "Back lens, ultra-wide"}, {},
};

constexpr TagInterpretation kFileType[] = {
    {0, "Unknown"}, {1, "RGB"}, {2, "RAW"}, {3, "Canon sRaw/mRaw"}, {4, "Nikon RawS"}, {5, "Sony CRaw"}, {},
};

// Up to 255 these are the numbers of EXIF's own MeteringMode tag; those from 1000 on lie beyond
// what EXIF defines.
constexpr TagInterpretation kMeteringMode[] = {
    {0, "Unknown"},
    {1, "Average"},
    {2, "Center weighted average"},
    {3, "Spot"},
    {4, "MultiSpot"},
    {5, "MultiSegment"},
    {6, "Partial"},
    {255, "Other"},
    {1000, "Highlight"},
    {1001, "ESP"},
    {1002, "SpotMeteringHighlights"},
    {1003, "SpotMeteringShadows"},
    {},
};

constexpr TagInterpretation kIsMakerNoteLoaded[] = {
    {0, "MakerNote is not loaded"},
    {1, "MakerNote is loaded"},
    {},
};

// 18761 is 0x4949 and 19789 is 0x4D4D, the letters II and MM that open a TIFF file. Both bytes are
// equal, so the number is the same whichever byte order it was read in.
constexpr TagInterpretation kByteOrder[] = {
    {18761, "Little Endian (II)"},
    {19789, "Big Endian (MM)"},
    {},
};

constexpr TagName MinoltaRawDimensionsTagNames[] = {
    {0x0000, "ID"}, {0x0001, "Sensor size"}, {0x0002, "Image size"}, {0x0003, "Data size"}, {},
};

// The two greens stand side by side here, unlike in trVyk_BlackLevels, where blue comes between
// them.
constexpr TagName MinoltaWhiteBalanceGainsTagNames[] = {
    {0x0000, "R Gain"}, {0x0001, "G1 Gain"}, {0x0002, "G2 Gain"}, {0x0003, "B Gain"}, {},
};

constexpr TagName MinoltaRawDataTagNames[] = {
    {0x0000, "Picture Raw Dimensions", MinoltaRawDimensionsTagNames},
    {0x0001, "White Balance Gains", MinoltaWhiteBalanceGainsTagNames},
    {0x0002, "BlackLevels"},
    {},
};

constexpr TagName JFIFTagNames[] = {
    {0x0001, "Unit"},
    {0x0002, "X Resolution"},
    {0x0003, "Y Resolution"},
    {},
};

}  // namespace

// The row number is the first element of a path, which VYKPropertyID::ToString writes in decimal
// unless a letter replaces it: row 0x000f is 15. Rows 0 to 8 share one table, so a TIFF tag has
// the same name in each of these IFDs. With constinit the table is ready before any code runs at
// start-up, so other static objects may use it.
constinit const TagName IFDNames[] = {
    {0x0000, "Main Image", TiffTagNames},
    {0x0001, "Thumbnail Image", TiffTagNames},
    {0x0002, "IFD2", TiffTagNames},
    {0x0003, "IFD3", TiffTagNames},
    {0x0004, "IFD4", TiffTagNames},
    {0x0005, "IFD5", TiffTagNames},
    {0x0006, "IFD6", TiffTagNames},
    {0x0007, "IFD7", TiffTagNames},
    {0x0008, "IFD8", TiffTagNames},
    {0x0009, "Vyk Generated Private Tags", GeneratedPrivateTagNames},
    {0x000a, "Unknown CIFF Data"},
    {0x000b, "Private Minolta Raw Data", MinoltaRawDataTagNames},
    {0x000c, "JFIF Data", JFIFTagNames},
    {0x000d, "Private Fuji Raw Data"},
    {0x000e, "Private Olympus Raw Data"},
    {0x000f, "Vyk Parsed Data on Load", ParsedTagsOnLoadNames},
    {},
};

// Apart from 0x0010, no number here is also in ParsedGeneralTagNames, and some of the gaps, such
// as 0x0005 and 0x0007, are taken there.
constinit const TagName GeneratedPrivateTagNames[] = {
    {0x0000, "File Size"},
    {0x0001, "Comment"},
    {0x0002, "Jpeg Quantification Tables"},
    {0x0003, "Y Mean"},
    {0x0004, "Max Noise"},
    {0x0006, "RawType", kRawType},
    {0x0008, "[OBSOLETE] Is From RAW Image"},
    {0x0009, "Color Space", kColorSpace},
    {0x000b, "Raw Bayer Grid", trVyk_RawBayerGrid},
    {0x000c, "Raw Bayer Phase"},
    {0x000d, "Raw Native Data Precision"},
    {0x000f, "Original File Path"},
    {0x0010, "CR3_CTMD"},
    {0x0011, "IsLinear"},
    {0x0013, "WhiteBalance Mode", kWhiteBalanceMode},
    {0x0014, "WhiteBalance Scales", trVyk_WhiteBalanceScales},
    {0x0015, "WhiteBalance Temperature", trVyk_WhiteBalanceTemperature},
    {0x0016, "Lens Informations", trVyk_LensInformations},
    {0x0017, "Focusing distance"},
    {0x0018, "Body ID", kBodyTexts},
    {0x001a, "Fuji Development Dynamic Range"},
    {0x001b, "Seuils SuperCCD"},
    {0x001e, "X-Trans Layout", trVyk_XTransLayout},
    {0x001f, "X-Trans Black Levels", trVyk_XTransBlackLevels},
    {0x0021, "DNG Opcode List", trVyk_DNGOpcodeList},
    {0x0023, "YCbCrSubSampling"},
    {0x002d, "NoiseReduction"},
    {0x002e, "Sharpen"},
    {0x002f, "Black levels", trVyk_BlackLevels},
    {0x0030, "MultiExposure", trVyk_MultiExposure},
    {0x0032, "Lens description"},
    {0x0033, "Lens ID"},
    {0x0034, "Lens Name"},
    {0x0035, "ISO"},
    {0x0036, "High ISO Noise Reduction", trVyk_HighISONoiseReduction},
    {0x0038, "Digital Zoom"},
    {0x0039, "Default Crop Margins", trVyk_DefaultCropMargins},
    {0x003c, "Extra Frames"},
    {0x003d, "ISP Gain"},
    {0x003f, "Image Width"},
    {0x0040, "Image Height"},
    {0x0042, "Lens type", kLensType},
    {0x0043, "Focal Length", trVyk_FocalLength},
    {0x0044, "File Type", kFileType},
    {0x0046, "IsSuperRaw"},
    {0x0047, "MeteringMode", kMeteringMode},
    {0x0064, "Upright Turn"},
    {},
};

// Adds a level of its own, so the flag for a loaded maker note has the path 15:1:7 when counted
// from IFDNames.
constinit const TagName ParsedTagsOnLoadNames[] = {
    {0x0001, "General Parsed Data", ParsedGeneralTagNames},
    {},
};

// The maker note has a byte order of its own, since it may differ from that of the TIFF data
// around it; kByteOrder serves both.
constinit const TagName ParsedGeneralTagNames[] = {
    {0x0005, "MakerNote Offset"},
    {0x0007, "Is MakerNote Loaded", kIsMakerNoteLoaded},
    {0x000a, "MakerNote Byte Order", kByteOrder},
    {0x000e, "TIFF Native Byte Order", kByteOrder},
    {0x0010, "CR3_CTMD"},
    {0x0012, "MakerNote Data Offset"},
    {0x0019, "Nikon Tags Decrypted"},
    {0x0037, "MakerNote Version"},
    {0x0041, "Adobe RB Types"},
    {0x0048, "Exif Filter Used", trVyk_ExifFilterUsed},
    {0x0049, "Sony Encryption Status"},
    {0x0063, "MakerNote Ignored Tags"},
    {},
};

// Four consecutive numbers; no row has words or a formatter for its value.
constinit const TagName InfosTagNames[] = {
    {0x0000, "Width"}, {0x0001, "Height"}, {0x0002, "NbChannels"}, {0x0003, "BitCount"}, {},
};
