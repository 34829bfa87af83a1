/*
 * Returns constant strings for the version, the internal revision and the default application
 * name.
 */
#include <Vyk/Foundation/Version.h>

#include "BuildSettings.h"

namespace Vyk
{

const char* GetFrameworkVersionString() { return VYK_VERSION; }

const char* GetFrameworkInternalVersionString() { return VYK_REVISION; }

const char* GetDefaultApplicationName() { return "Vyk Correction Engine"; }

}  // namespace Vyk
