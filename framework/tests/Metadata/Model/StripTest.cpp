/*
 * Checks what stripping takes out of Exif and XMP data, mostly by listing names before and after
 * and comparing the difference. MakeExif and Fill build the samples, which hold entries that must
 * go as well as entries that must stay, and the table test runs each kind of data against them.
 * The other tests cover the time needed for many Photoshop resources and a Photoshop tag that is
 * partly unreadable.
 */
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Strip.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Iptc/IptcBytes.h"
#include "Metadata/Model/StripInternals.h"
#include "Support/LinearTime.h"
#include "Support/LogCapture.h"

#include <algorithm>

#include <gmock/gmock.h>

using namespace Vyk::Metadata;
using namespace Vyk::XmpNamespace;
using DataToStrip = Metadata::DataToStrip;

namespace
{

using Names = std::vector<std::string>;

/// Lists the paths of all properties.
class PathLister : public Vyk::XmpMeta::Visitor
{
public:
    void VisitCompositeProperty(const Vyk::URI&, const std::string& path, int) override
    {
        paths.push_back(path);
    }
    void VisitSimpleProperty(const Vyk::URI&, const std::string& path, const Vyk::Value&) override
    {
        paths.push_back(path);
    }

    Names paths;
};

Names ListXmp(Vyk::XmpMeta& xmp)
{
    PathLister lister;
    xmp.Visit(lister);
    return lister.paths;
}

// Leaves out tags that have no bytes. The callback returns true to keep the enumeration going.
Names ListExif(const VYKExif& exif)
{
    Names paths;
    exif.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
        if (exif.GetTagBytesCount(path) > 0) paths.push_back(path.ToString());
        return true;
    });
    return paths;
}

// Erases from its own copy and keeps the order, so the names expected in a test must follow the
// order of the listing.
Names ListMissing(Names all, const Names& left)
{
    std::erase_if(all, [&left](const std::string& name) { return std::ranges::count(left, name) > 0; });
    return all;
}

const std::string kThumbnailResource = VykTest::Resource(1036, "thumbnail");
const std::string kIptcResource = VykTest::Resource(1028, VykTest::Dataset(2, 90, "Paris"));

Vyk::Exif MakeExif()
{
    Vyk::Exif exif;
    VYKExif& store = *exif.GetInternalExif();
    for (const char* path : {"0:271", "0:274", "0:50727", "1:259", "E:33434", "E:40961", "E:37500", "M:1",
                             "E:40965:1", "0:34853:1", "D:53", "D:52"})
        VykTest::SetBytes(store, path, "12");
    VykTest::SetBytes(
        store, "0:34377",
        VykTest::Resource(1036, "thumbnail") + VykTest::Resource(1028, VykTest::Dataset(2, 90, "Paris")));
    // Splits the bytes of 0:34377 into entries such as 0:34377:1036 and 0:34377:1028:2:90, which
    // the expected lists name.
    ParseIRBAndIPTCTags(store);
    return exif;
}

void Fill(Vyk::XmpMeta& xmp)
{
    xmp.SetProperty(kTiff, "Make", "maker");
    xmp.CreateEmptyArray(kTiff, "WhitePoint", Vyk::XmpMeta::AggregateType::Ordered);
    xmp.AppendArrayItem(kTiff, "WhitePoint");
    xmp.SetProperty(kExif, "ColorSpace", 1);
    // Makes the structure Flash together with its field, so a listing shows two paths for this one
    // call.
    xmp.SetProperty(kExif, "Flash/exif:Fired", true);
    xmp.SetProperty(kAux, "Lens", "50 mm");
    xmp.SetProperty(kXmp, "Rating", 3);
    xmp.SetProperty(kPhotoshop, "City", "Paris");
    xmp.SetProperty(kPlus, "ImageSupplierName", "Ann");
    xmp.SetProperty(kMicrosoftPhoto, "LastKeywordXMP", "cat");
    // Set last but expected right after tiff:Make, because the listing goes namespace by
    // namespace.
    xmp.SetProperty(kTiff, "Artist", "Ann");
}

}  // namespace

