#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Profiling/Profiling.h>
#include <Vyk/Foundation/Threads/ThreadPool.h>
#include <Vyk/PixelProcessing/Conversion/ImageFormatConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Core/CStyle/LockedTile.h"
#include "Foundation/Errors/Checks.h"
#include "Foundation/Samples/LayoutInfo.h"
#include "Foundation/Threads/PooledTask.h"

#include <algorithm>

namespace
{

using Offset = Vyk::Point2D_T<int>;
using Jobs = std::vector<std::function<bool()>>;

Offset operator-(const Offset& offset) { return {-offset.x, -offset.y}; }

bool RunOnThisThread(const Jobs& jobs)
{
    return std::all_of(jobs.begin(), jobs.end(), [](const auto& job) { return job(); });
}

/// Copies the pixels of one rectangle into another of the same size, converting them where the images differ.
bool CopyRect(const char* caller, const VYKBuffer& source, const Vyk::Rect& sourceRect,
              const VYKBuffer& destination, const Vyk::Rect& destinationRect)
{
    VYKBuffer from, to;
    if (!source.GetClippedSubBuffer(&from, sourceRect))
        return Vyk::FailFmt("{}:{} srcSubImage.GetClippedSubBuffer() failed", caller, __LINE__);
    if (!destination.GetClippedSubBuffer(&to, destinationRect))
        return Vyk::FailFmt("{}:{} dstSubImage.GetClippedSubBuffer() failed", caller, __LINE__);
    if (Vyk::MixesInksAndColors(from.GetSampleLayout(), to.GetSampleLayout()))
        return Vyk::FailFmt("{}: Cannot copy {} into {}", caller, from.GetSampleLayout(),
                            to.GetSampleLayout());
    if (from.GetSampleType() != to.GetSampleType() || from.GetSampleLayout() != to.GetSampleLayout())
    {
        if (ConvertImageFormat(&from, &to)) return true;
        return Vyk::FailFmt("{}:{} ConvertImageFormat() failed", caller, __LINE__);
    }
    const auto pixels = to.GetPixelData();
    if (Vyk::ip_ipp::CopyPixelData(*from.GetPixelData(), *pixels)) return true;
    return Vyk::FailFmt("{}:{} Vyk::CopyPixelData() failed", caller, __LINE__);
}

/// Calls the function with a tile that is locked meanwhile.
template <class Function>
bool WithTile(const char* caller, const VYKTileImage& image, std::uint32_t tile, VYKTileImage::LockMode mode,
              Function&& function)
{
    VYKImage* pixels = nullptr;
    if (!image.LockImage(tile, mode, pixels)) return Vyk::FailFmt("{}:{} cannot lock tile", caller, __LINE__);
    bool succeeded = false;
    try
    {
        succeeded = function(*pixels);
        if (!succeeded) Vyk::LogErrorFmt("{}:{} cannot copy tile", caller, __LINE__);
    }
    catch (...)
    {
        Vyk::LogErrorFmt("{}:{} exception caught", caller, __LINE__);
    }
    if (image.UnlockImage(tile, mode, pixels)) return succeeded;
    return Vyk::FailFmt("{}:{} cannot unlock tile", caller, __LINE__);
}

/// Pastes a part of a tile into a tile of another image. Everybody locks the two in the same order, so that
/// copies in opposite directions never wait for each other.
bool CopyBetweenTiles(const VYKTileImage& source, std::uint32_t sourceTile, const VYKTileImage& destination,
                      std::uint32_t destinationTile, const VYKPatch& patch, const Offset& offset)
{
    constexpr const char* name = "CopySubImage";
    const auto paste = [&](const VYKImage& from, const VYKImage& to) {
        for (std::uint32_t i = 0; i < patch.Size(); ++i)
        {
            const Vyk::Rect rect = patch.GetRect(i);
            if (!CopyRect(name, from, rect.GetTranslatedRect(-offset), to, rect)) return false;
        }
        return true;
    };
    const auto exists = [](const VYKImage&) { return true; };
    // A tile that converts another image locks that one's tile when it is created: nothing is held then.
    if (!WithTile(name, source, sourceTile, VYKTileImage::NoLock, exists) ||
        !WithTile(name, destination, destinationTile, VYKTileImage::NoLock, exists))
        return false;
    if (std::less<>()(&source, &destination))
        return WithTile(name, source, sourceTile, VYKTileImage::Read, [&](const VYKImage& from) {
            return WithTile(name, destination, destinationTile, VYKTileImage::WritePartial,
                            [&](const VYKImage& to) { return paste(from, to); });
        });
    return WithTile(name, destination, destinationTile, VYKTileImage::WritePartial, [&](const VYKImage& to) {
        return WithTile(name, source, sourceTile, VYKTileImage::Read,
                        [&](const VYKImage& from) { return paste(from, to); });
    });
}

}  // namespace

