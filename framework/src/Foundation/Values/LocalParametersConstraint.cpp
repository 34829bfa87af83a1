/*
 * Validates an array of local adjustments, each a dictionary with a string Id, the dictionaries
 * Geometry and Corrections, and optional Options that must fit a fixed schema. Validate walks the
 * array and asks FindFault about each item; the first fault found ends the walk and is appended to
 * the error text.
 */
#include <Vyk/Foundation/Values/DataDescriptionBuilders.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueConstraint.h>

namespace Vyk
{

namespace
{

const DataDescription& OptionsSchema()
{
    using ReadableDataDescription::OptionalKey;
    // Built on the first call, which the language makes thread-safe for a local static, and not
    // deleted, so the reference stays usable while other statics are being destroyed.
    static const auto& schema = *new DictionaryDataDescription(
        "", {OptionalKey("Opacity", ValueType::Integer, ValueConstraint::InRange(0, 100, true), ""),
             OptionalKey("Complement", ValueType::Boolean, nullptr, ""),
             OptionalKey("Disabled", ValueType::Boolean, nullptr, "")});
    return schema;
}

// Follows what AsDictionary accepts instead of comparing Type(). FindFault is stricter with the
// adjustment itself, where an empty array is refused.
bool IsDictionary(const Value& value)
{
    bool ok = false;
    value.AsDictionary(&ok);
    return ok;
}

/// What is wrong with one local adjustment; empty when nothing is.
std::string FindFault(const std::string& key, const Value& adjustment, const std::string& indent,
                      std::string& error)
{
    if (adjustment.Type() != ValueType::Dictionary)
        return "At least one of " + key + " item is not valid, a dictionary was expected but got " +
               adjustment.StringRepr();

    const Dictionary& entries = adjustment.AsDictionary();
    const Value& id = entries["Id"];
    if (id.Type() != ValueType::String)
        return key + " not valid, the 'Id' key is expected to be a string but got " + id.StringRepr();
    for (const char* part : {"Geometry", "Corrections"})
    {
        if (!IsDictionary(entries[part]))
            return key + " not valid, the '" + part + "' key is expected to be a dictionary but got " +
                   entries[part].StringRepr();
    }
    const Value& options = entries["Options"];
    // An adjustment without Options passes; the schema is consulted only when there is a
    // dictionary to check.
    if (IsDictionary(options) && !OptionsSchema().Validate(options, indent, error))
        return "Invalid options for the mask " + id.AsString() + ": " + error;
    return {};
}

}  // namespace

ValueConstraintLocalParameters::ValueConstraintLocalParameters(const std::string& key) : key_(key) {}

bool ValueConstraintLocalParameters::Validate(const Value& value, const std::string& indent,
                                              std::string& error) const
{
    // Appends, so text already in error is kept, and returns false so that callers can return the
    // result directly.
    const auto refuse = [&](const std::string& reason) {
        error += indent + reason + '\n';
        return false;
    };
    if (value.Type() != ValueType::ValueArray)
        return refuse(key_ + " not valid, an array was expected but got " + value.StringRepr());
    // An empty array has nothing to refuse and is valid.
    for (const Value& adjustment : value.AsValueArray())
    {
        const std::string fault = FindFault(key_, adjustment, indent, error);
        if (!fault.empty()) return refuse(fault);
    }
    return true;
}

void ValueConstraintLocalParameters::Accept(ValueConstraintVisitor& visitor) const { visitor.Visit(*this); }

}  // namespace Vyk
