/*
 * Wraps a VYKExif store so that image metadata can be read and written through short strings. A
 * key begins with its directory, such as 0, E or M, and goes on with numbers joined by colons:
 * 0:34853:2 leads through the GPS tag 34853 to entry 2. Load brings metadata in from a file, and
 * the other methods work on the properties in memory; none of them takes a path to write to.
 * Changes by key and changes through GetInternalExif meet in the same store. An Exif built from a
 * VYKExif shares its tree, so edits also reach the other holders, while one built from an Exif has
 * its own.
 */
#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <array>
#include <cstdint>
#include <set>
#include <string>

namespace Vyk
{

class ColorSpace;
class Dictionary;
class Progress;
template <class Code>
struct StatusTemplate;

// The codes that Load can pass out through its status. The numbers are explicit and leave out 3,
// so code that counts through the range meets a value without a name.
enum class ExifStatusCode : std::int32_t
{
    // Being 0, this is also what a value-initialised ExifStatusCode holds.
    NoError = 0,
    CannotOpenFile = 1,
    CannotLoadExif = 2,
    UnknownFormat = 4,
};

/// The metadata of an image, addressed by keys: the text forms of the property paths.
class VYK_API Exif
{
public:
    Exif();

    /// Shares the properties of the store.
    explicit Exif(const VYKExif& exif);

    /// Copies the properties.
    Exif(const Exif& other);
    Exif& operator=(const Exif& other);
    ~Exif();

    // Points at the member itself, so it is never null, must not be deleted, and dangles once this
    // object is gone.
    VYKExif* GetInternalExif() { return &exif_; }
    const VYKExif* GetInternalExif() const { return &exif_; }

    /// Reads the metadata of a file, and of its XMP sidecar when the options ask for it. Status and progress
    /// may be null.
    bool Load(const std::string& path, const Dictionary& options, StatusTemplate<ExifStatusCode>* status,
              Progress* progress);

    /// Rationals come as real numbers; invalid for an absent or empty property.
    Value GetValue(const std::string& key) const;
    // Unlike Load there is no status to ask for a reason; the result is the one sign of failure,
    // and nothing warns a caller who drops it.
    bool SetValue(const std::string& key, const Value& value);
    bool HasKey(const std::string& key) const;

    /// Also removes what lies below.
    void RemoveValue(const std::string& key);

    /// Adds the key of every property.
    void GetAllKeys(std::set<std::string>& keys) const;

    /// Every key that can be set.
    void GetAllSupportedKeys(std::set<std::string>& keys) const;
    std::uint32_t GetCount() const;

    /// The value in words.
    std::string GetDescriptionForKey(const std::string& key) const;

    /// The colour space of the image; the caller owns one reference. Null when it is unknown.
    const ColorSpace* GetICCProfileCopy() const;

    /// Embeds the profile of the colour space.
    bool SetICCProfile(const ColorSpace& colorSpace);

    // Main directory.
    static constexpr const char* kMetaDataAuthorKey = "0:315";
    // TIFF keeps one number per sample here, so an RGB image has three values, such as 8, 8, 8.
    static constexpr const char* kMetaDataBitsPerSampleKey = "0:258";
    static constexpr const char* kMetaDataCompressionKey = "0:259";
    static constexpr const char* kMetaDataCopyrightKey = "0:33432";
    // In EXIF this is when the file was last changed. The moment of capture is E:36867.
    static constexpr const char* kMetaDataDateTimeKey = "0:306";
    // Tag 40092 is the comment field that Windows writes, as UTF-16 bytes. The UserComment of the
    // EXIF standard is another tag, 37510.
    static constexpr const char* kMetaDataExifUserCommentKey = "0:40092";
    static constexpr const char* kMetaDataExifUserRatingPercentKey = "0:18249";
    static constexpr const char* kMetaDataExifUserRatingStarsKey = "0:18246";
    // The raw bytes of the embedded profile. GetICCProfileCopy and SetICCProfile deal in
    // ColorSpace objects instead.
    static constexpr const char* kMetaDataICCProfile = "0:34675";
    static constexpr const char* kMetaDataImageHeightKey = "0:257";
    static constexpr const char* kMetaDataImageWidthKey = "0:256";
    static constexpr const char* kMetaDataMakerKey = "0:271";
    static constexpr const char* kMetaDataModelKey = "0:272";
    // Runs from 1 to 8, with 1 for upright. From 5 on, width and height change places for display:
    // 6000x4000 pixels with orientation 6 are shown as 4000x6000.
    static constexpr const char* kMetaDataOrientationKey = "0:274";
    static constexpr const char* kMetaDataPhotometricKey = "0:262";
    static constexpr const char* kMetaDataPlanarConfigurationKey = "0:284";
    // Gives the meaning of both resolutions, 0:282 and 0:283: 2 is for inches and 3 for
    // centimetres. Changing it alone changes the stated print size.
    static constexpr const char* kMetaDataResolutionUnitKey = "0:296";
    static constexpr const char* kMetaDataSamplePerPixelKey = "0:277";
    static constexpr const char* kMetaDataSoftwareKey = "0:305";
    // Counts the bytes of the JPEG stream that starts at 0:513, so the two belong together and
    // must be changed together.
    static constexpr const char* kMetaDataThumbnailLength = "0:514";
    static constexpr const char* kMetaDataThumbnailOffset = "0:513";
    static constexpr const char* kMetaDataXMPKey = "0:700";
    static constexpr const char* kMetaDataXResolutionKey = "0:282";
    static constexpr const char* kMetaDataYResolutionKey = "0:283";

