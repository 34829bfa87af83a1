/*
 * Fixes at compile time where metadata tags stand, as paths that other code can pass to lookups
 * instead of bare numbers. A path starts at a directory and gains one number for each level below
 * it, and the last number is the tag itself. Numbers that recur in several directories come from
 * one shared enumeration, so that their paths cannot drift apart. The constants hold no values of
 * tags and need no order of calls. Paths below the maker note are unique only within one maker, so
 * the caller has to know the maker before choosing a constant.
 */
#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <cstdint>

/// Numbers of tags, for those that stand in several directories.
namespace TagNumber
{
// Unscoped on purpose of use: the members turn into integers without a cast, so they can be added
// to a directory's path. The 16 bits match the width of a tag number in a TIFF directory. These
// numbers are fixed by file formats, and changing one makes readers look for another tag.
enum : std::uint16_t
{
    // A set of bits, unlike the older tag 255 below, which is a plain choice. The value 1 means a
    // reduced image here but a full-size image there, so the two must not share a comparison.
    kNewSubfileType = 254,
    kSubfileType = 255,
    kImageWidth = 256,
    kImageLength = 257,
    kBitsPerSample = 258,
    kCompression = 259,
    kPhotometricInterpretation = 262,
    kStripOffsets = 273,
    kOrientation = 274,
    kSamplesPerPixel = 277,
    // Gives the number of strips by rounding up: 1000 rows at 64 per strip make 16 strips, and the
    // last one holds only 40 rows.
    kRowsPerStrip = 278,
    // Runs parallel to the strip offsets: entry n is the size of the strip that starts at offset
    // n, so both lists need the same length.
    kStripByteCounts = 279,
    kXResolution = 282,
    kYResolution = 283,
    // With the value 2, each sample has its own plane, and the strip lists grow by that factor: 16
    // strips of an RGB image become 48 entries.
    kPlanarConfiguration = 284,
    kResolutionUnit = 296,
    kTileWidth = 322,
    // Tiles round up in both directions, and those at the edge are stored at full size with
    // padding. An image of 6000 by 4000 with tiles of 256 has 24 by 16, or 384 tiles.
    kTileLength = 323,
    kTileOffsets = 324,
    kTileByteCounts = 325,
    kSubIfds = 330,
    // Describes samples that are already counted in the samples per pixel. RGB with alpha has 4
    // samples, of which 1 is extra.
    kExtraSamples = 338,
    kSampleFormat = 339,
    // Tables shared by the strips or tiles, whose own JPEG streams may leave them out and then
    // cannot be decoded alone.
    kJpegTables = 347,
    kJpegOffset = 513,
    // The length in bytes of the stream that starts at the JPEG offset; neither number is of use
    // without the other.
    kJpegSize = 514,
    kCfaRepeatPatternDim = 33421,
    // One byte for each cell of the repeating pattern, whose rows and columns stand in the tag
    // before. Dimensions of 2 and 2 mean 4 bytes.
    kCfaPattern = 33422,
    kDngBackwardVersion = 50707,
    kMakerNoteSafety = 50741,
    kPreviewColorSpace = 50970,
};
}  // namespace TagNumber

/// What the samples of an image stand for.
namespace Photometric
{
// These are values of the photometric interpretation tag, not tag numbers, so they must not be
// added to a directory.
enum : std::uint16_t
{
    // Samples run the other way round than with black as zero: in 8 bits, 0 is white and 255 is
    // black, so a reader has to subtract each sample from 255 before treating it as brightness.
    kWhiteIsZero = 0,
    kBlackIsZero = 1,
    kRgb = 2,
    // Samples are indices into a color map. Averaging or scaling them as if they were brightness
    // gives unrelated colors.
    kPalette = 3,
    kSeparated = 5,
    kYCbCr = 6,
    // Each pixel has only the one color that its place in the filter pattern lets through, so the
    // pattern is needed to make a color image.
    kMosaic = 32803,
    kLogL = 32844,
    kLogLuv = 32845,
    // Raw samples in which every pixel already has all its colors, so no pattern has to be
    // resolved.
    kLinearRaw = 34892,
};
}  // namespace Photometric

