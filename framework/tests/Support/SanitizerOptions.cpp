#include <Vyk/Foundation/Export.h>

/// Lets tests ask the sanitizers for more memory than there is. The search for leaks crashes now and then
/// when it follows the thread-local memory of libraries that were loaded late, such as the OpenCL driver.
extern "C" VYK_API const char* __asan_default_options();
extern "C" const char* __asan_default_options()
{
    return "allocator_may_return_null=1:intercept_tls_get_addr=0";
}
extern "C" VYK_API const char* __tsan_default_options();
extern "C" const char* __tsan_default_options() { return "allocator_may_return_null=1"; }

/// Our references lose some memory of their own: LibRaw, and Lensfun through the growing arrays of GLib.
/// fontconfig loses the sets of characters that its configuration lists.
/// The OpenCL driver and its compiler leak too; the kernel tests count our references instead.
extern "C" VYK_API const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libraw_r.so\nleak:libfontconfig\nleak:g_realloc\nleak:libpocl\nleak:libLLVM";
}
