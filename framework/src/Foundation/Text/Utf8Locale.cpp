/*
 * Creates one locale at first use, C.UTF-8 or else plain C, which all callers share.
 */
#include "Foundation/Text/Utf8Locale.h"

namespace Vyk
{

locale_t Utf8Locale()
{
    static const locale_t locale = [] {
        const locale_t utf8 = newlocale(LC_ALL_MASK, "C.UTF-8", nullptr);
        return utf8 ? utf8 : newlocale(LC_ALL_MASK, "C", nullptr);
    }();
    return locale;
}

}  // namespace Vyk
