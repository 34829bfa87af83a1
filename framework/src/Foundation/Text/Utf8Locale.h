#pragma once

#include <clocale>

#include <locale.h>

namespace Vyk
{

/// UTF-8 text and "." as decimal point, whatever the host has chosen.
locale_t Utf8Locale();

/// Makes it the locale of this thread.
class ScopedUtf8Locale
{
public:
    ScopedUtf8Locale() : previous_(uselocale(Utf8Locale())) {}
    ~ScopedUtf8Locale() { uselocale(previous_); }
    ScopedUtf8Locale(const ScopedUtf8Locale&) = delete;
    ScopedUtf8Locale& operator=(const ScopedUtf8Locale&) = delete;

private:
    locale_t previous_;
};

}  // namespace Vyk
