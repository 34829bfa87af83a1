/*
 * Finds the directory in Sony maker notes and makes their enciphered tags readable. UpdateExifTags
 * writes the plain bytes over the enciphered ones, so it must run once on given data, and before
 * anything reads those tags as plain. Other readers use DecipherSonyByte for single bytes of tags
 * that it leaves enciphered.
 */
#include "Metadata/MakerNotes/SonyMakerNote.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/SonyLayout.h"

#include <algorithm>
#include <array>
#include <string_view>

using namespace std::string_view_literals;
using Vyk::kMakerNoteDirectory;

namespace
{

/// Each byte below 249 is written as its cube modulo 249.
constexpr std::array<std::uint8_t, 256> kPlainBytes = [] {
    // Cubing modulo 249 gives each number below 249 a different result, so every entry gets
    // filled. 7 is written as 343 - 249 = 94, hence plain[94] is 7; bytes from 249 up stand for
    // themselves.
    constexpr unsigned int kModulus = 249;
    std::array<std::uint8_t, 256> plain{};
    for (unsigned int i = 0; i < plain.size(); ++i)
        plain[i < kModulus ? i * i * i % kModulus : i] = static_cast<std::uint8_t>(i);
    return plain;
}();

}  // namespace

std::uint8_t DecipherSonyByte(std::uint8_t byte) { return kPlainBytes[byte]; }

std::optional<MakerNoteHeader> VYKMakerNoteCodec_Sony::FindHeader(std::span<const std::uint8_t> note) const
{
    const std::string_view bytes(reinterpret_cast<const char*>(note.data()), note.size());
    // The zeros belong to the signatures, and the sv literals keep them in the size, which is 12
    // for each. A plain C string would end at the first zero.
    for (const std::string_view signature : {"SONY DSC \0\0\0"sv, "SONY CAM \0\0\0"sv, "SONY MOBILE\0"sv})
        if (bytes.starts_with(signature))
            return MakerNoteHeader{static_cast<std::uint32_t>(signature.size())};
    // A note without a signature is still accepted, with a default header.
    return MakerNoteHeader();
}

std::span<const int> VYKMakerNoteCodec_Sony::GetDirectories() const
{
    static constexpr int kDirectories[] = {Tags::Sony::kMinoltaNoteOfA100.GetTag()};
    return body_ == SonyA100 ? kDirectories : std::span<const int>();
}

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Sony::GetPreviews() const
{
    static constexpr Preview kPreviews[] = {
        {Tags::Sony::kMinoltaNoteOfA100 + 136, Tags::Sony::kMinoltaNoteOfA100 + 137}};
    return kPreviews;
}

std::uint32_t VYKMakerNoteCodec_Sony::GetTrailingSize() const
{
    return SonyMakerNoteHasTrailingData(body_) ? kSonyTrailingBytes : 0;
}

// PrepareForTIFFSave calls this too, so a change here affects both formats.
bool VYKMakerNoteCodec_Sony::PrepareForJPEGSave(VYKExif& exif) const
{
    // It is only an offset in the raw file.
    if (exif.HasTag(kMakerNoteDirectory)) exif.RemoveTag(Tags::kDngPrivateData);
    return VYKMakerNoteCodec_Movable::PrepareForJPEGSave(exif);
}

bool VYKMakerNoteCodec_Sony::UpdateExifTags()
{
    constexpr int kCiphered[] = {0x2010, 0x9050, 0x9401, 0x9405};
    bool isDeciphered = false;
    for (const int tag : kCiphered)
    {
        const VYKPropertyItem* item = nullptr;
        if (!VYKExif_GetPropertyItemReference(&exif_, kMakerNoteDirectory + tag, &item) || !item->value)
            continue;
        // Works directly on the bytes that the Exif data holds; the size stays, as each byte gives
        // one byte.
        std::transform(item->value, item->value + item->size, item->value, DecipherSonyByte);
        isDeciphered = true;
    }
    // The status is set only if some tag was deciphered, and a failure to set it skips the noise
    // reduction.
    return (!isDeciphered || exif_.SetTagValue(Tags::kParsedSonyCipherStatus, 1)) && ExposeNoiseReduction();
}

/// Gives the setting in the middle of others a path of its own.
bool VYKMakerNoteCodec_Sony::ExposeNoiseReduction()
{
    // The low byte of the big-endian word 44, which SetPictureSettings reads as noise reduction.
    // Settings of 89 bytes or fewer do not reach it and are left alone.
    constexpr int kPosition = 89;
    const std::vector<signed char> settings = exif_.GetRawTagValue(Tags::Sony::kCameraSettings);
    return settings.size() <= kPosition || exif_.SetRawTagValue(Tags::Sony::kCameraSettings + kPosition,
                                                                kPropertyTypeByte, {settings[kPosition]});
}
