/*
 * Checks how OpenCL devices are listed, described and measured, on an installed Portable Computing
 * Language platform from which two devices are expected. Where a test needs a lack or a failure,
 * it puts a lambda in place of one entry of the OpenCL function table; most of these ask the real
 * function first and then change its answer. Listing treats missing platforms or devices as an
 * empty success and other errors as a failure. The error flag of the library belongs to the whole
 * process, so the test that raises it also resets it.
 */
#include <Vyk/Foundation/KernelProcessing/DevicePerformance.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Context.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>
#include <Vyk/Foundation/System/ProcessEnvironment.h>

#include "KernelProcessing/TestHost.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <csignal>
#include <cstring>

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

using Api = Vyk::OpenClApi;
using testing::ElementsAre;
using testing::EndsWith;
using testing::MatchesRegex;
using VykCL::Library;

/// Those of the platform that the tests use.
std::vector<VykCL::DeviceInfo> List()
{
    std::vector<VykCL::DeviceInfo> devices;
    EXPECT_TRUE(VykCL::ListAvailableDevices(devices));
    // Drivers of other platforms on the same machine would otherwise change the numbers that the
    // tests expect.
    std::erase_if(devices, [](auto& device) { return device.platformIndex != Device().platformIndex; });
    return devices;
}

// Having no platform is a success with an empty list and one warning, while creating a context
// fails. The list starts with one element to show that it is cleared.
bool WorksWithoutDevices()
{
    const LogCapture log(Vyk::LogLevel::Warning);
    std::vector<VykCL::DeviceInfo> devices(1);
    // The order matters: the lines are counted before the context is tried, since that attempt
    // logs a message of its own.
    return VykCL::ListAvailableDevices(devices) && devices.empty() && log.Lines().size() == 1 &&
           log.Contains("No OpenCL platforms available.") && !VykCL::Context::Create(0, 0, 0) &&
           log.Contains("VykCL::Context::Create failed retrieving platforms ids (status: -1001)");
}

TEST(OpenClLibrary, NamesAFailureAndRemembersIt)
{
    const LogCapture log;
    // Positive values are no errors, just like 0.
    EXPECT_TRUE(Library::CheckStatus(0, "a.cpp", 1, "F") && Library::CheckStatus(3, "a.cpp", 1, "F"));
    EXPECT_FALSE(Library::OpenclHasError());
    // The first two codes have a name in the log, the other two are reported by number.
    for (const int status : {-5, -63, -14, -64})
        EXPECT_FALSE(Library::CheckStatus(status, "a.cpp", 7, "F"));
    EXPECT_THAT(log.Lines(),
                ElementsAre("ERROR a.cpp:7 - OpenCL error in function F : Out of Resources",
                            EndsWith(": Invalid Global Work Size"), EndsWith(": Unknown OpenCL Error (-14)"),
                            EndsWith(": Unknown OpenCL Error (-64)")));
    // A later success does not clear the remembered error; that takes an explicit reset.
    EXPECT_TRUE(Library::CheckStatus(0, "a.cpp", 1, "F") && Library::OpenclHasError());
    Library::ResetOpenclError();

    std::string text = "kept";
    EXPECT_FALSE(Library::GetDeviceInfo(nullptr, CL_DEVICE_NAME, text));
    // 4139 is CL_DEVICE_NAME in decimal. This failure is logged but leaves the text alone and does
    // not raise the flag.
    EXPECT_THAT(log.Lines().back(),
                MatchesRegex("ERROR VykCL::Library::GetDeviceInfo::[0-9]+ Cannot get "
                             "param_value_size for information #4139 on platform 0x0 : error -33."));
    EXPECT_EQ(text, "kept");
    EXPECT_FALSE(Library::OpenclHasError());
}

TEST(ListAvailableDevices, DescribesTheRealDevices)
{
    const VykCL::DeviceInfo& device = Device();
    EXPECT_THAT(device.platformVersion, testing::StartsWith("OpenCL "));
    // OpenCL counts the closing zero in the length of a text, so it has to be cut off.
    EXPECT_EQ(device.deviceName.find('\0'), std::string::npos);
    // The value 2 is CL_DEVICE_TYPE_CPU.
    EXPECT_EQ(device.deviceType, 2u);
    EXPECT_EQ(device.maxWorkItemDimensions, 3u);
    EXPECT_GT(device.maxWorkItemSizes[2], 0u);
    EXPECT_GE(device.globalMemSize, device.maxMemAllocSize);
    EXPECT_GT(device.maxMemAllocSize, device.localMemSize);
    EXPECT_EQ(device.nvComputeCapabilityMajor, 0u);

    const LogCapture log;
    EXPECT_EQ(List().size(), 2u);
    EXPECT_TRUE(log.Contains("INFO OpenCL: platform Portable Computing Language, vendor "));
    EXPECT_THAT(log.Lines().back(), MatchesRegex("DEBUG stage [0-9]+ : .* sec : VykCL::List-DevicesListed"));
}

