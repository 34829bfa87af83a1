/*
 * Tests which file formats and extensions belong to a purpose of loading or export, and how the
 * values involved are printed. The lists are compared without regard to order. One of them depends
 * on a feature toggle that the whole program shares, so the test that enables it has to disable it
 * again.
 */
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/ImageSupport.h>

#include <sstream>

#include <gmock/gmock.h>

using namespace Vyk;
using testing::UnorderedElementsAre;

namespace
{

// Inserting into a temporary stream gives back the same type of stream, so the text can be taken
// in one expression.
std::string Print(const auto& value) { return (std::ostringstream() << value).str(); }

}  // namespace

TEST(ImagePurposes, ListFormatsAndExtensions)
{
    // Several purposes give the union of their formats, with each format once.
    EXPECT_THAT(ListFileFormatForLoading({LoadingType::LinearDng, LoadingType::Watermark}),
                UnorderedElementsAre(FileFormat::Dng, FileFormat::Jpeg, FileFormat::Tiff, FileFormat::Png));
    EXPECT_THAT(ListExtensionsForLoading({LoadingType::Raw}),
                UnorderedElementsAre("cr2", "cr3", "crw", "nef", "mrw", "arw", "raf", "pef", "orf", "ori",
                                     "rw2", "nrw", "srw", "rwl", "3fr", "dng", "vyk", "4rw"));
    EXPECT_THAT(ListExtensionsForExport({ExportType::Jpeg, ExportType::Tiff}),
                UnorderedElementsAre("jpg", "jpeg", "jpe", "tif", "tiff"));
    // No purpose gives an empty list, not all extensions.
    EXPECT_THAT(ListExtensionsForLoading({}), UnorderedElementsAre());
}

TEST(ImagePurposes, TakeTestFormatsOnlyInTests)
{
    const std::unordered_set rgb{LoadingType::Rgb};
    // PNG is missing here, although the list for watermarks above has it without the toggle.
    EXPECT_THAT(ListFileFormatForLoading(rgb), UnorderedElementsAre(FileFormat::Jpeg, FileFormat::Tiff));
    FeatureToggles::Enable(FeatureToggles::Key::ActivatePrivateTestingFormat);
    EXPECT_THAT(ListFileFormatForLoading(rgb),
                UnorderedElementsAre(FileFormat::Jpeg, FileFormat::Tiff, FileFormat::VykMultiImages,
                                     FileFormat::Png));
    // Left enabled, the toggle would add two formats to the lists of later tests.
    FeatureToggles::Disable(FeatureToggles::Key::ActivatePrivateTestingFormat);
}

TEST(ImagePurposes, PathsTellTheFormat)
{
    EXPECT_EQ(GetFileFormatFromPath(""), FileFormat::Unknown);
    // The dot belongs to a directory; the last part of the path has no extension.
    EXPECT_EQ(GetFileFormatFromPath("/a.jpg/image"), FileFormat::Unknown);
    // The case of the extension does not matter.
    EXPECT_EQ(GetFileFormatFromPath("/a/image.NEF"), FileFormat::Nef);
}

TEST(ImagePurposes, HaveNames)
{
    // The two sets are printed differently: this one has two blanks before the closing brace, the
    // next has one.
    EXPECT_EQ(Print(std::unordered_set{LoadingType::HDR32float}), "loadingTypes={ HDR32float  }");
    EXPECT_EQ(Print(std::unordered_set{ExportType::Dng}), "exportType={ Dng }");
    EXPECT_EQ(Print(ImageFormatStatus::InvalidSampleLayout), "InvalidSampleLayout");
    // Values outside the enumerations print nothing, neither a number nor a placeholder.
    EXPECT_EQ(Print(ImageFormatStatus{14}) + Print(LoadingType{-1}) + Print(ExportType{3}), "");
}