    // EXIF directory.
    static constexpr const char* kMetaDataApertureKey = "E:33437";
    static constexpr const char* kMetaDataDateTimeDigitalizedKey = "E:36868";
    static constexpr const char* kMetaDataDateTimeOriginalKey = "E:36867";
    // 1 means sRGB and 65535 uncalibrated, in which case the colours need another description,
    // such as a profile.
    static constexpr const char* kMetaDataExifColorSpaceKey = "E:40961";
    static constexpr const char* kMetaDataExifDigitalZoomRatioKey = "E:41988";
    static constexpr const char* kMetaDataExifFocalLengthIn35mmFilmKey = "E:41989";
    static constexpr const char* kMetaDataExifFocalPlaneResolutionUnitKey = "E:41488";
    // Pixels on the sensor per unit of E:41488. For 6000 pixels across 36 mm and a unit of inches,
    // that is 6000 / 36 * 25.4, about 4233.
    static constexpr const char* kMetaDataExifFocalPlaneXResolutionKey = "E:41486";
    static constexpr const char* kMetaDataExifFocalPlaneYResolutionKey = "E:41487";
    static constexpr const char* kMetaDataExifImageHeightKey = "E:40963";
    static constexpr const char* kMetaDataExifImageWidthKey = "E:40962";
    static constexpr const char* kMetaDataExifSceneCaptureTypeKey = "E:41990";
    // A signed number of stops: a stored -1/3 is read as about -0.333.
    static constexpr const char* kMetaDataExposureBiasKey = "E:37380";
    static constexpr const char* kMetaDataExposureProgramKey = "E:34850";
    static constexpr const char* kMetaDataExposureTimeKey = "E:33434";
    // A set of bits, of which the lowest says that the flash fired. 16 means off and not fired,
    // and 25 (16 + 8 + 1) automatic and fired, so a test for non-zero gives the wrong answer for
    // 16.
    static constexpr const char* kMetaDataFlashKey = "E:37385";
    static constexpr const char* kMetaDataFocalLengthKey = "E:37386";
    // In APEX units, not as an f-number: the value 3 stands for 2^(3/2), about f/2.8. E:33437
    // holds a plain f-number.
    static constexpr const char* kMetaDataMaxApertureAlternateKey = "E:37381";
    // EXIF calls tag 37378 ApertureValue. It too is in APEX units, so 6 stands for 2^(6/2), which
    // is f/8.
    static constexpr const char* kMetaDataMaxApertureKey = "E:37378";
    static constexpr const char* kMetaDataMeteringModeKey = "E:37383";
    static constexpr const char* kMetaDataSubSecTimeDigitalizedKey = "E:37522";
    static constexpr const char* kMetaDataSubSecTimeKey = "E:37520";
    // Digits behind the decimal point of the seconds in E:36867, kept as text because leading
    // zeros count: "05" is 0.05 s but "5" is 0.5 s. In the same way 37520 goes with 0:306 and
    // 37522 with E:36868.
    static constexpr const char* kMetaDataSubSecTimeOriginalKey = "E:37521";
    static constexpr const char* kMetaDataSubjectDistanceKey = "E:37382";

