/*
 * Identifies a recorded call by a class and a numbered action, and converts both to and from text.
 * ScenarioAction delegates text, number and comparison to a shared NumberedAction, which looks up
 * its row with FindAction. With a class name that isn't known there is no such object: the action
 * text is then empty, the number is -1 and IsAction answers false. The questions about
 * construction, loading and destruction go through RoleOf instead.
 */
#include <Vyk/Diagnostics/Recording/ScenarioAction.h>

#include "Diagnostics/Recording/ActionTable.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>

namespace Vyk
{

namespace
{

using Class = ScenarioAction::ClassName;

// The position is the number of the class in ClassName. GetNameAsString uses it as an index and
// ClassFromText casts it back, so order and length must follow the enum.
constexpr std::string_view kClassNames[] = {"Agent",  "Target", "ThreadGraph", "Image",
                                            "Engine", "(null)", "Undefined"};

class NumberedAction final : public BaseScenarioAction
{
public:
    NumberedAction(Class className, int value) : className_(className), value_(value) {}

    std::string GetActionAsString() const override
    {
        if (const ActionRow* const row = FindAction(className_, value_)) return std::string(row->name);
        const int number = static_cast<int>(className_);
        // Other needs its own word here, because the table doesn't contain it.
        LogErrorFmt(
            "Vyk::ScenarioActionInterface<enum Vyk::ScenarioAction::From{},{}>::GetActionAsString : "
            "enumeration is not handled",
            className_ == Class::Other ? "Other" : kClassNames[number], number);
        return {};
    }

    int GetActionAsInt() const override { return value_; }

    bool IsAction(const ScenarioAction& other) const override
    {
        // Without the first test an action that has no object, whose number reads as -1, could
        // match a NumberedAction of class Undefined with the value -1.
        return other.GetBaseScenarioAction() && other.GetName() == className_ &&
               other.GetActionAsInt() == value_;
    }

private:
    Class className_;
    int value_;
};

Class ClassFromText(const std::string& text)
{
    constexpr const char* kFunction = "Vyk::ScenarioAction::ScenarioAction";
    // A text that isn't in the table gives 7, the table's size; "Target" gives 1.
    const auto number = std::ranges::find(kClassNames, text) - kClassNames;
    if (number == std::ssize(kClassNames))
    {
        LogWarningFmt("{} : \"{}\" is not a valid className", kFunction, text);
        return Class::Undefined;
    }
    const auto className = static_cast<Class>(number);
    // "Undefined" is itself in the table, so this text gets past the test above.
    if (className == Class::Undefined)
        LogErrorFmt("{} : {} className enum is not handled", kFunction, number);
    return className;
}

int ActionFromText(Class className, const std::string& text)
{
    if (const ActionRow* const row = FindAction(className, text)) return row->value;
    LogErrorFmt("{} : \"{}\" is not a valid action", "Vyk::CreateScenarioActionFromStrings", text);
    // Each class that gets here needs a row named "Undefined", as the result is dereferenced
    // directly.
    return FindAction(className, "Undefined")->value;
}

}  // namespace

ScenarioAction::ScenarioAction(ClassName className, int action)
    : action_(std::make_shared<NumberedAction>(className, action)), className_(className)
{
}

ScenarioAction::ScenarioAction(FromAgent action) : ScenarioAction(Class::Agent, static_cast<int>(action)) {}

ScenarioAction::ScenarioAction(FromTarget action) : ScenarioAction(Class::Target, static_cast<int>(action)) {}

ScenarioAction::ScenarioAction(FromThreadGraph action)
    : ScenarioAction(Class::ThreadGraph, static_cast<int>(action))
{
}

ScenarioAction::ScenarioAction(FromImage action) : ScenarioAction(Class::Image, static_cast<int>(action)) {}

ScenarioAction::ScenarioAction(FromEngine action) : ScenarioAction(Class::Engine, static_cast<int>(action)) {}

ScenarioAction::ScenarioAction(FromOther action) : ScenarioAction(Class::Other, static_cast<int>(action)) {}

ScenarioAction::ScenarioAction(const std::string& className, const std::string& action)
    : className_(ClassFromText(className))
{
    if (className_ != Class::Undefined)
        action_ = std::make_shared<NumberedAction>(className_, ActionFromText(className_, action));
}

std::string ScenarioAction::GetNameAsString() const
{
    return std::string(kClassNames[static_cast<int>(className_)]);
}

std::string ScenarioAction::GetActionAsString() const { return action_ ? action_->GetActionAsString() : ""; }

int ScenarioAction::GetActionAsInt() const { return action_ ? action_->GetActionAsInt() : -1; }

bool ScenarioAction::IsAction(const ScenarioAction& other) const
{
    return action_ && action_->IsAction(other);
}

bool ScenarioAction::IsActionConstructorOrLoad() const
{
    using enum ActionRole;
    const ActionRole role = RoleOf(*this);
    // Adding a target and engine actions count too, beyond what the name says.
    return role == Create || role == Load || role == AddTarget || role == Engine;
}

bool ScenarioAction::IsActionLoad() const { return RoleOf(*this) == ActionRole::Load; }

bool ScenarioAction::IsActionDestructor() const { return RoleOf(*this) == ActionRole::Destroy; }

}  // namespace Vyk
