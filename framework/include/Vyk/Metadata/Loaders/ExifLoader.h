#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class Testable;
class VYKExifPrivateTagGenerator;
class VYKStream;
enum BodyType : std::int32_t;
enum VYKExifFormats : std::int32_t;
enum class LoadMakernote : std::int32_t;

namespace Vyk
{
class Size;
}

/// Reads the metadata of one file format. A format overrides the steps in which it differs.
///
/// Everywhere, filters name the only tags of the TIFF structure that are wanted. They and the cancellation
/// test may be null.
class VYK_API VYKExifLoader
{
public:
    enum class AcceptUnknownBody : std::int32_t
    {
        Yes = 0,
        No = 1,
    };

    virtual ~VYKExifLoader() = default;
    virtual bool IsRawFormat() const = 0;

    /// Parses the TIFF structure where the stream stands, with its maker note, and finds the camera body.
    static bool ParseTiffAndDeduceBody(VYKStream& stream, AcceptUnknownBody acceptUnknownBody,
                                       const std::vector<VYKPropertyID>* filters, VYKExif& exif,
                                       BodyType& body);

protected:
    virtual bool ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                        const std::vector<VYKPropertyID>* filters);

public:
    /// Adds everything that the file tells to the store, and the private tags that follow from it.
    virtual bool LoadExif(VYKExif& exif, VYKStream& stream, LoadMakernote loadMakernote,
                          const std::vector<VYKPropertyID>* filters, const Testable* cancel);

    /// Position of the TIFF structure, which offsets in the metadata count from. Known after loading.
    virtual std::uint64_t GetExifOffset() const { return 0; }

    /// Null for a format without private tags. The flag tells that the maker note is decoded.
    virtual std::unique_ptr<VYKExifPrivateTagGenerator> CreateVYKExifPrivateTagGenerator(
        VYKExif& exif, BodyType body, bool hasMakerNote) const;

    /// The same as LoadExif without the private tags.
    virtual bool LoadBasicExif(VYKExif& exif, VYKStream& stream, LoadMakernote loadMakernote, BodyType& body,
                               const std::vector<VYKPropertyID>* filters, const Testable* cancel,
                               bool& hasMakerNote);

protected:
    /// Whether images of unidentified cameras are loaded too.
    virtual AcceptUnknownBody GetAcceptUnknownBody() const { return AcceptUnknownBody::No; }

    /// Finds the camera body that the store names. False for an unidentified one that the format refuses.
    bool FindBody(const VYKExif& exif, BodyType& body) const;

    /// Parses a TIFF structure in memory. An image whose structure is empty or damaged has no body.
    void ParseEmbeddedTiff(std::string_view tiff, VYKExif& exif, BodyType& body,
                           const std::vector<VYKPropertyID>* filters) const;

    // The steps of LoadBasicExif. Each is asked once; their order is that of LoadBasicExif.

    virtual bool ReadSpecificFormatHeader(VYKStream&) { return true; }
    virtual bool InitializeSpecificFormat(VYKStream&, LoadMakernote) { return true; }

    /// Adds what lies outside of the TIFF structure.
    virtual bool ParseSpecificFormatBinaryTags(VYKStream&, VYKExif&, const std::vector<VYKPropertyID>*,
                                               BodyType)
    {
        return true;
    }

    /// Adds the entries of the Photoshop and IPTC blocks.
    virtual void ParsePhotoshopTags(VYKExif& exif);
    virtual bool ParseXMPData(VYKExif&) { return true; }

    /// Moves the stream to the TIFF structure.
    virtual bool SetStreamOffsetForExif(VYKStream&) { return true; }
};

/// Adds the metadata of a JPEG image that a raw file keeps in a tag. Its maker note is not decoded. False for
/// an image of another camera body, which is added all the same.
VYK_API bool LoadEmbeddedExifFromTag(VYKExif& exif, const std::vector<signed char>& jpeg, BodyType body);

/// A new loader; null for a format without one.
VYK_API std::unique_ptr<VYKExifLoader> GetVYKExifLoaderInstance(VYKExifFormats format);

// These replace what the store holds.

/// Loads the metadata of a file. The path is UTF-8.
VYK_API bool VYKExif_Load(VYKExif* exif, const char* path);
VYK_API bool VYKExif_PartialLoad(VYKExif* exif, VYKStream* stream, VYKExifFormats format,
                                 LoadMakernote loadMakernote, const std::vector<VYKPropertyID>* filters);

/// Records the size of the image, before any crop or resize.
VYK_API bool VYKExif_SetImageDimensions(const Vyk::Size& size, VYKExif& exif);

/// Merges the XMP sidecar of the image file into the XMP of the store. False when there is none.
VYK_API bool VYKExif_LoadXmpSidecarData(VYKExif& exif, const std::string& imagePath);
