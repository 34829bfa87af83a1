#include "Foundation/Text/Utf8Locale.h"

#include <cerrno>
#include <new>

namespace Vyk
{

locale_t Utf8Locale()
{
    static const locale_t locale = [] {
        const locale_t utf8 = newlocale(LC_ALL_MASK, "C.UTF-8", nullptr);
        if (!utf8 && errno == ENOMEM) throw std::bad_alloc();
        return utf8 ? utf8 : newlocale(LC_ALL_MASK, "C", nullptr);
    }();
    return locale;
}

}  // namespace Vyk
