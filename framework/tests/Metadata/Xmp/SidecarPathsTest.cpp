/*
 * Checks how the path of a sidecar is derived from that of an image, and which of several existing
 * sidecars is chosen.
 */
#include <Vyk/Metadata/Xmp/SidecarPaths.h>

#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk::XmpHelpers;

TEST(SidecarPathsTest, DefaultPathReplacesTheLastExtension)
{
    EXPECT_EQ(DefaultSideCarForImagePath("dir/a.b.c"), "dir/a.b.xmp");
    // The dot in the directory name does not count as the start of an extension.
    EXPECT_EQ(DefaultSideCarForImagePath("/x.y/IMG"), "/x.y/IMG.xmp");
    EXPECT_EQ(DefaultSideCarForImagePath("IMG_7.CR3"), "IMG_7.xmp");
}

TEST(SidecarPathsTest, FindsTheSidecarInItsOrderOfPreference)
{
    VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string image = folder.File("photo.jpg");
    std::string sidecar = "old";
    EXPECT_FALSE(FindSideCarForImagePath(image, sidecar));
    // A failed search leaves the caller's path untouched.
    EXPECT_EQ(sidecar, "old");

    // The names come in rising order of preference and the files pile up, so each new one has to
    // win over those before it.
    for (const char* name : {"photo.jpg.XMP", "photo.XmP", "photo.xmp"})
    {
        VykTest::WriteFile(folder.File(name), "x");
        EXPECT_TRUE(FindSideCarForImagePath(image, sidecar));
        EXPECT_EQ(sidecar, folder.File(name));
    }
    EXPECT_EQ(log.Lines().back(),
              "WARNING Vyk::XmpHelpers::FindSideCarForImagePath: Several XMP sidecars found. " +
                  folder.File("photo.xmp") + " be used.");
    // The first round finds a single file and logs nothing; the two later rounds warn once each.
    EXPECT_EQ(log.Lines().size(), 2u);
}
