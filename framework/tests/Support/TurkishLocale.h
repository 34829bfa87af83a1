#pragma once

#include "Support/TemporaryFolder.h"

#include <clocale>
#include <cstdlib>

#include <gtest/gtest.h>

namespace VykTest
{

/// Gives the process the locale of a Turkish host, where i and I are no pair, and which writes 1,5.
class TurkishLocale
{
public:
    TurkishLocale()
    {
        const std::string command = "localedef -i tr_TR -f UTF-8 " + folder_.File("tr_TR.UTF-8");
        EXPECT_EQ(std::system(command.c_str()), 0);
        setenv("LOCPATH", folder_.Path().c_str(), 1);
        EXPECT_TRUE(std::setlocale(LC_ALL, "tr_TR.UTF-8"));
        unsetenv("LOCPATH");
    }
    TurkishLocale(const TurkishLocale&) = delete;
    TurkishLocale& operator=(const TurkishLocale&) = delete;
    ~TurkishLocale() { std::setlocale(LC_ALL, previous_.c_str()); }

private:
    const TemporaryFolder folder_;
    const std::string previous_ = std::setlocale(LC_ALL, nullptr);
};

}  // namespace VykTest
