#pragma once

#include <Vyk/Foundation/Export.h>

#include <functional>
#include <iosfwd>
#include <string>

namespace Vyk
{

class PixelData;

namespace Lut3D
{
class Storage;
}

/// Decides which intermediate results are written as files, and where.
class VYK_API DumpManager
{
public:
    /// The start of every file name. Set it and the next before dumps begin.
    static std::string pathSaveImage;
    static bool useTimeStampInSavedImageNames;

    /// Dumps whose name the regular expression finds a match in are written. An empty one switches dumps off.
    static void SetSelection(const std::string& selection);
    static void ClearSelection();

    static bool IsDumpEnabled();
    static bool IsDumpAllowedFor(const std::string& name);

    static std::string FormatDumpFileName(const std::string& name, const std::string& extension);

    /// The file name of an NPY dump, different each time.
    static std::string GenerateNpyFileName(const std::string& name);

    // Write an NPY file with exactly this path, whatever the selection is. They throw std::runtime_error.

    /// For samples of type 8u, 16s, 16u and 32f.
    static void DumpNumpy(const PixelData& pixelData, const std::string& path);
    static void DumpNumpy(const Lut3D::Storage& lut, const std::string& path);

    /// Writes what the object's stream operator prints, when the name is selected.
    template <class T>
    static void DumpText(const T& object, const std::string& name, const std::string& extension)
    {
        if (IsDumpAllowedFor(name))
            WriteTextDump([&](std::ostream& stream) { stream << object; }, name, extension);
    }

private:
    static void WriteTextDump(const std::function<void(std::ostream&)>& print, const std::string& name,
                              const std::string& extension);
};

}  // namespace Vyk
