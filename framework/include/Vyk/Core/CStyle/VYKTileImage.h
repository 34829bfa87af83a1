#pragma once

#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/Regions/Tiler.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>
#include <Vyk/Foundation/Threads/Locks.h>

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

class ImageTools;
class VYKImage;

namespace Vyk
{
}

/// An image whose pixels lie in tiles. A tile gets its memory when somebody first locks it; the subclass says
/// what it then holds. Any number of threads may lock tiles.
class VYK_API VYKTileImage
{
public:
    enum LockMode : std::uint32_t
    {
        Read = 0,  ///< shared with other readers
        WriteFull = 1,
        WritePartial = 2,
        NoLock = 3,  ///< only makes sure that the tile exists
    };

    /// What a tile of a VYKSimpleTileImage holds at first.
    enum OnTileCreation : std::uint32_t
    {
        LeaveUninitialized = 0,
        FillBlack = 1,
    };

    struct LockedTile;

    VYKTileImage(const VYKTileImage&) = delete;
    VYKTileImage& operator=(const VYKTileImage&) = delete;
    virtual ~VYKTileImage();

    // The parts that were marked as computed, and the others.
    virtual void GetValidPatch(Vyk::Region& out, const Vyk::Region& within) const;
    virtual void GetValidPatch(Vyk::Region& out) const;
    virtual void GetInvalidPatch(Vyk::Region& out, const Vyk::Region& within) const;
    virtual void GetInvalidPatch(Vyk::Region& out) const;

    /// Waits until the tile is free for the mode. Its image has the coordinates of the whole image. A thread
    /// must not ask for a tile that it holds.
    virtual bool LockImage(std::uint32_t tile, LockMode mode, VYKImage*& image) const;

    /// The mode and the image are those of the lock.
    virtual bool UnlockImage(std::uint32_t tile, LockMode mode, VYKImage* image) const;

    int Width() const { return tiler_.ImageWidth(); }
    int Height() const { return tiler_.ImageHeight(); }
    Vyk::Size Size() const { return tiler_.ImageSize(); }
    Vyk::Rect Bounds() const { return tiler_.Bounds(); }
    int TileSize() const { return tiler_.TileSize(); }
    std::uint32_t TileCount() const { return tiler_.Count(); }
    Vyk::SampleType GetSampleType() const { return type_; }
    Vyk::SampleLayout GetSampleLayout() const { return layout_; }
    VYKTile2D GetTile(std::uint32_t tile) const { return tiler_.GetTile(tile); }

    /// The tiles that a rectangle touches.
    VYKIndexSet GetTiles(const Vyk::Rect& rect) const;

    /// How many tiled images are alive.
    static int GetInstancesCount() { return instancesCount; }

    /// Whether tiled images can hold such samples.
    static bool IsValidSampleFormats(Vyk::SampleType type, Vyk::SampleLayout layout);

    // Lock a tile in order to work on a rectangle of it.

    bool LockRect(std::uint32_t tile, const Vyk::Rect& rect, LockMode mode, VYKImage*& image) const;
    bool UnlockRect(std::uint32_t tile, const Vyk::Rect& rect, LockMode mode, VYKImage* image) const;

    /// Calls the function with the locked tile. Throws std::runtime_error when the tile cannot be locked.
    void LockingImage_throws(std::uint32_t tile, LockMode mode,
                             const std::function<void(VYKImage&)>& function) const;

    /// Drops all pixels, those of a locked tile when it is unlocked. What was valid stays marked so.
    void Purge();

    // Mark parts of the image as computed, or as outdated.

    void Validate(const Vyk::Rect& rect);
    void Validate(const Vyk::Region& region);
    void Validate();
    void Invalidate(const Vyk::Region& region);
    void Invalidate();

    /// A number that grows with each Validate that touches the area; -1 when there was none.
    int GetLatestUpdateForRegion(const Vyk::Rect& rect) const;
    int GetLatestUpdateForRegion(const Vyk::Region& region) const;

    // Copies convert where sample types or layouts differ. Pixel q of the patch goes to q + offset of the
    // destination, or comes from q + offset of the source. The plain forms share the work between the threads
    // of the framework object; those named Sync stay on the calling thread.

    bool CopySubImage(const ImageTools* tools, const VYKPatch& patch, VYKImage& destination,
                      const Vyk::Point2D_T<int>& offset = {}) const;
    bool CopySubImageSync(const ImageTools* tools, const VYKPatch& patch, VYKImage& destination,
                          const Vyk::Point2D_T<int>& offset = {}) const;

    /// Creates the destination, with the size of the whole image and memory for the patch.
    bool CreateCopySubImageSync(const ImageTools* tools, const VYKPatch& patch, VYKImage& destination) const;
    bool CreateCopySubImageSync(const ImageTools* tools, const VYKPatch& patch, VYKImage& destination,
                                Vyk::SampleType type, Vyk::SampleLayout layout) const;

    /// The same with memory for the padding, which is black around the patch.
    bool CreateCopySubImageSync_Padded(const ImageTools* tools, const VYKPatch& patch,
                                       const Vyk::Rect& padding, VYKImage& destination, Vyk::SampleType type,
                                       Vyk::SampleLayout layout) const;