/// Where tags stand. Each has its name here and nowhere else; tables that list a directory's numbers keep
/// them. What a maker note means is up to the maker, so those tags stand in a namespace for each.
namespace Tags
{

// Of the image, and of the files themselves.
inline constexpr VYKPropertyID kRw2Width = Vyk::kMainDirectory + 2;
// Shares the main directory with the TIFF tags. Nothing in the path says which kind of file it
// belongs to, so the caller must know that before using it.
inline constexpr VYKPropertyID kRw2Height = Vyk::kMainDirectory + 3;
inline constexpr VYKPropertyID kRw2CfaPattern = Vyk::kMainDirectory + 9;
inline constexpr VYKPropertyID kRw2Precision = Vyk::kMainDirectory + 10;
inline constexpr VYKPropertyID kRw2Compression = Vyk::kMainDirectory + 11;
inline constexpr VYKPropertyID kRw2Iso = Vyk::kMainDirectory + 23;
inline constexpr VYKPropertyID kRw2RawFormat = Vyk::kMainDirectory + 45;
inline constexpr VYKPropertyID kRw2Jpeg = Vyk::kMainDirectory + 46;
inline constexpr VYKPropertyID kFlexDiffCodes = Vyk::kMainDirectory + 64;
inline constexpr VYKPropertyID kFlexDiffOffsets = Vyk::kMainDirectory + 68;
inline constexpr VYKPropertyID kFlexDiffWidths = Vyk::kMainDirectory + 71;
// Built from the shared number, as is the path for the thumbnail further down. The two paths end
// in the same number and differ only in their directory.
inline constexpr VYKPropertyID kNewSubfileType = Vyk::kMainDirectory + TagNumber::kNewSubfileType;
inline constexpr VYKPropertyID kImageWidth = Vyk::kMainDirectory + TagNumber::kImageWidth;
inline constexpr VYKPropertyID kImageLength = Vyk::kMainDirectory + TagNumber::kImageLength;
inline constexpr VYKPropertyID kBitsPerSample = Vyk::kMainDirectory + TagNumber::kBitsPerSample;
inline constexpr VYKPropertyID kCompression = Vyk::kMainDirectory + TagNumber::kCompression;
inline constexpr VYKPropertyID kPhotometricInterpretation =
    Vyk::kMainDirectory + TagNumber::kPhotometricInterpretation;
inline constexpr VYKPropertyID kImageDescription = Vyk::kMainDirectory + 270;
inline constexpr VYKPropertyID kMake = Vyk::kMainDirectory + 271;
inline constexpr VYKPropertyID kModel = Vyk::kMainDirectory + 272;
inline constexpr VYKPropertyID kStripOffsets = Vyk::kMainDirectory + TagNumber::kStripOffsets;
inline constexpr VYKPropertyID kOrientation = Vyk::kMainDirectory + TagNumber::kOrientation;
inline constexpr VYKPropertyID kSamplesPerPixel = Vyk::kMainDirectory + TagNumber::kSamplesPerPixel;
// The number 280 has another meaning in plain TIFF, the smallest sample value. Reading it as an
// offset is right only once the file is known to be of this kind.
inline constexpr VYKPropertyID kRw2DataOffset = Vyk::kMainDirectory + 280;
inline constexpr VYKPropertyID kXResolution = Vyk::kMainDirectory + TagNumber::kXResolution;
inline constexpr VYKPropertyID kYResolution = Vyk::kMainDirectory + TagNumber::kYResolution;
inline constexpr VYKPropertyID kResolutionUnit = Vyk::kMainDirectory + TagNumber::kResolutionUnit;
inline constexpr VYKPropertyID kSoftware = Vyk::kMainDirectory + 305;
inline constexpr VYKPropertyID kDateTime = Vyk::kMainDirectory + 306;
inline constexpr VYKPropertyID kArtist = Vyk::kMainDirectory + 315;
inline constexpr VYKPropertyID kWhitePoint = Vyk::kMainDirectory + 318;
inline constexpr VYKPropertyID kPrimaryChromaticities = Vyk::kMainDirectory + 319;
inline constexpr VYKPropertyID kSubIfds = Vyk::kMainDirectory + TagNumber::kSubIfds;
inline constexpr VYKPropertyID kExtraSamples = Vyk::kMainDirectory + TagNumber::kExtraSamples;
inline constexpr VYKPropertyID kSampleFormat = Vyk::kMainDirectory + TagNumber::kSampleFormat;
inline constexpr VYKPropertyID kYCbCrPositioning = Vyk::kMainDirectory + 531;
inline constexpr VYKPropertyID kXmpPacket = Vyk::kMainDirectory + 700;
inline constexpr VYKPropertyID kRating = Vyk::kMainDirectory + 18246;
inline constexpr VYKPropertyID kRatingPercent = Vyk::kMainDirectory + 18249;
inline constexpr VYKPropertyID kCopyright = Vyk::kMainDirectory + 33432;
// The same number as kFNumber, but in the main directory. The two are different paths, so a value
// stored at one is not found at the other.
inline constexpr VYKPropertyID kFNumberInMain = Vyk::kMainDirectory + 33437;
inline constexpr VYKPropertyID kIptc = Vyk::kMainDirectory + 33723;
// Two levels below the main directory: 34377 holds a block of resources, and 1036 is the one
// inside it. The additions run from left to right, each on a path. Brackets around the two numbers
// would add them up to the single tag 35413 instead.
inline constexpr VYKPropertyID kPhotoshopThumbnail = Vyk::kMainDirectory + 34377 + 1036;
inline constexpr VYKPropertyID kIccProfile = Vyk::kMainDirectory + 34675;
// The twin of kDateTimeOriginal for files that keep the date in the main directory. Code that
// changes one of them does not change the other.
inline constexpr VYKPropertyID kDateTimeOriginalInMain = Vyk::kMainDirectory + 36867;
inline constexpr VYKPropertyID kMultiPictureEntries = Vyk::kMainDirectory + 45058;
// Counted in stops, so a step of 1 doubles the brightness and a step of -1 halves it.
inline constexpr VYKPropertyID kDngBaselineExposure = Vyk::kMainDirectory + 50730;
// This number is also the first step on the path to the directory below, where 29184 follows it.
// It therefore serves both as a tag and as a parent.
inline constexpr VYKPropertyID kDngPrivateData = Vyk::kMainDirectory + 50740;
/// In ARW files.
inline constexpr VYKPropertyID kSonyCipheredDirectory = Vyk::kMainDirectory + 50740 + 29184;
inline constexpr VYKPropertyID kDngProfileName = Vyk::kMainDirectory + 50936;
inline constexpr VYKPropertyID kSettings = Vyk::kMainDirectory + 65006;
inline constexpr VYKPropertyID kThumbnailSubfileType = Vyk::kThumbnailDirectory + TagNumber::kNewSubfileType;
inline constexpr VYKPropertyID kThumbnailBitsPerSample = Vyk::kThumbnailDirectory + TagNumber::kBitsPerSample;
inline constexpr VYKPropertyID kThumbnailCompression = Vyk::kThumbnailDirectory + TagNumber::kCompression;
inline constexpr VYKPropertyID kThumbnailSubIfds = Vyk::kThumbnailDirectory + TagNumber::kSubIfds;
inline constexpr VYKPropertyID kThumbnailJpegOffset = Vyk::kThumbnailDirectory + TagNumber::kJpegOffset;
inline constexpr VYKPropertyID kThumbnailJpegSize = Vyk::kThumbnailDirectory + TagNumber::kJpegSize;
// The same number as kSettings, told apart only by the thumbnail directory in place of the main
// one.
inline constexpr VYKPropertyID kSettingsOfOriginal = Vyk::kThumbnailDirectory + 65006;

// Of a JPEG file, outside of its EXIF.
inline constexpr VYKPropertyID kJfifUnit{12, 1};
// JFIF counts its units from 0, one less than the TIFF resolution unit: an inch is 1 here and 2
// there, a centimetre 2 here and 3 there. Density can be copied as it is, but the unit has to be
// shifted by one.
inline constexpr VYKPropertyID kJfifXDensity{12, 2};
inline constexpr VYKPropertyID kJfifYDensity{12, 3};
inline constexpr VYKPropertyID kOtherJpegSegments{12, 4};

// Of the photograph.
inline constexpr VYKPropertyID kExposureTime = Vyk::kExifDirectory + 33434;
inline constexpr VYKPropertyID kFNumber = Vyk::kExifDirectory + 33437;
inline constexpr VYKPropertyID kExposureProgram = Vyk::kExifDirectory + 34850;
// A 16-bit number in EXIF, so it cannot go beyond 65535. Higher sensitivities need the wider tags
// that follow.
inline constexpr VYKPropertyID kIsoSpeedRatings = Vyk::kExifDirectory + 34855;
inline constexpr VYKPropertyID kStandardOutputSensitivity = Vyk::kExifDirectory + 34865;
inline constexpr VYKPropertyID kRecommendedExposureIndex = Vyk::kExifDirectory + 34866;
inline constexpr VYKPropertyID kIsoSpeed = Vyk::kExifDirectory + 34867;
// Text of the form "2001:02:03 04:05:06", with colons in the date as well. It carries neither the
// time zone nor fractions of a second, which have tags of their own.
inline constexpr VYKPropertyID kDateTimeOriginal = Vyk::kExifDirectory + 36867;
inline constexpr VYKPropertyID kDateTimeDigitized = Vyk::kExifDirectory + 36868;
// Belongs to kDateTime, although that one stands in the main directory and this one in the EXIF
// directory. Whoever changes the date has to keep both in step.
inline constexpr VYKPropertyID kOffsetTime = Vyk::kExifDirectory + 36880;
inline constexpr VYKPropertyID kOffsetTimeOriginal = Vyk::kExifDirectory + 36881;
inline constexpr VYKPropertyID kOffsetTimeDigitized = Vyk::kExifDirectory + 36882;
inline constexpr VYKPropertyID kCompressedBitsPerPixel = Vyk::kExifDirectory + 37122;
// A logarithmic value, not an f-number: the f-number is 2 to the power of half the value. A value
// of 5 gives 2 to the power of 2.5, about f/5.7.
inline constexpr VYKPropertyID kApertureValue = Vyk::kExifDirectory + 37378;
inline constexpr VYKPropertyID kExposureBiasValue = Vyk::kExifDirectory + 37380;
inline constexpr VYKPropertyID kMaxApertureValue = Vyk::kExifDirectory + 37381;
inline constexpr VYKPropertyID kSubjectDistance = Vyk::kExifDirectory + 37382;
inline constexpr VYKPropertyID kMeteringMode = Vyk::kExifDirectory + 37383;
inline constexpr VYKPropertyID kLightSource = Vyk::kExifDirectory + 37384;
// A set of bits, of which the lowest tells whether the flash fired. A value of 16 is not zero, yet
// it means that the flash was off, so test the bit and not the whole number.
inline constexpr VYKPropertyID kFlash = Vyk::kExifDirectory + 37385;
inline constexpr VYKPropertyID kFocalLength = Vyk::kExifDirectory + 37386;
// Starts with 8 bytes that name the character set, and the text comes after them. Writing text
// without this prefix makes readers lose its first characters.
inline constexpr VYKPropertyID kUserComment = Vyk::kExifDirectory + 37510;
// Digits after the decimal point, kept as text. "05" is 0.05 seconds and "5" is 0.5 seconds, so
// turning it into an integer loses the leading zero that matters.
inline constexpr VYKPropertyID kSubSecTime = Vyk::kExifDirectory + 37520;
inline constexpr VYKPropertyID kSubSecTimeOriginal = Vyk::kExifDirectory + 37521;
inline constexpr VYKPropertyID kSubSecTimeDigitized = Vyk::kExifDirectory + 37522;
inline constexpr VYKPropertyID kColorSpace = Vyk::kExifDirectory + 40961;
inline constexpr VYKPropertyID kPixelWidth = Vyk::kExifDirectory + 40962;
inline constexpr VYKPropertyID kPixelHeight = Vyk::kExifDirectory + 40963;
// Number 1 is also the reference of the latitude in the GPS directory. A bare 1 cannot tell them
// apart, which is why the directory belongs to the path.
inline constexpr VYKPropertyID kInteroperabilityIndex = Vyk::kInteroperabilityDirectory + 1;
inline constexpr VYKPropertyID kFocalPlaneXResolution = Vyk::kExifDirectory + 41486;
inline constexpr VYKPropertyID kFocalPlaneYResolution = Vyk::kExifDirectory + 41487;
// Gives the scale for both focal plane resolutions. In inches, 6000 pixels at 4233.33 per inch
// make a sensor 36 mm wide.
inline constexpr VYKPropertyID kFocalPlaneResolutionUnit = Vyk::kExifDirectory + 41488;
// Unlike the TIFF pattern tag 33422, this value carries its own dimensions in its first 4 bytes. A
// pattern of 2 by 2 takes 8 bytes here and 4 there, so the bytes cannot be copied from one to the
// other.
inline constexpr VYKPropertyID kCfaPattern = Vyk::kExifDirectory + 41730;
inline constexpr VYKPropertyID kExposureMode = Vyk::kExifDirectory + 41986;
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kExifDirectory + 41987;
// Zero means that no digital zoom was used, so it must not be taken as a factor.
inline constexpr VYKPropertyID kDigitalZoomRatio = Vyk::kExifDirectory + 41988;
inline constexpr VYKPropertyID kFocalLengthIn35mmFilm = Vyk::kExifDirectory + 41989;
inline constexpr VYKPropertyID kSceneCaptureType = Vyk::kExifDirectory + 41990;
inline constexpr VYKPropertyID kSharpness = Vyk::kExifDirectory + 41994;
inline constexpr VYKPropertyID kBodySerialNumber = Vyk::kExifDirectory + 42033;
// Four fractions: shortest and longest focal length, then the widest aperture at each of these. A
// lens with a fixed focal length repeats its numbers.
inline constexpr VYKPropertyID kLensSpecification = Vyk::kExifDirectory + 42034;
inline constexpr VYKPropertyID kLensModel = Vyk::kExifDirectory + 42036;
inline constexpr VYKPropertyID kGamma = Vyk::kExifDirectory + 42240;

// Of the place.
inline constexpr VYKPropertyID kGpsVersionID = Vyk::kGpsDirectory + 0;
inline constexpr VYKPropertyID kGpsLatitudeRef = Vyk::kGpsDirectory + 1;
// Three unsigned fractions for degrees, minutes and seconds; the hemisphere is only in the
// reference tag. 33, 51 and 36 with "S" make -(33 + 51/60 + 36/3600) = -33.86, and without the
// reference the place lands in the wrong hemisphere.
inline constexpr VYKPropertyID kGpsLatitude = Vyk::kGpsDirectory + 2;
inline constexpr VYKPropertyID kGpsLongitudeRef = Vyk::kGpsDirectory + 3;
inline constexpr VYKPropertyID kGpsLongitude = Vyk::kGpsDirectory + 4;
inline constexpr VYKPropertyID kGpsAltitudeRef = Vyk::kGpsDirectory + 5;
// Unsigned as well: 12 with a reference of 1 means 12 metres below sea level.
inline constexpr VYKPropertyID kGpsAltitude = Vyk::kGpsDirectory + 6;

// Private tags, which mean the same for all brands.
inline constexpr VYKPropertyID kVykFileSize = Vyk::kPrivateDirectory + 0;
// The numbers in this directory have gaps, such as 2 and 5, so the place of a constant in this
// list does not give its number.
inline constexpr VYKPropertyID kVykComment = Vyk::kPrivateDirectory + 1;
inline constexpr VYKPropertyID kVykYMean = Vyk::kPrivateDirectory + 3;
inline constexpr VYKPropertyID kVykMaxNoise = Vyk::kPrivateDirectory + 4;
inline constexpr VYKPropertyID kVykRawType = Vyk::kPrivateDirectory + 6;
inline constexpr VYKPropertyID kVykIsRaw = Vyk::kPrivateDirectory + 8;
// A different path from kColorSpace in the EXIF directory and from the one in the Canon namespace.
// Setting one of them leaves the others as they were.
inline constexpr VYKPropertyID kVykColorSpace = Vyk::kPrivateDirectory + 9;
inline constexpr VYKPropertyID kVykBayerGrid = Vyk::kPrivateDirectory + 11;
inline constexpr VYKPropertyID kVykBayerPhase = Vyk::kPrivateDirectory + 12;
inline constexpr VYKPropertyID kVykPrecision = Vyk::kPrivateDirectory + 13;
inline constexpr VYKPropertyID kVykOriginalPath = Vyk::kPrivateDirectory + 15;
inline constexpr VYKPropertyID kVykIsLinear = Vyk::kPrivateDirectory + 17;
inline constexpr VYKPropertyID kVykWhiteBalanceMode = Vyk::kPrivateDirectory + 19;
/// Of red, green and blue.
inline constexpr VYKPropertyID kVykWhiteBalanceScales = Vyk::kPrivateDirectory + 20;
inline constexpr VYKPropertyID kVykWhiteBalanceTemperature = Vyk::kPrivateDirectory + 21;
inline constexpr VYKPropertyID kVykLensInfo = Vyk::kPrivateDirectory + 22;
inline constexpr VYKPropertyID kVykFocusingDistance = Vyk::kPrivateDirectory + 23;
inline constexpr VYKPropertyID kVykBody = Vyk::kPrivateDirectory + 24;
/// In percent.
inline constexpr VYKPropertyID kVykFujiDynamicRange = Vyk::kPrivateDirectory + 26;
inline constexpr VYKPropertyID kVykSuperCcdThresholds = Vyk::kPrivateDirectory + 27;
inline constexpr VYKPropertyID kVykXtransPattern = Vyk::kPrivateDirectory + 30;
inline constexpr VYKPropertyID kVykXtransBlackLevels = Vyk::kPrivateDirectory + 31;
inline constexpr VYKPropertyID kVykIsMadeFromGray = Vyk::kPrivateDirectory + 32;
inline constexpr VYKPropertyID kVykDngOpcodes = Vyk::kPrivateDirectory + 33;
inline constexpr VYKPropertyID kVykNoiseReduction = Vyk::kPrivateDirectory + 45;
inline constexpr VYKPropertyID kVykSharpening = Vyk::kPrivateDirectory + 46;
inline constexpr VYKPropertyID kVykBlackLevels = Vyk::kPrivateDirectory + 47;
inline constexpr VYKPropertyID kVykMultiExposure = Vyk::kPrivateDirectory + 48;
inline constexpr VYKPropertyID kVykLensId = Vyk::kPrivateDirectory + 51;
inline constexpr VYKPropertyID kVykLensName = Vyk::kPrivateDirectory + 52;
inline constexpr VYKPropertyID kVykIso = Vyk::kPrivateDirectory + 53;
inline constexpr VYKPropertyID kVykDigitalZoom = Vyk::kPrivateDirectory + 56;
/// Top, left, bottom, right.
inline constexpr VYKPropertyID kVykCropMargins = Vyk::kPrivateDirectory + 57;
inline constexpr VYKPropertyID kVykHasExtraFrames = Vyk::kPrivateDirectory + 60;
inline constexpr VYKPropertyID kVykIspGain = Vyk::kPrivateDirectory + 61;
inline constexpr VYKPropertyID kVykSensorIso = Vyk::kPrivateDirectory + 62;
// Stands apart from the widths in the main and EXIF directories, so an edit of those does not
// reach this one.
inline constexpr VYKPropertyID kVykImageWidth = Vyk::kPrivateDirectory + 63;
inline constexpr VYKPropertyID kVykImageHeight = Vyk::kPrivateDirectory + 64;
inline constexpr VYKPropertyID kVykLensType = Vyk::kPrivateDirectory + 66;
inline constexpr VYKPropertyID kVykFocalLength = Vyk::kPrivateDirectory + 67;
inline constexpr VYKPropertyID kVykFileType = Vyk::kPrivateDirectory + 68;
inline constexpr VYKPropertyID kVykBayerSideData = Vyk::kPrivateDirectory + 69;
inline constexpr VYKPropertyID kVykIsSuperRaw = Vyk::kPrivateDirectory + 70;
inline constexpr VYKPropertyID kVykMeteringMode = Vyk::kPrivateDirectory + 71;

/// How a load has turned the pixels.
inline constexpr VYKPropertyID kVykUprightTurn = Vyk::kPrivateDirectory + 100;

/// The sample that becomes white in a DNG file, for images that lost the metadata it follows from.
inline constexpr VYKPropertyID kVykWhiteForDng = Vyk::kPrivateDirectory + 101;

/// The white of a linear image from another program, once the tags of its file are gone.
inline constexpr VYKPropertyID kVykForeignWhite = Vyk::kPrivateDirectory + 102;

// Of raw files that are no TIFF.
inline constexpr VYKPropertyID kCiffRecords{10};
// Paths in braces list their numbers from the root. In hexadecimal this tag is 0x080A, and the
// three after it are 0x180E, 0x1810 and 0x1835.
inline constexpr VYKPropertyID kCiffMakeAndModel{10, 2058};
inline constexpr VYKPropertyID kCiffCaptureTime{10, 6158};
inline constexpr VYKPropertyID kCiffImageInfo{10, 6160};
inline constexpr VYKPropertyID kCiffCodeTable{10, 6197};
// Three levels deep: 0 is the record and 1 a part of it. The white balance below is record 1
// itself, so the two do not overlap.
inline constexpr VYKPropertyID kMinoltaSensorSize{11, 0, 1};
inline constexpr VYKPropertyID kMinoltaWhiteBalance{11, 1};
inline constexpr VYKPropertyID kFujiRecords{13};
// The number 256 is the image width in a TIFF directory. Here the leading 13 keeps it apart.
inline constexpr VYKPropertyID kFujiFullSize{13, 256};
inline constexpr VYKPropertyID kFujiCropOrigin{13, 272};
inline constexpr VYKPropertyID kFujiCropSize{13, 273};
inline constexpr VYKPropertyID kFujiXtransPattern{13, 305};
inline constexpr VYKPropertyID kFujiLevels{13, 12272};
inline constexpr VYKPropertyID kFujiMosaicDirectory{13, 61440};
// Lies inside kFujiMosaicDirectory, whose path is the beginning of this one. The numbers are
// 0xF000 for the directory and 0xF007 for the tag.
inline constexpr VYKPropertyID kFujiMosaicOffset{13, 61440, 61447};
inline constexpr VYKPropertyID kFujiMosaicSize{13, 61440, 61448};
inline constexpr VYKPropertyID kFujiBlackLevels{13, 61440, 61450};
inline constexpr VYKPropertyID kFujiMosaicLevels{13, 61440, 61454};

// Recorded while loading.
inline constexpr VYKPropertyID kParsedMakerNoteOffset = Vyk::kParsedDirectory + 1 + 5;
// The paths in this group pass through 1 before their own number; leaving it out would address a
// tag one level higher.
inline constexpr VYKPropertyID kParsedIsMakerNoteLoaded = Vyk::kParsedDirectory + 1 + 7;
// A maker note can have another byte order than the file around it, so the two are kept apart.
// With the wrong order, the 16-bit number 1 reads as 256.
inline constexpr VYKPropertyID kParsedMakerNoteByteOrder = Vyk::kParsedDirectory + 1 + 10;
inline constexpr VYKPropertyID kParsedByteOrder = Vyk::kParsedDirectory + 1 + 14;
inline constexpr VYKPropertyID kParsedMakerNoteDataOffset = Vyk::kParsedDirectory + 1 + 18;
inline constexpr VYKPropertyID kParsedIsNikonDecrypted = Vyk::kParsedDirectory + 1 + 25;
inline constexpr VYKPropertyID kParsedExifFilter = Vyk::kParsedDirectory + 1 + 72;
inline constexpr VYKPropertyID kParsedSonyCipherStatus = Vyk::kParsedDirectory + 1 + 73;
inline constexpr VYKPropertyID kParsedIgnoredTags = Vyk::kParsedDirectory + 1 + 99;
inline constexpr VYKPropertyID kParsedDamagedTags = Vyk::kParsedDirectory + 1 + 100;
inline constexpr VYKPropertyID kParsedCalibrated = Vyk::kParsedDirectory + 1 + 101;

namespace Canon
{
inline constexpr VYKPropertyID kCameraSettings = Vyk::kMakerNoteDirectory + 1;
// The same path as Nikon::kIsoSetting and Sigma::kSerialNumber, since all three are number 2 below
// the maker note. The namespace exists only in the source; at run time nothing in the path tells
// the maker.
inline constexpr VYKPropertyID kFocalLength = Vyk::kMakerNoteDirectory + 2;
inline constexpr VYKPropertyID kShotInfo = Vyk::kMakerNoteDirectory + 4;
inline constexpr VYKPropertyID kSerialNumber = Vyk::kMakerNoteDirectory + 12;
/// Bytes that each camera lays out in its own way.
inline constexpr VYKPropertyID kCameraInfo = Vyk::kMakerNoteDirectory + 13;
inline constexpr VYKPropertyID kModelId = Vyk::kMakerNoteDirectory + 16;
inline constexpr VYKPropertyID kWhiteBalanceOfG9 = Vyk::kMakerNoteDirectory + 41;
inline constexpr VYKPropertyID kNoiseReductionOfCompacts = Vyk::kMakerNoteDirectory + 46;
/// Size, minutes, city, summer time.
inline constexpr VYKPropertyID kTimeInfo = Vyk::kMakerNoteDirectory + 53;
inline constexpr VYKPropertyID kDecisionDataOffset = Vyk::kMakerNoteDirectory + 131;
inline constexpr VYKPropertyID kFileInfo = Vyk::kMakerNoteDirectory + 147;
inline constexpr VYKPropertyID kLensDescription = Vyk::kMakerNoteDirectory + 149;
inline constexpr VYKPropertyID kCustomFunctions = Vyk::kMakerNoteDirectory + 153;
inline constexpr VYKPropertyID kColorInfo = Vyk::kMakerNoteDirectory + 160;
inline constexpr VYKPropertyID kWhiteBalanceLevels = Vyk::kMakerNoteDirectory + 164;
inline constexpr VYKPropertyID kWhiteBalanceTable = Vyk::kMakerNoteDirectory + 169;
inline constexpr VYKPropertyID kColorSpace = Vyk::kMakerNoteDirectory + 180;
inline constexpr VYKPropertyID kSensorInfo = Vyk::kMakerNoteDirectory + 224;
// The two additions give two levels, entry 1 inside tag 224. Written as one sum, it would be tag
// 225.
inline constexpr VYKPropertyID kSensorWidth = Vyk::kMakerNoteDirectory + 224 + 1;
inline constexpr VYKPropertyID kSensorHeight = Vyk::kMakerNoteDirectory + 224 + 2;
inline constexpr VYKPropertyID kColorData = Vyk::kMakerNoteDirectory + 16385;
inline constexpr VYKPropertyID kLightingOptions = Vyk::kMakerNoteDirectory + 16408;
/// Size, on, type, shots.
inline constexpr VYKPropertyID kMultiExposureInfo = Vyk::kMakerNoteDirectory + 16417;
/// Size, mode, effect.
inline constexpr VYKPropertyID kHdrInfo = Vyk::kMakerNoteDirectory + 16421;
}  // namespace Canon

namespace Fuji
{
inline constexpr VYKPropertyID kFocus = Vyk::kMakerNoteDirectory + 61456;
}  // namespace Fuji

namespace Hasselblad
{
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 5;
inline constexpr VYKPropertyID kLensData = Vyk::kMakerNoteDirectory + 24;
}  // namespace Hasselblad

namespace Leica
{
inline constexpr VYKPropertyID kLensName = Vyk::kMakerNoteDirectory + 771;
inline constexpr VYKPropertyID kFocusingDistance = Vyk::kMakerNoteDirectory + 772;
inline constexpr VYKPropertyID kFocusMode = Vyk::kMakerNoteDirectory + 1028;
inline constexpr VYKPropertyID kSharpening = Vyk::kMakerNoteDirectory + 1030;
inline constexpr VYKPropertyID kWhiteBalanceLevels2 = Vyk::kMakerNoteDirectory + 1043;
// Goes through the directory 12288 to tag 12339, or 0x3000 and 0x3033. The sharpening above is a
// direct child of the maker note, so paths of one maker can differ in depth.
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 12288 + 12339;
inline constexpr VYKPropertyID kWhiteBalanceLevels = Vyk::kMakerNoteDirectory + 12288 + 12342;
inline constexpr VYKPropertyID kLensDirectory = Vyk::kMakerNoteDirectory + 13312;
}  // namespace Leica

namespace Minolta
{
inline constexpr VYKPropertyID kSettingsOfA2 = Vyk::kMakerNoteDirectory + 3;
inline constexpr VYKPropertyID kSettingsOf7D = Vyk::kMakerNoteDirectory + 4;
inline constexpr VYKPropertyID kPreviewOffset = Vyk::kMakerNoteDirectory + 136;
// Pairs with the preview offset before it. An offset is only right as long as the data stays in
// place, so code that moves the preview has to renew it.
inline constexpr VYKPropertyID kPreviewSize = Vyk::kMakerNoteDirectory + 137;
inline constexpr VYKPropertyID kLensType = Vyk::kMakerNoteDirectory + 268;
inline constexpr VYKPropertyID kSettingsOf5D = Vyk::kMakerNoteDirectory + 276;
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 277;
}  // namespace Minolta

namespace Nikon
{
inline constexpr VYKPropertyID kIsoSetting = Vyk::kMakerNoteDirectory + 2;
inline constexpr VYKPropertyID kQuality = Vyk::kMakerNoteDirectory + 4;
// The same path as Hasselblad::kWhiteBalance and Pentax::kModelId, so reading it for the wrong
// maker gives a value of another meaning and not an empty result.
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 5;
inline constexpr VYKPropertyID kWhiteBalanceGains = Vyk::kMakerNoteDirectory + 12;
inline constexpr VYKPropertyID kPreviewDirectory = Vyk::kMakerNoteDirectory + 17;
inline constexpr VYKPropertyID kCompactRawData = Vyk::kMakerNoteDirectory + 20;
inline constexpr VYKPropertyID kSerialNumber = Vyk::kMakerNoteDirectory + 29;
inline constexpr VYKPropertyID kWorldTime = Vyk::kMakerNoteDirectory + 36;
inline constexpr VYKPropertyID kIsoInfo = Vyk::kMakerNoteDirectory + 37;
inline constexpr VYKPropertyID kBlackLevels = Vyk::kMakerNoteDirectory + 61;
inline constexpr VYKPropertyID kCropArea = Vyk::kMakerNoteDirectory + 69;
inline constexpr VYKPropertyID kShootingData = Vyk::kMakerNoteDirectory + 81;
inline constexpr VYKPropertyID kLensType = Vyk::kMakerNoteDirectory + 131;
inline constexpr VYKPropertyID kLensRanges = Vyk::kMakerNoteDirectory + 132;
inline constexpr VYKPropertyID kCompression = Vyk::kMakerNoteDirectory + 147;
inline constexpr VYKPropertyID kLinearizationTable = Vyk::kMakerNoteDirectory + 150;
inline constexpr VYKPropertyID kColorBalance = Vyk::kMakerNoteDirectory + 151;
inline constexpr VYKPropertyID kLensData = Vyk::kMakerNoteDirectory + 152;
inline constexpr VYKPropertyID kSerialNumberOfFirstCameras = Vyk::kMakerNoteDirectory + 160;
inline constexpr VYKPropertyID kShutterCount = Vyk::kMakerNoteDirectory + 167;
/// Version, mode, shots, gain or overlay.
inline constexpr VYKPropertyID kMultiExposure = Vyk::kMakerNoteDirectory + 176;
inline constexpr VYKPropertyID kHighIsoNoiseReduction = Vyk::kMakerNoteDirectory + 177;
}  // namespace Nikon

namespace Olympus
{
inline constexpr VYKPropertyID kThumbnail = Vyk::kMakerNoteDirectory + 256;
inline constexpr VYKPropertyID kBlackLevels = Vyk::kMakerNoteDirectory + 4114;
inline constexpr VYKPropertyID kRedBalance = Vyk::kMakerNoteDirectory + 4119;
inline constexpr VYKPropertyID kBlueBalance = Vyk::kMakerNoteDirectory + 4120;
inline constexpr VYKPropertyID kPreviewOffset = Vyk::kMakerNoteDirectory + 4150;
// The same number as Sony::kRecord2010, 0x2010 in hexadecimal.
inline constexpr VYKPropertyID kEquipment = Vyk::kMakerNoteDirectory + 8208;
inline constexpr VYKPropertyID kCameraSettings = Vyk::kMakerNoteDirectory + 8224;
inline constexpr VYKPropertyID kImageProcessing = Vyk::kMakerNoteDirectory + 8256;
// Tag 1553 inside kImageProcessing, which is 8256. A name lookup finds 8256 in the maker's table
// and then 1553 in the subtable of that row.
inline constexpr VYKPropertyID kValidBits = Vyk::kMakerNoteDirectory + 8256 + 1553;
inline constexpr VYKPropertyID kSensorCalibration = Vyk::kMakerNoteDirectory + 8256 + 2053;
inline constexpr VYKPropertyID kFocusInfo = Vyk::kMakerNoteDirectory + 8272;
inline constexpr VYKPropertyID kRawInfo = Vyk::kMakerNoteDirectory + 12288;
}  // namespace Olympus

namespace Panasonic
{
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 3;
inline constexpr VYKPropertyID kDataDump = Vyk::kMakerNoteDirectory + 33;
// Three levels below the maker note. FindTable looks up 33 in the maker's table and 17729 in the
// subtable of that row, then returns the next subtable for 1618. If a row or subtable is lacking
// on the way, the name falls back to "ID:1618".
inline constexpr VYKPropertyID kPrecisionOfGH5S = Vyk::kMakerNoteDirectory + 33 + 17729 + 1618;
inline constexpr VYKPropertyID kSerialNumber = Vyk::kMakerNoteDirectory + 37;
inline constexpr VYKPropertyID kNoiseReduction = Vyk::kMakerNoteDirectory + 45;
inline constexpr VYKPropertyID kSharpness = Vyk::kMakerNoteDirectory + 65;
inline constexpr VYKPropertyID kLensName = Vyk::kMakerNoteDirectory + 81;
inline constexpr VYKPropertyID kHdr = Vyk::kMakerNoteDirectory + 158;
inline constexpr VYKPropertyID kMultiExposure = Vyk::kMakerNoteDirectory + 180;
inline constexpr VYKPropertyID kLensMake = Vyk::kMakerNoteDirectory + 196;
inline constexpr VYKPropertyID kLensModel = Vyk::kMakerNoteDirectory + 197;
inline constexpr VYKPropertyID kIso = Vyk::kMakerNoteDirectory + 209;
/// Begins with the distance in millimetres.
inline constexpr VYKPropertyID kFocusInfo = Vyk::kMakerNoteDirectory + 1034;
}  // namespace Panasonic

namespace Pentax
{
inline constexpr VYKPropertyID kPreviewSize = Vyk::kMakerNoteDirectory + 3;
inline constexpr VYKPropertyID kPreviewOffset = Vyk::kMakerNoteDirectory + 4;
inline constexpr VYKPropertyID kModelId = Vyk::kMakerNoteDirectory + 5;
inline constexpr VYKPropertyID kIso = Vyk::kMakerNoteDirectory + 20;
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 25;
inline constexpr VYKPropertyID kSharpness = Vyk::kMakerNoteDirectory + 33;
inline constexpr VYKPropertyID kDriveMode = Vyk::kMakerNoteDirectory + 52;
inline constexpr VYKPropertyID kCropOrigin = Vyk::kMakerNoteDirectory + 56;
// Goes with the crop origin before it; the two together describe the rectangle.
inline constexpr VYKPropertyID kCropSize = Vyk::kMakerNoteDirectory + 57;
inline constexpr VYKPropertyID kLensType = Vyk::kMakerNoteDirectory + 63;
inline constexpr VYKPropertyID kHighIsoNoiseReduction = Vyk::kMakerNoteDirectory + 113;
inline constexpr VYKPropertyID kSensorIso = Vyk::kMakerNoteDirectory + 139;
inline constexpr VYKPropertyID kBlackLevels = Vyk::kMakerNoteDirectory + 512;
inline constexpr VYKPropertyID kWhiteBalanceLevels = Vyk::kMakerNoteDirectory + 513;
inline constexpr VYKPropertyID kRawCodes = Vyk::kMakerNoteDirectory + 544;
inline constexpr VYKPropertyID kSerialNumber = Vyk::kMakerNoteDirectory + 553;
}  // namespace Pentax

namespace Ravlen
{
inline constexpr VYKPropertyID kGains = Vyk::kMakerNoteDirectory + 3;
inline constexpr VYKPropertyID kGravity = Vyk::kMakerNoteDirectory + 8;
inline constexpr VYKPropertyID kFaceCount = Vyk::kMakerNoteDirectory + 9;
inline constexpr VYKPropertyID kFaces = Vyk::kMakerNoteDirectory + 10;
inline constexpr VYKPropertyID kOtherFrames = Vyk::kMakerNoteDirectory + 13;
inline constexpr VYKPropertyID kDenoisedFrameIndex = Vyk::kMakerNoteDirectory + 19;
}  // namespace Ravlen

namespace Ricoh
{
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 4099;
}  // namespace Ricoh

namespace Samsung
{
inline constexpr VYKPropertyID kPictureWizard = Vyk::kMakerNoteDirectory + 33;
// This number and the next two, 40961 to 40963, are also the color space, width and height in the
// EXIF directory. Building a path from the bare number never leads to the maker note, because that
// constructor knows only the EXIF, main, interoperability and GPS directories. Use these constants
// instead.
inline constexpr VYKPropertyID kFirmwareName = Vyk::kMakerNoteDirectory + 40961;
inline constexpr VYKPropertyID kSerialNumber = Vyk::kMakerNoteDirectory + 40962;
inline constexpr VYKPropertyID kLensType = Vyk::kMakerNoteDirectory + 40963;
inline constexpr VYKPropertyID kIso = Vyk::kMakerNoteDirectory + 40980;
}  // namespace Samsung

namespace Sigma
{
inline constexpr VYKPropertyID kSerialNumber = Vyk::kMakerNoteDirectory + 2;
/// A text in the first cameras.
inline constexpr VYKPropertyID kSharpness = Vyk::kMakerNoteDirectory + 17;
inline constexpr VYKPropertyID kPreviewOffset = Vyk::kMakerNoteDirectory + 26;
inline constexpr VYKPropertyID kPreviewSize = Vyk::kMakerNoteDirectory + 27;
// A second pair of offset and size, apart from 26 and 27. An offset of one pair must not be
// combined with the size of the other.
inline constexpr VYKPropertyID kPreviewOffset2 = Vyk::kMakerNoteDirectory + 28;
inline constexpr VYKPropertyID kPreviewSize2 = Vyk::kMakerNoteDirectory + 29;
inline constexpr VYKPropertyID kLensType = Vyk::kMakerNoteDirectory + 39;
}  // namespace Sigma

namespace Sony
{
inline constexpr VYKPropertyID kFocusInfo = Vyk::kMakerNoteDirectory + 32;
// Number 276 is also Minolta::kSettingsOf5D, so the two constants are equal.
inline constexpr VYKPropertyID kCameraSettings = Vyk::kMakerNoteDirectory + 276;
inline constexpr VYKPropertyID kHdr = Vyk::kMakerNoteDirectory + 8202;
inline constexpr VYKPropertyID kRecord2010 = Vyk::kMakerNoteDirectory + 8208;
inline constexpr VYKPropertyID kRawFormat = Vyk::kMakerNoteDirectory + 8233;
/// The group in 4 bytes, shot, count.
inline constexpr VYKPropertyID kPixelShift = Vyk::kMakerNoteDirectory + 8239;
inline constexpr VYKPropertyID kModelId = Vyk::kMakerNoteDirectory + 45057;
inline constexpr VYKPropertyID kLensType = Vyk::kMakerNoteDirectory + 45095;
/// The whole note, in that of the first camera with a mirror.
inline constexpr VYKPropertyID kMinoltaNoteOfA100 = Vyk::kMakerNoteDirectory + 45096;
inline constexpr VYKPropertyID kLensSpecification = Vyk::kMakerNoteDirectory + 45098;
// Makers number their white balance modes in their own ways, so values read through the constants
// of this name cannot be compared between namespaces.
inline constexpr VYKPropertyID kWhiteBalance = Vyk::kMakerNoteDirectory + 45140;
}  // namespace Sony

}  // namespace Tags
