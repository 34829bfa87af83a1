/*
 * Converts the format numbers of the library there and back, and looks up extensions and MIME
 * types. Whole ranges are run through both directions, then one value beyond each range shows the
 * fallback to the unknown format. A captured log separates inputs that count as errors from those
 * that merely have no answer.
 */
#include <Vyk/Metadata/Model/FileFormats.h>

#include "Support/LogCapture.h"
#include "Support/TurkishLocale.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using Vyk::FileFormat;

TEST(FileFormats, EveryFormatHasOnePartner)
{
    const VykTest::LogCapture log;
    for (int format = VYK_FORMAT_UNKNOWN; format < VYK_FORMAT_END; ++format)
        EXPECT_EQ(FileFormatToVYKImageFormat(Vyk::FileFormatFromVYKImageFormat(VYKImageFormats{format})),
                  format);
    // The range starts at -1, the number that the MIME message below gives for Unknown, and ends
    // at 25, since 26 is refused further down.
    for (int format = -1; format <= 25; ++format)
        EXPECT_EQ(Vyk::FileFormatFromVYKImageFormat(FileFormatToVYKImageFormat(FileFormat{format})),
                  FileFormat{format});
    EXPECT_EQ(Vyk::FileFormatFromVYKImageFormat(VYK_FORMAT_OTHER_DNG), FileFormat::OtherDng);
    // Unknown itself converts silently; the messages come from the numbers outside the ranges, 27
    // and 26.
    EXPECT_THAT(log.Lines(), IsEmpty());

    EXPECT_EQ(Vyk::FileFormatFromVYKImageFormat(VYK_FORMAT_END), FileFormat::Unknown);
    EXPECT_EQ(FileFormatToVYKImageFormat(FileFormat{26}), VYK_FORMAT_UNKNOWN);
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("Unknown VYKImageFormats! (27)"),
                                         HasSubstr("Unknown File Format! (26)")));
}

TEST(FileFormats, MetadataFormatsFollowTheImageFormats)
{
    const VykTest::LogCapture log;
    EXPECT_EQ(VYKImageFormatsToVYKExifFormats(VYK_FORMAT_JPEG), VYK_EXIF_FORMAT_JPEG);
    EXPECT_EQ(VYKImageFormatsToVYKExifFormats(VYK_FORMAT_VYKMULTIIMAGES), VYK_EXIF_FORMAT_VYKMULTIIMAGES);
    for (int format = VYK_EXIF_FORMAT_JPEG; format <= VYK_EXIF_FORMAT_VYKMULTIIMAGES; ++format)
        EXPECT_EQ(VYKImageFormatsToVYKExifFormats(VYKExifFormatsToVYKImageFormats(VYKExifFormats{format})),
                  format);
    for (const VYKImageFormats format : {VYK_FORMAT_UNKNOWN, VYK_FORMAT_THM, VYK_FORMAT_END})
        EXPECT_EQ(VYKImageFormatsToVYKExifFormats(format), std::nullopt);
    EXPECT_EQ(VYKExifFormatsToVYKImageFormats(VYKExifFormats{25}), VYK_FORMAT_UNKNOWN);
}

TEST(FileFormats, ExtensionsAndMimeTypes)
{
    struct Case
    {
        const wchar_t* extension;
        VYKImageFormats format;
    };
    // Case does not matter and several extensions may share a format. The dot is no part of an
    // extension, so ".jpg" is as unknown as an empty text.
    const Case cases[] = {
        {L"JPG", VYK_FORMAT_JPEG}, {L"Jpe", VYK_FORMAT_JPEG}, {L"tiff", VYK_FORMAT_TIFF},
        {L"dng", VYK_FORMAT_DNG},  {L"ori", VYK_FORMAT_ORF},  {L"4rw", VYK_FORMAT_VYKDNG},
        {L"thm", VYK_FORMAT_THM},  {L"", VYK_FORMAT_UNKNOWN}, {L".jpg", VYK_FORMAT_UNKNOWN}};
    for (const Case& c : cases)
        EXPECT_EQ(VYKImage_GetFileFormatFromExtensionOnly(c.extension), c.format);

    EXPECT_THAT(ListExtensionsForFileFormat(FileFormat::TiffRaw), UnorderedElementsAre("tif", "tiff"));
    EXPECT_THAT(ListExtensionsForFileFormat(FileFormat::Unknown), IsEmpty());

    const VykTest::LogCapture log;
    EXPECT_EQ(GetFormatMimeType(FileFormat::OtherDng), "image/x-adobe-dng");
    // Cfa has no MIME type either, but gets its empty answer without a message, unlike Unknown.
    EXPECT_EQ(GetFormatMimeType(FileFormat::Cfa), "");
    EXPECT_THAT(log.Lines(), IsEmpty());
    EXPECT_EQ(GetFormatMimeType(FileFormat::Unknown), "");
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR GetFormatMimeType: No MIME type for format -1."));
}

TEST(FileFormats, ExtensionsAreTheSameInTurkey)
{
    const VykTest::TurkishLocale turkish;
    EXPECT_EQ(VYKImage_GetFileFormatFromExtensionOnly(L"TIF"), VYK_FORMAT_TIFF);
}
