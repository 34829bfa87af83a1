/*
 * Reads the raw frames of a DNG file into a main image and, when there are several, a list of
 * additional ones. OnLoadWithAdditionalImages opens the stream and makes a FrameReader for one
 * load, which checks the mosaic tags, reads the frames, applies the linearization tables and last
 * converts the samples if asked to. Helpers return false on failure and Require makes an exception
 * of it. Cancelling is an exception too, but the only one that is turned back into a plain false.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/Dng/DngHost.h"
#include "ImageIO/Dng/DngLinearization.h"
#include "ImageIO/Dng/DngLoader.h"
#include "Metadata/DNG/DngFile.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/Tiff/PixelTags.h"

#include <span>
#include <string>

using Vyk::Require;

namespace
{

bool FailLoadRawFrames(const char* text)
{
    return Vyk::FailFmt("VYKImageLoader_VykDNG::LoadRawFrames: {}", text);
}

/// Loads the frames of a file whose metadata is known. Failures and cancelling are exceptions.
class FrameReader
{
public:
    FrameReader(const VYKExif& exif, const Testable* cancel, VYKImage& mainFrame,
                VYKImageLoader::AdditionalImages* otherFrames)
        : exif_(exif),
          host_(cancel),
          mainFrame_(mainFrame),
          otherFrames_(otherFrames),
          loadsOtherFrames_(CountRawFrames(exif) > 1)
    {
    }

    void Load(const dng_info& info, dng_stream& stream, ConvertTo16s convertTo16s)
    {
        const Vyk::DngPropertyID dng(exif_);
        // The first test also guards the dereference in the second. Damaged tags end the load
        // before any pixels are read.
        Require(dng.GetRawIFD() && !HasDamagedMosaicTags(exif_, *dng.GetRawIFD()),
                "!HasDamagedMosaicTags(exif, *dng.GetRawIFD())");
        Require(LoadRawFrames(info, stream),
                "LoadRawFrames(dngHost, dngStream, dngInfo, dngNegative, loadExtraFrames, o_pImage, "
                "o_additionalVYKImages)");
        const auto table = info.GetMainIFD().GetLinearizationTable();
        // An empty table is no failure and leaves the samples as they were read.
        Require(table.empty() || Linearize(table, mainFrame_),
                "ApplyLinearizationInfo(*linearizationInfo, o_pImage)");
        if (loadsOtherFrames_) LinearizeOtherFrames();
        // Comes after all tables, so that these are applied to the samples as the file stores
        // them.
        if (convertTo16s == ConvertTo16s::Yes) ConvertFrames();
    }

private:
    bool LoadRawFrames(const dng_info& info, dng_stream& stream)
    {
        // A null list is accepted for a file with a single frame, which never fills it.
        if (loadsOtherFrames_ && !otherFrames_) return FailLoadRawFrames("o_additionalVYKImages is nullptr.");
        // LinearizeOtherFrames and ConvertFrames go through the whole list, so images left from an
        // earlier load must not stay in it.
        if (loadsOtherFrames_) otherFrames_->clear();
        int count = 0;
        for (const dng_ifd& ifd : info.fIFD)
        {
            // Previews and other IFDs are passed over and do not count as frames.
            if (ifd.fNewSubFileType != sfMainImage) continue;
            if (++count > VYKImageLoader_VykDNG::kMostFrames)
                return FailLoadRawFrames("Unexpected raw frames were found.");
            // When the Exif tells of a single frame, the first raw IFD is loaded and a second one
            // causes only a warning.
            if (!loadsOtherFrames_ && count > 1)
            {
                Vyk::LogWarningFmt("VYKImageLoader_VykDNG::LoadRawFrames: Not all raw frames were loaded.");
                break;
            }
            // The main frame is recognised by the address of its IFD, so GetMainIFD has to return
            // a reference into fIFD and not to a copy.
            if (!LoadFrame(ifd, stream, &ifd == &info.GetMainIFD())) return false;
        }
        // When several frames are expected, 4 or 5 pass, 3 fail here, and a sixth has already
        // failed in the loop.
        return count >= (loadsOtherFrames_ ? VYKImageLoader_VykDNG::kFewestFrames : 1) ||
               FailLoadRawFrames("The number of found rawIFDs is less than it was expected.");
    }

    bool LoadFrame(const dng_ifd& ifd, dng_stream& stream, bool isMainFrame)
    {
        if (!isMainFrame) otherFrames_->push_back(std::make_shared<VYKImageLocal>());
        VYKImage& frame = isMainFrame ? mainFrame_ : *otherFrames_->back();
        if (!ReadStage1ImageFromSpecifiedIfd(host_, stream, ifd, frame))
            return FailLoadRawFrames("dngStage1Image is nullptr.");
        return frame.GetNbChannels() == 1 || FailLoadRawFrames("Each raw frame must have only one channel.");
    }

    bool Linearize(std::span<const std::uint16_t> table, VYKImage& frame)
    {
        // Gives a cancel request the chance to throw before each frame is worked on.
        host_.SniffForAbort();
        return ApplyLinearizationInfo(table, frame);
    }

    /// The camera keeps a table of its own for them. The denoised one, which is the last, needs none.
    void LinearizeOtherFrames()
    {
        // Without values there is no table to apply, which is no failure. The type is checked next
        // because the values are read as 16 bit numbers.
        if (exif_.GetTagValuesCount(Tags::Ravlen::kOtherFrames) == 0) return;
        Require(exif_.GetTagType(Tags::Ravlen::kOtherFrames) == kPropertyTypeShort,
                "VYKPropertyItem_GetType(item) == VYKPropertyType_UnsignedShort");
        const auto table = Vyk::ReadTagValues<std::uint16_t>(exif_, Tags::Ravlen::kOtherFrames);
        // With 4 other frames and the tag present, count is 3 and the frames 0 to 2 are
        // linearized. At least 4 raw frames were accepted and at most one of them is the main one,
        // so the list holds 3 or more and the subtraction cannot wrap.
        const std::size_t count =
            otherFrames_->size() - (exif_.HasTag(Tags::Ravlen::kDenoisedFrameIndex) ? 1 : 0);
        for (std::size_t i = 0; i < count; ++i)
            Require(Linearize(table, *(*otherFrames_)[i]),
                    "ApplyLinearizationInfo(linearizationTable, linearizationTableSize, frame)");
    }

    void ConvertFrames()
    {
        // Not a fallback: when the lookup fails, Require ends the load.
        unsigned int precision = 12;
        Require(Vyk::GetDNGNativePrecision(Vyk::DngPropertyID(exif_), GetBodyType(&exif_), precision),
                "Vyk::GetDNGNativePrecision(exifToAttach, bodyType, rawPrecision)");
        const auto convert = [&](VYKImage& frame) {
            host_.SniffForAbort();
            Require(ConvertBufferFromAnyTo16s(frame, precision),
                    "ConvertBufferFromAnyTo16s(frame, rawPrecision)");
        };
        convert(mainFrame_);
        // With a single frame the list may be null or hold images of the caller, so it is left
        // alone.
        if (!loadsOtherFrames_) return;
        for (const auto& frame : *otherFrames_)
            convert(*frame);
    }

    const VYKExif& exif_;
    dng_vyk_host host_;
    VYKImage& mainFrame_;
    VYKImageLoader::AdditionalImages* otherFrames_;
    // Follows from the Exif before any IFD is visited. LoadRawFrames then checks the frames it
    // finds against it.
    bool loadsOtherFrames_;
};

}  // namespace

bool VYKImageLoader_VykDNG::OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream,
                                                       const VYKExif& exif, ConvertTo16s convertTo16s,
                                                       const Testable* cancel,
                                                       AdditionalImages* additionalImages)
{
    Vyk::DNGHighLevelWrapper dng(stream);
    const auto load = [&](const dng_info& info, dng_stream& dngStream) {
        try
        {
            FrameReader(exif, cancel, image, additionalImages).Load(info, dngStream, convertTo16s);
            return true;
        }
        catch (const dng_exception& error)
        {
            if (error.ErrorCode() == dng_error_user_canceled) return false;
            // Rethrown to Execute, which runs this function.
            throw;
        }
    };
    // When Execute gives no value, the load counts as failed.
    return dng.IsOpen() && dng.Execute(load).value_or(false);
}