TEST(ListAvailableDevices, LeavesSignalsToTheHost)
{
    EXPECT_FALSE(List().empty());
    for (const int signal : {SIGABRT, SIGINT})
    {
        // With a null pointer for the new action, sigaction just reads the current one. The
        // default must still be in place after the driver was loaded.
        struct sigaction action;
        EXPECT_EQ(sigaction(signal, nullptr, &action), 0);
        EXPECT_EQ(action.sa_handler, SIG_DFL);
    }
    sigset_t pending;
    EXPECT_EQ(sigpending(&pending), 0);
    // A signal is pending only while it is blocked, so this expects a SIGCHLD that has arrived and
    // is still held back.
    EXPECT_TRUE(sigismember(&pending, SIGCHLD));
}

TEST(ListAvailableDevices, LeavesOutWhatCannotRunKernels)
{
    Device();
    const std::pair<cl_device_info, const char*> cases[] = {
        {CL_DEVICE_AVAILABLE, "::0 not available."},
        {CL_DEVICE_COMPILER_AVAILABLE, "::0 not available."},
        {CL_DEVICE_EXECUTION_CAPABILITIES, "::0 has not the required execution capabilities."},
        {CL_DEVICE_IMAGE_SUPPORT, "::0 does not have image support capability."},
    };
    for (const auto& lack : cases)
    {
        const LogCapture log;
        const Replaced<&Api::clGetDeviceInfo> lacking([&](cl_device_id device, cl_device_info property,
                                                          std::size_t size, void* value,
                                                          std::size_t* returned) {
            // Finds the first device of the same platform through the real functions, so that just
            // this one loses the property.
            cl_platform_id platform = nullptr;
            cl_device_id first = nullptr;
            RealOpenCl().clGetDeviceInfo(device, CL_DEVICE_PLATFORM, sizeof platform, &platform, nullptr);
            RealOpenCl().clGetDeviceIDs(platform, CL_DEVICE_TYPE_ALL, 1, &first, nullptr);
            const cl_int status = RealOpenCl().clGetDeviceInfo(device, property, size, value, returned);
            // Zero reads as false, or as no capabilities at all.
            if (device == first && property == lack.first) std::memset(value, 0, size);
            return status;
        });
        // The second device keeps its index 1 although the first is left out, so the index still
        // fits the list of the driver.
        EXPECT_THAT(List(), ElementsAre(testing::Field(&VykCL::DeviceInfo::deviceIndex, 1)));
        EXPECT_TRUE(log.Contains(lack.second)) << lack.second;
    }
}

TEST(ListAvailableDevices, ReadsTheFieldsOfAnExtensionThatIsNamed)
{
    Device();
    const Replaced<&Api::clGetDeviceInfo> extended([](cl_device_id device, cl_device_info property,
                                                      std::size_t size, void* value, std::size_t* returned) {
        const cl_int status = RealOpenCl().clGetDeviceInfo(device, property, size, value, returned);
        // The first call for a text may ask for its length alone, with a null value, and then
        // there is nothing to fill.
        if (property == CL_DEVICE_EXTENSIONS && value)
            std::snprintf(static_cast<char*>(value), size, "a cl_nv_device_attribute_query b");
        // Properties from 0x4000 on are answered here: 0x4000 gives 7, 0x4001 gives 8 and 0x4002
        // gives 9, so fields that were mixed up would show.
        if (property < 0x4000) return status;
        *static_cast<cl_uint*>(value) = property - 0x4000 + 7;
        return CL_SUCCESS;
    });
    const VykCL::DeviceInfo device = List().at(0);
    EXPECT_EQ(std::tie(device.nvComputeCapabilityMajor, device.nvComputeCapabilityMinor,
                       device.nvRegistersPerBlock),
              std::tuple(7u, 8u, 9u));
}

