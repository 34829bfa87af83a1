#pragma once

#include <Vyk/Foundation/Values/ValueConstraint.h>

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Vyk
{

class DataDescriptionVisitor;

/// The schema of one place in a tree of Values. Never changes once built.
class VYK_API DataDescription
{
public:
    /// Whether a dictionary without any default is listed among the defaults.
    enum class AllowEmptyValue : std::uint8_t
    {
        NotAllowed = 0,
        Allowed = 1,
    };

    explicit DataDescription(std::string documentation,
                             AllowEmptyValue allowEmptyValue = AllowEmptyValue::NotAllowed);
    virtual ~DataDescription() = default;

    /// Appends an explanation, each line after the indentation, when the Value does not fit.
    virtual bool Validate(const Value& value, const std::string& indent, std::string& error) const = 0;
    virtual void Accept(DataDescriptionVisitor& visitor) const = 0;

    const std::string& GetDocumentation() const { return documentation_; }
    AllowEmptyValue GetAllowEmptyValue() const { return allowEmptyValue_; }

    /// By how much each nesting level indents its explanations.
    static const std::string defaultIndent;
    static std::string TypeMismatchErrorMsg(ValueType expected, ValueType received);

private:
    std::string documentation_;
    AllowEmptyValue allowEmptyValue_;
};

/// One Value of a kind. Numeric kinds accept each other, byte arrays also accept value arrays.
/// This and the other constructors with a default throw std::runtime_error when the constraint refuses it.
class VYK_API PlainDataDescription : public DataDescription
{
public:
    PlainDataDescription(ValueType type, std::string documentation,
                         std::shared_ptr<const ValueConstraint> constraint = nullptr,
                         const Value& defaultValue = Value::InvalidValue(),
                         AllowEmptyValue allowEmptyValue = AllowEmptyValue::NotAllowed);
    PlainDataDescription(ValueType type, std::string documentation,
                         std::shared_ptr<const ValueConstraint> constraint, AllowEmptyValue allowEmptyValue);

    ValueType GetType() const { return type_; }
    std::shared_ptr<const ValueConstraint> GetConstraint() const { return constraint_; }
    Value GetDefaultValue() const { return defaultValue_; }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(DataDescriptionVisitor& visitor) const override;

private:
    ValueType type_;
    std::shared_ptr<const ValueConstraint> constraint_;
    Value defaultValue_;
};

/// An array whose elements all follow one description. Without that description they are free.
class VYK_API ArrayDataDescription : public DataDescription
{
public:
    ArrayDataDescription(std::string documentation, std::shared_ptr<const DataDescription> content,
                         std::shared_ptr<const ValueConstraint> arrayConstraint,
                         const Value& defaultValue = Value::InvalidValue());

    std::shared_ptr<const DataDescription> GetContentDataDescription() const { return content_; }
    std::shared_ptr<const ValueConstraint> GetArrayConstraint() const { return arrayConstraint_; }
    Value GetDefaultValue() const { return defaultValue_; }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(DataDescriptionVisitor& visitor) const override;

private:
    std::shared_ptr<const DataDescription> content_;
    std::shared_ptr<const ValueConstraint> arrayConstraint_;
    Value defaultValue_;
};

/// A description with the name under which its Value stands in a dictionary.
class VYK_API KeyDataDescription
{
public:
    /// The description must not be null.
    KeyDataDescription(const std::string& name,
                       const std::shared_ptr<const DataDescription>& dataDescription);
    KeyDataDescription(const KeyDataDescription&) = default;
    KeyDataDescription& operator=(const KeyDataDescription&) = default;
    virtual ~KeyDataDescription() = default;

    const std::string& GetName() const { return name_; }
    std::shared_ptr<const DataDescription> GetDataDescription() const { return dataDescription_; }
    const std::string& GetDocumentation() const { return dataDescription_->GetDocumentation(); }

    /// Invalid for a description with several alternatives.
    ValueType GetType() const;
    /// Never null.
    std::shared_ptr<const ValueConstraint> GetConstraint() const;
    /// The invalid Value when there is no default.
    Value GetDefaultValue() const;
    bool Validate(const Value& value, const std::string& indent, std::string& error) const;

private:
    std::string name_;
    std::shared_ptr<const DataDescription> dataDescription_;
};

/// A dictionary with declared keys only.
class VYK_API DictionaryDataDescription : public DataDescription
{
public:
    /// Made by OptionalKey and RequiredKey.
    class VYK_API KeyDescription : public KeyDataDescription
    {
    public:
        KeyDescription(const std::string& name, const std::shared_ptr<const DataDescription>& dataDescription,
                       bool isOptional);
        bool IsOptional() const { return isOptional_; }

    private:
        bool isOptional_;
    };

    DictionaryDataDescription(std::string documentation, std::vector<KeyDescription> keyDescriptions,
                              AllowEmptyValue allowEmptyValue = AllowEmptyValue::NotAllowed);

    const std::vector<KeyDescription>& GetKeyDescriptions() const { return keyDescriptions_; }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(DataDescriptionVisitor& visitor) const override;

private:
    std::vector<KeyDescription> keyDescriptions_;
};

/// A dictionary with at most one of its declared keys.
class VYK_API SingleChoiceDictionaryDataDescription : public DictionaryDataDescription
{
public:
    SingleChoiceDictionaryDataDescription(std::string documentation,
                                          std::vector<KeyDescription> keyDescriptions);

    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(DataDescriptionVisitor& visitor) const override;
};

/// A Value that follows one of several descriptions.
class VYK_API VariantDataDescription : public DataDescription
{
public:
    VariantDataDescription(std::string documentation,
                           std::vector<std::shared_ptr<const DataDescription>> dataDescriptions);

    const std::vector<std::shared_ptr<const DataDescription>>& GetDataDescriptions() const
    {
        return dataDescriptions_;
    }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(DataDescriptionVisitor& visitor) const override;

private:
    std::vector<std::shared_ptr<const DataDescription>> dataDescriptions_;
};

/// A preset's Value, checked by its constraint alone.
class VYK_API PartialPresetDataDescription : public DataDescription
{
public:
    PartialPresetDataDescription(std::string documentation, std::shared_ptr<const ValueConstraint> constraint,
                                 const Value& defaultValue);

    ValueType GetType() const { return ValueType::String; }
    std::shared_ptr<const ValueConstraint> GetConstraint() const { return constraint_; }
    Value GetDefaultValue() const { return defaultValue_; }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(DataDescriptionVisitor& visitor) const override;

private:
    std::shared_ptr<const ValueConstraint> constraint_;
    Value defaultValue_;
};

class VYK_API DataDescriptionVisitor
{
public:
    virtual ~DataDescriptionVisitor() = default;
    virtual void Visit(const PartialPresetDataDescription& description) = 0;
    virtual void Visit(const VariantDataDescription& description) = 0;
    virtual void Visit(const SingleChoiceDictionaryDataDescription& description) = 0;
    virtual void Visit(const DictionaryDataDescription& description) = 0;
    virtual void Visit(const ArrayDataDescription& description) = 0;
    virtual void Visit(const PlainDataDescription& description) = 0;
};

/// Calls one function for each kind. A kind whose function is empty throws std::bad_function_call.
class VYK_API LambdaDataDescriptionVisitor : public DataDescriptionVisitor
{
public:
    template <class Description>
    using Function = std::function<void(const Description&)>;

    LambdaDataDescriptionVisitor(
        const Function<PlainDataDescription>& plain, const Function<ArrayDataDescription>& array,
        const Function<DictionaryDataDescription>& dictionary,
        const Function<SingleChoiceDictionaryDataDescription>& singleChoiceDictionary,
        const Function<VariantDataDescription>& variant,
        const Function<PartialPresetDataDescription>& partialPreset);

    void Visit(const PartialPresetDataDescription& description) override { partialPreset_(description); }
    void Visit(const VariantDataDescription& description) override { variant_(description); }
    void Visit(const SingleChoiceDictionaryDataDescription& description) override
    {
        singleChoiceDictionary_(description);
    }
    void Visit(const DictionaryDataDescription& description) override { dictionary_(description); }
    void Visit(const ArrayDataDescription& description) override { array_(description); }
    void Visit(const PlainDataDescription& description) override { plain_(description); }

private:
    Function<PlainDataDescription> plain_;
    Function<ArrayDataDescription> array_;
    Function<DictionaryDataDescription> dictionary_;
    Function<SingleChoiceDictionaryDataDescription> singleChoiceDictionary_;
    Function<VariantDataDescription> variant_;
    Function<PartialPresetDataDescription> partialPreset_;
};

}  // namespace Vyk
