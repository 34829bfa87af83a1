#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <string>

class VYKPropertyID;

namespace vykFoundation
{

/// What a source knows under an id: a number or a text.
struct VYK_API Property
{
    enum Kind : std::int32_t
    {
        kNone = 0,
        kNumber = 1,
        kText = 2,
    };

    Property() = default;
    Property(std::string source, std::string propertyId, float value);

    /// The name of the source is compared without its letter case, and only the value of the kind counts.
    bool operator==(const Property& other) const;

    /// Empty unless the property is a text.
    std::string GetText() const { return kind == kText ? text : std::string(); }

    std::string sourceName;
    std::string id;
    Kind kind = kNone;
    float number = 0.0f;
    std::string text;
};

/// Answers the ids by which calibration files name the parameters of one image.
class VYK_API PropertySource
{
public:
    enum RESULT : std::int32_t
    {
        OK = 0,
        NO_SUCH_SOURCE = 1,
        NO_SOURCE = 2,
        SOURCE_UNAVAILABLE = 3,
        PROPERTY_NOT_FOUND = 4,
        PARAMETER_NOT_NAMED = 5,
        CONVERSION_FAILED = 6,  ///< the value is neither a number nor a text
        COPY_FAILED = 7,
    };

    virtual ~PropertySource();

    /// Whether there is anything to read from.
    virtual bool IsAvailable() const = 0;
    virtual RESULT GetProperty(const std::string& id, Property& property) const = 0;
};

class VYK_API WritablePropertySource : public PropertySource
{
public:
    ~WritablePropertySource() override;
    virtual void SetProperty(unsigned int id, float value) = 0;
};

}  // namespace vykFoundation

/// The low 16 bits of the decimal number that the text starts with; 0 when there is none.
VYK_API unsigned int VYKPropertyID_ConvertFromString(const std::string& text);

/// The low 16 bits of the last number of the path, then ":" and its high bits unless they are 0.
VYK_API std::string VYKPropertyID_ConvertToString(const VYKPropertyID& id);
