#include "Foundation/Errors/ExceptionBarrier.h"

#include <Vyk/Correction/VykException.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Platform/HResultError.h"

namespace Vyk
{

void LogCaughtException(std::string_view name)
{
    try
    {
        throw;
    }
    catch (const std::exception& exception)
    {
        LogErrorFmt("Exception caught while calling {} : {}", name, exception.what());
    }
    catch (const VykException& exception)
    {
        LogErrorFmt("Exception caught while calling {} : {}", name, exception.GetDescription());
    }
    catch (const HResultError& error)
    {
        LogErrorFmt("Windows Error when calling {} : {}", name, error.Message());
    }
    catch (...)
    {
        LogErrorFmt("Unknown exception caught while calling {}", name);
    }
}

}  // namespace Vyk
