/*
 * Implements a string-keyed dictionary that either holds its entries in own_ or shows those of
 * another one through shown_. Reading, comparing and printing work on the entries shown. Public
 * writers call BeforeWrite first and then change the entries, with stores going through
 * SetValueForKeyImpl, where a derived class can check the key. Sorted traversal exists beside the
 * map's own order for text that has to be stable.
 */
#include <Vyk/Foundation/Values/Dictionary.h>

#include "Foundation/Values/ValueText.h"

#include <algorithm>
#include <ostream>

namespace Vyk
{

// A pointer to other.own_ must be turned into one to this object's own_, or it would point into
// the moved-from object. A pointer to foreign entries is carried over, so a view stays a view.
IDictionary::IDictionary(IDictionary&& other) noexcept
    : own_(std::move(other.own_)), shown_(other.shown_ == &other.own_ ? &own_ : other.shown_)
{
}

// Copies the entries that other shows, wherever they lie, and then shows the copy. A target that
// was a view stops being one: later writes no longer reach the entries it showed before.
IDictionary& IDictionary::operator=(const IDictionary& other)
{
    own_ = *other.shown_;
    shown_ = &own_;
    return *this;
}

IDictionary& IDictionary::operator=(IDictionary&& other) noexcept
{
    own_ = std::move(other.own_);
    shown_ = other.shown_ == &other.own_ ? &own_ : other.shown_;
    return *this;
}

std::string IDictionary::StringRepr(const std::string& indent) const
{
    BracedText text(indent);
    for (const auto& [key, value] : Entries())
        text.Add(key + " = " + value.StringRepr(text.EntryIndent()));
    return text.Close();
}

// Returns a reference into the entries or to the caller's own default, so a temporary default must
// not be used past the full expression, nor an entry after it is removed.
const Value& IReadableDictionary::GetValueForKey(const std::string& key, const Value& defaultValue) const
{
    const auto found = Entries().find(key);
    return found == Entries().end() ? defaultValue : found->second;
}

std::vector<std::string> IReadableDictionary::GetKeys() const
{
    std::vector<std::string> keys;
    keys.reserve(Entries().size());
    for (const auto& entry : Entries())
        keys.push_back(entry.first);
    return keys;
}

// Stops at the first call that returns false and then returns false itself; with no entries the
// result is true. The function must not add or remove entries here, as iterators and pointers into
// the map are in use.
bool IReadableDictionary::Apply(TraversalOrder order, const EntryFunction& function) const
{
    if (order == TraversalOrder::Unordered)
    {
        return std::all_of(Entries().begin(), Entries().end(),
                           [&](const auto& entry) { return function(entry.first, entry.second); });
    }
    // An order other than the two known ones calls nothing and counts as success.
    if (order != TraversalOrder::Sorted) return true;

    std::vector<const EntryMap::value_type*> entries;
    entries.reserve(Entries().size());
    for (const auto& entry : Entries())
        entries.push_back(&entry);
    // Keys compare as std::string does, character by character: "10" comes before "9", and "Z"
    // before "a".
    std::sort(entries.begin(), entries.end(), [](auto* a, auto* b) { return a->first < b->first; });
    return std::all_of(entries.begin(), entries.end(),
                       [&](auto* e) { return function(e->first, e->second); });
}

bool IReadableDictionary::Apply(Applier& applier, TraversalOrder order) const
{
    return Apply(order,
                 [&applier](const std::string& key, const Value& value) { return applier(key, value); });
}

std::string IReadableDictionary::OrderedStringRepr(const std::string& indent) const
{
    BracedText text(indent);
    Apply(TraversalOrder::Sorted, [&text](const std::string& key, const Value& value) {
        text.Add(key + " = " + Vyk::OrderedStringRepr(value, text.EntryIndent()));
        return true;
    });
    return text.Close();
}

bool IReadableDictionary::operator==(const IReadableDictionary& other) const
{
    const EntryMap& entries = Entries();
    const EntryMap& others = other.Entries();
    if (&entries == &others) return true;
    // Keys are unique, so equal sizes plus a match for each entry suffice and no reverse look-up
    // is needed. With keys {a, b} and {a, c} the sizes agree, but b is not found.
    return entries.size() == others.size() &&
           std::all_of(entries.begin(), entries.end(), [&](const auto& entry) {
               const auto found = others.find(entry.first);
               return found != others.end() && entry.second == found->second;
           });
}

void IWritableDictionary::SetValueForKey(const std::string& key, const Value& value)
{
    BeforeWrite();
    SetValueForKeyImpl(key, value);
}

void IWritableDictionary::RemoveValueForKey(const std::string& key)
{
    BeforeWrite();
    EntriesToChange().erase(key);
}

void IWritableDictionary::RemoveAllValues()
{
    BeforeWrite();
    EntriesToChange().clear();
}

// BeforeWrite runs once for the whole batch, while each entry goes through SetValueForKeyImpl and
// so through a derived class's key check. Keys already present get the new value.
void IWritableDictionary::AddEntriesFromDictionary(const IReadableDictionary& other)
{
    BeforeWrite();
    const IReadableDictionary added = other;  // stays as it is when both show the same entries
    added.Apply(IReadableDictionary::TraversalOrder::Unordered,
                [this](const std::string& key, const Value& value) {
                    SetValueForKeyImpl(key, value);
                    return true;
                });
}

// Lifts the entries of nested dictionaries, at any depth, to this level: {a: {b: 1, c: {d: 2}}}
// becomes {b: 1, d: 2}. Returns false when two nested dictionaries bring the same key; the entries
// are then unchanged, since they are touched only after the loop.
bool IWritableDictionary::Flatten()
{
    BeforeWrite();
    Dictionary lifted;
    std::vector<std::string> nestedKeys;
    for (const auto& [key, value] : Entries())
    {
        // An empty array passes this test too, see Value::IsTypeEqual.
        if (!value.IsTypeEqual(ValueType::Dictionary)) continue;
        // A copy, so flattening it leaves the stored value intact if a later key fails.
        Dictionary nested = value.AsDictionary();
        if (!nested.Flatten()) return false;
        for (const auto& entry : nested.Entries())
            if (!lifted.EntriesToChange().insert(entry).second) return false;
        // Erasing right here would invalidate the iterator of the running loop.
        nestedKeys.push_back(key);
    }
    for (const std::string& key : nestedKeys)
        EntriesToChange().erase(key);
    // Has to follow the erasing: in {a: {a: 1}} the lifted key equals its parent's, and the other
    // order would remove it again.
    AddEntriesFromDictionary(lifted);
    return true;
}

void IWritableDictionary::SetValueForKeyImpl(const std::string& key, const Value& value)
{
    const Value stored = value;  // the given one may lie in the entries that detaching drops
    EntriesToChange().insert_or_assign(key, stored);
}

void IWritableDictionary::BeforeWrite() {}

// When a key is given twice, the later value stays.
Dictionary::Dictionary(std::initializer_list<std::pair<const std::string, const Value>> entries)
{
    for (const auto& [key, value] : entries)
        SetValueForKeyImpl(key, value);
}

Dictionary& Dictionary::operator=(const Dictionary& other)
{
    IDictionary::operator=(other);
    return *this;
}

Dictionary& Dictionary::operator=(Dictionary&& other) noexcept
{
    IDictionary::operator=(std::move(other));
    return *this;
}

// Keys that are absent or hold an invalid value are left out of the result rather than stored as
// invalid.
Dictionary Dictionary::FilterKeys(const std::unordered_set<std::string>& keys) const
{
    Dictionary filtered;
    for (const std::string& key : keys)
        if (const Value& value = GetValueForKey(key); value.IsValid()) filtered.SetValueForKey(key, value);
    return filtered;
}

void Dictionary::SetValueForKeyImpl(const std::string& key, const Value& value)
{
    IWritableDictionary::SetValueForKeyImpl(key, value);
}

void Dictionary::BeforeWrite() { IWritableDictionary::BeforeWrite(); }

// The static type decides the order: a Dictionary prints sorted by key, but the same object seen
// as an IDictionary uses the overload below and prints in map order.
std::ostream& operator<<(std::ostream& stream, const Dictionary& dictionary)
{
    return stream << dictionary.OrderedStringRepr({});
}

std::ostream& operator<<(std::ostream& stream, const IDictionary& dictionary)
{
    return stream << dictionary.StringRepr();
}

}  // namespace Vyk
