/*
 * Builds schemas for parameter dictionaries from nested calls. OptionalKey and RequiredKey pair a
 * name with a description and differ in the flag that KeyDescription::IsOptional reports.
 * DictionaryWith gathers such keys and turns them into one dictionary description, which can go
 * into another key or, through ArrayOf, describe the elements of an array. The results are shared
 * pointers to const descriptions, so schemas can share parts.
 */
#pragma once

#include <Vyk/Foundation/Values/DataDescription.h>

namespace Vyk::ReadableDataDescription
{

using KeyDescription = DictionaryDataDescription::KeyDescription;

// A key that a dictionary may leave out, with a ready description, a preset's, or that of a plain Value.
VYK_API KeyDescription OptionalKey(const std::string& name,
                                   std::shared_ptr<const DataDescription> description);
// Takes no ValueType because a preset's description always reports String.
VYK_API KeyDescription OptionalKey(const std::string& name, std::shared_ptr<const ValueConstraint> constraint,
                                   const Value& defaultValue, std::string documentation);
VYK_API KeyDescription OptionalKey(const std::string& name, ValueType type,
                                   std::shared_ptr<const ValueConstraint> constraint,
                                   std::string documentation);
// The default must satisfy the constraint, since PlainDataDescription throws std::runtime_error
// for one that is refused.
VYK_API KeyDescription OptionalKey(const std::string& name, ValueType type,
                                   std::shared_ptr<const ValueConstraint> constraint,
                                   const Value& defaultValue, std::string documentation);

// A key that every dictionary must have.
VYK_API KeyDescription RequiredKey(const std::string& name,
                                   std::shared_ptr<const DataDescription> description);
// A default does not make the key optional; it only gives schema readers a Value to start from.
VYK_API KeyDescription RequiredKey(const std::string& name, std::shared_ptr<const ValueConstraint> constraint,
                                   const Value& defaultValue, std::string documentation);
VYK_API KeyDescription RequiredKey(const std::string& name, ValueType type,
                                   std::shared_ptr<const ValueConstraint> constraint,
                                   std::string documentation);
VYK_API KeyDescription RequiredKey(const std::string& name, ValueType type,
                                   std::shared_ptr<const ValueConstraint> constraint,
                                   const Value& defaultValue, std::string documentation);

/// Collects keys and makes dictionary descriptions of them.
class VYK_API DictionaryWith
{
public:
    enum class DictionaryType : std::int32_t
    {
        Standard = 0,
        // At most one declared key may be present: with keys a and b, a dictionary holding both
        // does not fit.
        SingleChoice = 1,
    };

    DictionaryWith(std::vector<KeyDescription> keyDescriptions, DictionaryType type);

    // Leaves the collected keys in place, so one collection can give several descriptions with
    // different documentation.
    std::shared_ptr<const DataDescription> CreateDictionaryDataDescription(
        const std::string& documentation) const;

private:
    std::vector<KeyDescription> keyDescriptions_;
    DictionaryType type_;
};

/// The description that the elements of an array of dictionaries follow.
class VYK_API ArrayOf
{
public:
    // Keeps no reference to the dictionary, so a temporary will do.
    ArrayOf(const std::string& documentation, const DictionaryWith& dictionary);

    // Meant as the content of an ArrayDataDescription; the shared pointer keeps it alive after
    // this object is gone.
    std::shared_ptr<const DataDescription> GetElementDescription() const { return element_; }

private:
    std::shared_ptr<const DataDescription> element_;
};

}  // namespace Vyk::ReadableDataDescription
