/*
 * Turns data descriptions and constraints into plain dictionaries, and gathers the default values
 * of a schema into another. The free functions create a visitor, let the description or constraint
 * call the matching Visit, and take what it wrote. For nested keys, array contents and variants
 * the visitors call the free functions again, so the recursion follows the schema tree with a
 * fresh visitor at each level.
 */
#include <Vyk/Foundation/Values/DataDescription.h>
#include <Vyk/Foundation/Values/SchemaExport.h>

namespace Vyk
{

namespace
{

class ValueConstraintIntrospectionVisitor : public ValueConstraintVisitor
{
public:
    Dictionary result;

    // Leaves result empty, so a description without a limit is exported with an empty dictionary
    // as its Constraint.
    void Visit(const ValueConstraintNone&) override {}
    void Visit(const ValueConstraintAmong& constraint) override
    {
        result = {{"Name", "among"}, {"Values", constraint.GetValues()}};
    }
    void Visit(const ValueConstraintInRange& constraint) override
    {
        result = {{"Name", "in range"},
                  {"RangeStart", constraint.Start()},
                  {"RangeEnd", constraint.End()},
                  {"Inclusive", constraint.Inclusive()}};
    }
    void Visit(const ValueConstraintLocalParameters& constraint) override
    {
        // HasKeys is one comma-separated text, not an array. It names the keys that the
        // constraint's own validation requires and has to be kept in step with it.
        result = {{"Name", constraint.GetLocalUserParameterKey()}, {"HasKeys", "Id, Geometry, Corrections"}};
    }
};

class DataDescriptionIntrospectionVisitor : public DataDescriptionVisitor
{
public:
    Dictionary result;

    void Visit(const PlainDataDescription& description) override
    {
        Start(GetNameForValueType(description.GetType()), description);
        // GetConstraint() is dereferenced, so it has to yield an object even where nothing is
        // restricted.
        AddConstraintAndDefault(*description.GetConstraint(), description.GetDefaultValue());
    }
    void Visit(const ArrayDataDescription& description) override
    {
        Start(GetNameForValueType(ValueType::ValueArray), description);
        AddConstraintAndDefault(*description.GetArrayConstraint(), description.GetDefaultValue());
        // Content is left out when the array has no description for its elements.
        if (const auto content = description.GetContentDataDescription())
            result.SetValueForKey("Content", Serialize(*content));
    }
    void Visit(const DictionaryDataDescription& description) override
    {
        Start(GetNameForValueType(ValueType::Dictionary), description);
        AddKeys(description);
    }
    void Visit(const SingleChoiceDictionaryDataDescription& description) override
    {
        Start(GetNameForValueType(ValueType::Dictionary), description);
        // The type name is the same as for a standard dictionary; this entry is what tells the two
        // apart in the export.
        result.SetValueForKey("Warning", "Dictionary should contain only single root key.");
        AddKeys(description);
    }
    void Visit(const VariantDataDescription& description) override
    {
        Start("Variant", description);
        ValueArray variants;
        // Null alternatives are skipped. Variants is written even if nothing remains, unlike Keys,
        // which is left out when empty.
        for (const auto& alternative : description.GetDataDescriptions())
            if (alternative) variants.Append(Serialize(*alternative));
        result.SetValueForKey("Variants", variants);
    }
    void Visit(const PartialPresetDataDescription& description) override
    {
        Start("Preset", description);
        AddConstraintAndDefault(*description.GetConstraint(), description.GetDefaultValue());
    }

private:
    // Replaces the whole of result, so it must run before other entries are added, or they would
    // be lost.
    void Start(const char* type, const DataDescription& description)
    {
        result = {{"Type", type}, {"Documentation", description.GetDocumentation()}};
    }
    void AddConstraintAndDefault(const ValueConstraint& constraint, const Value& defaultValue)
    {
        result.SetValueForKey("Constraint", Serialize(constraint));
        if (defaultValue.IsValid()) result.SetValueForKey("Default", defaultValue);
    }
    // Exports the keys in the order of the description. An optional integer key "Opacity" limited
    // to 0 to 100 becomes an entry with Name "Opacity", a Constraint holding RangeStart 0 and
    // RangeEnd 100, and Optional true.
    void AddKeys(const DictionaryDataDescription& description)
    {
        ValueArray keys;
        for (const auto& key : description.GetKeyDescriptions())
        {
            Dictionary entry = Serialize(key);
            // Added here because Serialize for a key writes just its name and its description.
            entry.SetValueForKey("Optional", key.IsOptional());
            keys.Append(entry);
        }
        if (!keys.Empty()) result.SetValueForKey("Keys", keys);
    }
};

// Writes at most one entry, under key_, into target_. It keeps references to the key and the
// target, so both must outlive it.
class DataDescriptionDefaultValueVisitor : public DataDescriptionVisitor
{
public:
    DataDescriptionDefaultValueVisitor(const std::string& key, bool allowEmpty, Dictionary& target)
        : key_(key), allowEmpty_(allowEmpty), target_(target)
    {
    }

