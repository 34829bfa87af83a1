#include <Vyk/Foundation/KernelProcessing/OpenCL/Kernel.h>
#include <Vyk/Foundation/KernelProcessing/OpenCL/Program.h>
#include <Vyk/Foundation/KernelProcessing/OpenCLKernelProcessor.h>
#include <Vyk/Foundation/KernelProcessing/UniformDistribution.h>

#include "Foundation/KernelProcessing/OpenCL/Driver.h"
#include "Foundation/KernelProcessing/SealedBinary.h"
#include "Foundation/KernelProcessing/TransferBounds.h"
#include "Foundation/Log/FrameworkLog.h"

#include <cmath>
#include <cstdlib>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

using VykCL::Context;

// The numbers that follow kInit in the messages are fixed: they name the step that failed.
constexpr const char* kInit = "Vyk::Foundation::KernelProcessing::OpenCLKernelProcessor::Init";
constexpr const char* kEnqueue = "Vyk::Foundation::KernelProcessing::OpenCLKernelProcessor::Enqueue";

constexpr int kMinWorkWidth = 8;
constexpr std::size_t kIOElementSize = 8;

struct HostKernel
{
    /// Only before the first launch: later the driver counts its local arguments as well.
    bool ReadNeeds()
    {
        return kernel->GetKernelInfo(CL_KERNEL_NUM_ARGS, sizeof argumentCount, &argumentCount, nullptr) &&
               kernel->GetKernelWorkGroupInfo(CL_KERNEL_LOCAL_MEM_SIZE, sizeof ownLocalMemory,
                                              &ownLocalMemory, nullptr);
    }

    std::unique_ptr<VykCL::Kernel> kernel;  // null for an id without a name
    cl_uint argumentCount = 0;
    cl_ulong ownLocalMemory = 0;  // of its local variables
};

std::shared_ptr<VykCL::Buffer> CLBufferOf(const KernelBuffer* buffer)
{
    const auto* own = dynamic_cast<const OpenCLKernelBuffer*>(buffer);
    return own ? own->GetCLBuffer() : nullptr;
}

bool IsPassed(const KernelTask::Argument& argument)
{
    return argument.kind >= KernelTask::kIntArg && argument.kind <= KernelTask::kBufferRectArg;
}

bool SetArgument(VykCL::Kernel& kernel, int index, const KernelTask::Argument& argument)
{
    switch (argument.kind)
    {
        case KernelTask::kIntArg:
            return kernel.SetArg(index, argument.intValue) ||
                   FailFmt("Failed to push KernelTask kIntArg {}", argument.intValue);
        case KernelTask::kFloatArg:
            return kernel.SetArg(index, argument.floatValue) ||
                   FailFmt("Failed to push KernelTask kFloatArg {}", argument.floatValue);
        case KernelTask::kBufferRectArg:
            return kernel.SetArg(index, argument.region) || FailFmt("Failed to PushArg");
        default: break;
    }
    const auto buffer = CLBufferOf(argument.buffer);
    if (!buffer) return FailFmt("{} - internal inconsistency: null pointer", kEnqueue);
    return kernel.SetArg(index, *buffer) || FailFmt("Failed to pushArg");
}

/// 8192 samples, always the same. Their mean is 0.084, not 0: the generator is that weak.
std::vector<float> MakeGaussianTable()
{
    constexpr std::size_t kCount = 8192;
    UniformDistribution uniform(1344240004);
    std::vector<float> samples;
    samples.reserve(kCount);

    // The polar method.
    while (samples.size() < kCount)
    {
        const double a = 2.0 * uniform.Next() - 1;
        const double b = 2.0 * uniform.Next() - 1;
        const double s = b * b + a * a;
        if (s >= 1.0 || s <= 0.0001) continue;
        const double factor = std::sqrt(std::log(s) * -2.0 / s);
        samples.push_back(static_cast<float>(a * factor));
        samples.push_back(static_cast<float>(b * factor));
    }
    return samples;
}

