#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include <string>
#include <utility>

class VYKExif;

/// What a VykBayer file tells about its raw data beside the metadata. It travels in a private tag.
class VYK_API VykBayerSideData
{
public:
    VykBayerSideData() = default;
    VykBayerSideData(Vyk::Dictionary dictionary, std::string rootFolderPath)
        : dictionary_(std::move(dictionary)), rootFolderPath_(std::move(rootFolderPath))
    {
    }

    const Vyk::Dictionary& GetDictionary() const { return dictionary_; }

    /// An image without side data gives an empty record.
    bool LoadFrom(const VYKExif& exif);
    bool WriteTo(VYKExif& exif) const;

    /// The full path of a file that the dictionary names.
    std::string ResolvePath(const std::string& path) const;

private:
    Vyk::Dictionary dictionary_;
    std::string rootFolderPath_;  ///< UTF-8
};
