#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>
#include <vector>

/// The defect types that the user wants corrected, in the order in which they were added.
class VYK_API CorUserPref
{
public:
    CorUserPref() = default;
    explicit CorUserPref(const unsigned int& mask);

    /// The copy is in the order of the table of defect types; an assignment keeps the order.
    CorUserPref(const CorUserPref& other);
    CorUserPref& operator=(const CorUserPref&) = default;

    /// False for a single type that is there already.
    bool AddDefectTypesToCorrect(const unsigned int& type);

    /// Adds the known types of the mask and removes none.
    bool SetDefectTypesToCorrect(const unsigned int& mask);
    unsigned int GetDefectTypesToCorrect() const;

    /// The abbreviations, without a separator.
    std::string GetDefectTypesString() const;
    void Reset() { types_.clear(); }

    static unsigned int GetAllDefectTypes();

private:
    bool Append(unsigned int type);

    std::vector<unsigned int> types_;
};
