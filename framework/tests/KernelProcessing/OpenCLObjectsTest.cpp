/*
 * Drives the VykCL wrappers for contexts, buffers, images, events, kernels and programs against a
 * real OpenCL driver, and checks both results and log lines. The fixture gives a test its context,
 * a 64-byte buffer and a log capture, and Write() is the usual source of real events. Where the
 * driver would not show a case by itself, a Replaced object swaps one entry of the shared function
 * table until its scope ends. Expected log lines are compared in order, so moving a failing call
 * also means moving its line.
 */
#include <Vyk/Foundation/KernelProcessing/OpenCL/Kernel.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Library.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Program.h>

#include "KernelProcessing/TestHost.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace VykTest
{
namespace
{

using namespace VykCL;
using Api = Vyk::OpenClApi;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

struct OpenClObjects : testing::Test
{
    // Returns null when the build fails, so tests that dereference the result rely on
    // kKernelSource compiling. The program object is gone on return, and the kernel has to work
    // without it.
    std::unique_ptr<Kernel> MakeKernel(const char* name) const
    {
        const auto program = Program::CreateWithSource(context, 1, &kKernelSource, nullptr);
        return program->Build("") ? Kernel::Create(*program, name) : nullptr;
    }

    // Puts "text" and its terminator into bytes 4 to 8 without blocking. The source is a string
    // literal, so it outlives the transfer.
    Event Write() const { return Context::EnqueueWrite(context, *buffer, CL_FALSE, 4, 5, "text", {}); }

    // Declared ahead of the buffer, which is created from it. The log comes last, so it starts
    // after both exist.
    std::shared_ptr<Context> context = Context::Create(Device(), 0);
    std::unique_ptr<Buffer> buffer = Buffer::Create(context, CL_MEM_READ_WRITE, 64);
    LogCapture log;
};

TEST_F(OpenClObjects, BuffersAreWrittenCopiedAndRead)
{
    // Nine bytes just hold offset 4 plus the 5 bytes written. The 10-byte copy and the read of 5
    // bytes at offset 5 further down therefore go one byte too far.
    const auto copy = Buffer::Create(context, CL_MEM_READ_WRITE, 9);
    const EventList written(Write());
    EXPECT_TRUE(context->EnqueueWait(written) && context->EnqueueBarrier());
    const Event copied = Context::EnqueueCopy(context, 9, *buffer, *copy);
    char text[5] = {};
    // The copy's event stands between empty ones, which the list has to tolerate. The read does
    // not block, so text may be looked at only after Wait().
    EXPECT_TRUE(
        Context::EnqueueRead(context, *copy, CL_FALSE, 4, 5, text, EventList({}, copied, {}, {})).Wait());
    EXPECT_STREQ(text, "text");
    EXPECT_EQ(copy->GetSize(), 9u);
    EXPECT_THAT(log.Lines(), IsEmpty());

    // Seven refusals give six lines: the copy logs two, while a null context for Buffer::Create
    // and device -1 log none. EnqueueWait refuses an empty list, although EventList::Wait()
    // succeeds on one.
    EXPECT_FALSE(Context::EnqueueCopy(context, 10, *buffer, *copy));
    EXPECT_FALSE(Context::EnqueueRead(context, *copy, CL_TRUE, 5, 5, text, {}));
    EXPECT_FALSE(Context::EnqueueWrite(nullptr, *copy, CL_TRUE, 0, 5, text, {}));
    EXPECT_FALSE(context->EnqueueWait({}));
    EXPECT_FALSE(Buffer::Create(context, CL_MEM_READ_WRITE, 0));
    EXPECT_FALSE(Buffer::Create(nullptr, CL_MEM_READ_WRITE, 1));
    EXPECT_FALSE(Context::Create(-1, 0, 0));
    EXPECT_THAT(log.Lines(),
                ElementsAre(EndsWith("in function VykCL::Context::EnqueueCopy : Invalid Value"),
                            "ERROR VykCL::Context::EnqueueCopy failed enqueuing copy (status: -30)",
                            EndsWith("in function VykCL::Context::EnqueueRead : Invalid Value"),
                            "ERROR VykCL::Context::EnqueueWrite - invalid null context parameter",
                            EndsWith("in function VykCL::Context::EnqueueWait : Invalid Value"),
                            EndsWith("in function VykCL::Buffer::Create : Invalid Buffer Size")));
}

TEST_F(OpenClObjects, AnOldPlatformWaitsWithTheOldCall)
{
    // The context already exists here, so a version remembered from its creation would make this
    // test fail.
    const Replaced<&Api::clGetPlatformInfo> old(
        [](auto, auto, std::size_t size, void* value, std::size_t* returned) {
            // A caller may ask for the length first, with a size of 0 and no buffer, which
            // snprintf accepts. The 20 leaves room for 14 characters and the terminator.
            if (returned) *returned = 20;
            std::snprintf(static_cast<char*>(value), size, "OpenCL 1.1 Old");
            return CL_SUCCESS;
        });
    cl_uint awaited = 0;
    const Replaced<&Api::clEnqueueWaitForEvents> wait([&](auto, cl_uint count, auto) {
        awaited = count;
        return CL_SUCCESS;
    });
    // The replacement counts the events but waits for nothing, so it is Finish() that completes
    // the two writes.
    EXPECT_TRUE(context->EnqueueWait(EventList(Write(), Write())) && context->Finish());
    EXPECT_EQ(awaited, 2u);
}

TEST_F(OpenClObjects, ImagesAreWrittenAndReadWithAPitch)
{
    std::vector<cl_image_format> formats;
    ASSERT_TRUE(context->GetSupportedImageFormats(CL_MEM_READ_WRITE, formats));
    const auto format = std::ranges::find_if(formats, [](const cl_image_format& format) {
        return format.image_channel_order == CL_RGBA && format.image_channel_data_type == CL_UNSIGNED_INT8;
    });
    ASSERT_NE(format, formats.end());
    const auto image = Image2D::Create(context, CL_MEM_READ_WRITE, &*format, 8, 5, 0);
    EXPECT_EQ(std::pair(image->GetWidth(), image->GetHeight()), std::pair(8ul, 5ul));

    // An int is one RGBA pixel of 4 bytes. The pitch of 16 bytes makes rows of 4 ints, of which 3
    // are written, so the -1 must not reach the image.
    const int pixels[] = {1, 2, 3, -1, 4, 5, 6, -1};
    int read[6] = {};
    EXPECT_TRUE(Context::EnqueueWrite(context, image.get(), CL_TRUE, 4, 1, 3, 2, 16, pixels, {}));
    // Starts at x = 5, one column into the written block, so the rows give 2, 3 and 5, 6. The
    // pitch of 12 bytes skips the third int of a row, which keeps its 0.
    EXPECT_TRUE(Context::EnqueueRead(context, image.get(), CL_TRUE, 5, 1, 2, 2, 12, read, {}));
    EXPECT_THAT(read, ElementsAre(2, 3, 0, 5, 6, 0));
    EXPECT_FALSE(Context::EnqueueRead(context, nullptr, CL_TRUE, 0, 0, 1, 1, 0, read, {}));
    EXPECT_THAT(log.Lines(), IsEmpty());
}

/// That every reference is given back is checked after each test.
TEST_F(OpenClObjects, EventsAreCopiedAndKeepTheirContext)
{
    // A weak pointer, so that watching does not itself keep the context alive.
    const std::weak_ptr<Context> watched = context;
    EventList kept(Write());
    {
        Event first = Write(), second = first, third = Write();
        // Both hold the same event already, so the count must come out unchanged. The next line
        // makes third give back an event of its own.
        second = first;
        third = first;
        first = {};
        // The first entry is empty, the next two share one event and the last is new; copying the
        // list must retain just the real ones.
        const EventList list(first, second, third, Write()), copy = list;
        kept = copy;
        // Assigning a list to itself must keep its events; an unmatched release or retain would
        // show in the balance after the test.
        kept = std::as_const(kept);
        EXPECT_TRUE(!first && first.Wait() && second);
    }
    // From here on the events in kept are what holds the context, so it must survive until the
    // list is emptied.
    buffer.reset();
    context.reset();
    EXPECT_TRUE(kept.Wait());
    EXPECT_FALSE(watched.expired());
    kept = {};
    EXPECT_TRUE(kept.Wait() && watched.expired());
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(OpenClObjects, TimesNeedAQueueWithProfiling)
{
    const Event untimed = Write();
    EXPECT_TRUE(untimed.Wait());
    // An event from a queue without profiling gives 0 and logs one line; an empty event gives 0
    // silently.
    EXPECT_EQ(untimed.GetProfilingTime() + Event().GetProfilingTime(), 0u);
    EXPECT_THAT(log.Lines(),
                ElementsAre(EndsWith("Event::GetProfilingInfo : Profiling Information Not Available")));

    context = Context::Create(Device(), CL_QUEUE_PROFILING_ENABLE);
    // A buffer belongs to the context it was created in, so the new context needs a new one.
    buffer = Buffer::Create(context, CL_MEM_READ_WRITE, 64);
    const Event timed = Write();
    EXPECT_TRUE(timed.Wait());
    const std::uint64_t start = timed.GetProfilingTime(CL_PROFILING_COMMAND_START);
    EXPECT_GT(start, 0u);
    EXPECT_EQ(timed.GetProfilingTime(), timed.GetProfilingTime(CL_PROFILING_COMMAND_END) - start);
}

TEST_F(OpenClObjects, WorkGroupsDivideTheGlobalSize)
{
    const auto kernel = MakeKernel("gain");
    // Each local side divides its global side: 1920 / 128 = 15 and 1080 / 2 = 540. The product
    // stays within a limit above 0, as 64 x 1 shows for 64. Not every divisor is taken: 3 divides
    // 1023 and 13 divides 767, yet 1 x 1 is expected. Zero sizes and a zero limit also end at 1 x
    // 1, so nobody divides by 0.
    const std::array<std::size_t, 5> cases[] = {
        // The device's limit, the global size, the local size.
        {1024, 1920, 1080, 128, 2}, {1024, 1000, 600, 8, 8}, {1024, 100, 1, 100, 1}, {1024, 1023, 767, 1, 1},
        {64, 1920, 1080, 64, 1},    {1024, 0, 64, 1, 1},     {1024, 64, 0, 1, 1},    {0, 64, 64, 1, 1}};
    for (const auto& [limit, width, height, localWidth, localHeight] : cases)
    {
        DeviceInfo device = Device();
        device.maxWorkGroupSize = limit;
        std::pair<std::size_t, std::size_t> local;
        Context::ComputeLocalWorkSize(*kernel, device, width, height, local.first, local.second);
        EXPECT_EQ(local, std::pair(localWidth, localHeight)) << width << " x " << height;
    }
}

TEST_F(OpenClObjects, ALaunchIsRetriedOnlyWhereASmallerGroupMayDo)
{
    const auto kernel = MakeKernel("gain");
    {
        // Every launch fails with -5 here. The group shrinks from 4x2 to 2x1 and then to 1x1,
        // where nothing smaller is left and the call gives up.
        const Replaced<&Api::clEnqueueNDRangeKernel> exhausted([](auto...) { return CL_OUT_OF_RESOURCES; });
        EXPECT_FALSE(Context::EnqueueKernel2D(context, *kernel, 8, 2, 4, 2, {}));
    }
    // Running out of resources must not leave the library marked as failed.
    EXPECT_FALSE(Library::OpenclHasError());
    // The real entry is back, and the kernel has no arguments yet. A smaller group cannot cure
    // status -52, so no "down to" line may appear.
    EXPECT_FALSE(Context::EnqueueKernel2D(context, *kernel, 8, 2, 4, 2, {}));
    EXPECT_THAT(log.Lines(),
                ElementsAre(EndsWith("down to: 2x1"), EndsWith("down to: 1x1"),
                            EndsWith("big enough work group (clEnqueueNDRangeKernel status: -5, size: 1x1)"),
                            EndsWith("VykCL::Context::EnqueueKernel2D : Invalid Kernel Arguments"),
                            "ERROR VykCL::Context::EnqueueKernel2D failed enqueuing kernel (status: -52)"));
}

TEST_F(OpenClObjects, ALocalArgumentFollowsTheLastOneThatWasSet)
{
    const auto kernel = MakeKernel("blur");
    std::string name;
    EXPECT_TRUE(kernel->GetFunctionName(name));
    EXPECT_EQ(name, "blur");

    std::vector<cl_uint> indices;
    const Replaced<&Api::clSetKernelArg> recorded([&](cl_kernel handle, cl_uint index, auto... rest) {
        indices.push_back(index);
        // Goes to the driver directly, because the table's entry is now this very lambda and would
        // call itself.
        return RealOpenCl().clSetKernelArg(handle, index, rest...);
    });
    // A float does not fit the int4 at index 2, but the failed call still moves the position on.
    // The local argument lands at 3, where blur expects it; the next one goes to 4, which blur
    // lacks. After ClearArgs() counting restarts at 0.
    EXPECT_FALSE(kernel->SetArg(2, 1.5f));
    EXPECT_TRUE(kernel->PushLocalArg(1024));
    EXPECT_FALSE(kernel->PushLocalArg(1024));
    kernel->ClearArgs();
    kernel->PushLocalArg(1024);
    EXPECT_THAT(indices, ElementsAre(2, 3, 4, 0));
}

TEST_F(OpenClObjects, ProgramsAreMadeOfFilesInTheirOrder)
{
    const TemporaryFolder folder;
    const std::string head = folder.File("head"), tail = folder.File("tail"), empty = folder.File("empty");
    WriteFile(head, "#define NAME joined\n");
    WriteFile(tail, "kernel void NAME(global int* p) { *p = 1; }");
    WriteFile(empty, "");
    const char* paths[] = {head.c_str(), tail.c_str(), empty.c_str()};
    // One empty file spoils the whole set, and so does a count of 0 or a missing file, all without
    // a log line.
    EXPECT_FALSE(Program::CreateWithFiles(context, 3, paths));
    EXPECT_FALSE(Program::CreateWithFiles(context, 0, paths));
    EXPECT_FALSE(Program::CreateWithFile(context, folder.File("missing").c_str()));
    EXPECT_THAT(log.Lines(), IsEmpty());

    // The macro from head names the kernel in tail, so "joined" exists only if both files form one
    // source in the given order.
    const auto program = Program::CreateWithFiles(context, 2, paths);
    std::vector<unsigned char> binary(1);
    // Before the build there is no binary, and the byte already in the vector must be cleared.
    EXPECT_FALSE(program->GetBinary(binary));
    EXPECT_THAT(binary, IsEmpty());
    ASSERT_TRUE(program->Build(nullptr));
    EXPECT_TRUE(Kernel::Create(*program, "joined"));
    EXPECT_FALSE(Kernel::Create(*program, nullptr));
}

TEST_F(OpenClObjects, AFailedBuildLogsWhatTheCompilerSaid)
{
    const char* source = "kernel void broken() { misspelt = 1; }";
    EXPECT_FALSE(Program::CreateWithSource(context, 1, &source, nullptr)->Build(nullptr));
    // The last pattern wants a character other than a line break before the full stop, so line
    // breaks at the end of the compiler's log have to be trimmed.
    EXPECT_THAT(log.Lines(),
                ElementsAre(EndsWith("VykCL::Program::Build : Build Program Failure"),
                            EndsWith("clBuildProgram failed with status (status: -11)."),
                            testing::MatchesRegex(".* cl build log for device#0:\n.*misspelt.*[^\n]\\.")));
}

}  // namespace
}  // namespace VykTest