/// Calls enqueue(OpenCL buffer, offset in the host's memory, where...) as seldom as it can, if the rows fit.
template <class Enqueue>
bool Transfer(const ResourceRef<KernelBuffer>& buffer, const BufferRows& rows, Enqueue enqueue)
{
    const auto memory = CLBufferOf(buffer.Get());
    if (!memory || !FitInto(rows, buffer->GetSize())) return false;

    // OpenCL refuses rows that overlap, and takes a pitch of 0 for rows without gaps.
    const bool overlap = rows.bufferPitch < rows.length || rows.hostPitch < rows.length;
    if (!IsEmpty(rows) && !AreContiguous(rows) && !overlap) return bool(enqueue(*memory, 0, rows));
    return ForEachRun(rows, [&](std::uint64_t inBuffer, std::uint64_t inHost, std::uint64_t size) {
        return bool(enqueue(*memory, inHost, inBuffer, size));
    });
}

}  // namespace

OpenCLKernelBuffer* OpenCLKernelBuffer::Create(const std::shared_ptr<Context>& context, std::uint64_t size)
{
    if (size == 0) return nullptr;
    auto buffer = VykCL::Buffer::Create(context, CL_MEM_READ_WRITE, size);
    return buffer ? new OpenCLKernelBuffer(std::move(buffer), size) : nullptr;
}

void OpenCLKernelBuffer::Clear() {}

OpenCLKernelTask* OpenCLKernelTask::Create() { return new OpenCLKernelTask; }

void OpenCLKernelTask::Clear()
{
    event_ = {};
    KernelTask::Clear();
}

struct OpenCLKernelProcessor::State
{
    explicit State(const IOpenCLKernelProcessorCreationData& host) : host(host) {}

    bool AllocateIOBuffer();
    std::unique_ptr<VykCL::Program> CreateProgram() const;
    bool BuildProgram();
    bool CreateKernels();

    bool CollectEvents(const KernelTaskList& dependencies, VykCL::EventList& events) const;
    bool SetTaskArguments(const HostKernel& entry, const KernelTask& task) const;
    bool SetLocalArguments(int id, std::size_t width, std::size_t height) const;

    const IOpenCLKernelProcessorCreationData& host;
    std::shared_ptr<Context> context;
    std::unique_ptr<VykCL::Program> program;
    std::vector<HostKernel> kernels;
    std::unique_ptr<void, decltype(&std::free)> ioBuffer{nullptr, std::free};
    VYKCriticalSection ioLock;

    // A driver that runs commands on the caller's thread deadlocks when two threads use one queue. Taking
    // turns costs little, since the queue runs in order anyway.
    VYKCriticalSection queueLock;
};

bool OpenCLKernelProcessor::State::AllocateIOBuffer()
{
    const std::int64_t side = host.GetImageSize();
    if (side <= 0) return true;

    // This costs no memory until a host uses it.
    ioBuffer.reset(std::calloc(side * side, kIOElementSize));
    return ioBuffer || FailFmt("{}::{} OpenCL data buffer allocation error", kInit, 74);
}

std::unique_ptr<VykCL::Program> OpenCLKernelProcessor::State::CreateProgram() const
{
    if (std::vector<unsigned char> cached; host.GetProgramBinary(cached))
    {
        const auto binary = Unseal(cached);
        return binary ? VykCL::Program::CreateWithBinary(context, binary->size(), binary->data()) : nullptr;
    }
    std::string source;
    if (!host.GetProgramSource(source)) return nullptr;
    const char* text = source.c_str();
    return VykCL::Program::CreateWithSource(context, 1, &text, nullptr);
}

bool OpenCLKernelProcessor::State::BuildProgram()
{
    program = CreateProgram();
    if (!program)
        return FailFmt("{}::{} Could not get create OpenCL program from source or binary.", kInit, 94);
    std::string options;
    if (!host.GetBuildOptions(options))
        return FailFmt("{}::{} Could not get OpenCL program build options.", kInit, 101);
    return program->Build(options.c_str()) || FailFmt("{}::{} Build failed.", kInit, 107);
}

bool OpenCLKernelProcessor::State::CreateKernels()
{
    const int count = host.GetNKernels();
    for (int id = 0; id < count; ++id)
    {
        std::string name;
        if (!host.GetKernelName(id, name))
            return FailFmt("{}::{} Invalid kernel ID {} break computation.", kInit, 117, id);
        HostKernel& entry = kernels.emplace_back();
        if (name.empty()) continue;
        entry.kernel = VykCL::Kernel::Create(*program, name.c_str());
        if (!entry.kernel || !entry.ReadNeeds())
            return FailFmt("{}::{} Missing kernel {}: break computation.", kInit, 128, id);
    }
    return true;
}

