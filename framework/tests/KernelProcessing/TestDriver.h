#pragma once

#include <Vyk/Foundation/KernelProcessing/OpenCL/DeviceInfo.h>

#include "Platform/OpenClApi.h"

#include <functional>
#include <utility>

namespace VykTest
{

/// One of the two devices of PoCL: 0 has many threads, 1 has none. Throws where it is missing.
const VykCL::DeviceInfo& Device(int index = 0);

/// The driver's functions, whatever has replaced them.
const Vyk::OpenClApi& RealOpenCl();

/// Replaces an entry of the function table while it lives, for what the real driver cannot show.
template <auto Entry>
class Replaced;

template <class Result, class... Arguments, Result (*Vyk::OpenClApi::*Entry)(Arguments...)>
class Replaced<Entry>
{
public:
    explicit Replaced(std::function<Result(Arguments...)> function)
        : before_(std::exchange(
              Vyk::OpenCl().*Entry, +[](Arguments... arguments) { return function_(arguments...); }))
    {
        function_ = std::move(function);
    }
    Replaced(const Replaced&) = delete;
    ~Replaced() { Vyk::OpenCl().*Entry = before_; }

private:
    static inline std::function<Result(Arguments...)> function_;
    Result (*before_)(Arguments...);
};

}  // namespace VykTest
