#include <Vyk/Foundation/Value.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Metadata/Loaders/ImageStructure.h"
#include "Support/ExifTool.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <map>
#include <sstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace
{

void Load(const std::filesystem::path& path, VYKExif& exif)
{
    VYKStreamFile stream(path.wstring(), VYKStreamFile::kRead);
    const auto format = VYKImageFormatsToVYKExifFormats(
        VYKImage_GetFileFormatFromExtensionOnly(path.extension().wstring().substr(1)));
    ASSERT_TRUE(format && VYKExif_PartialLoad(&exif, &stream, *format, LoadMakernote::Yes, nullptr));
}

/// Writes the metadata behind a long text, so that nothing stays where it was.
std::string SaveElsewhere(VYKExif& exif, std::size_t textSize)
{
    RemoveImageStructure(exif);
    EXPECT_TRUE(exif.SetTagValue({0, 270}, std::string(textSize, 'x')));
    Vyk::MakerNoteParserProvider parsers("");
    const auto codec = parsers.GetCodec(Vyk::MakerNoteIdentifier(exif), GetBodyType(&exif), exif);
    EXPECT_TRUE(!codec || codec->PrepareForTIFFSave(exif));
    VYKMutableStreamBuffer stream;
    EXPECT_TRUE(TiffDumper(exif, stream, codec.get()).Dump(false));
    return {static_cast<const char*>(stream.GetBuffer()), stream.GetSize()};
}

using TagLists = std::map<std::string, std::vector<std::string>>;

/// What another program reads of the maker notes of files, as far as it lies in them: not the tags of raw
/// files, and not some previews. It shows one tag only in JPEG files.
TagLists ListTags(const std::string& files)
{
    static constexpr const char* kOthers[] = {"[SR2", "[MinoltaRaw", "[PanasonicRaw", "PreviewImage",
                                              "WBBracketingSteps"};
    std::istringstream text(VykTest::RunExifTool("-a -u -G1 -s -n -F -MakerNotes:all " + files));
    TagLists tags;
    std::vector<std::string>* current = nullptr;
    for (std::string line; std::getline(text, line);)
        if (line.starts_with("======== "))
            current = &tags[std::filesystem::path(line.substr(9)).stem()];
        else if (current && line.starts_with('[') && std::ranges::none_of(kOthers, [&](const char* name) {
                     return line.find(name) != line.npos;
                 }))
            current->push_back(line);
    return tags;
}

}  // namespace

TEST(MakerNote, IsReadTheSameAfterItMoved)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYK_SKIP_WITHOUT_EXIFTOOL();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder near;
    const VykTest::TemporaryFolder far;
    std::string originals;
    for (const char* brand :
         {"jpeg/minolta", "jpeg/nikon", "jpeg/olympus", "jpeg/panasonic", "jpeg/pentax", "jpeg/ricoh",
          "jpeg/samsung", "jpeg/sigma", "jpeg/sony", "arw", "mrw", "nef", "pef", "rw2"})
        for (const std::filesystem::path& path : VykTest::SamplesIn(brand))
        {
            // That camera says that its maker note ends before its last values.
            if (path.extension() == ".json" || path.stem() == "sd15") continue;
            VYKExifLocal exif;
            Load(path, exif);
            // The second time it starts from what the first left in the store.
            VykTest::WriteFile(near.Path() / path.stem().concat(".tif"), SaveElsewhere(exif, 3001));
            VykTest::WriteFile(far.Path() / path.stem().concat(".tif"), SaveElsewhere(exif, 100000));
            originals += "'" + path.string() + "' ";
        }
    const TagLists expected = ListTags(originals);
    EXPECT_GT(expected.size(), 20u);
    for (const auto* folder : {&near, &far})
    {
        const TagLists tags = ListTags(folder->Path());
        for (const auto& [file, list] : expected)
            EXPECT_EQ(tags.at(file), list) << file;
    }
}
