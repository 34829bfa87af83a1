#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>
#include <Vyk/Metadata/Tiff/TiffStructureReader.h>

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <vector>

/// Decodes and encodes a maker note that is one TIFF directory behind an optional header. The codecs of the
/// brands override what differs.
class VYKMakerNoteCodec_Common : public VYKMakerNoteCodec
{
public:
    VYKMakerNoteCodec_Common(BodyType body, VYKExif& exif) : body_(body), exif_(exif) {}

    bool Decode(unsigned int* result, const Testable* cancel) override;
    bool DecodeBuffer(void* data, unsigned int size, VYKPropertyID path, unsigned int* result) override;
    bool Reencode(char** data, unsigned int* size) override;
    bool CanEncode() const override { return false; }
    bool IsStrictTiff() const override { return false; }
    bool MustBeReencoded() const override { return false; }
    bool NeedsOffsetCorrection() const override { return false; }
    bool PrepareForJPEGSave(VYKExif& exif) const override { return PrepareForSaveBase(exif); }
    bool PrepareForTIFFSave(VYKExif& exif) const override { return PrepareForSaveBase(exif); }
    int GetSpecialOffset(const VYKExif*) const override { return 0; }
    int ComputeHeaderSize() const override;
    bool GetHeader(VYKStream&) const override { return true; }
    void SetFilters(const std::vector<VYKPropertyID>& filters) override { filters_ = filters; }
    bool IsSubIFD(const VYKPropertyID&) const override { return false; }
    bool AdjustDataBlockOffset(int&) const override { return true; }
    int EstimateSubtagOffset(int offset, int& first, int& second) const override;
    bool ParseNewTiffIFD(const VYKPropertyID& path, int offset) override;
    MakernoteTagDataValidateStatus ValidateTagEntryData(const TiffField& field,
                                                        std::uint64_t minimum) const override;
    std::optional<std::string> GetSerialNumber() const override { return std::nullopt; }
    std::optional<Vyk::Metadata::DateTime::TimeZoneOffset> GetTimezone() const override
    {
        return std::nullopt;
    }
    std::optional<Vyk::Metadata::ExposureProgram> GetExposureProgram() const override { return std::nullopt; }
    const TagName* GetInterpretationTable(const void*, std::size_t) const override { return nullptr; }

    /// The encoded maker note; empty when the codec does not encode.
    static std::vector<signed char> Reencode(VYKMakerNoteCodec& codec);

protected:
    enum Flags : std::uint32_t
    {
        kByteOrderSettled = 1,
        kAdjustmentSettled = 2,
        kParsesNothing = 4,  ///< only the two private tags are written
    };

    /// Forgets the last maker note.
    virtual void Reset();
    virtual bool DecodeInternal(unsigned int* result, const Testable* cancel);

    /// Finds the maker note in the store.
    virtual bool PrepareMakernoteBinaryBlockBuffer(const Testable* cancel);
    virtual bool EstimateByteOrder();

    /// Finds out what the offsets in the maker note count from.
    virtual bool EstimateAdjustmentOffset();

    /// Leaves the cursor on the first directory.
    virtual bool ReadAndCheckHeader() { return true; }
    virtual bool CorrectDataOffset() { return true; }
    virtual void CorrectParserEntryData(int&) {}
    virtual bool PostDecode(const Testable*) { return UpdateExifTags(); }
    virtual bool UpdateExifTags() { return true; }
    virtual bool Parse();
    virtual bool Dump(VYKStream& stream);
    virtual bool DumpHeader(VYKStream& stream);
    virtual bool PreEncode() { return true; }

    void InitBufferProperties();

    /// For a maker note that lies elsewhere. The bytes must outlive the decoding.
    void SetMakerNoteBufferSource(void* data, unsigned int size, unsigned int flags, unsigned short byteOrder,
                                  int adjustment);
    bool PrepareBufferFromMakerNoteTag();
    bool PrepareBufferFromPrivateDataTag();

    // The cursor moves only over bytes that are there.

    bool CompareCurrent(const char* text, int length) const;
    bool CompareAndMoveCurrent(const char* text, unsigned int length);
    bool MoveCurrent(int count);

    /// What begins at the cursor.
    std::span<const std::uint8_t> GetRest() const { return {current_, static_cast<std::size_t>(remaining_)}; }

    std::vector<const VYKPropertyItem*> GetAllMakerNoteItems() const;

    /// Whether the store holds tags of the maker note, and not only its bytes.
    bool IsDecoded() const { return !GetAllMakerNoteItems().empty(); }

    /// Gives the store the bytes of a maker note that was found elsewhere.
    bool StoreMakerNote();

    /// Makes the maker note an ordinary entry again.
    bool PrepareForSaveBase(VYKExif& exif) const;

    /// What a codec keeps of each directory for encoding.
    struct IfdRecord
    {
        VYKPropertyID path;
        std::vector<std::uint64_t> entries;
    };

    const BodyType body_;
    VYKExif& exif_;

    std::uint8_t* bufferStart_ = nullptr;  ///< the maker note, which belongs to somebody else
    std::uint32_t bufferSize_ = 0;
    std::uint8_t* current_ = nullptr;
    std::int32_t remaining_ = 0;         ///< bytes from the cursor on
    std::uint8_t* dataStart_ = nullptr;  ///< of the first directory
    std::uint32_t flags_ = 0;
    std::uint16_t byteOrder_ = 0;  ///< its mark, or 0 while it is not known
    bool littleEndian_ = false;
    std::int32_t adjustmentOffset_ = 0;  ///< what offsets are too large by, seen from the first directory
    std::uint32_t decodeResult_ = 0;
    VYKPropertyID makerNotePath_ = Vyk::kMakerNoteDirectory;
    std::map<VYKPropertyID, IfdRecord> ifdRecords_;
    std::vector<VYKPropertyID> filters_;

private:
    std::uint64_t CursorOffset() const { return static_cast<std::uint64_t>(current_ - bufferStart_); }
    bool SetIntegerTag(const VYKPropertyID& path, int value);
    bool ParseMainDirectory();
    bool HoldsTableAt(std::int64_t offset) const;
    bool ParseDirectoryAt(const VYKPropertyID& path, int offset);

    // All directories of one maker note share their limits.
    std::shared_ptr<TiffBudget> budget_;
    std::set<int> visitedOffsets_;
    unsigned int depth_ = 0;
};