TEST(Strip, ManyPhotoshopResourcesGoSoon)
{
    const VykTest::LogCapture log;
    VykTest::ExpectLinearTime(60'000, [](int count) {
        std::string resources = kIptcResource;
        // Starting at 2000 keeps clear of 1028, the one resource that must stay. For a count of
        // 60'000 the numbers end at 61'999, which still fits the two bytes of a resource number.
        for (int number = 2000; number < 2000 + count; ++number)
            resources += VykTest::Resource(number, "x");
        Vyk::Exif exif;
        VYKExif& store = *exif.GetInternalExif();
        VykTest::SetBytes(store, "0:34377", resources);
        ParseIRBAndIPTCTags(store);
        Vyk::XmpMeta xmp;
        EXPECT_TRUE(StripOnlyExif(xmp, store));
        EXPECT_EQ(VykTest::GetBytes(store, "0:34377"), kIptcResource);
    });
}

TEST(Strip, EachKindOfDataGoesFromBothStores)
{
    const VykTest::LogCapture log(Vyk::LogLevel::Info);
    const Vyk::Exif exif = MakeExif();
    Vyk::XmpMeta xmp;
    Fill(xmp);
    struct Case
    {
        DataToStrip data;
        Names exifTags;
        Names xmpProperties;
        std::string photoshopTag;
    };
    // Tags of MakeExif that no row names, such as 0:274 and E:40961, must survive each strip, and
    // so must WhitePoint and ColorSpace in XMP. Some properties belong to two kinds: Artist goes
    // with Exif and with IPTC, LastKeywordXMP with XMP and with IPTC.
    const Case cases[] = {
        {DataToStrip::Exif,
         {"0:271", "0:34377:1036", "E:33434", "E:37500", "M:1", "0:34853:1", "1:259", "D:52"},
         {"tiff:Make", "tiff:Artist", "exif:Flash", "exif:Flash/exif:Fired", "aux:Lens"},
         kIptcResource},
        {DataToStrip::Xmp,
         {},
         {"xmp:Rating", "MicrosoftPhoto:LastKeywordXMP"},
         kThumbnailResource + kIptcResource},
        {DataToStrip::Iptc,
         {"0:34377:1028", "0:34377:1028:2:90"},
         {"tiff:Artist", "photoshop:City", "plus:ImageSupplierName", "MicrosoftPhoto:LastKeywordXMP"},
         kThumbnailResource},
        {DataToStrip(3), {}, {}, kThumbnailResource + kIptcResource},
    };
    for (const Case& c : cases)
    {
        // The comparisons below rely on exif and xmp being left as they were, since each case
        // starts from them again.
        const auto stripped = StripMultioptionMetadata(exif, xmp, {c.data});
        ASSERT_TRUE(stripped);
        const VYKExif& store = *stripped->first->GetInternalExif();
        EXPECT_EQ(ListMissing(ListExif(*exif.GetInternalExif()), ListExif(store)), c.exifTags);
        EXPECT_EQ(ListMissing(ListXmp(xmp), ListXmp(*stripped->second)), c.xmpProperties);
        EXPECT_EQ(VykTest::GetBytes(store, "0:34377"), c.photoshopTag);
    }
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST(Strip, NothingStaysOfPhotoshopDataThatCannotBeRead)
{
    const VykTest::LogCapture log;
    // The unreadable rest must go with either strip, even though it cannot be told what it holds.
    // The thumbnail in front of it survives the IPTC strip alone; the Exif strip removes it too,
    // which leaves nothing.
    for (const std::string& sound : {std::string(), kThumbnailResource})
        for (const auto strip : {StripOnlyExif, StripOnlyIptc})
        {
            Vyk::XmpMeta xmp;
            VYKExifLocal exif;
            VykTest::SetBytes(exif, "0:34377", sound + "8BIM, damaged: Paris");
            EXPECT_TRUE(strip(xmp, exif));
            EXPECT_EQ(VykTest::GetBytes(exif, "0:34377"), strip == StripOnlyIptc ? sound : "");
        }
}
