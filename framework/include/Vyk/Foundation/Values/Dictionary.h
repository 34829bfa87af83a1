#pragma once

#include <Vyk/Foundation/Memory/CopyOnWrite.h>
#include <Vyk/Foundation/Values/Value.h>

#include <functional>
#include <initializer_list>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace Vyk
{

/// What readable and writable dictionaries share: the entries they show.
class VYK_API IDictionary
{
public:
    virtual ~IDictionary() = default;

    int Count() const { return static_cast<int>(Entries().size()); }
    bool Empty() const { return Entries().empty(); }

    /// Lists the entries in no particular order.
    std::string StringRepr(const std::string& indent) const;
    std::string StringRepr() const { return StringRepr(std::string()); }

protected:
    using EntryMap = std::unordered_map<std::string, Value>;

    IDictionary() = default;
    IDictionary(const IDictionary& other) : own_(*other.shown_) {}
    IDictionary(IDictionary&& other) noexcept;
    IDictionary& operator=(const IDictionary& other);
    IDictionary& operator=(IDictionary&& other) noexcept;

    const EntryMap& Entries() const { return shown_->Read(); }
    /// Detaches shared entries first.
    EntryMap& EntriesToChange() { return shown_->Write(); }

    /// From now on reads and writes the entries of a dictionary that outlives this one.
    void ShowEntriesOf(IDictionary& target) { shown_ = target.shown_; }

private:
    CopyOnWrite<EntryMap> own_;
    CopyOnWrite<EntryMap>* shown_ = &own_;
};

/// Reading of Values by key. Keys are case sensitive.
class VYK_API IReadableDictionary : public virtual IDictionary
{
public:
    enum class TraversalOrder : int
    {
        Unordered = 0,
        Sorted = 1,  ///< by the bytes of the keys
    };

    /// Called for each entry; false ends the walk.
    class VYK_API Applier
    {
    public:
        virtual ~Applier() = default;
        virtual bool operator()(const std::string& key, const Value& value) = 0;
    };
    using EntryFunction = std::function<bool(const std::string& key, const Value& value)>;

    IReadableDictionary(const IReadableDictionary&) = default;
    IReadableDictionary(IReadableDictionary&&) = default;
    IReadableDictionary& operator=(const IReadableDictionary&) = default;
    IReadableDictionary& operator=(IReadableDictionary&& other) noexcept
    {
        IDictionary::operator=(std::move(other));
        return *this;
    }

    /// The stored Value, or the very default that was passed in.
    virtual const Value& GetValueForKey(const std::string& key, const Value& defaultValue) const;
    /// The invalid Value when the key is absent.
    const Value& GetValueForKey(const std::string& key) const
    {
        return GetValueForKey(key, Value::InvalidValue());
    }
    const Value& operator[](const std::string& key) const { return GetValueForKey(key); }

    std::vector<std::string> GetKeys() const;

    /// False when the function ended the walk. It must not change this dictionary.
    bool Apply(TraversalOrder order, const EntryFunction& function) const;
    bool Apply(Applier& applier, TraversalOrder order) const;

    /// Lists the entries by sorted keys, at every depth.
    std::string OrderedStringRepr(const std::string& indent) const;

    bool operator==(const IReadableDictionary& other) const;
    bool operator!=(const IReadableDictionary& other) const { return !(*this == other); }

protected:
    IReadableDictionary() = default;
};

/// Writing of Values by key.
class VYK_API IWritableDictionary : public virtual IDictionary
{
public:
    IWritableDictionary() = default;
    IWritableDictionary(const IWritableDictionary&) = default;
    IWritableDictionary(IWritableDictionary&&) = default;
    IWritableDictionary& operator=(const IWritableDictionary&) = default;
    IWritableDictionary& operator=(IWritableDictionary&& other) noexcept
    {
        IDictionary::operator=(std::move(other));
        return *this;
    }

    void SetValueForKey(const std::string& key, const Value& value);
    void RemoveValueForKey(const std::string& key);
    void RemoveAllValues();
    /// Replaces the Values of the keys that both have.
    void AddEntriesFromDictionary(const IReadableDictionary& other);

    /// Lifts the entries of all nested dictionaries to the top level, where they replace those of the same
    /// key. False, with nothing changed, when two nested dictionaries have a key in common.
    bool Flatten();

protected:
    virtual void SetValueForKeyImpl(const std::string& key, const Value& value) = 0;
    /// Called before each change.
    virtual void BeforeWrite() = 0;
};

/// Values by key. Copies share their entries until one of them is changed.
class VYK_API Dictionary : public IReadableDictionary, public IWritableDictionary
{
public:
    Dictionary() = default;
    /// Of two entries with the same key, the later one stays.
    Dictionary(std::initializer_list<std::pair<const std::string, const Value>> entries);
    Dictionary(const Dictionary&) = default;
    Dictionary(Dictionary&&) = default;
    Dictionary& operator=(const Dictionary& other);
    Dictionary& operator=(Dictionary&& other) noexcept;

    /// The entries of these keys that hold a valid Value.
    Dictionary FilterKeys(const std::unordered_set<std::string>& keys) const;

protected:
    void SetValueForKeyImpl(const std::string& key, const Value& value) override;
    void BeforeWrite() override;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const Dictionary& dictionary);
VYK_API std::ostream& operator<<(std::ostream& stream, const IDictionary& dictionary);

}  // namespace Vyk
