#pragma once

#include <Vyk/Diagnostics/Recording/ScenarioAction.h>

#include <string_view>

namespace Vyk
{

/// The part that an action plays in the life of an object, which begins with the first of these.
enum class ActionRole
{
    None,
    Create,
    Load,
    AddTarget,
    Parameters,
    Profile,
    Engine,
    Destroy,
};

struct ActionRow
{
    ScenarioAction::ClassName className;
    int value;
    std::string_view name;  ///< as files hold it
    ActionRole role = ActionRole::None;
};

// Null when there is no such row.
const ActionRow* FindAction(ScenarioAction::ClassName className, int value);
const ActionRow* FindAction(ScenarioAction::ClassName className, std::string_view name);

ActionRole RoleOf(const ScenarioAction& action);

}  // namespace Vyk