    // GPS directory.
    static constexpr const char* kMetaDataExifGPSVersionKey = "0:34853:0";
    static constexpr const char* kMetaDataExifGPSLatitudeRefKey = "0:34853:1";
    // Degrees, minutes and seconds, without a sign. The hemisphere is in entry 1: 48, 30, 0 with
    // "S" there means -48.5 degrees. Longitude works alike with entries 3 and 4.
    static constexpr const char* kMetaDataExifGPSLatitudeKey = "0:34853:2";
    static constexpr const char* kMetaDataExifGPSLongitudeRefKey = "0:34853:3";
    static constexpr const char* kMetaDataExifGPSLongitudeKey = "0:34853:4";
    // A number, unlike the letters of the other references: 0 is above sea level and 1 below. The
    // altitude itself has no sign.
    static constexpr const char* kMetaDataExifGPSAltitudeRefKey = "0:34853:5";
    static constexpr const char* kMetaDataExifGPSAltitudeKey = "0:34853:6";
    // Hours, minutes and seconds in UTC, not in the camera's local time; the date to go with them
    // is in entry 29.
    static constexpr const char* kMetaDataExifGPSTimeStampKey = "0:34853:7";
    static constexpr const char* kMetaDataExifGPSSatellitesKey = "0:34853:8";
    static constexpr const char* kMetaDataExifGPSStatusKey = "0:34853:9";
    static constexpr const char* kMetaDataExifGPSMeasureModeKey = "0:34853:10";
    static constexpr const char* kMetaDataExifGPSDOPKey = "0:34853:11";
    static constexpr const char* kMetaDataExifGPSSpeedRefKey = "0:34853:12";
    static constexpr const char* kMetaDataExifGPSSpeedKey = "0:34853:13";
    static constexpr const char* kMetaDataExifGPSTrackRefKey = "0:34853:14";
    static constexpr const char* kMetaDataExifGPSTrackKey = "0:34853:15";
    static constexpr const char* kMetaDataExifGPSImgDirectionRefKey = "0:34853:16";
    static constexpr const char* kMetaDataExifGPSImgDirectionKey = "0:34853:17";
    static constexpr const char* kMetaDataExifGPSMapDatumKey = "0:34853:18";
    static constexpr const char* kMetaDataExifGPSDestLatitudeRefKey = "0:34853:19";
    static constexpr const char* kMetaDataExifGPSDestLatitudeKey = "0:34853:20";
    static constexpr const char* kMetaDataExifGPSDestLongitudeRefKey = "0:34853:21";
    static constexpr const char* kMetaDataExifGPSDestLongitudeKey = "0:34853:22";
    static constexpr const char* kMetaDataExifGPSDestBearingRefKey = "0:34853:23";
    static constexpr const char* kMetaDataExifGPSDestBearingKey = "0:34853:24";
    static constexpr const char* kMetaDataExifGPSDestDistanceRefKey = "0:34853:25";
    static constexpr const char* kMetaDataExifGPSDestDistanceKey = "0:34853:26";
    static constexpr const char* kMetaDataExifGPSProcessingMethodKey = "0:34853:27";
    static constexpr const char* kMetaDataExifGPSAreaInformationKey = "0:34853:28";
    static constexpr const char* kMetaDataExifGPSDateStampKey = "0:34853:29";
    static constexpr const char* kMetaDataExifGPSDifferentialKey = "0:34853:30";
    static constexpr const char* kMetaDataExifGPSHPositioningErrorKey = "0:34853:31";

    // Maker note of the framework's own DNG files.
    static constexpr const char* kMetaDataVykDNGMakerNoteSharpnessKey = "M:1";
    static constexpr const char* kMetaDataVykDNGMakerNoteNoiseProcessingKey = "M:2";
    // One key, though AddVykDNGMakerNoteTags takes the gain as two parameters, a numerator and a
    // denominator.
    static constexpr const char* kMetaDataVykDNGMakerNoteAnalogGainKey = "M:3";
    static constexpr const char* kMetaDataVykDNGMakerNoteCameraUsingModeKey = "M:4";
    static constexpr const char* kMetaDataVykDNGMakerNoteSensorTemperatureKey = "M:5";
    static constexpr const char* kMetaDataVykDNGMakerNoteHighDynamicRangeKey = "M:6";
    static constexpr const char* kMetaDataVykDNGMakerNoteHighDynamicRangeSetKey = "M:7";
    static constexpr const char* kMetaDataVykDNGMakerNoteGravityVectorKey = "M:8";
    static constexpr const char* kMetaDataVykDNGMakerNoteDetectedFacesKey = "M:9";
    static constexpr const char* kMetaDataVykDNGMakerNoteFocusModeKey = "M:10";
    static constexpr const char* kMetaDataVykDNGMakerNoteFocusROIKey = "M:11";
    // The numbers jump from 11 to 28 here, so a loop over consecutive numbers would miss this key.
    // AddVykDNGMakerNoteTags has no parameter named after it.
    static constexpr const char* kMetaDataVykDNGMakerNoteConnectProcessingKey = "M:28";

