#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <functional>
#include <iosfwd>
#include <mutex>
#include <set>
#include <string>

namespace Vyk
{

class PixelData;

namespace Lut3D
{
class Storage;
}

/// Receives a dumped image with the target names of the dump manager and the name of the dump. The pixels are
/// valid during the call only.
using DumpCallback = std::function<void(const std::set<std::string>& targetNames, const std::string& name,
                                        const PixelData& pixels)>;

/// Decides which intermediate results are written as files, and where. An object holds the names of the
/// targets that its images are meant for.
class VYK_API DumpManager
{
public:
    enum class DumpImageFormat : std::int32_t
    {
        Tiff = 0,
        Jpeg = 1,
    };

    /// The start of every file name. Set it and the next two before dumps begin.
    static std::string pathSaveImage;
    static bool useTimeStampInSavedImageNames;
    static DumpImageFormat dumpImageFormat;

    /// Hands dumped images to the callback instead of writing them; an empty one ends that. It is called by
    /// one thread at a time, and must change neither the callback nor the target names that it is given.
    static void SetDumpCallback(const DumpCallback& callback);

    /// Dumps whose name the regular expression finds a match in are written. An empty one switches dumps off.
    static void SetSelection(const std::string& selection);
    static void ClearSelection();

    static bool IsDumpEnabled();
    static bool IsDumpAllowedFor(const std::string& name);

    /// Separators of folders in the name become "_": a dump stays where pathSaveImage says.
    static std::string FormatDumpFileName(const std::string& name, const std::string& extension);

    /// The file name of an NPY dump, different each time.
    static std::string GenerateNpyFileName(const std::string& name);

    // Write an NPY file with exactly this path, whatever the selection is. They throw std::runtime_error.

    /// For samples of type 8u, 16s, 16u and 32f.
    static void DumpNumpy(const PixelData& pixelData, const std::string& path);

    /// The file names the table's axes in their order, and keeps its cells in theirs, with the first axis
    /// fastest. NumPy takes the last one for that: cell (i, j, k) of a table a is
    /// a.reshape(a.shape[2::-1] + a.shape[3:])[k, j, i].
    static void DumpNumpy(const Lut3D::Storage& lut, const std::string& path);

    /// Writes what the object's stream operator prints, when the name is selected.
    template <class T>
    static void DumpText(const T& object, const std::string& name, const std::string& extension)
    {
        if (IsDumpAllowedFor(name))
            WriteTextDump([&](std::ostream& stream) { stream << object; }, name, extension);
    }

    void AddTargetName(const std::string& name);
    void RemoveTargetName(const std::string& name);
    bool HaveTargetName(const std::string& name) const;

private:
    friend class TileDumper;

    /// Hands the image to the callback, or writes it when there is none.
    void DeliverImage(const PixelData* pixels, const std::string& name, int flags) const;

    static void WriteTextDump(const std::function<void(std::ostream&)>& print, const std::string& name,
                              const std::string& extension);

    std::set<std::string> targetNames_;
    mutable std::mutex targetNamesMutex_;
};

}  // namespace Vyk
