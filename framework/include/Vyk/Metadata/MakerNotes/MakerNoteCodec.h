#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/DateTime.h>
#include <Vyk/Metadata/Streams/TiffRecords.h>

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class MultiExposureData;
class Testable;
class VYKStream;
enum BodyType : std::int32_t;

namespace Vyk::Metadata
{
enum class ExposureProgram : std::int32_t;
}

/// The formats of maker notes.
enum class EMakerNoteCodecsID : std::int32_t
{
    None = -1,
    Canon = 0,
    Fuji = 1,
    Kodak = 2,
    Minolta = 3,
    Nikon = 4,
    Olympus = 5,
    Panasonic = 6,
    Pentax = 7,
    Ricoh = 8,
    Sony = 9,
    Samsung = 10,
    Leica = 11,
    Nokia = 12,
    Vyk = 13,
    GoPro = 14,
    DJI = 15,
    Apple = 16,
    Hasselblad = 17,
    Sigma = 18,
    Parrot = 19,
};

enum class MakernoteTagDataValidateStatus : std::int32_t
{
    Valid = 0,
    BeforeData = 1,
    BehindData = 2,
    TooLong = 3,
};

/// Turns the maker note of one brand into properties below "M", and back.
class VYK_API VYKMakerNoteCodec
{
public:
    virtual ~VYKMakerNoteCodec() = default;

    /// Decodes the maker note of the store. The result is 0 unless the codec has more to say.
    virtual bool Decode(unsigned int* result, const Testable* cancel) = 0;

    /// Decodes a block of the caller into properties below the path.
    virtual bool DecodeBuffer(void* data, unsigned int size, VYKPropertyID path, unsigned int* result) = 0;

    /// Hands over the maker note made anew from its properties, allocated with new[]. A codec that cannot
    /// encode leaves both as they are.
    virtual bool Reencode(char** data, unsigned int* size) = 0;
    virtual bool CanEncode() const = 0;

    // What the TIFF writer asks.

    /// Whether the maker note is written as a directory of the file itself.
    virtual bool IsStrictTiff() const = 0;
    virtual bool MustBeReencoded() const = 0;

    /// Whether the encoder must know where the maker note will lie.
    virtual bool NeedsOffsetCorrection() const = 0;
    virtual bool PrepareForJPEGSave(VYKExif& exif) const = 0;
    virtual bool PrepareForTIFFSave(VYKExif& exif) const = 0;
    virtual int GetSpecialOffset(const VYKExif* exif) const = 0;

    /// Bytes before the first directory.
    virtual int ComputeHeaderSize() const = 0;
    virtual bool GetHeader(VYKStream& stream) const = 0;

    /// Only these tags are decoded.
    virtual void SetFilters(const std::vector<VYKPropertyID>& filters) = 0;

    /// Whether the tag points to a directory of the maker note.
    virtual bool IsSubIFD(const VYKPropertyID& tag) const = 0;

    /// Changes the number of bytes between a directory and its values.
    virtual bool AdjustDataBlockOffset(int& extra) const = 0;
    virtual int EstimateSubtagOffset(int offset, int& first, int& second) const = 0;

    // What the TIFF parser asks.

    virtual bool ParseNewTiffIFD(const VYKPropertyID& path, int offset) = 0;

    /// Whether the value of an entry lies in the maker note, and not before the minimum.
    virtual MakernoteTagDataValidateStatus ValidateTagEntryData(const TiffField& field,
                                                                std::uint64_t minimum) const = 0;

    // Facts that only the maker note tells; empty when it does not.

    virtual std::optional<std::string> GetSerialNumber() const = 0;
    virtual std::optional<Vyk::Metadata::DateTime::TimeZoneOffset> GetTimezone() const = 0;
    virtual std::optional<Vyk::Metadata::ExposureProgram> GetExposureProgram() const = 0;

    /// The names of the tags, which may depend on the maker note; null when there are none.
    virtual const TagName* GetInterpretationTable(const void* data, std::size_t size) const = 0;
    virtual std::string GetMultiExposureInterpretation(const MultiExposureData& data) const;

    /// The format that a camera writes.
    static EMakerNoteCodecsID GetMakerNoteCodecID(const std::string& make, const std::string& model);

    /// The names of the tags in the store's maker note.
    static const TagName* FindMakerNoteInterpretationTable(BodyType body, const VYKExif& exif);
    static std::string GetCommonMultiExposureInterpretation(const MultiExposureData& data);

    /// Number of cameras in a phone; 0 for other bodies.
    static int GetLensCount(BodyType body);
};