bool OpenCLKernelProcessor::State::CollectEvents(const KernelTaskList& dependencies,
                                                 VykCL::EventList& events) const
{
    for (int i = 0; i < dependencies.GetNTasks(); ++i)
    {
        const auto* task = dynamic_cast<const OpenCLKernelTask*>(dependencies.GetTask(i));
        if (!task) continue;
        if (task->event_.BelongsTo(*context))
            events.Insert(task->event_);
        else if (!task->event_.Wait())
            return false;
    }
    return true;
}

bool OpenCLKernelProcessor::State::SetTaskArguments(const HostKernel& entry, const KernelTask& task) const
{
    entry.kernel->ClearArgs();
    int count = 0;
    for (const KernelTask::Argument& argument : std::span(task.GetArgs(), task.GetNArgs()))
        if (IsPassed(argument) && !SetArgument(*entry.kernel, count++, argument)) return false;

    // OpenCL would take what is missing from the launch before, buffers that are long gone included.
    const std::int64_t given = std::int64_t{count} + std::max(host.GetNLocalArgs(task.GetKernelID()), 0);
    return given == entry.argumentCount || FailFmt("{} - kernel {} takes {} arguments, not {}", kEnqueue,
                                                   task.GetKernelID(), entry.argumentCount, given);
}

bool OpenCLKernelProcessor::State::SetLocalArguments(int id, std::size_t width, std::size_t height) const
{
    // A driver may accept more than the device has, and abort when the kernel starts.
    const HostKernel& entry = kernels[id];
    std::uint64_t room = host.GetDeviceInfo().localMemSize;
    if (entry.ownLocalMemory > room)
        return FailFmt("{} - kernel {} needs more local memory than the device has", kEnqueue, id);
    room -= entry.ownLocalMemory;

    const int count = host.GetNLocalArgs(id);
    for (int index = 0; index < count; ++index)
    {
        const std::uint64_t size = host.GetLocalArgSize(id, index, width, height);
        if (size > room || !entry.kernel->PushLocalArg(size))
            return FailFmt("Failed to PushLocalArg {}", size);
        room -= size;
    }
    return true;
}

OpenCLKernelProcessor* OpenCLKernelProcessor::Create(const IOpenCLKernelProcessorCreationData* creationData)
{
    std::unique_ptr<const IOpenCLKernelProcessorCreationData> owned(creationData);
    std::unique_ptr<OpenCLKernelProcessor> processor(
        owned ? new (std::nothrow) OpenCLKernelProcessor(owned.release()) : nullptr);
    if (!processor) LogErrorFmt("OpenCLKernelProcessor creation error.");
    return processor && processor->Init() ? processor.release() : nullptr;
}

OpenCLKernelProcessor::OpenCLKernelProcessor(const IOpenCLKernelProcessorCreationData* creationData)
    : KernelProcessor(creationData), state_(std::make_unique<State>(*creationData))
{
}

OpenCLKernelProcessor::~OpenCLKernelProcessor()
{
    // Nobody could wait for them later, and a driver that still works on tasks crashes when the process ends.
    if (state_->context) Finish();
}

bool OpenCLKernelProcessor::Init()
{
    state_->context = Context::Create(GetDeviceInfo(), 0);
    if (!state_->context) return FailFmt("{}::{} Error creating OpenCL context", kInit, 66);
    return state_->AllocateIOBuffer() && state_->BuildProgram() && state_->CreateKernels() &&
           UploadRandomSamples();
}

bool OpenCLKernelProcessor::UploadRandomSamples()
{
    const std::vector<float> samples = MakeGaussianTable();
    std::unique_ptr<KernelBuffer> buffer(CreateBuffer(samples.size() * sizeof(float)));
    if (!buffer) return false;
    const VykCL::Event written = Context::EnqueueWrite(state_->context, *CLBufferOf(buffer.get()), CL_TRUE, 0,
                                                       buffer->GetSize(), samples.data(), {});
    if (!written) return FailFmt("{}::{} Enqueue writing done.", kInit, 163);
    if (!written.Wait()) return FailFmt("Fail to wait EnqueueWrite");
    SetRandomSampleBuffer(buffer.release());
    return true;
}

