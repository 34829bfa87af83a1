#pragma once

#include <Vyk/Correction/Properties/PropertySource.h>

#include <map>

class VYKExif;
class VYKImageBase;

/// "API": id 0 is the version of the correction engine as a decimal number.
class VYK_API PropertySource_API : public vykFoundation::PropertySource
{
public:
    PropertySource_API();

    bool IsAvailable() const override { return true; }
    RESULT GetProperty(const std::string& id, vykFoundation::Property& property) const override;

private:
    std::map<std::string, vykFoundation::Property> properties_;
};

// The next three read the metadata when they are asked, so it must outlive them. It may be null.

/// "EXIF": the id is a tag number.
class VYK_API PropertySource_Exif : public vykFoundation::PropertySource
{
public:
    explicit PropertySource_Exif(const VYKExif* exif) : exif_(exif) {}
    explicit PropertySource_Exif(const VYKImageBase* image);

    bool IsAvailable() const override;
    RESULT GetProperty(const std::string& id, vykFoundation::Property& property) const override;

private:
    const VYKExif* exif_;
};

/// "EXIFMakerNote": the id is a path, whole or from the maker note on. It may end in the index of an element.
class VYK_API PropertySource_ExifMakerNote : public vykFoundation::PropertySource
{
public:
    explicit PropertySource_ExifMakerNote(const VYKExif* exif) : exif_(exif) {}
    explicit PropertySource_ExifMakerNote(const VYKImageBase* image);

    bool IsAvailable() const override;
    RESULT GetProperty(const std::string& id, vykFoundation::Property& property) const override;

private:
    const VYKExif* exif_;
};

/// "PrivateTag": the id is the number of a tag that the framework generated.
class VYK_API PropertySource_PrivateTag : public vykFoundation::PropertySource
{
public:
    explicit PropertySource_PrivateTag(const VYKExif* exif) : exif_(exif) {}
    explicit PropertySource_PrivateTag(const VYKImageBase* image);

    bool IsAvailable() const override;
    RESULT GetProperty(const std::string& id, vykFoundation::Property& property) const override;

private:
    const VYKExif* exif_;
};

/// "Image": 0 width, 1 height, 3 compressed bits per pixel, 4 always 0, 5 file size, 6 mean luminance,
/// 7 largest noise, 8 raw type, 9 whether the maker note is loaded.
class VYK_API PropertySource_Image : public vykFoundation::PropertySource
{
public:
    PropertySource_Image(const VYKExif* exif, std::uint32_t width, std::uint32_t height);

    /// Here 8 is 0 or 1, and 3, 6 and 7 exist only when the image has them.
    explicit PropertySource_Image(const VYKImageBase* image);

    bool IsAvailable() const override { return !properties_.empty(); }
    RESULT GetProperty(const std::string& id, vykFoundation::Property& property) const override;

private:
    void Add(const char* id, float number);

    std::map<std::string, vykFoundation::Property> properties_;
};

/// "User": the id is the number of a bit of the mask.
class VYK_API PropertySource_User : public vykFoundation::PropertySource
{
public:
    explicit PropertySource_User(const std::uint32_t& mask) : mask_(mask) {}

    bool IsAvailable() const override { return true; }
    RESULT GetProperty(const std::string& id, vykFoundation::Property& property) const override;

private:
    std::uint32_t mask_;
};
