/*
 * Loads one image, prints what it is, and saves it under the format that the output's name asks
 * for. The entry point checks the arguments before it starts the framework, then Convert loads,
 * describes and saves in that order and stops at the first failure. Descriptions go to standard
 * output and errors to standard error. The exit code is 0 for success, 1 for a failed conversion
 * and 2 for wrong usage.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/ImageSupport.h>

#include <array>
#include <exception>
#include <filesystem>
#include <iostream>

namespace
{

void Describe(const std::string& path, const Vyk::Image& image)
{
    using Vyk::Exif;
    const auto exif = image.GetExif();
    const auto tag = [&](const char* key) { return exif->GetDescriptionForKey(key); };
    std::cout << GetFormatMimeType(Vyk::GetFileFormat(path)) << ", " << image.Width() << " x "
              << image.Height() << ", " << image.GetSampleType() << ", " << image.GetSampleLayout() << '\n'
              << tag(Exif::kMetaDataMakerKey) << ' ' << tag(Exif::kMetaDataModelKey) << ", "
              << tag(Exif::kMetaDataDateTimeOriginalKey) << '\n'
              << image.GetColorSpace().GetDescription() << '\n';
}

bool Save(const Vyk::Image& image, const std::string& path, Vyk::FileFormat format, Vyk::ImageStatus& status)
{
    // What users changed in a raw file is in its XMP only. Other programs also read these places.
    using namespace Vyk::Metadata;
    constexpr std::array kPlaces{Location::Exif, Location::BinaryIPTC};
    // All writable tags of the source are passed as updates, with the places that should receive
    // them.
    const auto metadata = Metadata::CreateUpdatedMetadata(
        *image.GetMetadata(), {}, {}, image.GetMetadata()->GetAllWritableTagItems(), kPlaces);
    if (!metadata) return false;
    // Whatever is not JPEG is saved as TIFF, which relies on the check of the format at the start
    // of the program.
    return format == Vyk::FileFormat::Jpeg ? image.SaveAsJPEG(path, *metadata, {}, &status, nullptr)
                                           : image.SaveAsTIFF(path, *metadata, {}, &status, nullptr);
}

bool Convert(const std::string& input, const std::string& output, Vyk::FileFormat format)
{
    if (!std::filesystem::exists(input))
    {
        std::cerr << input << " does not exist\n";
        return false;
    }

    // The library logs why it fails, to standard error by default, so the status is not printed again.
    Vyk::ImageStatus status;
    const Vyk::SharedPtr image(Vyk::LoadFullImage(input, Vyk::ExifLoadingOptionsFull(), &status, nullptr));
    if (image) Describe(input, *image);
    // The order matters: Save gets a reference to the image, so a null one has to end the
    // expression first.
    if (!image || !Save(*image, output, format, status)) return false;
    // file_size throws if it cannot read the file, and the handler at the end then reports that
    // and gives 1.
    std::cout << output << ", " << std::filesystem::file_size(output) << " bytes\n";
    return true;
}

}  // namespace

/// Converts an image into a JPEG or TIFF file, with its metadata and colour profile.
int main(int argc, char** argv)
{
    // A wrong number of arguments also becomes Unknown, so one test covers both mistakes, and
    // argv[2] is read only when it exists. The output may not exist yet, so only its path can tell
    // the format.
    const Vyk::FileFormat format = argc == 3 ? Vyk::GetFileFormatFromPath(argv[2]) : Vyk::FileFormat::Unknown;
    if (format != Vyk::FileFormat::Jpeg && format != Vyk::FileFormat::Tiff)
    {
        std::cerr << "usage: vyk_convert <input> <output.jpg|.tif>\n";
        return 2;
    }
    try
    {
        const Vyk::ScopedFramework framework;
        const bool isConverted = Convert(argv[1], argv[2], format);
        // Runs while the framework still lives, but after Convert has let go of its image. If it
        // throws, the exit code is 1 even though the output was written.
        Vyk::ScopedFramework::SanityChecksOnClosure_throws();
        return isConverted ? 0 : 1;
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
