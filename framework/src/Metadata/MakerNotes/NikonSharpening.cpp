/*
 * Reads the sharpening setting from one byte of the picture control. The body selects a row of the
 * table, which tells the tag, the position of the byte, the function that converts it and the
 * largest result to accept. Bodies without a row, and records too short for the byte, give an
 * empty result, while a converted number out of range becomes 0.
 */
#include "Metadata/MakerNotes/NikonSharpening.h"

#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace
{

// The setting is a byte of the picture control, written in many ways.

int WithoutMark(int raw) { return raw & 0x7F; }

// 148 gives (148 - 128) / 4 = 5. Other bytes below 128 or between two quarters, such as 150, give
// nothing.
std::optional<int> FromMarkedQuarters(int raw)
{
    if (raw == 0) return 4;
    return raw < 128 || raw % 4 != 0 ? std::nullopt : std::optional((raw - 128) / 4);
}

// Drops the remainder where FromMarkedQuarters refuses it: 148 and 150 both give 5.
std::optional<int> FromQuarters(int raw) { return raw == 0 ? 4 : WithoutMark(raw) / 4; }

std::optional<int> FromSteps(int raw) { return WithoutMark(raw); }

std::optional<int> FromStepsOrDefault(int raw) { return raw == 0 ? 3 : WithoutMark(raw); }

/// Without one of the steps.
std::optional<int> FromCompactSteps(int raw)
{
    // 3 and 4 both end up as 3, and 5 becomes 4.
    const int value = *FromStepsOrDefault(raw);
    return value >= 4 ? value - 1 : value;
}

// 116 gives 0 and 164 gives 12. Anything that falls outside becomes 6, so the range check of the
// caller never replaces it.
std::optional<int> FromFineQuarters(int raw)
{
    const int value = raw / 4 - 29;
    return value >= 0 && value <= 12 ? value : 6;
}

std::optional<int> FromQuickSharpening(int raw) { return raw - 126; }

std::optional<int> FromDistance(int raw) { return raw - 116; }

// 128 is the centre and gives 3, 116 gives 0, and 130 is rounded from 3.5 to 4.
std::optional<int> FromCentredQuarters(int raw)
{
    return static_cast<int>(std::round(static_cast<float>(raw - 128) * 0.25f + 3));
}

constexpr int kPictureControl = 35;
constexpr int kCompactPictureControl = 189;

struct Source
{
    std::optional<int> (*convert)(int);
    int tag;
    std::uint32_t position;
    // Largest converted value, not the largest byte.
    int largest;
    std::initializer_list<BodyType> bodies;
};

const Source* FindSource(BodyType body)
{
    // Must stay static, since the caller gets a pointer to a row. A body belongs in one row, as
    // the first match wins.
    static constexpr Source kSources[] = {
        {FromMarkedQuarters,
         kPictureControl,
         51,
         9,
         {NikonD810, NikonD750, NikonD5500, NikonD7200, NikonD5, NikonD500, NikonD5600, NikonD7500, NikonD850,
          NikonD810A}},
        {FromQuarters, kPictureControl, 51, 9, {NikonD3400, NikonD3500}},
        {FromSteps,
         kPictureControl,
         50,
         9,
         {NikonD610, NikonD5300, NikonDf, Nikon1AW1, NikonD3300, NikonD4S, Nikon1V3, Nikon1J5}},
        {FromCompactSteps, kCompactPictureControl, 50, 5, {NikonP7800, NikonP1000, NikonP950}},
        {FromFineQuarters,
         kPictureControl,
         57,
         12,
         {NikonZ7, NikonZ6, NikonZ50, NikonD780, NikonD6, NikonZ6II, NikonZ9, NikonZ30, NikonZ8, NikonZF}},
        {FromStepsOrDefault, kPictureControl, 50, 9, {Nikon1J4}},
        {FromStepsOrDefault, kCompactPictureControl, 50, 6, {NikonP340}},
        {FromQuickSharpening, kPictureControl, 55, 4, {NikonZ5}},
        {FromDistance, kPictureControl, 57, 48, {NikonZ7II}},
        {FromCentredQuarters, kPictureControl, 57, 12, {NikonZFC}},
    };
    const auto* source = std::ranges::find_if(
        kSources, [&](const Source& row) { return std::ranges::find(row.bodies, body) != row.bodies.end(); });
    return source == std::end(kSources) ? nullptr : source;
}

}  // namespace

std::optional<int> ReadNikonSharpening(BodyType body, const VYKExif& exif)
{
    const Source* source = FindSource(body);
    const VYKPropertyItem* item = nullptr;
    if (!source || !VYKExif_GetPropertyItemReference(&exif, Vyk::kMakerNoteDirectory + source->tag, &item) ||
        !item->value || item->size <= source->position)
        return std::nullopt;
    const std::optional<int> value = source->convert(item->value[source->position]);
    // Empty means that the byte tells nothing and is passed on without a message, unlike a number
    // out of range.
    if (!value || (*value >= 0 && *value <= source->largest)) return value;
    Vyk::LogInfoFmt(
        "{}: value {} is not within the range [0; {}]. The value is replaced with 0. Check the code "
        "and/or the camera body firmware.",
        "VYKExifProcessor_Nikon::VykCommonTags_Other_Sharpen", *value, source->largest);
    return 0;
}