TEST(ListAvailableDevices, TrustsNoCount)
{
    Device();
    const LogCapture log;
    // The lambda holds this by reference, so the assignments below change what the replaced
    // function returns.
    cl_int status = CL_SUCCESS;
    const Replaced<&Api::clGetDeviceIDs> twelve(
        [&](cl_platform_id platform, cl_device_type type, cl_uint room, cl_device_id* ids, cl_uint* count) {
            RealOpenCl().clGetDeviceIDs(platform, type, 1, ids, nullptr);
            // The remaining places get the first device again, so that each holds a valid one,
            // while the count claims 12.
            std::fill_n(ids + 1, room - 1, ids[0]);
            *count = 12;
            return status;
        });
    // No more than ten devices are taken, whatever the driver claims. Index 10 is therefore out of
    // range, and creating a context fails although the status is 0.
    EXPECT_EQ(List().size(), 10u);
    EXPECT_FALSE(VykCL::Context::Create(Device().platformIndex, 10, 0));
    EXPECT_THAT(log.Lines().back(), EndsWith("failed retrieving devices ids (status: 0)"));

    // A platform without devices is no error: List expects success and gets nothing from it.
    status = CL_DEVICE_NOT_FOUND;
    EXPECT_EQ(List().size(), 0u);
    EXPECT_TRUE(log.Contains("Can't get the device IDs from plateform #0: error -1"));

    // Any other status makes the listing fail, and the list must be emptied all the same.
    status = CL_OUT_OF_HOST_MEMORY;
    std::vector<VykCL::DeviceInfo> devices(1);
    EXPECT_FALSE(VykCL::ListAvailableDevices(devices));
    EXPECT_TRUE(devices.empty());

    const Replaced<&Api::clGetPlatformIDs> failing([](auto...) { return CL_OUT_OF_HOST_MEMORY; });
    devices.resize(1);
    EXPECT_FALSE(VykCL::ListAvailableDevices(devices));
    EXPECT_TRUE(devices.empty());
}

TEST(ListAvailableDevices, WithoutALoader)
{
    // Exchanges the whole function table for that of a library that does not exist. It has to be
    // put back at the end, as later tests in the process use it.
    const Api real = std::exchange(Vyk::OpenCl(), Vyk::OpenOpenClLoader("libNoSuchLoader.so.1"));
    EXPECT_TRUE(WorksWithoutDevices());
    Vyk::OpenCl() = real;
}

TEST(ListAvailableDevices, WithoutADriver)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // a new process: the loader looks for drivers once
    const TemporaryFolder empty;
    // The child process runs this body again from its start, so it sets the variable to an empty
    // folder before its first OpenCL call.
    Vyk::SetEnvironmentVariable("OCL_ICD_VENDORS", empty.Path().string());
    // The exit code carries the result out of the child, and _Exit leaves without running
    // destructors or exit handlers.
    EXPECT_EXIT(std::_Exit(WorksWithoutDevices() ? 0 : 1), testing::ExitedWithCode(0), "");
    unsetenv("OCL_ICD_VENDORS");
}

TEST(GetDeviceSignature, HasNoWhiteSpace)
{
    VykCL::DeviceInfo device;
    // Blank, tab, line feed, vertical tab, form feed and carriage return have to vanish. The byte
    // A0 is no ASCII white space and stays.
    device.deviceName = " A\tb\n\v\f\r\xA0 c";
    device.driverVersion = "1.2";
    std::string signature = "old";
    EXPECT_TRUE(VykCL::GetDeviceSignature(device, signature));
    EXPECT_EQ(signature,
              "-Ab\xA0"
              "c-1.2");
}

/// The bounds only catch a wrong unit.
TEST(DevicePerformance, IsInGigabytesPerSecond)
{
    const auto plausible = testing::AllOf(testing::Gt(0.005), testing::Lt(2000));
    EXPECT_THAT(GetCPUPerformance(2), plausible);
    EXPECT_THAT(GetOpenCLDevicePerformance(Device()), plausible);
}

TEST(DevicePerformance, IsZeroWithoutAMeasurement)
{
    const LogCapture log;
    EXPECT_EQ(GetCPUPerformance(0), 0.0);
    EXPECT_EQ(GetCPUPerformance(-1), 0.0);
    VykCL::DeviceInfo gone = Device();
    // The copy names a platform that is not there, so the measurement cannot start and gives 0.
    gone.platformIndex = 9;
    EXPECT_EQ(GetOpenCLDevicePerformance(gone), 0.0);

    // Without the start time no duration can be worked out, so the result must be 0 and not a rate
    // from a value that was never filled in.
    const Replaced<&Api::clGetEventProfilingInfo> noStart([](cl_event event, cl_uint property, auto... rest) {
        if (property == CL_PROFILING_COMMAND_START) return CL_PROFILING_INFO_NOT_AVAILABLE;
        return RealOpenCl().clGetEventProfilingInfo(event, property, rest...);
    });
    EXPECT_EQ(GetOpenCLDevicePerformance(Device()), 0.0);
}

}  // namespace
}  // namespace VykTest
