#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

class InputStream;
class OutputStream;

/// A number, a text or no value.
struct VYK_API VYKVariant
{
    enum Kind : std::int32_t
    {
        kVoid = 0,
        kError = 1,
        kText = 2,
        kNumber = 3,
    };

    /// Only the value of the kind counts. Variants of an unknown kind equal nothing.
    bool operator==(const VYKVariant& other) const;

    Kind kind = kVoid;
    std::string text;
    float number = 0.0f;
};

/// "(void)", "(error)", the text in quotes, the number in six digits, or "(?)".
VYK_API std::string VariantToString(const VYKVariant& variant);

// A text is stored with its number.
VYK_API InputStream& operator>>(InputStream& stream, VYKVariant& variant);
VYK_API OutputStream& operator<<(OutputStream& stream, const VYKVariant& variant);