VYKTileImage::Jobs VYKTileImage::CreateCopySubImageJobs(const VYKPatch& patch, VYKImage& destination,
                                                        const Offset& offset) const
{
    Jobs jobs;
    const VYKIndexSet tiles = GetTiles(patch);
    if (tiles.IsEmpty()) Vyk::LogDebugFmt("{}:{} ScheduleCopySubImage: empty ROI", VYK_FUNCTION, __LINE__);
    for (const std::uint64_t tile : tiles.ToSet())
    {
        VYKPatch part = patch;
        part.Clip(GetTile(tile).Bounds());
        for (std::uint32_t i = 0; i < part.Size(); ++i)
            jobs.push_back([this, tile, rect = part.GetRect(i), &destination, offset] {
                return WithTile("CopyTile", *this, tile, kKeepTile, [&](const VYKImage& pixels) {
                    return CopyRect("CopySubImage", pixels, rect, destination,
                                    rect.GetTranslatedRect(offset));
                });
            });
    }
    return jobs;
}

VYKTileImage::Jobs VYKTileImage::CreatePasteSubImageJobs(const VYKPatch& patch, const VYKImage& source,
                                                         const Offset& offset)
{
    Jobs jobs;
    const VYKIndexSet tiles = GetTiles(patch);
    if (tiles.IsEmpty()) Vyk::LogWarningFmt("{}:{} SchedulePasteSubImage: empty ROI", VYK_FUNCTION, __LINE__);
    for (const std::uint64_t tile : tiles.ToSet())
    {
        VYKPatch part = patch;
        part.Clip(GetTile(tile).Frame());
        for (std::uint32_t i = 0; i < part.Size(); ++i)
            jobs.push_back([this, tile, rect = part.GetRect(i), &source, offset] {
                return WithTile("PasteTile", *this, tile, GetModeForRect(tile, rect, WriteFull),
                                [&](const VYKImage& pixels) {
                                    return CopyRect("PasteSubImage", source, rect.GetTranslatedRect(offset),
                                                    pixels, rect);
                                });
            });
    }
    return jobs;
}

VYKTileImage::Jobs VYKTileImage::CreateCopyJobs(const VYKPatch& patch, VYKTileImage& destination,
                                                const Offset& offset) const
{
    Jobs jobs;
    const VYKIndexSet tiles = GetTiles(patch);
    if (tiles.IsEmpty())
    {
        Vyk::LogWarningFmt("{}:{} ScheduleCopy: empty ROI", VYK_FUNCTION, __LINE__);
        return jobs;
    }
    if (&destination == this)
    {
        // Tiles would be overwritten before they are read, so the pixels take the way through memory.
        jobs.push_back([this, patch, &destination, offset] {
            VYKImageLocal copy;
            VYKPatch moved = patch;
            moved.Clip(Bounds());
            moved.Offset(offset.x, offset.y);
            return CreateCopySubImageSync(nullptr, patch, copy) &&
                   destination.PasteSubImageSync(nullptr, moved, copy, -offset);
        });
        return jobs;
    }
    for (const std::uint64_t tile : tiles.ToSet())
    {
        VYKPatch part = patch;
        part.Clip(GetTile(tile).Bounds());
        part.Offset(offset.x, offset.y);
        jobs.push_back([this, tile, part, &destination, offset] {
            for (const std::uint64_t target : destination.GetTiles(part).ToSet())
            {
                VYKPatch common = part;
                common.Clip(destination.GetTile(target).Frame());
                if (!CopyBetweenTiles(*this, tile, destination, target, common, offset)) return false;
            }
            return true;
        });
    }
    return jobs;
}

