/*
 * Checks how a tree of data descriptions is turned into plain dictionaries: Serialize writes the
 * schema itself, and SerializeDefaultValues gathers the defaults of its keys. Expected results are
 * built by hand from smaller dictionaries and compared as a whole, so an added or missing entry at
 * any depth fails the test.
 */
#include <Vyk/Foundation/Values/DataDescriptionBuilders.h>
#include <Vyk/Foundation/Values/SchemaExport.h>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::ReadableDataDescription;

TEST(SchemaExport, DescribesATree)
{
    // Used three times below: as a key, as the content of an array and as a variant. The same
    // serialized form, plain, is therefore expected in three places.
    const auto radius = std::make_shared<PlainDataDescription>(ValueType::Integer, "Radius",
                                                               ValueConstraint::InRange(0, 10, true), 3);
    const auto modes = ValueConstraint::Among(std::set<std::string>{"a", "b"});
    const DictionaryDataDescription schema(
        "Settings",
        {RequiredKey("radius", radius), OptionalKey("mode", modes, "b", "Mode"),
         OptionalKey("masks", std::make_shared<ArrayDataDescription>(
                                  "Masks", radius, ValueConstraint::LocalParameters("Local"))),
         OptionalKey("any", std::make_shared<VariantDataDescription>(
                                "Any", std::vector<std::shared_ptr<const DataDescription>>{nullptr, radius})),
         OptionalKey("one", DictionaryWith({}, DictionaryWith::DictionaryType::SingleChoice)
                                .CreateDictionaryDataDescription("One"))});

    const Dictionary range{{"Name", "in range"}, {"RangeStart", 0}, {"RangeEnd", 10}, {"Inclusive", true}};
    const Dictionary plain{
        {"Type", "integer"}, {"Documentation", "Radius"}, {"Constraint", range}, {"Default", 3}};
    // A key is written as its description with Name and Optional merged into the same dictionary,
    // not nested below it.
    Dictionary radiusKey = plain;
    radiusKey.AddEntriesFromDictionary(Dictionary{{"Name", "radius"}, {"Optional", false}});
    const Dictionary modeKey{
        {"Name", "mode"},
        {"Optional", true},
        {"Type", "Preset"},
        {"Documentation", "Mode"},
        {"Default", "b"},
        {"Constraint", Dictionary{{"Name", "among"}, {"Values", ValueArray().Append("a").Append("b")}}}};
    const Dictionary masksKey{
        {"Name", "masks"},
        {"Optional", true},
        {"Type", "value array"},
        {"Documentation", "Masks"},
        {"Constraint", Dictionary{{"Name", "Local"}, {"HasKeys", "Id, Geometry, Corrections"}}},
        {"Content", plain}};
    // The null alternative is skipped, so only one of the two variants appears.
    const Dictionary anyKey{{"Name", "any"},
                            {"Optional", true},
                            {"Type", "Variant"},
                            {"Documentation", "Any"},
                            {"Variants", ValueArray().Append(plain)}};
    const Dictionary oneKey{{"Name", "one"},
                            {"Optional", true},
                            {"Type", "dictionary"},
                            {"Documentation", "One"},
                            {"Warning", "Dictionary should contain only single root key."}};
    // Keys form an array rather than a dictionary, which preserves the order of declaration.
    const Dictionary expected{
        {"Type", "dictionary"},
        {"Documentation", "Settings"},
        {"Keys",
         ValueArray().Append(radiusKey).Append(modeKey).Append(masksKey).Append(anyKey).Append(oneKey)}};
    EXPECT_EQ(Serialize(schema), expected) << Serialize(schema);
    // Without a constraint an empty dictionary is still written, whereas a missing default leaves
    // no entry at all.
    EXPECT_EQ(Serialize(PlainDataDescription(ValueType::Real, "")),
              (Dictionary{{"Type", "real"}, {"Documentation", ""}, {"Constraint", Dictionary()}}));
}

TEST(SchemaExport, CollectsDefaults)
{
    const auto allowed = DataDescription::AllowEmptyValue::Allowed;
    const std::vector withDefault{RequiredKey("b", ValueType::Integer, nullptr, 1, ""),
                                  OptionalKey("c", ValueType::Integer, nullptr, "")};
    const std::vector withoutDefault{withDefault[1]};
    Dictionary target{{"kept", 1}};
    // Only b has a default, so "a" becomes {b = 1} and c is left out. With no default to collect,
    // a dictionary that may be empty is written as an empty one; one that may not, or a single
    // choice, adds nothing. Entries already in target stay.
    SerializeDefaultValues("a", DictionaryDataDescription("", withDefault), target);
    SerializeDefaultValues("empty", DictionaryDataDescription("", withoutDefault, allowed), target);
    SerializeDefaultValues("absent", DictionaryDataDescription("", withoutDefault), target);
    SerializeDefaultValues("choice", SingleChoiceDictionaryDataDescription("", withoutDefault), target);
    EXPECT_EQ(target, (Dictionary{{"kept", 1}, {"a", Dictionary{{"b", 1}}}, {"empty", Dictionary()}}))
        << target;
}
