/*
 * Declares the generator that fills the private tags of DNG images. The constructor takes the
 * white balance and Panasonic tags found beforehand, and SetRawTags, called through the base class
 * interface, runs the private steps over them and the shared metadata.
 */
#pragma once

#include <Vyk/Foundation/Math/Rational.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/MakerNotes/PanasonicRawTags.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Metadata/Loaders/PrivateTagGenerator.h"

#include <array>
#include <optional>

class VYKExifPrivateTagGenerator_DNG : public VYKExifPrivateTagGenerator
{
public:
    using WhiteBalance = std::optional<std::array<Vyk::Rational_T<unsigned int>, 3>>;

    VYKExifPrivateTagGenerator_DNG(VYKExif& exif, BodyType body, bool hasMakerNote,
                                   const WhiteBalance& whiteBalance,
                                   const std::optional<PanasonicRawTags>& panasonicTags)
        : VYKExifPrivateTagGenerator(exif, body, hasMakerNote),
          dng_(exif),
          whiteBalance_(whiteBalance),
          panasonicTags_(panasonicTags)
    {
    }

protected:
    /* A fixed answer; the type found by GetDNGFormatType is stored separately by SetRawTags. */
    RawType GetFormatRawType() const override { return kRawDNGBayer; }
    bool SetMakerNoteTags(VYKExif& destination) const override;
    bool SetRawTags() override;
    /* Hook for derived classes. It runs as the last step of SetRawTags, after all others
       succeeded, and false makes the whole call fail. */
    virtual bool SetExtraRawTags() { return true; }

private:
    std::optional<RawType> GetDNGFormatType() const;
    bool UpdateCropMargin();
    bool SetRawTagsBayer();
    bool SetRawTagsXtrans();
    bool SetPrecision();
    bool SetDNGWhiteBalanceScales();
    bool SetDNGBlackLevels();
    bool SetFujiDynamicRange();

    Vyk::DngPropertyID dng_;
    /* When empty, the existing scales stay untouched. */
    WhiteBalance whiteBalance_;
    std::optional<PanasonicRawTags> panasonicTags_;
};
