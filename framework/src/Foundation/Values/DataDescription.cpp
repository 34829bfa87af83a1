#include <Vyk/Foundation/Values/DataDescription.h>
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Foundation/Errors/Checks.h"

#include <algorithm>
#include <stdexcept>

namespace Vyk
{

namespace
{

using Constraint = std::shared_ptr<const ValueConstraint>;

Constraint OrNone(Constraint constraint)
{
    return constraint ? std::move(constraint) : ValueConstraint::None();
}

void CheckDefault(const Value& defaultValue, const ValueConstraint& constraint,
                  const std::string& documentation)
{
    std::string error;
    if (defaultValue.IsValid() && !constraint.Validate(defaultValue, DataDescription::defaultIndent, error))
        throw std::runtime_error("Default value is wrong for " + documentation + " error: " + error);
}

bool RefuseType(ValueType expected, ValueType received, const std::string& indent, std::string& error)
{
    error += indent + DataDescription::TypeMismatchErrorMsg(expected, received) + '\n';
    return false;
}

bool Accepts(ValueType described, ValueType received)
{
    if (ValueTypeIsNumeric(described)) return ValueTypeIsNumeric(received);
    return described == received || (described == ValueType::ByteArray && received == ValueType::ValueArray);
}

/// What a description says of its Value, as far as its kind says anything.
class KeyQuery : public DataDescriptionVisitor
{
public:
    explicit KeyQuery(const DataDescription& description) { description.Accept(*this); }

    ValueType type = ValueType::Invalid;
    Constraint constraint = ValueConstraint::None();
    Value defaultValue;

