/*
 * Checks which XMP sidecar belongs to an image and what happens to the image's metadata when it is
 * merged in. The helpers write a sidecar with a headline and report which headline the image ends
 * up with, so an empty result means that no sidecar was taken. The remaining tests cover the merge
 * itself, where the sidecar wins over the embedded packet and can also remove properties from it,
 * and the saving of new sidecars next to other images of the same stem.
 */
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Xmp/SidecarMerge.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <filesystem>

#include <gtest/gtest.h>

namespace
{

using Vyk::XmpMeta;
using namespace Vyk::XmpNamespace;

// Without an extension the sidecar names no owner, and the choice then depends on the neighbouring
// files.
void SaveSidecar(const std::string& path, const char* title, const char* extension = nullptr)
{
    XmpMeta packet;
    packet.SetProperty(kPhotoshop, "Headline", title);
    if (extension) packet.SetProperty(kPhotoshop, "SidecarForExtension", extension);
    EXPECT_TRUE(packet.SaveToXMPFile(path));
}

std::string Read(const VYKExif& exif, const char* name)
{
    Vyk::Value value;
    // The result is not checked: a missing property leaves the value at its default, which the
    // tests expect to read as an empty text.
    XmpMeta::CreateFromExifOrEmpty(exif)->GetProperty(kPhotoshop, name, Vyk::ValueType::String, value);
    return value.AsCStr();
}

/// The headline that the image gets; empty when no sidecar belongs to it.
std::string Load(const std::string& imagePath)
{
    VYKExifLocal exif;
    const bool isLoaded = VYKExif_LoadXmpSidecarData(exif, imagePath);
    // Tag 700 of the first directory holds the XMP packet. As the metadata starts empty, the tag
    // may be there only if a sidecar was loaded.
    EXPECT_EQ(isLoaded, exif.HasTag({0, 700}));
    return Read(exif, "Headline");
}

TEST(SidecarMerge, WinsOverTheEmbeddedPacket)
{
    const VykTest::TemporaryFolder folder;
    SaveSidecar(folder.File("a.xmp"), "new");
    VYKExifLocal exif;
    XmpMeta embedded;
    embedded.SetProperty(kPhotoshop, "Headline", "old");
    embedded.SetProperty(kPhotoshop, "City", "Rome");
    embedded.SaveToExif(&exif);
    // The image file itself does not exist here; its path is enough to find a.xmp.
    EXPECT_TRUE(VYKExif_LoadXmpSidecarData(exif, folder.File("a.CR2")));
    EXPECT_EQ(Read(exif, "Headline"), "new");
    EXPECT_EQ(Read(exif, "City"), "Rome");
}

TEST(SidecarMerge, RemovesWhatTheSidecarListsAsRemoved)
{
    const VykTest::TemporaryFolder folder;
    VYKExifLocal exif;
    XmpMeta embedded;
    for (const char* name : {"Headline", "City", "State"})
        embedded.SetProperty(kPhotoshop, name, "old");
    embedded.SaveToExif(&exif);
    XmpMeta sidecar;
    sidecar.SetProperty(kPhotoshop, "City", "new");
    RemovedProperties removed;
    // Headline and State are in the embedded packet but not in the sidecar, so they count as
    // removed. City only changes.
    ListRemovedXmp(embedded, sidecar, removed);
    EXPECT_TRUE(SetRemovedProperties(removed, sidecar));
    // Another program writes one of them again.
    sidecar.SetProperty(kPhotoshop, "State", "newer");
    EXPECT_TRUE(sidecar.SaveToXMPFile(folder.File("a.xmp")));
    EXPECT_TRUE(VYKExif_LoadXmpSidecarData(exif, folder.File("a.CR2")));
    // Headline is gone and adds nothing, City gives "new" and State gives "newer". A property
    // present in the sidecar thus wins over its entry in the list.
    EXPECT_EQ(Read(exif, "Headline") + Read(exif, "City") + Read(exif, "State"), "newnewer");
    // The list serves the merge only and must not be carried into the image.
    EXPECT_FALSE(XmpMeta::CreateFromExifOrEmpty(exif)->UsesNameSpace(kVyk));
}

TEST(SidecarMerge, LeavesNoCopyForWindowsOfWhatItReplaces)
{
    const VykTest::TemporaryFolder folder;
    for (const auto& [title, hasCopy] : {std::pair("Dusk", true), std::pair("Night", false)})
    {
        VYKExifLocal exif;
        // Tag 40091 is the title that Windows reads, stored as UTF-16 with a closing zero. It may
        // stay while it agrees with the merged title, and has to go once the sidecar says "Night".
        ASSERT_TRUE(
            exif.SetRawTagValue({0, 40091}, kPropertyTypeByte, {'D', 0, 'u', 0, 's', 0, 'k', 0, 0, 0}));
        XmpMeta embedded;
        embedded.SetProperty(kPhotoshop, "Title", "Dusk");
        embedded.SaveToExif(&exif);
        XmpMeta sidecar;
        sidecar.SetProperty(kPhotoshop, "Title", title);
        ASSERT_TRUE(sidecar.SaveToXMPFile(folder.File("a.xmp")));
        EXPECT_TRUE(VYKExif_LoadXmpSidecarData(exif, folder.File("a.CR2")));
        EXPECT_EQ(exif.HasTag({0, 40091}), hasCopy) << title;
    }
}

TEST(SidecarMerge, TakesOnlyTheSidecarOfTheImage)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    EXPECT_EQ(Load(folder.File("a.jpg")), "");

