/*
 * Wraps dictionaries with controlled access. One wrapper holds a private copy and takes a mutex
 * around each operation; the other two admit only a set of allowed keys, for reading or for
 * writing, and record a violation in a failure flag. Forbidden reads are thrown or logged as
 * configured, while forbidden writes are logged and dropped.
 */
#include <Vyk/Foundation/Values/ParameterViews.h>

#include "Foundation/Log/FrameworkLog.h"

#include <stdexcept>

namespace Vyk
{

// Works on a copy, so later changes don't reach the caller's dictionary; fetch them with
// GetDictionaryCopy.
ThreadSafeWritableDictionary::ThreadSafeWritableDictionary(const Dictionary& dictionary)
    : dictionary_(dictionary)
{
}

void ThreadSafeWritableDictionary::SetValueForKey(const std::string& key, const Value& value)
{
    const std::lock_guard guard(mutex_);
    dictionary_.SetValueForKey(key, value);
}

void ThreadSafeWritableDictionary::RemoveValueForKey(const std::string& key)
{
    const std::lock_guard guard(mutex_);
    dictionary_.RemoveValueForKey(key);
}

void ThreadSafeWritableDictionary::RemoveAllValues()
{
    const std::lock_guard guard(mutex_);
    dictionary_.RemoveAllValues();
}

// Locks only this object. The caller must keep other from being changed by another thread
// meanwhile.
void ThreadSafeWritableDictionary::AddEntriesFromDictionary(const IReadableDictionary& other)
{
    const std::lock_guard guard(mutex_);
    dictionary_.AddEntriesFromDictionary(other);
}

// Returns by value because a reference would be used after the lock is released.
Dictionary ThreadSafeWritableDictionary::GetDictionaryCopy() const
{
    const std::lock_guard guard(mutex_);
    return dictionary_;
}

std::string ThreadSafeWritableDictionary::StringRepr() const
{
    const std::lock_guard guard(mutex_);
    return dictionary_.StringRepr();
}

InputParameters::InputParameters(const Dictionary& dictionary, std::unordered_set<std::string> allowedKeys,
                                 ErrorHandling errorHandling)
    : IDictionary(dictionary),
      hasHadFailure_(std::make_shared<std::atomic<bool>>(false)),
      errorHandling_(errorHandling),
      allowedKeys_(std::move(allowedKeys))
{
}

// Shares the parent's failure flag, so a forbidden read here marks the parent as failed too. The
// allowed keys are not inherited.
InputParameters::InputParameters(const InputParameters& parent, const Dictionary& dictionary,
                                 std::unordered_set<std::string> allowedKeys)
    : IDictionary(dictionary),
      hasHadFailure_(parent.hasHadFailure_),
      errorHandling_(parent.errorHandling_),
      allowedKeys_(std::move(allowedKeys))
{
}

// An allowed key that is absent gives defaultValue and is no fault. A forbidden one gives the
// invalid value, not the caller's default, unless HandleFault throws.
const Value& InputParameters::GetValueForKey(const std::string& key, const Value& defaultValue) const
{
    if (allowedKeys_.contains(key)) return IReadableDictionary::GetValueForKey(key, defaultValue);
    HandleFault(key);
    return Value::InvalidValue();
}

// The flag is set before the throw, so the failure stays recorded even if the exception is caught
// and ignored.
void InputParameters::HandleFault(const std::string& key) const
{
    *hasHadFailure_ = true;
    const std::string message = fmt::format("ParametersProvider - forbidden read for key '{}'", key);
    if (errorHandling_ == ErrorHandling::Throw) throw std::runtime_error(message);
    // Passed as an argument, not as the format, so a percent sign in a key is not taken for a
    // conversion.
    LogToFramework(LogLevel::Error, "%s", message.c_str());
}

// Later writes land in the target's entries, so target must outlive this object.
OutputParameters::OutputParameters(IWritableDictionary& target, std::unordered_set<std::string> allowedKeys)
    : allowedKeys_(std::move(allowedKeys))
{
    ShowEntriesOf(target);
}

// Checks keys one by one: with only "a" allowed, adding {a: 1, b: 2} stores a, logs b and sets the
// flag.
void OutputParameters::SetValueForKeyImpl(const std::string& key, const Value& value)
{
    if (allowedKeys_.contains(key))
        IWritableDictionary::SetValueForKeyImpl(key, value);
    else
        HandleFault(key);
}

void OutputParameters::BeforeWrite() { IWritableDictionary::BeforeWrite(); }

void OutputParameters::HandleFault(const std::string& key)
{
    LogErrorFmt("ParametersProvider - forbidden write for key \"{}\"", key);
    hasHadFailure_ = true;
}

}  // namespace Vyk
