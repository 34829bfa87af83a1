#include <Vyk/Core/Image.h>
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadImage.h>

/// Converts an image, though this program has symbols of its own for the library's classes outside of
/// namespaces. Only data that a host may write is one for both.
int main(int, char** argv)
{
    Vyk::DumpManager::pathSaveImage = "mine";
    if (!Vyk::DumpManager::FormatDumpFileName("a", "txt").starts_with("mine")) return 2;
    const Vyk::ScopedFramework framework;
    const Vyk::SharedPtr image(Vyk::LoadFullImage(argv[1], Vyk::ExifLoadingOptionsFull(), nullptr, nullptr));
    return image && image->SaveAsTIFF(argv[2], *image->GetMetadata(), {}, nullptr, nullptr) ? 0 : 1;
}
