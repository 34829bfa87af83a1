/*
 * Runs a callable and translates the exception that ends it, if any, into a status code, so that
 * code inside can report failure by throwing while callers see plain return values.
 */
#pragma once

#include "Foundation/Log/FileLog.h"
#include "ImageIO/CR3Decoder/LaseException.h"

#include <new>
#include <stdexcept>

namespace xlase
{

/// Calls and tells how it ended. No exception leaves the decoder.
template <class Callable>
XlaseStatus GetStatus(const Callable& callable) noexcept
{
    try
    {
        callable();
        return kXlaseSuccess;
    }
    catch (const LaseException& exception)
    {
        return exception.GetStatus();
    }
    catch (const std::bad_alloc&)
    {
        Vyk::FileLogScope::MissMemory();
        return kXlaseOutOfMemory;
    }
    catch (const std::out_of_range&)
    {
        return kXlaseInvalidArgument;
    }
    catch (const std::invalid_argument&)
    {
        return kXlaseInvalidArgument;
    }
    catch (const std::length_error&)
    {
        return kXlaseInvalidArgument;
    }
    catch (const std::logic_error&)
    {
        // The three handlers before this one name classes derived from std::logic_error, so they
        // must stay ahead of it to be reached.
        return kXlaseLogicError;
    }
    catch (const std::runtime_error&)
    {
        return kXlaseRuntimeError;
    }
    catch (...)
    {
        return kXlaseUnexpectedFailure;
    }
}

}  // namespace xlase
