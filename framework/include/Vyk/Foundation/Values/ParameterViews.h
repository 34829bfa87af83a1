#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>

namespace Vyk
{

/// A dictionary that several threads fill.
class VYK_API ThreadSafeWritableDictionary
{
public:
    explicit ThreadSafeWritableDictionary(const Dictionary& dictionary);

    void SetValueForKey(const std::string& key, const Value& value);
    void RemoveValueForKey(const std::string& key);
    void RemoveAllValues();
    void AddEntriesFromDictionary(const IReadableDictionary& other);

    /// Later writes don't change the copy.
    Dictionary GetDictionaryCopy() const;
    std::string StringRepr() const;

private:
    Dictionary dictionary_;
    mutable std::mutex mutex_;
};

/// Shows a reader the declared keys of a dictionary as it was when the view was made.
/// Reading another key is a fault; listing the entries shows them all.
class VYK_API InputParameters : public IReadableDictionary
{
public:
    enum class ErrorHandling : std::int32_t
    {
        Log = 0,
        Throw = 1,
    };

    InputParameters(const Dictionary& dictionary, std::unordered_set<std::string> allowedKeys,
                    ErrorHandling errorHandling);
    /// A view of another dictionary whose faults count as the parent's too.
    InputParameters(const InputParameters& parent, const Dictionary& dictionary,
                    std::unordered_set<std::string> allowedKeys);

    using IReadableDictionary::GetValueForKey;
    const Value& GetValueForKey(const std::string& key, const Value& defaultValue) const override;

    const std::unordered_set<std::string>& GetAllowedKeys() const { return allowedKeys_; }
    /// True once a forbidden key was read through this view, a copy, or a view made from it.
    bool HasHadFailure() const { return *hasHadFailure_; }

private:
    void HandleFault(const std::string& key) const;

    std::shared_ptr<std::atomic<bool>> hasHadFailure_;
    ErrorHandling errorHandling_;
    std::unordered_set<std::string> allowedKeys_;
};

/// Lets a writer set the declared keys of a dictionary, which must outlive the view.
class VYK_API OutputParameters : public IWritableDictionary
{
public:
    OutputParameters(IWritableDictionary& target, std::unordered_set<std::string> allowedKeys);
    OutputParameters(OutputParameters&&) = default;
    OutputParameters& operator=(OutputParameters&&) = default;

    /// True once a forbidden key was written.
    bool HasHadFailure() const { return hasHadFailure_; }

protected:
    void SetValueForKeyImpl(const std::string& key, const Value& value) override;
    void BeforeWrite() override;

private:
    void HandleFault(const std::string& key);

    bool hasHadFailure_ = false;
    std::unordered_set<std::string> allowedKeys_;
};

}  // namespace Vyk
