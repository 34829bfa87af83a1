/*
 * Builds the pieces of a data schema: descriptions of single keys, of dictionaries and of array
 * elements. The OptionalKey and RequiredKey overloads mirror each other and differ in the flag
 * they set; those given a constraint make the inner description through Preset or Plain, the
 * others pass on a ready one. DictionaryWith holds a list of keys until a documentation text is
 * supplied, and ArrayOf supplies it at once to obtain its element description.
 */
#include <Vyk/Foundation/Values/DataDescriptionBuilders.h>

namespace Vyk::ReadableDataDescription
{

namespace
{

using Constraint = std::shared_ptr<const ValueConstraint>;
using Description = std::shared_ptr<const DataDescription>;

// Takes no value type, unlike Plain, so the result carries just text, constraint and default.
Description Preset(Constraint constraint, const Value& defaultValue, std::string documentation)
{
    return std::make_shared<PartialPresetDataDescription>(std::move(documentation), std::move(constraint),
                                                          defaultValue);
}

Description Plain(ValueType type, Constraint constraint, const Value& defaultValue, std::string documentation)
{
    return std::make_shared<PlainDataDescription>(type, std::move(documentation), std::move(constraint),
                                                  defaultValue);
}

}  // namespace

KeyDescription OptionalKey(const std::string& name, Description description)
{
    return {name, description, true};
}

KeyDescription OptionalKey(const std::string& name, Constraint constraint, const Value& defaultValue,
                           std::string documentation)
{
    return {name, Preset(std::move(constraint), defaultValue, std::move(documentation)), true};
}

KeyDescription OptionalKey(const std::string& name, ValueType type, Constraint constraint,
                           std::string documentation)
{
    // The invalid value stands for "no default": the schema export leaves out its Default entry
    // when it meets one.
    return {name, Plain(type, std::move(constraint), Value::InvalidValue(), std::move(documentation)), true};
}

KeyDescription OptionalKey(const std::string& name, ValueType type, Constraint constraint,
                           const Value& defaultValue, std::string documentation)
{
    return {name, Plain(type, std::move(constraint), defaultValue, std::move(documentation)), true};
}

KeyDescription RequiredKey(const std::string& name, Description description)
{
    return {name, description, false};
}

KeyDescription RequiredKey(const std::string& name, Constraint constraint, const Value& defaultValue,
                           std::string documentation)
{
    return {name, Preset(std::move(constraint), defaultValue, std::move(documentation)), false};
}

KeyDescription RequiredKey(const std::string& name, ValueType type, Constraint constraint,
                           std::string documentation)
{
    return {name, Plain(type, std::move(constraint), Value::InvalidValue(), std::move(documentation)), false};
}

KeyDescription RequiredKey(const std::string& name, ValueType type, Constraint constraint,
                           const Value& defaultValue, std::string documentation)
{
    return {name, Plain(type, std::move(constraint), defaultValue, std::move(documentation)), false};
}

DictionaryWith::DictionaryWith(std::vector<KeyDescription> keyDescriptions, DictionaryType type)
    : keyDescriptions_(std::move(keyDescriptions)), type_(type)
{
}

// Being const, this copies keyDescriptions_ into the result instead of moving it out, so one
// DictionaryWith can be used again with another documentation text.
Description DictionaryWith::CreateDictionaryDataDescription(const std::string& documentation) const
{
    switch (type_)
    {
        case DictionaryType::Standard:
            return std::make_shared<DictionaryDataDescription>(documentation, keyDescriptions_);
        case DictionaryType::SingleChoice:
            return std::make_shared<SingleChoiceDictionaryDataDescription>(documentation, keyDescriptions_);
    }
    // Reached when type_ is neither of the two cases above; the caller then gets a null
    // description.
    return nullptr;
}

// The text documents the element dictionary, not the array around it. Only the finished
// description is kept, so the dictionary argument may be a temporary.
ArrayOf::ArrayOf(const std::string& documentation, const DictionaryWith& dictionary)
    : element_(dictionary.CreateDictionaryDataDescription(documentation))
{
}

}  // namespace Vyk::ReadableDataDescription
