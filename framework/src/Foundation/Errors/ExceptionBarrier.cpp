/*
 * Rethrows the exception being handled to learn its type, then logs it with the text that this
 * type offers.
 */
#include "Foundation/Errors/ExceptionBarrier.h"

#include <Vyk/Correction/VykException.h>

#include "Foundation/Log/FileLog.h"
#include "Platform/HResultError.h"

#include <new>

namespace Vyk
{

void LogCaughtException(std::string_view name)
{
    try
    {
        // Valid only while an exception is being handled, as in a catch block; otherwise this
        // statement calls std::terminate.
        throw;
    }
    catch (const std::exception& exception)
    {
        // Running out of memory gets this extra call and is then logged like other standard
        // exceptions.
        if (dynamic_cast<const std::bad_alloc*>(&exception)) FileLogScope::MissMemory();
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