bool VYKTileImage::CopySubImage(const ImageTools* tools, const VYKPatch& patch, VYKImage& destination,
                                const Offset& offset) const
{
    Vyk::ThreadPool* const pool = Vyk::ThreadPool::ExecutionThreadPool();
    if (!pool) return CopySubImageSync(tools, patch, destination, offset);
    const Vyk::ProfilingScope scope({"TileImage", "Copy"});
    return Vyk::ProcessWithCaller(*pool, CreateCopySubImageJobs(patch, destination, offset));
}

bool VYKTileImage::CopySubImageSync(const ImageTools*, const VYKPatch& patch, VYKImage& destination,
                                    const Offset& offset) const
{
    const Vyk::ProfilingScope scope({"TileImage", "CopySync"});
    return RunOnThisThread(CreateCopySubImageJobs(patch, destination, offset));
}

bool VYKTileImage::CreateCopySubImageSync(const ImageTools* tools, const VYKPatch& patch,
                                          VYKImage& destination) const
{
    return CreateCopySubImageSync(tools, patch, destination, type_, layout_);
}

bool VYKTileImage::CreateCopySubImageSync(const ImageTools* tools, const VYKPatch& patch,
                                          VYKImage& destination, Vyk::SampleType type,
                                          Vyk::SampleLayout layout) const
{
    const Vyk::ProfilingScope scope({"VYKTileImage", "CreateCopy"});
    Vyk::Rect bounds = patch.GetBounds().ToRect();
    if (!bounds.Clip(Bounds())) return Vyk::FailFmt("{}:{} empty region", VYK_FUNCTION, __LINE__);
    if (!VYKImage_Create(&destination, Size(), type, layout, &bounds, ""))
        return Vyk::FailFmt("{}:{} cannot create input subimage", VYK_FUNCTION, __LINE__);
    VYKPatch inside = patch;
    inside.Clip(bounds);
    if (CopySubImageSync(tools, inside, destination)) return true;
    return Vyk::FailFmt("{}:: cannot copy input subimage", VYK_FUNCTION);
}

bool VYKTileImage::CreateCopySubImageSync_Padded(const ImageTools* tools, const VYKPatch& patch,
                                                 const Vyk::Rect& padding, VYKImage& destination,
                                                 Vyk::SampleType type, Vyk::SampleLayout layout) const
{
    if (padding.IsEmpty()) return Vyk::FailFmt("{}:{} empty padding region", VYK_FUNCTION, __LINE__);
    if (patch.GetBounds().ToRect().IsEmpty())
        return Vyk::FailFmt("{}:{} empty patch", VYK_FUNCTION, __LINE__);
    if (!VYKImage_Create(&destination, Size(), type, layout, &padding, ""))
        return Vyk::FailFmt("{}:{} VYKImage_Create failed", VYK_FUNCTION, __LINE__);
    const auto pixels = destination.GetPixelData();
    if (!pixels || !Vyk::ip_ipp::ClearPixelData(*pixels))
        return Vyk::FailFmt("{}:{} Vyk::FillPixelData failed", VYK_FUNCTION, __LINE__);
    VYKPatch inside = patch;
    inside.Clip(padding);
    if (CopySubImageSync(tools, inside, destination)) return true;
    return Vyk::FailFmt("{}:{} CopySubImageSync failed", VYK_FUNCTION, __LINE__);
}