bool OpenCLKernelProcessor::Enqueue(KernelTask* task, const KernelTaskList& dependencies)
{
    const auto* ownTask = dynamic_cast<const OpenCLKernelTask*>(task);
    if (!ownTask || task->HasTooManyArgs()) return false;
    const int id = task->GetKernelID();
    if (id < 0 || id >= std::ssize(state_->kernels) || !state_->kernels[id].kernel) return false;
    VykCL::Kernel& kernel = *state_->kernels[id].kernel;

    VykCL::EventList events;
    if (!state_->CollectEvents(dependencies, events) || !state_->SetTaskArguments(state_->kernels[id], *task))
        return false;

    int width = 0, height = 0;
    if (!state_->host.GetWorkSize(task, width, height) || width < kMinWorkWidth || height < 1) return false;
    std::size_t localWidth = 1, localHeight = 1;
    Context::ComputeLocalWorkSize(kernel, GetDeviceInfo(), width, height, localWidth, localHeight);
    if (!state_->SetLocalArguments(id, localWidth, localHeight)) return false;

    const ScopeLocker locker(state_->queueLock);
    const VykCL::Event launch =
        Context::EnqueueKernel2D(state_->context, kernel, width, height, localWidth, localHeight, events);
    if (launch) ownTask->SetCLEvent(launch);
    return bool(launch);
}

bool OpenCLKernelProcessor::Finish()
{
    const ScopeLocker locker(state_->queueLock);
    return state_->context->Finish();
}

bool OpenCLKernelProcessor::EnqueueBarrier()
{
    const ScopeLocker locker(state_->queueLock);
    return state_->context->EnqueueBarrier();
}

std::uint64_t OpenCLKernelProcessor::GetTotalMemorySize() const { return GetDeviceInfo().globalMemSize; }
const VykCL::DeviceInfo& OpenCLKernelProcessor::GetDeviceInfo() const { return state_->host.GetDeviceInfo(); }
KernelTask* OpenCLKernelProcessor::CreateTask() { return OpenCLKernelTask::Create(); }

KernelBuffer* OpenCLKernelProcessor::CreateBuffer(std::uint64_t size)
{
    return OpenCLKernelBuffer::Create(state_->context, size);
}

bool OpenCLKernelProcessor::WriteBytes(const void* source, std::uint64_t sourcePitch,
                                       ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                                       std::uint64_t destinationPitch, std::uint64_t rowLength,
                                       std::uint64_t rowCount)
{
    const auto write = [&](const VykCL::Buffer& memory, std::uint64_t inHost, auto... where) {
        const ScopeLocker locker(state_->queueLock);
        return Context::EnqueueWrite(state_->context, memory, CL_TRUE, where...,
                                     static_cast<const std::byte*>(source) + inHost, {});
    };
    return source && Transfer(buffer, {offset, destinationPitch, sourcePitch, rowLength, rowCount}, write);
}

bool OpenCLKernelProcessor::WriteBytes(const void* source, ResourceRef<KernelBuffer> buffer,
                                       std::uint64_t offset, std::uint64_t size)
{
    return WriteBytes(source, size, std::move(buffer), offset, size, size, 1);
}

bool OpenCLKernelProcessor::ReadBytes(void* destination, std::uint64_t destinationPitch,
                                      ResourceRef<KernelBuffer> buffer, std::uint64_t offset,
                                      std::uint64_t sourcePitch, std::uint64_t rowLength,
                                      std::uint64_t rowCount)
{
    const auto read = [&](const VykCL::Buffer& memory, std::uint64_t inHost, auto... where) {
        const ScopeLocker locker(state_->queueLock);
        return Context::EnqueueRead(state_->context, memory, CL_TRUE, where...,
                                    static_cast<std::byte*>(destination) + inHost, {});
    };
    return destination &&
           Transfer(buffer, {offset, sourcePitch, destinationPitch, rowLength, rowCount}, read);
}

bool OpenCLKernelProcessor::ReadBytes(void* destination, ResourceRef<KernelBuffer> buffer,
                                      std::uint64_t offset, std::uint64_t size)
{
    return ReadBytes(destination, size, std::move(buffer), offset, size, size, 1);
}

bool OpenCLKernelProcessor::GetBinary(std::vector<unsigned char>& binary) const
{
    if (!state_->program->GetBinary(binary)) return false;
    Seal(binary);
    return true;
}

void* OpenCLKernelProcessor::LockIOBuffer()
{
    return state_->ioBuffer && state_->ioLock.Lock() ? state_->ioBuffer.get() : nullptr;
}

void OpenCLKernelProcessor::UnlockIOBuffer() { state_->ioLock.Unlock(); }

}  // namespace Vyk::Foundation::KernelProcessing
