#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Rect.h>

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

class VYKImage;

namespace Vyk
{

class DumpManager;
class PixelData;

/// Collects the tiles of images while dumps are enabled, and dumps each image as a whole. Any number of
/// threads may add tiles, but none while an image is built.
class VYK_API TileDumper
{
public:
    enum class DumpMode : std::int32_t
    {
        Image = 0,
        Raw = 1,
    };

    TileDumper();
    ~TileDumper();

    // Copy a tile, whose rectangle tells its place. The key names the image; its first tile decides about
    // mode, flags and sample format. The flags are those of DumpImage or DumpRaw.

    void DumpTile(const PixelData& pixelData, const Rect& rect, const std::string& key, DumpMode dumpMode,
                  int flags);
    void DumpTile(const VYKImage& image, const Rect& rect, const std::string& key, DumpMode dumpMode,
                  int flags);

    /// A tile of a mosaic, which becomes an RGBG image of half its size. The phase is a BayerLayout; a
    /// negative one stands for a plain tile.
    void DumpInterlacedTile(const PixelData& pixelData, const Rect& rect, const std::string& key, int phase,
                            DumpMode dumpMode, int flags);

    /// The image from (0, 0) to the end of its last tile, black where it has none. Null when there is nothing
    /// to build.
    std::unique_ptr<PixelData> BuildImage(const std::string& key) const;

    /// Dumps the images whose names are selected, and forgets all tiles. The function makes the name of a
    /// dump from the key.
    void Flush(const std::function<std::string(std::string)>& nameFunction, const DumpManager& dumpManager);

private:
    struct TileEntry
    {
        Rect rect;
        std::shared_ptr<const PixelData> pixelData;
        DumpMode dumpMode;
        int phase;
        int flags;
    };

    void StoreTile(const PixelData& pixelData, const Rect& rect, const std::string& key, int phase,
                   DumpMode dumpMode, int flags);

    std::mutex mutex_;
    std::map<std::string, std::vector<TileEntry>> tiles_;
};

}  // namespace Vyk
