/*
 * Compares, prints and stores a variant, whose kind decides which of its values count. Both stream
 * operators must agree on the layout: the kind as an int, then the text for kText, then the number
 * for kText and kNumber.
 */
#include <Vyk/Correction/Properties/Variant.h>
#include <Vyk/Correction/Serialization/Streams.h>

#include <fmt/core.h>

bool VYKVariant::operator==(const VYKVariant& other) const
{
    if (kind != other.kind) return false;
    if (kind == kText) return text == other.text;
    if (kind == kNumber) return number == other.number;
    // Two voids or two errors are equal. A kind outside the four equals nothing, not even itself.
    return kind == kVoid || kind == kError;
}

std::string VariantToString(const VYKVariant& variant)
{
    switch (variant.kind)
    {
        case VYKVariant::kVoid: return "(void)";
        case VYKVariant::kError: return "(error)";
        case VYKVariant::kText: return '"' + variant.text + '"';
        case VYKVariant::kNumber: return fmt::format("{:g}", variant.number);
    }
    return "(?)";
}

InputStream& operator>>(InputStream& stream, VYKVariant& variant)
{
    int kind = 0;
    stream >> kind;
    variant.kind = static_cast<VYKVariant::Kind>(kind);
    // Values that are not stored for this kind keep what the variant held before.
    if (kind == VYKVariant::kText) stream >> variant.text;
    if (kind == VYKVariant::kText || kind == VYKVariant::kNumber) stream >> variant.number;
    return stream;
}

OutputStream& operator<<(OutputStream& stream, const VYKVariant& variant)
{
    stream << static_cast<int>(variant.kind);
    if (variant.kind == VYKVariant::kText) stream << variant.text;
    if (variant.kind == VYKVariant::kText || variant.kind == VYKVariant::kNumber) stream << variant.number;
    return stream;
}
