#pragma once

#include <Vyk/Metadata/Exif/PropertyId.h>

#include <cstdint>
#include <string>
#include <vector>

struct VYKPropertyItem;

/// One property of an image, with a copy of its value.
class VYK_API VYKImageProperty
{
public:
    VYKImageProperty() = default;

    /// The type is a TIFF value type, the size counts bytes. Without bytes there is a size but no value.
    VYKImageProperty(VYKPropertyID id, unsigned short type, unsigned int size, const void* value,
                     bool isPrivate);
    explicit VYKImageProperty(const VYKPropertyItem& item);

    bool operator==(const VYKImageProperty& other) const;

    VYKPropertyID GetID() const { return id_; }
    unsigned short GetType() const { return type_; }
    unsigned int GetSize() const { return size_; }
    bool IsPrivate() const { return isPrivate_; }

    /// Null when there is no value.
    const std::uint8_t* GetValue() const { return value_.empty() ? nullptr : value_.data(); }

    /// Number of values.
    unsigned int GetCount() const;

    /// The first value. A rational is rounded to the decimals that its tag is known with.
    bool GetValueAsNumeric(float& number) const;

    /// Only for texts and undefined bytes, up to their first zero.
    bool GetValueAsString(std::string& text) const;

private:
    VYKPropertyID id_{0};
    unsigned short type_ = 0;
    unsigned int size_ = 0;
    std::vector<std::uint8_t> value_;
    bool isPrivate_ = false;
};

/// Ties go to the even digit, whatever the rounding mode of the thread.
VYK_API double RoundToDigits(double value, int digits);
