#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Correction/Properties/ImageProperty.h>

#include <cstdint>
#include <memory>

enum VYKImageType : std::int32_t
{
    kImageTypeUnknown = 0,
    kImageType8Bits = 1,
    kImageType16Bits = 2,
};

/// A colour space, as calibration files number them. It carries any value.
enum VYKColorSpace : std::int32_t
{
    kCorrectionColorSpaceUnknown = 0,
    kCorrectionColorSpaceDefault = 1,
};

/// An image as the correction engine sees it. Whoever receives one ends it with Delete.
class VYK_API VYKImageBase
{
protected:
    VYKImageBase() = default;
    VYKImageBase(const VYKImageBase&) = default;
    VYKImageBase& operator=(const VYKImageBase&) = default;
    virtual ~VYKImageBase();

public:
    virtual VYKImageType GetVYKImageType() const = 0;
    virtual const VYKImage* GetVYKImagePointer() const = 0;
    virtual VYKImage* GetVYKImagePointer() = 0;

    /// Number of planes.
    virtual unsigned int GetChannelCount() const = 0;
    virtual int GetWidth() const = 0;
    virtual int GetHeight() const = 0;
    virtual bool IsRaw() const = 0;
    virtual bool IsMakerNoteLoaded() const = 0;

    /// Copies the properties, and the pixels if there are any; null when they cannot be copied.
    virtual VYKImageBase* Clone() const = 0;

    /// The same, but null for an image without pixels.
    virtual VYKImageBase* CopyImage() const = 0;
    virtual void Delete() = 0;

    virtual bool GetProperty(VYKPropertyID id, VYKImageProperty& property) const = 0;
    virtual bool SetProperty(const VYKImageProperty& property) = 0;
    virtual unsigned int GetPropertyCount(bool skipPrivate) const = 0;

    /// Writes the private properties too: the array must hold GetPropertyCount(false) of them.
    virtual bool GetAllProperties(VYKImageProperty* properties) const = 0;

    /// Adds all properties to those of the target.
    virtual bool CopyProperties(VYKImageBase* target) const = 0;
};

/// An image in memory.
class VYK_API VYKImageBaseImpl : public VYKImageBase
{
public:
    /// Shares the pixels. They are freed with the last image that shows them, whichever is called their
    /// owner.
    VYKImageBaseImpl(const VYKImage& image, bool /*isOwned*/) : image_(image) {}
    VYKImageBaseImpl(const VYKImageBaseImpl&) = default;
    VYKImageBaseImpl& operator=(const VYKImageBaseImpl&) = default;
    ~VYKImageBaseImpl() override;

    VYKImageType GetVYKImageType() const override;
    const VYKImage* GetVYKImagePointer() const override { return &image_; }
    VYKImage* GetVYKImagePointer() override { return &image_; }
    unsigned int GetChannelCount() const override;
    int GetWidth() const override { return image_.GetWidth(); }
    int GetHeight() const override { return image_.GetHeight(); }
    bool IsRaw() const override;
    bool IsMakerNoteLoaded() const override;
    VYKImageBase* Clone() const override;
    VYKImageBase* CopyImage() const override;
    void Delete() override;
    bool GetProperty(VYKPropertyID id, VYKImageProperty& property) const override;
    bool SetProperty(const VYKImageProperty& property) override;
    unsigned int GetPropertyCount(bool skipPrivate) const override;
    bool GetAllProperties(VYKImageProperty* properties) const override;
    bool CopyProperties(VYKImageBase* target) const override;

private:
    VYKImage image_;
};

struct APIImageDeleter
{
    void operator()(VYKImageBase* image) const { image->Delete(); }
};
using APIImagePtr = std::unique_ptr<VYKImageBase, APIImageDeleter>;

VYK_API VYKImageBase* CopyAPIImage(const VYKImageBase* image);
VYK_API bool CopyAPIImageProperties(VYKImageBase* target, const VYKImageBase* source);