    bool PasteSubImage(const ImageTools* tools, const VYKPatch& patch, const VYKImage& source,
                       const Vyk::Point2D_T<int>& offset = {});
    bool PasteSubImageSync(const ImageTools* tools, const VYKPatch& patch, const VYKImage& source,
                           const Vyk::Point2D_T<int>& offset = {});

    bool Copy(const ImageTools* tools, const VYKPatch& patch, VYKTileImage& destination,
              const Vyk::Point2D_T<int>& offset) const;
    bool CopySync(const ImageTools* tools, const VYKPatch& patch, VYKTileImage& destination,
                  const Vyk::Point2D_T<int>& offset) const;
    bool Paste(const ImageTools* tools, const VYKTileImage& source, const VYKPatch& patch);
    bool PasteSync(const ImageTools* tools, const VYKTileImage& source, const VYKPatch& patch);

    /// A new image with the pixels of the rectangle, owned by the caller; null when there are none.
    VYKTileImage* CreateSubTileImage(const Vyk::Rect& rect) const;

    /// Fills a new image tile by tile, on the threads of the framework object, which must exist. Throws
    /// std::runtime_error when a tile fails.
    std::unique_ptr<VYKTileImage> ParallelTransformedImage_throws(
        Vyk::SampleType type, Vyk::SampleLayout layout,
        const std::function<void(const VYKImage&, VYKImage&)>& function) const;

    // Averages answer how many pixels they cover, 0 for a rectangle outside the image.

    std::uint32_t GetAverageRGB(const Vyk::Rect& rect, std::array<float, 3>& average) const;
    std::uint32_t GetAverageCMYK(const Vyk::Rect& rect, std::array<float, 4>& average) const;

    // Gray levels lie in [0, 1], hues are degrees.

    std::optional<float> GetAverageGrayLevel(const Vyk::Rect& rect) const;
    bool GetAverageHue(const Vyk::Rect& rect, float& hue) const;

    /// The position in the rectangle nearest to the point whose value lies within the tolerance.
    std::optional<Vyk::Point2D_T<float>> GetPositionFromGrayLevel(const Vyk::Rect& rect, float grayLevel,
                                                                  const Vyk::Point2D_T<float>& point,
                                                                  float tolerance) const;
    std::optional<Vyk::Point2D_T<float>> GetPositionFromHueValue(const Vyk::Rect& rect, float hue,
                                                                 const Vyk::Point2D_T<float>& point,
                                                                 float tolerance) const;

    /// Writes the pixels into a file whose format follows from the path, for debugging.
    bool SaveImage(const std::string& path) const;

protected:
    VYKTileImage(const VYKTiler2D& tiler, Vyk::SampleType type, Vyk::SampleLayout layout);

    /// Fills a new tile, which has its memory. False makes the lock that asked for the tile fail.
    virtual bool OperationOnCreation(std::uint32_t tile,
                                     const std::shared_ptr<LockedTile>& lockedTile) const = 0;

    VYKIndexSet GetTiles(const Vyk::FxRect& rect) const;
    VYKIndexSet GetTiles(const VYKPatch& patch) const;

private:
    using Jobs = std::vector<std::function<bool()>>;

    struct Update
    {
        Vyk::Rect rect;
        std::uint32_t stamp;
    };

    std::shared_ptr<LockedTile> FindOrInsertTile(std::uint32_t tile) const;
    bool CreateTile(std::uint32_t tile, const std::shared_ptr<LockedTile>& lockedTile,
                    const std::string& caller) const;
    bool AddTileIfNeededAndLock(std::uint32_t tile, LockMode mode, VYKImage*& image) const;
    bool AddTileIfNeededAndLock_Legacy(std::uint32_t tile, LockMode mode, VYKImage*& image) const;
    bool LockOrCreateTile(std::uint32_t tile, LockMode mode, const std::shared_ptr<LockedTile>& lockedTile,
                          VYKImage*& image) const;

    LockMode GetModeForRect(std::uint32_t tile, const Vyk::Rect& rect, LockMode mode) const;

    template <class Meets>
    int GetLatestUpdate(Meets&& meets) const;

    Jobs CreateCopySubImageJobs(const VYKPatch& patch, VYKImage& destination,
                                const Vyk::Point2D_T<int>& offset) const;
    Jobs CreatePasteSubImageJobs(const VYKPatch& patch, const VYKImage& source,
                                 const Vyk::Point2D_T<int>& offset);
    Jobs CreateCopyJobs(const VYKPatch& patch, VYKTileImage& destination,
                        const Vyk::Point2D_T<int>& offset) const;

    static std::atomic<int> instancesCount;

    const VYKTiler2D tiler_;
    const Vyk::SampleType type_;
    const Vyk::SampleLayout layout_;

    mutable std::mutex tilesMutex_;
    mutable std::unordered_map<std::uint32_t, std::shared_ptr<LockedTile>> tiles_;
    mutable std::vector<std::shared_ptr<LockedTile>> purgedTiles_;  ///< those that somebody still holds

    VYKCriticalSection validityLock_;
    Vyk::Region validRegion_;
    std::vector<Update> updates_;
};
