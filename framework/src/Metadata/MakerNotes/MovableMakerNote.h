#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

#include "Metadata/MakerNotes/MakerNoteCodecCommon.h"
#include "Metadata/Tiff/TiffImageData.h"

#include <map>
#include <optional>
#include <span>

/// What stands before the first directory of a maker note.
struct MakerNoteHeader
{
    std::uint32_t size = 0;
    std::uint16_t byteOrder = 0;  ///< its mark, or 0 when it does not tell

    /// Where in the maker note its offsets count from; none for those that count from the start of the TIFF
    /// structure around it.
    std::optional<std::uint32_t> origin = std::nullopt;
};

/// A maker note that keeps its bytes when it is saved. Only offsets that count from the start of the TIFF
/// structure follow it to its new place.
class VYKMakerNoteCodec_Movable : public VYKMakerNoteCodec_Common
{
public:
    using VYKMakerNoteCodec_Common::VYKMakerNoteCodec_Common;

    bool CanEncode() const override { return true; }
    bool MustBeReencoded() const override { return true; }
    bool NeedsOffsetCorrection() const override;
    bool GetHeader(VYKStream& stream) const override;
    bool IsSubIFD(const VYKPropertyID& tag) const override;
    int EstimateSubtagOffset(int offset, int& first, int& second) const override;

    /// Removes the previews that lie in the stored maker note: they show the image as the camera made it.
    void RemovePreviews();

    /// Where its tables and values lie in a block that goes on behind the size that the file states.
    std::vector<TiffRange> FindPlaces(std::span<std::uint8_t> block, std::uint32_t size);

protected:
    /// The tags that tell where a preview lies, as an offset, and its size.
    struct Preview
    {
        VYKPropertyID offset;
        VYKPropertyID size;
    };

    /// None when the maker note is not of this brand.
    virtual std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t> note) const = 0;
    virtual std::span<const Preview> GetPreviews() const { return {}; }

    /// The tags of the maker note that hold or point to directories.
    virtual std::span<const int> GetDirectories() const { return {}; }

    /// Bytes before the table of each of these directories.
    virtual std::uint32_t GetSubdirectoryHeaderSize() const { return 0; }

    /// Bytes behind the stated end that the parser takes along whether they are used or not.
    virtual std::uint32_t GetTrailingSize() const { return 0; }

    bool ReadAndCheckHeader() override;
    bool EstimateAdjustmentOffset() override { return FindAdjustment(true); }
    bool Dump(VYKStream& stream) override;

private:
    struct Move;

    bool ReadLayout();

    /// Reading may guess where a note that others have moved has its values, saving may not.
    bool FindAdjustment(bool mayGuess);
    bool TakeHeader(const std::optional<MakerNoteHeader>& header);
    std::optional<MakerNoteHeader> FindSavedHeader(std::span<const std::uint8_t> note) const;

    std::span<const std::uint8_t> GetStoredNote() const;

    /// A copy whose tables and values have been moved, after ReadLayout.
    Move StartMove(std::span<const std::uint8_t> note, std::int64_t distance,
                   bool removesImages = false) const;
    void MoveDirectory(Move& move, const VYKPropertyID& directory, std::int64_t position) const;
    void MovePreview(Move& move, const Preview& preview) const;
};

/// For the brands that no other one moves.
class VYKMakerNoteCodec_Any : public VYKMakerNoteCodec_Movable
{
public:
    using VYKMakerNoteCodec_Movable::VYKMakerNoteCodec_Movable;

protected:
    std::optional<MakerNoteHeader> FindHeader(std::span<const std::uint8_t>) const override
    {
        return std::nullopt;
    }
};

/// The codec that saves the maker notes of the camera. Nearly all brands write directories, also those that
/// no codec reads.
std::unique_ptr<VYKMakerNoteCodec> GetMakerNoteEncoder(const Vyk::MakerNoteIdentifier& camera, BodyType body,
                                                       VYKExif& exif);
