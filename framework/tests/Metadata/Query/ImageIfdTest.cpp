/*
 * Tests which directory of a file is chosen as the main image, the screennail or the thumbnail.
 * MakeExif turns a list of descriptions into a store, the first as the main directory and the rest
 * as its sub-directories. Find gives the path of the chosen directory as text, or "none". The
 * choice depends on the subfile type, the size, the compression and whether there is a CFA
 * pattern, and for enhanced images on a feature toggle.
 */
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Metadata/Exif/TagSetters.h>
#include <Vyk/Metadata/Query/ImageIfd.h>

#include <gtest/gtest.h>

namespace
{

// The tags that the search looks at, for one directory.
struct Ifd
{
    std::uint32_t subfileType;
    std::uint32_t width;
    std::uint32_t height;
    std::uint16_t compression = 1;
    bool hasCfaPattern = false;
};

/// The first one is the main directory, the others its sub-directories.
VYKExifLocal MakeExif(const std::vector<Ifd>& ifds)
{
    VYKExifLocal exif;
    // The list must not be empty, or the size would wrap around. The offsets stay 0, as just their
    // number matters here.
    const std::vector<std::uint32_t> offsets(ifds.size() - 1);
    if (!offsets.empty()) AddValueToExif(exif, {0, 330}, offsets.data(), offsets.size(), "SubIFDs");
    for (std::size_t i = 0; i < ifds.size(); ++i)
    {
        // Entry 1 becomes 0:330:0, the first sub-directory.
        const VYKPropertyID path = i == 0 ? VYKPropertyID{0} : VYKPropertyID{0, 330, static_cast<int>(i) - 1};
        AddValueToExif(exif, path + 254, &ifds[i].subfileType, 1, "type");
        AddValueToExif(exif, path + 256, &ifds[i].width, 1, "width");
        AddValueToExif(exif, path + 257, &ifds[i].height, 1, "height");
        AddValueToExif(exif, path + 259, &ifds[i].compression, 1, "compression");
        if (ifds[i].hasCfaPattern) exif.SetRawTagValue(path + 33422, kPropertyTypeByte, {0, 1, 1, 2});
    }
    return exif;
}

std::string Find(const VYKExif& exif, IFDImageType type)
{
    const auto path = FindImageIFD(exif, type);
    return path ? path->ToString() : "none";
}

}  // namespace

TEST(ImageIfd, ImagesAreFoundByKindAndSize)
{
    const Ifd thumbnail{1, 256, 171};
    const Ifd raw{0, 6000, 4000, 7, true};
    struct Case
    {
        std::vector<Ifd> ifds;
        const char* main;
        const char* screennail;
        const char* thumbnail;
    };
    // A CFA pattern beats size: 4000 x 3000 with one wins over 8000 x 6000 without, in either
    // order. Otherwise the larger image wins, even by one column. 80000 x 60000 makes
    // 4,800,000,000 pixels, more than 32 bits hold. One reduced image of 1000 x 600 can be both
    // screennail and thumbnail, but 256 x 171 is too small for a screennail. Subfile type 4 and a
    // reduced image with compression 8 match no kind.
    const Case cases[] = {
        {{thumbnail, raw, {1, 1024, 683, 7}}, "0:330:0", "0:330:1", "0"},
        {{thumbnail, raw}, "0:330:0", "none", "0"},
        {{{1, 1000, 600}}, "none", "0", "0"},
        {{{0, 8000, 6000}, {0, 4000, 3000, 1, true}}, "0:330:0", "none", "none"},
        {{{0, 4000, 3000, 1, true}, {0, 8000, 6000}}, "0", "none", "none"},
        {{{0, 4000, 3000}, {0, 4000, 3000}, {0, 4001, 3000}}, "0:330:1", "none", "none"},
        {{{0, 80000, 60000}, {0, 100, 100}}, "0", "none", "none"},
        {{{4, 4000, 3000}, {1, 1000, 600, 8}}, "none", "none", "none"},
    };
    for (const Case& c : cases)
    {
        const VYKExifLocal exif = MakeExif(c.ifds);
        EXPECT_EQ(Find(exif, IFDImageType::Main), c.main);
        EXPECT_EQ(Find(exif, IFDImageType::Screennail), c.screennail);
        EXPECT_EQ(Find(exif, IFDImageType::Thumbnail), c.thumbnail);
        // A value outside the known kinds finds nothing.
        EXPECT_EQ(Find(exif, IFDImageType{3}), "none");
    }
    VYKPropertyID path{7};
    EXPECT_FALSE(GetMainImageIFD(VYKExifLocal(), path));
    // When no image is found, the path of the caller is left as it was.
    EXPECT_EQ(path, VYKPropertyID{7});
}

TEST(ImageIfd, EnhancedImagesAreUsedOnDemand)
{
    // The last directory, with type 16, is the enhanced image. It is much smaller and has no CFA
    // pattern, so once enabled it wins by its type alone.
    const VYKExifLocal exif = MakeExif({{1, 256, 171}, {0, 6000, 4000, 7, true}, {16, 600, 400}});
    EXPECT_EQ(Find(exif, IFDImageType::Main), "0:330:0");
    Vyk::FeatureToggles::Enable(Vyk::FeatureToggles::Key::SupportEnhancedDNG);
    EXPECT_EQ(Find(exif, IFDImageType::Main), "0:330:1");
    // The toggle outlives this test, so it is switched off again for those that follow.
    Vyk::FeatureToggles::Disable(Vyk::FeatureToggles::Key::SupportEnhancedDNG);
}
