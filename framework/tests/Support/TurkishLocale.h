#pragma once

#include "Support/TemporaryFolder.h"

#include <cstdlib>

#include <gtest/gtest.h>
#include <locale.h>

namespace VykTest
{

/// Gives this thread the locale of a Turkish host, where i and I are no pair, and which writes 1,5.
class TurkishLocale
{
public:
    TurkishLocale()
    {
        const std::string command = "localedef -i tr_TR -f UTF-8 " + folder_.File("tr_TR.UTF-8");
        EXPECT_EQ(std::system(command.c_str()), 0);
        setenv("LOCPATH", folder_.Path().c_str(), 1);
        locale_ = newlocale(LC_ALL_MASK, "tr_TR.UTF-8", nullptr);
        unsetenv("LOCPATH");
        EXPECT_TRUE(locale_);
        previous_ = uselocale(locale_);
    }
    TurkishLocale(const TurkishLocale&) = delete;
    TurkishLocale& operator=(const TurkishLocale&) = delete;
    ~TurkishLocale()
    {
        uselocale(previous_);
        if (locale_) freelocale(locale_);
    }

private:
    const TemporaryFolder folder_;
    locale_t locale_ = nullptr;
    locale_t previous_ = nullptr;
};

}  // namespace VykTest
