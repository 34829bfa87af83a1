#include "Metadata/MakerNotes/NikonMakerNote.h"

#include <Vyk/Foundation/Memory/ByteOrder.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/NikonCipher.h"
#include "Metadata/Tiff/TiffValues.h"

#include <cstdlib>
#include <string_view>

using namespace std::string_view_literals;

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Nikon::FindHeader(std::span<const std::uint8_t> note) const
{
    constexpr std::uint32_t kTiffHeader = 10;
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    if (!bytes.starts_with("Nikon\0"sv)) return MakerNoteHeader();
    if (bytes.starts_with("Nikon\0\1"sv)) return MakerNoteHeader{8};
    if (note.size() < kTiffHeader + kTiffHeaderSize) return std::nullopt;
    const auto order = ReadWithByteOrder<std::uint16_t>(&note[kTiffHeader], true);
    const auto directory =
        ReadWithByteOrder<std::uint32_t>(&note[kTiffHeader + 4], order == kTiffLittleEndian);
    if (directory > note.size() - kTiffHeader) return std::nullopt;
    return MakerNoteHeader{kTiffHeader + directory, order, kTiffHeader};
}

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Nikon::GetPreviews() const
{
    static constexpr Preview kPreviews[] = {{Tags::Nikon::kPreviewDirectory + TagNumber::kJpegOffset,
                                             Tags::Nikon::kPreviewDirectory + TagNumber::kJpegSize}};
    return kPreviews;
}

std::span<const int> VYKMakerNoteCodec_Nikon::GetDirectories() const
{
    static constexpr int kDirectories[] = {Tags::Nikon::kPreviewDirectory.GetTag()};
    return kDirectories;
}

void VYKMakerNoteCodec_Nikon::SetFilters(const std::vector<VYKPropertyID>& filters)
{
    VYKMakerNoteCodec_Movable::SetFilters(filters);
    if (std::ranges::count(filters, Tags::Nikon::kColorBalance) +
            std::ranges::count(filters, Tags::Nikon::kLensData) >
        0)
        filters_.insert(filters_.end(), {Tags::Nikon::kSerialNumber, Tags::Nikon::kShutterCount});
}

std::optional<std::string> VYKMakerNoteCodec_Nikon::GetSerialNumber() const
{
    return exif_.GetTagValueIfPresent<std::string>(exif_.HasTag(Tags::Nikon::kSerialNumber)
                                                       ? Tags::Nikon::kSerialNumber
                                                       : Tags::Nikon::kSerialNumberOfFirstCameras);
}

std::optional<Vyk::Metadata::DateTime::TimeZoneOffset> VYKMakerNoteCodec_Nikon::GetTimezone() const
{
    constexpr int kHour = 60;
    const std::vector<signed char> worldTime = exif_.GetRawTagValue(Tags::Nikon::kWorldTime);
    if (worldTime.size() < 3) return std::nullopt;
    const bool littleEndian = exif_.GetTagValueIfPresent<std::uint16_t>(Tags::kParsedMakerNoteByteOrder)
                                  .value_or(kTiffLittleEndian) == kTiffLittleEndian;
    const bool hasDaylightSaving = worldTime[2] == 1;
    const int minutes =
        ReadWithByteOrder<std::int16_t>(worldTime.data(), littleEndian) + (hasDaylightSaving ? kHour : 0);
    const auto distance = static_cast<std::uint32_t>(std::abs(minutes));
    return Vyk::Metadata::DateTime::TimeZoneOffset{minutes < 0, distance / kHour, distance % kHour};
}

bool VYKMakerNoteCodec_Nikon::UpdateExifTags()
{
    constexpr std::size_t kVersionSize = 4;
    std::vector<signed char> data = exif_.GetRawTagValue(Tags::Nikon::kLensData);
    const std::string_view version(reinterpret_cast<const char*>(data.data()),
                                   std::min(data.size(), kVersionSize));
    if (!version.starts_with("02") && !version.starts_with("08")) return true;
    DecryptNikonData(
        {reinterpret_cast<std::uint8_t*>(data.data()) + kVersionSize, data.size() - kVersionSize}, body_,
        exif_);
    return exif_.SetRawTagValue(Tags::Nikon::kLensData, kPropertyTypeUndefined, data) &&
           exif_.SetTagValue(Tags::kParsedIsNikonDecrypted, true);
}