    // A sidecar that names no owner belongs to the image alone, and else to the raw file.
    SaveSidecar(folder.File("a.xmp"), "plain");
    EXPECT_EQ(Load(folder.File("a.jpg")), "plain");
    // An empty raw file is enough to change the owner, as the same a.xmp now goes to the CR3 and
    // no longer to the JPEG.
    VykTest::WriteFile(folder.File("a.CR3"), "");
    EXPECT_EQ(Load(folder.File("a.jpg")), "");
    EXPECT_EQ(Load(folder.File("a.CR3")), "plain");

    // A named owner outweighs the raw file beside it, and its case does not matter: "JPG" fits
    // a.jpg.
    SaveSidecar(folder.File("a.xmp"), "for jpg", "JPG");
    EXPECT_EQ(Load(folder.File("a.jpg")), "for jpg");
    EXPECT_EQ(Load(folder.File("a.CR3")), "");

    // A sidecar with the full file name belongs to that image even though its extension entry says
    // otherwise.
    SaveSidecar(folder.File("a.CR3.xmp"), "for raw", "other");
    EXPECT_EQ(Load(folder.File("a.CR3")), "for raw");

    VykTest::WriteFile(folder.File("a.CR3.xmp"), "<damaged");
    EXPECT_EQ(Load(folder.File("a.CR3")), "");
}

TEST(SidecarMerge, ANewSidecarBelongsToItsImageAlone)
{
    const VykTest::TemporaryFolder folder;
    XmpMeta packet;
    // The PNG is saved while it stands alone, and the raw file of the same stem comes later. It
    // must not take over the sidecar of the PNG.
    for (const char* name : {"a.png", "a.CR2"})
    {
        VykTest::WriteFile(folder.File(name), "");
        packet.SetProperty(kPhotoshop, "Headline", name);
        EXPECT_TRUE(packet.SaveToImageFile(folder.File(name)));
    }
    EXPECT_EQ(Load(folder.File("a.png")), "a.png");
    EXPECT_EQ(Load(folder.File("a.CR2")), "a.CR2");

    // What was removed from a neighbour is none of its business.
    XmpMeta sidecar;
    // This b.xmp belongs to a DNG, so saving the CR2 has to write b.CR2.xmp and must not copy the
    // list of removed properties into it.
    sidecar.SetProperty(kPhotoshop, "SidecarForExtension", "dng");
    EXPECT_TRUE(SetRemovedProperties({"city"}, sidecar));
    EXPECT_TRUE(sidecar.SaveToXMPFile(folder.File("b.xmp")));
    VykTest::WriteFile(folder.File("b.CR2"), "");
    EXPECT_TRUE(packet.SaveToImageFile(folder.File("b.CR2")));
    XmpMeta written;
    written.LoadFromXMPFile(folder.File("b.CR2.xmp"), nullptr);
    EXPECT_TRUE(GetRemovedProperties(written).empty());
}

TEST(SidecarMerge, LeavesASidecarWithoutOwnerToTheImageThatNeedsIt)
{
    // The flag tells whether the image still gets the ownerless sidecar when the other file lies
    // beside it. For example, a.dng loses it to a.X3F but keeps it beside a.jpg.
    const struct
    {
        const char* image;
        const char* other;
        bool belongsToImage;
    } cases[] = {
        {"a.JPG", "a.DNG", false},     {"a.tif", "a.heic", false},      {"a.jpeg", "a.Iiq", false},
        {"a.jfif", "a.CR2", false},    {"a.4rw", "a.nef", false},       {"a.dng", "a.X3F", false},
        {"a.DNG", "a.HEIC", true},     {"a.DNG", "a.jpg", true},        {"a.RAW", "a.cr2", true},
        {"a.jpg", "a.tif", true},      {"a.jpg", "b.dng", true},        {"a.jpg", "a.4rw", false},
        {"a.4rw", "a.dng", true},      {"a.dng.jpg", "a.dng", false},   {"a.tif.jpg", "a.tif", false},
        {"a.iiq.tif", "a.iiq", false}, {"a.2.jpg", "a.2", true},        {"a.png", "a.cr2", false},
        {"a.PNG", "a.heic", false},    {"a.bmp", "a.NEF", false},       {"a.png", "a.jpg", true},
        {"a.png", "a1.cr2", true},     {"\xE9.png", "\xE9.cr2", false},
    };
    for (const auto& [image, other, belongsToImage] : cases)
    {
        // A new folder for each case keeps the files of earlier cases from counting as neighbours.
        const VykTest::TemporaryFolder folder;
        // Only the last extension is replaced, so a.dng.jpg looks for a.dng.xmp, which is also the
        // full-name sidecar of a.dng.
        SaveSidecar(folder.File(std::filesystem::path(image).replace_extension("xmp")), "plain");
        VykTest::WriteFile(folder.File(image), "");
        VykTest::WriteFile(folder.File(other), "");
        EXPECT_EQ(Load(folder.File(image)), belongsToImage ? "plain" : "") << image << " beside " << other;
    }
}

}  // namespace
