/*
 * Checks how a full function signature is reduced to its qualified name.
 */
#include "Foundation/Log/FunctionName.h"

#include <gtest/gtest.h>

TEST(FunctionName, FollowsTheSpellingOfTheMessages)
{
    struct Case
    {
        const char* signature;
        const char* name;
    };
    // Return types, parameters, qualifiers and the list of template arguments in brackets are
    // dropped, even for an enclosing function, while template arguments within a class name stay.
    // A lambda takes the name of the function around it. Operators get a space before their
    // symbol, and the anonymous namespace has its own spelling.
    const Case cases[] = {
        {"bool Vyk::{anonymous}::F(const T&) [with T = int]", "Vyk::`anonymous-namespace'::F"},
        {"virtual bool Vyk::Loader::Load(const string&, int) const", "Vyk::Loader::Load"},
        {"std::map<int, std::pair<int, int> > Vyk::Tables(int)", "Vyk::Tables"},
        {"Vyk::Region& Vyk::Region::operator=(const Vyk::Region&)", "Vyk::Region::operator ="},
        {"std::ostream& Vyk::operator<<(std::ostream&, Status)", "Vyk::operator <<"},
        {"bool Vyk::Check::operator()(int) const", "Vyk::Check::operator ()"},
        {"Vyk::PixelData::PixelData(Vyk::SampleType, int)", "Vyk::PixelData::PixelData"},
        {"bool Vyk::F(int)::Local::Call(float)", "Vyk::F::Local::Call"},
        {"Vyk::F(int)::<lambda(int)>", "Vyk::F"},
        {"const char* VYKExif_Name(int)", "VYKExif_Name"},
        {"int* Vyk::Box<Vyk::Pair<int, bool> >::Get(int)", "Vyk::Box<Vyk::Pair<int, bool> >::Get"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Vyk::FunctionNameFromSignature(c.signature), c.name) << c.signature;
}