    // Generated by the framework.
    static constexpr const char* kMetaDataVykRawTypeKey = "D:6";
    static constexpr const char* kMetaDataVykIsRawKey = "D:8";
    static constexpr const char* kMetaDataVykColorSpaceKey = "D:9";
    static constexpr const char* kMetaDataVykBayerGridKey = "D:11";
    static constexpr const char* kMetaDataVykBayerPhaseKey = "D:12";
    static constexpr const char* kMetaDataVykRawDataPrecisionKey = "D:13";
    static constexpr const char* kMetaDataVykIsLinearKey = "D:17";
    static constexpr const char* kMetaDataVykWhiteBalanceModeKey = "D:19";
    static constexpr const char* kMetaDataVykWhiteBalanceScalesKey = "D:20";
    static constexpr const char* kMetaDataVykLensInfoKey = "D:22";
    static constexpr const char* kMetaDataVykFocusingDistanceKey = "D:23";
    static constexpr const char* kMetaDataVykBodyTypeKey = "D:24";
    static constexpr const char* kMetaDataVykJpegDimensionsKey = "D:28";
    static constexpr const char* kMetaDataVykMakerModelKey = "D:29";
    static constexpr const char* kMetaDataVykNoiseReductionKey = "D:45";
    static constexpr const char* kMetaDataVykSharpenKey = "D:46";
    static constexpr const char* kMetaDataBlackLevelsKey = "D:47";
    static constexpr const char* kMetaDataVykMultiExposureKey = "D:48";
    static constexpr const char* kMetaDataVykLensDescriptionKey = "D:50";
    static constexpr const char* kMetaDataLensIDKey = "D:51";
    static constexpr const char* kMetaDataLensNameKey = "D:52";
    static constexpr const char* kMetaDataIsoSpeedRatingKey = "D:53";
    static constexpr const char* kMetaDataHasExtraFramesKey = "D:60";
    static constexpr const char* kMetaDataVykImageWidthKey = "D:63";
    static constexpr const char* kMetaDataVykImageHeightKey = "D:64";
    static constexpr const char* kMetaDataVykLensTypeKey = "D:66";
    static constexpr const char* kMetaDataVykFocalLengthKey = "D:67";
    static constexpr const char* kMetaDataVykImageFileTypeKey = "D:68";
    static constexpr const char* kMetaDataVykSideDataKey = "D:69";
    static constexpr const char* kMetaDataIsSuperRawKey = "D:70";
    static constexpr const char* kMetaDataVykPrivateMeteringModeKey = "D:71";

    // Recorded while loading.
    static constexpr const char* kMetaDataVykIsMakerNoteLoadedKey = "P:1:7";
    static constexpr const char* kMetaDataVykMakerNoteDataOffset = "P:1:18";
    static constexpr const char* kMetaDataMakernoteIgnoredTags = "P:1:99";

private:
    // Takes a path instead of its text. Overloads are chosen before access is checked, so if
    // VYKPropertyID gained an implicit constructor from const char*, outside calls with a string
    // literal would become ambiguous although this one is private.
    Value GetValue(const VYKPropertyID& path) const;

    // The whole state of the object. Copying a VYKExif shares its tree, so a defaulted copy
    // constructor here would tie the two objects together instead of copying the properties.
    VYKExif exif_;
};

/// The keys that hold the width and the height of the image.
inline constexpr std::array kImageWidthKeys{Exif::kMetaDataImageWidthKey, Exif::kMetaDataExifImageWidthKey,
                                            Exif::kMetaDataVykImageWidthKey};
// Runs in the order of kImageWidthKeys: main directory, EXIF, then the framework's own tag. Equal
// indices thus name a width and a height from the same source, which holds only while both lists
// change together. The elements are const char*, so comparing them with == compares addresses and
// not text.
inline constexpr std::array kImageHeightKeys{Exif::kMetaDataImageHeightKey, Exif::kMetaDataExifImageHeightKey,
                                             Exif::kMetaDataVykImageHeightKey};

}  // namespace Vyk
