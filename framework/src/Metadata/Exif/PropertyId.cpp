/*
 * Converts property paths to text and back, and answers two questions about certain paths. The
 * text is numbers joined by colons, with a letter in place of a known directory: "E:33434" is tag
 * 33434 in the EXIF directory. ToString and FromString share kPrefixes, so a new letter works in
 * both directions.
 */
#include <Vyk/Metadata/Exif/PropertyId.h>

#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <charconv>
#include <cstddef>
#include <iterator>
#include <string_view>

namespace
{

struct Prefix
{
    char letter;
    const VYKPropertyID& directory;
};

// The maker note lies in the EXIF directory, so it comes first.
constexpr Prefix kPrefixes[] = {
    {'M', Vyk::kMakerNoteDirectory},
    {'E', Vyk::kExifDirectory},
    {'D', Vyk::kPrivateDirectory},
    {'P', Vyk::kParsedDirectory},
};

struct Rounding
{
    VYKPropertyID id;
    int digits;
};

constexpr Rounding kRoundings[] = {
    {Tags::kFNumber, 1},         {Tags::kApertureValue, 2}, {Tags::kMaxApertureValue, 2},
    {Tags::kSubjectDistance, 3}, {Tags::kFocalLength, 2},   {Tags::kVykFocusingDistance, 3},
    {Tags::kVykFocalLength, 2},
};

// Null for anything but a single known letter, in upper case; FromString then tries the field as a
// number.
const VYKPropertyID* FindDirectory(std::string_view letter)
{
    for (const Prefix& prefix : kPrefixes)
        if (letter.size() == 1 && letter[0] == prefix.letter) return &prefix.directory;
    return nullptr;
}

}  // namespace

std::string VYKPropertyID::ToString() const
{
    std::string text;
    std::span<const int> path = GetPath();
    for (const Prefix& prefix : kPrefixes)
    {
        if (!isChildOf(prefix.directory)) continue;
        text = prefix.letter;
        // Leaves out the elements that the letter stands for.
        path = path.subspan(prefix.directory.GetDepth());
        break;
    }
    for (const int element : path)
    {
        if (!text.empty()) text += ':';
        text += std::to_string(element);
    }
    return text;
}

// On failure the fields read so far stay in the object. An empty field, as in "0:" or "0::1",
// fails, and so does a number too large for int.
bool VYKPropertyID::FromString(const std::string& text)
{
    *this = VYKPropertyID();
    if (text.empty()) return false;

    std::string_view rest = text;
    for (bool first = true;; first = false)
    {
        const std::size_t end = rest.find(':');
        const std::string_view field = rest.substr(0, end);
        if (const VYKPropertyID* directory = first ? FindDirectory(field) : nullptr)
        {
            Add(*directory);
        }
        else
        {
            int element = 0;
            // from_chars would accept a minus sign, so it is refused here. The depth is tested
            // before Add makes the path longer.
            if (field.empty() || field[0] == '-' || GetDepth() == kMaximumDepth) return false;
            if (std::from_chars(field.begin(), field.end(), element).ec != std::errc()) return false;
            Add(element);
        }
        if (end == std::string_view::npos) return true;
        rest.remove_prefix(end + 1);
    }
}

bool VYKPropertyID::isDirRoot() const
{
    return GetDepth() == 1 || *this == Vyk::kExifDirectory || *this == Vyk::kMakerNoteDirectory ||
           *this == Vyk::kInteroperabilityDirectory || *this == Vyk::kGpsDirectory;
}

// -1 means that no rounding is set for the tag, as 0 would be a valid number of digits.
int GetNumberOfDigitsToRoundTagFloatValue(const VYKPropertyID& id)
{
    const auto* found = std::ranges::find(kRoundings, id, &Rounding::id);
    return found == std::end(kRoundings) ? -1 : found->digits;
}
