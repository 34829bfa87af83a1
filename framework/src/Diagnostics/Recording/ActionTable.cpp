/*
 * Holds the one table that ties each recorded action to its class, number, name in files and role,
 * and searches it. FindAction goes from a number or a name to a row, and RoleOf goes from an
 * action to its role in an object's life. The rows are constants, so the pointers handed out stay
 * valid.
 */
#include "Diagnostics/Recording/ActionTable.h"

#include <algorithm>

namespace Vyk
{

namespace
{

using Class = ScenarioAction::ClassName;
using Role = ActionRole;

// Numbers and names are unique only within a class: "Undefined" occurs in each of them. Rows
// without a role get ActionRole::None. Numbers may have gaps, as with Engine, where 1 has no row
// and is not found.
constexpr ActionRow kActions[] = {
    {Class::Agent, 0, "Agent", Role::Create},
    {Class::Agent, 1, "~Agent", Role::Destroy},
    {Class::Agent, 2, "Load", Role::Load},
    {Class::Agent, 3, "SetProfileWithImageInfo", Role::Profile},
    {Class::Agent, 4, "SetCalibrationModuleContext"},
    {Class::Agent, 5, "AddTarget", Role::AddTarget},
    {Class::Agent, 6, "Undefined"},
    {Class::Target, 0, "Target", Role::Create},
    {Class::Target, 1, "~Target", Role::Destroy},
    {Class::Target, 2, "SetParameters", Role::Parameters},
    {Class::Target, 3, "Prepare"},
    {Class::Target, 4, "ProcessROI"},
    {Class::Target, 5, "DidPrepare"},
    {Class::Target, 6, "DidProcess"},
    {Class::Target, 7, "Undefined"},
    {Class::ThreadGraph, 0, "ThreadGraph", Role::Create},
    {Class::ThreadGraph, 1, "~ThreadGraph", Role::Destroy},
    {Class::ThreadGraph, 2, "Run"},
    {Class::ThreadGraph, 3, "CompletedRun"},
    {Class::ThreadGraph, 4, "Reset"},
    {Class::ThreadGraph, 5, "Cancelled"},
    {Class::ThreadGraph, 6, "Undefined"},
    {Class::Image, 0, "LoadImage", Role::Load},
    {Class::Image, 1, "~Image", Role::Destroy},
    {Class::Image, 2, "Undefined"},
    {Class::Engine, 0, "Initialize", Role::Engine},
    {Class::Engine, 2, "Undefined"},
    {Class::Other, 0, "SaveScenario"},
    {Class::Other, 1, "Undefined"},
};

// The member pointer selects the column to compare, so one search serves both numbers and names.
// For Target, the value 3 and the name "Prepare" lead to the same row.
template <class Key>
const ActionRow* Find(Class className, Key ActionRow::*column, Key key)
{
    const ActionRow* const found = std::ranges::find_if(
        kActions, [&](const ActionRow& row) { return row.className == className && row.*column == key; });
    return found == std::end(kActions) ? nullptr : found;
}

}  // namespace

const ActionRow* FindAction(Class className, int value) { return Find(className, &ActionRow::value, value); }

const ActionRow* FindAction(Class className, std::string_view name)
{
    return Find(className, &ActionRow::name, name);
}

ActionRole RoleOf(const ScenarioAction& action)
{
    const ActionRow* const row = FindAction(action.GetName(), action.GetActionAsInt());
    // An action without a row is treated like one that has no role.
    return row ? row->role : Role::None;
}

}  // namespace Vyk