bool VYKTileImage::PasteSubImage(const ImageTools* tools, const VYKPatch& patch, const VYKImage& source,
                                 const Offset& offset)
{
    Vyk::ThreadPool* const pool = Vyk::ThreadPool::ExecutionThreadPool();
    return pool ? Vyk::ProcessWithCaller(*pool, CreatePasteSubImageJobs(patch, source, offset))
                : PasteSubImageSync(tools, patch, source, offset);
}

bool VYKTileImage::PasteSubImageSync(const ImageTools*, const VYKPatch& patch, const VYKImage& source,
                                     const Offset& offset)
{
    const Vyk::ProfilingScope scope({"TileImage", "PasteSync"});
    return RunOnThisThread(CreatePasteSubImageJobs(patch, source, offset));
}

bool VYKTileImage::Copy(const ImageTools* tools, const VYKPatch& patch, VYKTileImage& destination,
                        const Offset& offset) const
{
    Vyk::ThreadPool* const pool = Vyk::ThreadPool::ExecutionThreadPool();
    return pool ? Vyk::ProcessWithCaller(*pool, CreateCopyJobs(patch, destination, offset))
                : CopySync(tools, patch, destination, offset);
}

bool VYKTileImage::CopySync(const ImageTools*, const VYKPatch& patch, VYKTileImage& destination,
                            const Offset& offset) const
{
    return RunOnThisThread(CreateCopyJobs(patch, destination, offset));
}

bool VYKTileImage::Paste(const ImageTools* tools, const VYKTileImage& source, const VYKPatch& patch)
{
    return source.Copy(tools, patch, *this, {});
}

bool VYKTileImage::PasteSync(const ImageTools* tools, const VYKTileImage& source, const VYKPatch& patch)
{
    return source.CopySync(tools, patch, *this, {});
}

VYKTileImage* VYKTileImage::CreateSubTileImage(const Vyk::Rect& rect) const
{
    const Vyk::Rect part = rect.GetIntersection(Bounds());
    std::unique_ptr<VYKTileImage> created;
    if (part.IsValid())
        created.reset(VYKSimpleTileImage::CreateTileImage(part.GetSize(), type_, layout_,
                                                          Vyk::kDefaultTileSize, LeaveUninitialized));
    if (created && CopySync(nullptr, part, *created, {-part.GetX(), -part.GetY()})) return created.release();
    return Vyk::FailFmt<nullptr>("{} failed to copy VYKTileImage into VYKImage", VYK_FUNCTION);
}

std::unique_ptr<VYKTileImage> VYKTileImage::ParallelTransformedImage_throws(
    Vyk::SampleType type, Vyk::SampleLayout layout,
    const std::function<void(const VYKImage&, VYKImage&)>& function) const
{
    std::unique_ptr<VYKTileImage> outputTileImage(
        VYKSimpleTileImage::CreateTileImage(Size(), type, layout, TileSize(), LeaveUninitialized));
    VYK_CONDITION(outputTileImage != nullptr);
    const Vyk::Rect fullRect = Bounds();
    VYK_CONDITION(GetTiles(fullRect) == outputTileImage->GetTiles(fullRect));
    Vyk::ThreadPool* const threadPool = Vyk::ThreadPool::ExecutionThreadPool();
    VYK_CONDITION(threadPool != nullptr);
    Jobs jobs;
    for (const std::uint64_t tile : GetTiles(fullRect).ToSet())
        jobs.push_back([&, tile] {
            LockingImage_throws(tile, Read, [&](const VYKImage& inputTile) {
                outputTileImage->LockingImage_throws(tile, WriteFull, [&](VYKImage& outputTile) {
                    VYK_CONDITION(inputTile.GetVirtualFullResRect() == outputTile.GetVirtualFullResRect());
                    function(inputTile, outputTile);
                });
            });
            return true;
        });
    VYK_CONDITION(Vyk::ProcessWithCaller(*threadPool, std::move(jobs)));
    return outputTileImage;
}
