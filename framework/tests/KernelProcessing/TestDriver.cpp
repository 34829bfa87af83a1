/*
 * Prepares the OpenCL driver for the tests and watches over the references they take. Before the
 * first test the environment sets the driver's variables, then wraps the entries of the function
 * table that create or release objects. The wrappers call the untouched table of RealOpenCl() and
 * keep one shared count, which must be back at 0 when a test ends. Device() offers the two PoCL
 * devices in a fixed order.
 */
#include "KernelProcessing/TestDriver.h"

#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>
#include <Vyk/Foundation/System/ProcessEnvironment.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <stdexcept>

#include <gtest/gtest.h>

namespace VykTest
{

namespace
{

using Api = Vyk::OpenClApi;

// Atomic, because processors call the driver from threads of their own.
std::atomic<int> references = 0;

/// Makes the entry add to the references that we hold, whenever it succeeds.
template <auto Entry, int kDelta, class Result, class... Arguments>
void Count(Result (*&entry)(Arguments...))
{
    // Captures nothing, as it must convert to a plain function pointer; entry and step are
    // template arguments instead.
    entry = [](Arguments... arguments) {
        const Result result = (RealOpenCl().*Entry)(arguments...);
        // Creating functions return a handle and succeed when it is not null; the others return a
        // status, where 0 is success.
        if (std::is_pointer_v<Result> ? result != Result() : result == Result()) references += kDelta;
        return result;
    };
}

template <int kDelta, auto... Entries>
void CountAll()
{
    (Count<Entries, kDelta>(Vyk::OpenCl().*Entries), ...);
}

/// The leak checker has to overlook the driver's memory, so every test must give back the references it took.
class DriverEnvironment : public testing::Environment
{
    struct Balance : testing::EmptyTestEventListener
    {
        void OnTestStart(const testing::TestInfo&) override { VykCL::Library::ResetOpenclError(); }
        // Runs after the fixture is destroyed, so its members have given back theirs. The exchange
        // resets the count, which keeps one test's leak from failing the next.
        void OnTestEnd(const testing::TestInfo&) override { EXPECT_EQ(references.exchange(0), 0); }
    };

    void SetUp() override
    {
        // These come ahead of any driver call, since PoCL reads them when it starts up.
        Vyk::SetEnvironmentVariable("POCL_CACHE_DIR", VYK_DRIVER_CACHE);  // no device without a cache
        Vyk::SetEnvironmentVariable("POCL_DEVICES", "pthread basic");
        Vyk::SetEnvironmentVariable("POCL_WORK_GROUP_SPECIALIZATION", "0");  // or each local size is compiled

        // As of a host that takes it later.
        sigset_t blocked;
        // The blocked signal stays pending for the whole run, and threads started later inherit
        // the mask.
        sigemptyset(&blocked);
        sigaddset(&blocked, SIGCHLD);
        pthread_sigmask(SIG_BLOCK, &blocked, nullptr);
        raise(SIGCHLD);

        // A successful enqueue counts as one reference for the event it returns. Code that passes
        // no event pointer to these entries would upset the balance.
        CountAll<+1, &Api::clCreateContext, &Api::clCreateCommandQueue, &Api::clCreateBuffer,
                 &Api::clCreateImage2D, &Api::clCreateProgramWithSource, &Api::clCreateProgramWithBinary,
                 &Api::clCreateKernel, &Api::clRetainEvent, &Api::clEnqueueReadBuffer,
                 &Api::clEnqueueWriteBuffer, &Api::clEnqueueReadBufferRect, &Api::clEnqueueWriteBufferRect,
                 &Api::clEnqueueReadImage, &Api::clEnqueueWriteImage, &Api::clEnqueueCopyBuffer,
                 &Api::clEnqueueNDRangeKernel>();
        CountAll<-1, &Api::clReleaseContext, &Api::clReleaseCommandQueue, &Api::clReleaseMemObject,
                 &Api::clReleaseProgram, &Api::clReleaseKernel, &Api::clReleaseEvent>();
        testing::UnitTest::GetInstance()->listeners().Append(new Balance);
    }
};

// Registered during static initialisation, so no main() has to know of it; the test framework owns
// the object.
const auto* const environment = testing::AddGlobalTestEnvironment(new DriverEnvironment);

}  // namespace

const Api& RealOpenCl()
{
    // A table of its own, which neither the counting nor a Replaced object touches.
    static const Api api = Vyk::OpenOpenClLoader("libOpenCL.so.1");
    return api;
}

const VykCL::DeviceInfo& Device(int index)
{
    static const auto devices = [] {
        std::vector<VykCL::DeviceInfo> found;
        VykCL::ListAvailableDevices(found);
        std::erase_if(found,
                      [](auto& device) { return device.platformName != "Portable Computing Language"; });
        // Descending by name, which puts "pthread" at index 0 and "basic" at 1.
        std::ranges::sort(found, std::greater(),
                          &VykCL::DeviceInfo::deviceName);  // "pthread-...", "basic-..."
        return found;
    }();
    // Checked on each call, outside the initialiser, so a missing driver fails every test that
    // asks for a device.
    if (devices.size() != 2)
        throw std::runtime_error("These tests need PoCL: run scripts/install-packages.sh.");
    return devices[index];
}

}  // namespace VykTest
