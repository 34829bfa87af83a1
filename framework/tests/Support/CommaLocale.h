/*
 * Swaps the global C++ locale for one with decimal commas and dotted thousands while an object
 * lives, and puts the earlier one back in its destructor.
 */
#pragma once

#include <locale>

namespace VykTest
{

/// The locale of a host that writes 1.234,5.
class CommaLocale
{
public:
    // The locale owns the facet by reference count, so nothing here deletes it.
    CommaLocale() : previous_(std::locale::global(std::locale(std::locale::classic(), new Marks))) {}
    CommaLocale(const CommaLocale&) = delete;
    CommaLocale& operator=(const CommaLocale&) = delete;
    ~CommaLocale() { std::locale::global(previous_); }

private:
    struct Marks : std::numpunct<char>
    {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };

    std::locale previous_;
};

}  // namespace VykTest