    void Visit(const PlainDataDescription& d) override
    {
        Answer(d.GetType(), d.GetConstraint(), d.GetDefaultValue());
    }
    void Visit(const ArrayDataDescription& d) override
    {
        Answer(ValueType::ValueArray, d.GetArrayConstraint(), d.GetDefaultValue());
    }
    void Visit(const PartialPresetDataDescription& d) override
    {
        Answer(d.GetType(), d.GetConstraint(), d.GetDefaultValue());
    }
    void Visit(const DictionaryDataDescription&) override { type = ValueType::Dictionary; }
    void Visit(const SingleChoiceDictionaryDataDescription&) override { type = ValueType::Dictionary; }
    void Visit(const VariantDataDescription&) override {}

private:
    void Answer(ValueType answeredType, Constraint answeredConstraint, const Value& answeredDefault)
    {
        type = answeredType;
        constraint = std::move(answeredConstraint);
        defaultValue = answeredDefault;
    }
};

}  // namespace

constinit const std::string DataDescription::defaultIndent = "  ";

DataDescription::DataDescription(std::string documentation, AllowEmptyValue allowEmptyValue)
    : documentation_(std::move(documentation)), allowEmptyValue_(allowEmptyValue)
{
}

std::string DataDescription::TypeMismatchErrorMsg(ValueType expected, ValueType received)
{
    return std::string("expecting a ") + GetNameForValueType(expected) + " but received a " +
           GetNameForValueType(received);
}

PlainDataDescription::PlainDataDescription(ValueType type, std::string documentation, Constraint constraint,
                                           const Value& defaultValue, AllowEmptyValue allowEmptyValue)
    : DataDescription(std::move(documentation), allowEmptyValue),
      type_(type),
      constraint_(OrNone(std::move(constraint))),
      defaultValue_(defaultValue)
{
    CheckDefault(defaultValue_, *constraint_, GetDocumentation());
}

PlainDataDescription::PlainDataDescription(ValueType type, std::string documentation, Constraint constraint,
                                           AllowEmptyValue allowEmptyValue)
    : PlainDataDescription(type, std::move(documentation), std::move(constraint), Value::InvalidValue(),
                           allowEmptyValue)
{
}

bool PlainDataDescription::Validate(const Value& value, const std::string& indent, std::string& error) const
{
    if (!Accepts(type_, value.Type())) return RefuseType(type_, value.Type(), indent, error);
    return constraint_->Validate(value, indent, error);
}

void PlainDataDescription::Accept(DataDescriptionVisitor& visitor) const { visitor.Visit(*this); }

ArrayDataDescription::ArrayDataDescription(std::string documentation,
                                           std::shared_ptr<const DataDescription> content,
                                           Constraint arrayConstraint, const Value& defaultValue)
    : DataDescription(std::move(documentation)),
      content_(std::move(content)),
      arrayConstraint_(OrNone(std::move(arrayConstraint))),
      defaultValue_(defaultValue)
{
    CheckDefault(defaultValue_, *arrayConstraint_, GetDocumentation());
}

bool ArrayDataDescription::Validate(const Value& value, const std::string& indent, std::string& error) const
{
    if (value.Type() != ValueType::ValueArray)
        return RefuseType(ValueType::ValueArray, value.Type(), indent, error);

    const std::string deeper = defaultIndent + indent;
    if (!arrayConstraint_->Validate(value, deeper, error))
    {
        error += indent + "(array) constraint error:\n";
        return false;
    }
    if (!content_) return true;

    bool valid = true;
    const ValueArray& array = value.AsValueArray();
    for (int i = 0; i < array.Count(); ++i)
    {
        std::string elementError;
        if (content_->Validate(array[i], deeper, elementError)) continue;
        error += indent + "(array)[" + std::to_string(i) + "] content error:\n" + elementError;
        valid = false;
    }
    return valid;
}

void ArrayDataDescription::Accept(DataDescriptionVisitor& visitor) const { visitor.Visit(*this); }

KeyDataDescription::KeyDataDescription(const std::string& name,
                                       const std::shared_ptr<const DataDescription>& dataDescription)
    : name_(name), dataDescription_(dataDescription)
{
    if (!dataDescription_)
        HandleFailedParameter(VYK_FUNCTION, "framework\\include\\Utils/private/KeyDataDescription", 22,
                              "dataDescription != nullptr");
}

ValueType KeyDataDescription::GetType() const { return KeyQuery(*dataDescription_).type; }

std::shared_ptr<const ValueConstraint> KeyDataDescription::GetConstraint() const
{
    return KeyQuery(*dataDescription_).constraint;
}

Value KeyDataDescription::GetDefaultValue() const { return KeyQuery(*dataDescription_).defaultValue; }

bool KeyDataDescription::Validate(const Value& value, const std::string& indent, std::string& error) const
{
    return dataDescription_->Validate(value, indent, error);
}

DictionaryDataDescription::KeyDescription::KeyDescription(
    const std::string& name, const std::shared_ptr<const DataDescription>& dataDescription, bool isOptional)
    : KeyDataDescription(name, dataDescription), isOptional_(isOptional)
{
}

DictionaryDataDescription::DictionaryDataDescription(std::string documentation,
                                                     std::vector<KeyDescription> keyDescriptions,
                                                     AllowEmptyValue allowEmptyValue)
    : DataDescription(std::move(documentation), allowEmptyValue), keyDescriptions_(std::move(keyDescriptions))
{
}

bool DictionaryDataDescription::Validate(const Value& value, const std::string& indent,
                                         std::string& error) const
{
    if (value.Type() != ValueType::Dictionary)
        return RefuseType(ValueType::Dictionary, value.Type(), indent, error);

    bool valid = true;
    const auto refuse = [&](const std::string& key, const std::string& reason) {
        error += indent + "(dict)[" + key + "] " + reason;
        valid = false;
    };
    const std::string deeper = defaultIndent + indent;
    const Dictionary& dictionary = value.AsDictionary();
    dictionary.Apply(IReadableDictionary::TraversalOrder::Sorted, [&](const std::string& key,
                                                                      const Value& entry) {
        const auto description = std::find_if(keyDescriptions_.begin(), keyDescriptions_.end(),
                                              [&key](const KeyDescription& d) { return d.GetName() == key; });
        std::string entryError;
        if (description == keyDescriptions_.end())
            refuse(key, "is not declared\n");
        else if (!description->Validate(entry, deeper, entryError))
            refuse(key, "error:\n" + entryError);
        return true;
    });
    for (const KeyDescription& description : keyDescriptions_)
    {
        if (!description.IsOptional() && !dictionary[description.GetName()].IsValid())
            refuse(description.GetName(), "is required but was not found\n");
    }
    return valid;
}

void DictionaryDataDescription::Accept(DataDescriptionVisitor& visitor) const { visitor.Visit(*this); }

SingleChoiceDictionaryDataDescription::SingleChoiceDictionaryDataDescription(
    std::string documentation, std::vector<KeyDescription> keyDescriptions)
    : DictionaryDataDescription(std::move(documentation), std::move(keyDescriptions))
{
}

bool SingleChoiceDictionaryDataDescription::Validate(const Value& value, const std::string& indent,
                                                     std::string& error) const
{
    if (value.AsDictionary().Count() < 2) return DictionaryDataDescription::Validate(value, indent, error);
    error += indent + "SingleChoiceDictionaryDataDescription has more than 1 key\n";
    return false;
}

void SingleChoiceDictionaryDataDescription::Accept(DataDescriptionVisitor& visitor) const
{
    visitor.Visit(*this);
}

VariantDataDescription::VariantDataDescription(
    std::string documentation, std::vector<std::shared_ptr<const DataDescription>> dataDescriptions)
    : DataDescription(std::move(documentation)), dataDescriptions_(std::move(dataDescriptions))
{
}

bool VariantDataDescription::Validate(const Value& value, const std::string& indent, std::string& error) const
{
    std::string reasons;
    for (const auto& description : dataDescriptions_)
    {
        std::string reason;
        if (description && description->Validate(value, defaultIndent + indent, reason)) return true;
        reasons += reason;
    }
    error += indent + "(variant) none matched out of:\n" + reasons;
    return false;
}

void VariantDataDescription::Accept(DataDescriptionVisitor& visitor) const { visitor.Visit(*this); }

PartialPresetDataDescription::PartialPresetDataDescription(std::string documentation, Constraint constraint,
                                                           const Value& defaultValue)
    : DataDescription(std::move(documentation)),
      constraint_(OrNone(std::move(constraint))),
      defaultValue_(defaultValue)
{
    CheckDefault(defaultValue_, *constraint_, GetDocumentation());
}

bool PartialPresetDataDescription::Validate(const Value& value, const std::string& indent,
                                            std::string& error) const
{
    return constraint_->Validate(value, indent, error);
}

void PartialPresetDataDescription::Accept(DataDescriptionVisitor& visitor) const { visitor.Visit(*this); }

LambdaDataDescriptionVisitor::LambdaDataDescriptionVisitor(
    const Function<PlainDataDescription>& plain, const Function<ArrayDataDescription>& array,
    const Function<DictionaryDataDescription>& dictionary,
    const Function<SingleChoiceDictionaryDataDescription>& singleChoiceDictionary,
    const Function<VariantDataDescription>& variant,
    const Function<PartialPresetDataDescription>& partialPreset)
    : plain_(plain),
      array_(array),
      dictionary_(dictionary),
      singleChoiceDictionary_(singleChoiceDictionary),
      variant_(variant),
      partialPreset_(partialPreset)
{
}

}  // namespace Vyk
