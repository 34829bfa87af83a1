/*
 * Checks what loading metadata from a file reports on failure and what it replaces on success. The
 * same paths go through the Exif class, the C function VYKExif_Load and XmpMeta, which have to
 * agree. Files live in a temporary folder; the second test copies a sample image and is skipped
 * without the samples.
 */
#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Xmp/XmpHelpers.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace
{

using Status = Vyk::StatusTemplate<Vyk::ExifStatusCode>;
using LoadStatusCode = Vyk::XmpMeta::LoadStatusCode;

TEST(ExifLoad, TellsWhyAFileIsRefused)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("text.jpg"), "no image");
    VykTest::WriteFile(folder.File("text.txt"), "no image");
    // Both text files have the same content, so the extension makes the difference: txt is no
    // known format, while jpg is accepted and fails once it is parsed. XmpMeta has one code for
    // these two.
    const std::tuple<const char*, Vyk::ExifStatusCode, LoadStatusCode> cases[] = {
        {"missing.jpg", Vyk::ExifStatusCode::CannotOpenFile, LoadStatusCode::IOError},
        {"text.txt", Vyk::ExifStatusCode::UnknownFormat, LoadStatusCode::ExifLoadingError},
        {"text.jpg", Vyk::ExifStatusCode::CannotLoadExif, LoadStatusCode::ExifLoadingError},
    };
    for (const auto& [name, code, xmpCode] : cases)
    {
        Status status;
        Vyk::Exif exif;
        EXPECT_FALSE(exif.Load(folder.File(name), Vyk::ExifLoadingOptionsFull(), &status, nullptr));
        EXPECT_EQ(status.code, code) << name;
        // The status is optional, and a null pointer does not change the result.
        EXPECT_FALSE(exif.Load(folder.File(name), Vyk::ExifLoadingOptionsFull(), nullptr, nullptr));
        EXPECT_FALSE(VYKExif_Load(exif.GetInternalExif(), folder.File(name).c_str())) << name;
        EXPECT_EQ(Vyk::XmpMeta().LoadFromImageFile(folder.File(name), nullptr).code, xmpCode) << name;
    }
}

TEST(ExifLoad, ReplacesWhatWasThereAndReadsTheSidecarWhenAsked)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // The name has a blank and a letter outside ASCII as UTF-8 bytes. The sidecar shares it up to
    // the extension.
    const std::string path = folder.File("Bild \xC3\xA4.jpg");
    std::filesystem::copy_file(VykTest::Sample("jpeg/canon/eos-5d-mark-iii.jpg"), path);
    Vyk::XmpMeta sidecar;
    Vyk::XmpHelpers::SetRating(sidecar, 4);
    ASSERT_TRUE(sidecar.SaveToXMPFile(folder.File("Bild \xC3\xA4.xmp")));

    const auto load = [&](const Vyk::Dictionary& options) {
        Vyk::Exif exif;
        // Set before loading, this value must be gone afterwards, because a load replaces the
        // content and does not add to it.
        exif.SetValue("0:315", "somebody");
        Status status;
        EXPECT_TRUE(exif.Load(path, options, &status, nullptr)) << status;
        EXPECT_EQ(exif.GetValue("0:272"), Vyk::Value("Canon EOS 5D Mark III"));
        EXPECT_NE(exif.GetValue("0:315"), Vyk::Value("somebody"));
        return Vyk::XmpHelpers::GetRating(*Vyk::XmpMeta::CreateFromExifOrEmpty(*exif.GetInternalExif()));
    };
    EXPECT_EQ(load(Vyk::ExifLoadingOptionsFull()), 4);
    // The rating of 4 exists in the sidecar alone, so without it the image reports 0.
    EXPECT_EQ(load(Vyk::ExifLoadingOptionsNoXmpSidecar()), 0);

    Vyk::XmpMeta packet;
    EXPECT_EQ(packet.LoadFromImageFile(path, nullptr).code, LoadStatusCode::Success);
    // XmpMeta reads the sidecar too, although no options are passed.
    EXPECT_EQ(Vyk::XmpHelpers::GetRating(packet), 4);
    VYKExif exif;
    EXPECT_TRUE(VYKExif_Load(&exif, path.c_str()));
    EXPECT_TRUE(exif.HasTag({0, 272}));
}

}  // namespace