    void Visit(const PlainDataDescription& description) override { Write(description.GetDefaultValue()); }
    void Visit(const ArrayDataDescription& description) override { Write(description.GetDefaultValue()); }
    void Visit(const PartialPresetDataDescription& description) override
    {
        Write(description.GetDefaultValue());
    }
    // A variant contributes nothing, whatever defaults its alternatives have.
    void Visit(const VariantDataDescription&) override {}
    void Visit(const DictionaryDataDescription& description) override
    {
        WriteNested(description, allowEmpty_);
    }
    void Visit(const SingleChoiceDictionaryDataDescription& description) override
    {
        // An empty dictionary is not written for a single choice, even if the description allows
        // empty values.
        WriteNested(description, false);
    }

private:
    void Write(const Value& defaultValue)
    {
        if (defaultValue.IsValid()) target_.SetValueForKey(key_, defaultValue);
    }
    // Collects the nested defaults in a fresh dictionary, which replaces what target_ held under
    // key_. If x has default 1 and y has none, the result is {x: 1}; if neither has one, the key
    // is written only when evenEmpty is set.
    void WriteNested(const DictionaryDataDescription& description, bool evenEmpty)
    {
        Dictionary defaults;
        for (const auto& key : description.GetKeyDescriptions())
            SerializeDefaultValues(key, defaults);
        if (evenEmpty || !defaults.Empty()) target_.SetValueForKey(key_, defaults);
    }

    const std::string& key_;
    bool allowEmpty_;
    Dictionary& target_;
};

}  // namespace

Dictionary Serialize(const DataDescription& description)
{
    DataDescriptionIntrospectionVisitor visitor;
    description.Accept(visitor);
    return visitor.result;
}

Dictionary Serialize(const KeyDataDescription& description)
{
    Dictionary result{{"Name", description.GetName()}};
    // The visitor writes no Name at this level, the constraint's one being nested under
    // Constraint. A Name added there would overwrite the key's name.
    result.AddEntriesFromDictionary(Serialize(*description.GetDataDescription()));
    return result;
}

Dictionary Serialize(const ValueConstraint& constraint)
{
    ValueConstraintIntrospectionVisitor visitor;
    constraint.Accept(visitor);
    return visitor.result;
}

void SerializeDefaultValues(const std::string& key, const DataDescription& description, Dictionary& target)
{
    // Any setting other than NotAllowed counts as permission to write an empty dictionary.
    const bool allowEmpty = description.GetAllowEmptyValue() != DataDescription::AllowEmptyValue::NotAllowed;
    DataDescriptionDefaultValueVisitor visitor(key, allowEmpty, target);
    description.Accept(visitor);
}

void SerializeDefaultValues(const KeyDataDescription& description, Dictionary& target)
{
    SerializeDefaultValues(description.GetName(), *description.GetDataDescription(), target);
}

}  // namespace Vyk
