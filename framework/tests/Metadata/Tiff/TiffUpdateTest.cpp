/*
 * Checks updates that write edited tags into an existing TIFF structure while image data and
 * unknown bytes keep their places. The tests parse a structure, edit the store, update into a
 * second stream and then compare bytes at known offsets or parse the result again. Most structures
 * are built by hand, so that values share places, overlap directories or lead astray in a
 * controlled way. The remaining cases cover empty input, incomplete blocks and images whose data
 * cannot be located, which the update refuses.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Tiff/TiffUpdate.h>

#include "Metadata/Exif/UserComment.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Metadata/Tiff/TiffImageData.h"
#include "Metadata/Tiff/TiffSamples.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <functional>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <tl/expected.hpp>

using namespace std::string_literals;
using VykTest::TiffBytes;

namespace
{

void SetText(VYKExif& exif, const VYKPropertyID& path, const std::string& text)
{
    // Adds one to the size so that the terminating zero is stored as part of the value.
    ASSERT_TRUE(exif.SetRawTagValue(path, 2, {text.c_str(), text.c_str() + text.size() + 1}));
}

bool Parse(const std::string& data, VYKExif& exif)
{
    VYKStreamBuffer stream(data.data(), data.size());
    return TiffParserBase(stream, exif).ParseTiff();
}

/// The structure after the edit; empty when it was refused.
std::string Update(const std::string& data, const std::function<void(VYKExif&)>& edit,
                   SkipPaddingData skipPadding = SkipPaddingData::Yes,
                   KeepUnknownData keep = KeepUnknownData::All)
{
    // The update reads from the same stream that was parsed, because the recorded offsets refer to
    // it. The edit has to come between parse and update, as parsing fills the store.
    VYKStreamBuffer input(data.data(), data.size());
    VYKExifLocal exif;
    TiffParserBase parser(input, exif);
    EXPECT_TRUE(parser.ParseTiff());
    edit(exif);
    VYKMutableStreamBuffer output;
    if (!UpdateTiffData(input, output, 0xFFFFFFFF, exif, parser.GetByteOrder(), parser.GetIfdOffsetsInfo(),
                        skipPadding, keep))
        return {};
    return {static_cast<const char*>(output.GetBuffer()), output.GetSize()};
}

}  // namespace

TEST(TiffUpdate, ChangesOnlyWhatWasEdited)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    int updatedCount = 0;
    for (const char* folder : {"jpeg", "tiff", "dng", "iptc", "extended-xmp", "text"})
        for (const VykTest::TiffSample& sample : VykTest::TiffSamples(folder))
        {
            SCOPED_TRACE(sample.file);
            VYKExifLocal original;
            if (!Parse(sample.data, original)) continue;
            std::vector<std::string> expected;
            const auto edit = [&](const std::string& description) {
                // The description is captured by value because the returned function outlives this
                // call. The list of expected tags is shared by reference, so each edit replaces it
                // with the state just before the update.
                return [&, description](VYKExif& exif) {
                    SetText(exif, {0, 270}, description);
                    SetText(exif, {0, 34853, 29}, "2024:02:29");
                    expected = VykTest::DescribeTags(exif);
                };
            };
            const std::string updated = Update(sample.data, edit(std::string(200, 'x')));
            const auto imageData = GetAllImageData(original);
            if (!imageData)
            {
                // Where the image data cannot be determined, the update has to refuse instead of
                // risking to write over it.
                EXPECT_EQ(updated, "");
                continue;
            }
            VYKExifLocal parsed;
            EXPECT_TRUE(Parse(updated, parsed));
            EXPECT_EQ(VykTest::DescribeTags(parsed), expected);
            for (const TiffRange& range : *imageData)
                EXPECT_EQ(updated.substr(range.begin, range.end - range.begin),
                          sample.data.substr(range.begin, range.end - range.begin));

            // What is not longer finds room in the old places.
            const std::string again = Update(updated, edit("shorter"));
            EXPECT_LE(again.size(), updated.size());
            VYKExifLocal parsedAgain;
            EXPECT_TRUE(Parse(again, parsedAgain));
            // The list now describes the second edit, with the short text.
            EXPECT_EQ(VykTest::DescribeTags(parsedAgain), expected);
            ++updatedCount;
        }
    // Fails if samples are missing or so many are skipped that the test says little.
    EXPECT_GT(updatedCount, 60);
}

TEST(TiffUpdate, ReusesPlacesThatNothingElseShares)
{
    // Both resolutions are one value, as many programs write them.
    const std::string data = TiffBytes()
                                 .Table({{270, 2, 12, 86},
                                         {273, 4, 1, 106},
                                         {279, 4, 1, 5},
                                         {282, 5, 1, 98},
                                         {283, 5, 1, 98},
                                         {296, 3, 1, 2}})
                                 .Text("description\0"s)
                                 .Numbers<std::uint32_t>({72, 1})
                                 .Text("image");
    // The table ends at 8 + 2 + 72 + 4 = 86, the description at 98, the shared resolution at 106
    // and the image at 111. Without an edit not a single byte may change.
    EXPECT_EQ(Update(data, [](VYKExif&) {}), data);

    std::string expected = data;
    // The new text with its terminator needs 8 of the 12 bytes; the rest is zeroed so that nothing
    // of the old text remains.
    expected.replace(86, 12, "shorter\0\0\0\0\0"s);
    expected[8 + 2 + 4] = 8;  // the count
    EXPECT_EQ(Update(data, [](VYKExif& exif) { SetText(exif, {0, 270}, "shorter"); }), expected);

    const std::string longer = Update(data, [](VYKExif& exif) {
        SetText(exif, {0, 270}, "a long description");
    });
    // The longer text does not fit into the 12 bytes, which are cleared, while the resolution and
    // the image behind them stay.
    EXPECT_EQ(longer.substr(86, 25), std::string(12, '\0') + data.substr(98, 13));
    // The file ended at the odd offset 111, so one zero byte moves the text to 112. Its 19 bytes
    // with the terminator are then padded to an even end at 132.
    EXPECT_EQ(longer.substr(111), "\0a long description\0\0"s);

    // Both tags point to offset 98. Writing the new value in place would change 283 too, so 282
    // needs a place of its own.
    const std::string resized = Update(data, [](VYKExif& exif) {
        EXPECT_TRUE(exif.SetRawTagValue({0, 282}, 5, {10, 0, 0, 0, 1, 0, 0, 0}));
    });
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(resized, exif));
    EXPECT_EQ(exif.GetTagValue({0, 282}).AsDouble(), 10);
    EXPECT_EQ(exif.GetTagValue({0, 283}).AsDouble(), 72);
}

TEST(TiffUpdate, LeavesNoWayToWhatWasRemoved)
{
    // The main table spans 8 to 38, the GPS table follows to 56, and the two further pages lie at
    // 56 and 74.
    const std::string data = TiffBytes()
                                 .Table({{256, 3, 1, 0}, {34853, 4, 1, 38}}, 56)
                                 .Table({{7, 2, 1, 'x'}})
                                 .Table({{256, 3, 1, 1}}, 74)
                                 .Table({{256, 3, 1, 2}});
    const std::string updated = Update(data, [](VYKExif& exif) {
        EXPECT_TRUE(exif.RemoveTag({1}));
        EXPECT_TRUE(exif.RemoveTag({0, 34853, 7}));
    });
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(updated, exif));
    // Removing directory 1 moves the last page up: its value 2 now appears under 1.
    EXPECT_THAT(VykTest::DescribeTags(exif), testing::ElementsAre("0:256 3 \0\0"s, "1:256 3 \2\0"s));
    // With its last tag gone the GPS directory is dropped, and so is the pointer to it.
    EXPECT_FALSE(exif.HasTag({0, 34853}));
}

TEST(TiffUpdate, ClearsARemovedTextThatRunsIntoADirectory)
{
    // The text is 8 bytes long and begins at 62, but its entry claims 12. It thus reaches to 74,
    // four bytes into the EXIF table at 70.
    const std::string data =
        TiffBytes()
            .Table({{273, 4, 1, 88}, {279, 4, 1, 5}, {33432, 2, 12, 62}, {34665, 4, 1, 70}})
            .Text("(c) Ann\0"s)
            .Table({{42036, 2, 2, 'x'}})
            .Text("image");
    const std::string updated = Update(data, [](VYKExif& exif) { EXPECT_TRUE(exif.RemoveTag({0, 33432})); });
    // Clearing the text would damage the table, so that table has to move first. Everything from
    // 62 to 88 is then zero, and the image stays at 88.
    EXPECT_EQ(updated.substr(62, 31), std::string(26, '\0') + "image");
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(updated, exif));
    EXPECT_TRUE(exif.HasTag({0, 34665, 42036}));
}

TEST(TiffUpdate, TakesStructuresThatAreNearlyEmpty)
{
    // The table at the end has no link to a next one.
    const std::string data = std::string(TiffBytes().Table({{34665, 4, 1, 26}}).Table({{7, 2, 1, 'x'}}));
    // Cutting four bytes removes the link at the end of the EXIF table. Taking out its one tag
    // then leaves nothing to store at all.
    const std::string emptied = Update(data.substr(0, data.size() - 4), [](VYKExif& exif) {
        EXPECT_TRUE(exif.RemoveTag({0, 34665, 7}));
    });
    // The emptied result has to remain a valid input, to which a first tag can be added again.
    const std::string filled = Update(emptied, [](VYKExif& exif) { SetText(exif, {0, 271}, "x"); });
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(filled, exif));
    EXPECT_THAT(VykTest::DescribeTags(exif), testing::ElementsAre("0:271 2 x\0"s));
}

TEST(TiffUpdate, KeepsAllWhenSomethingPointsToUnknownData)
{
    // The table ends at 38, so "maker " fills 38 to 44, where tag 50933 points to "profile". The
    // updater does not know how much lies there.
    const std::string data =
        std::string(TiffBytes().Table({{271, 2, 6, 38}, {50933, 4, 1, 44}})) + "maker profile";
    std::string updated = Update(data, [](VYKExif& exif) { SetText(exif, {0, 271}, "another maker"); });
    // The old maker text is left in place as well: with unknown data about, clearing what seems
    // free could destroy something.
    EXPECT_EQ(updated.substr(38, 13), "maker profile");

    // Two pages have one EXIF directory.
    const std::string pages = TiffBytes()
                                  .Table({{34665, 4, 1, 44}}, 26)
                                  .Table({{34665, 4, 1, 44}})
                                  .Table({{42036, 2, 5, 62}})
                                  .Text("lens\0"s);
    updated = Update(pages, [](VYKExif& exif) { SetText(exif, {0, 34665, 42036}, "x"); });
    // The second page still points to the EXIF table at 44. The changed lens must therefore go
    // into a new directory, and all 41 bytes from the second page on stay as they were.
    EXPECT_EQ(updated.substr(26, 41), pages.substr(26));
}

TEST(TiffUpdate, EndsAChainThatLeadsAstray)
{
    const std::uint32_t firstPage = 8;
    // Two chains lead back to the first page. The other two end behind the file: one page ends at
    // 26 with a link to 28, and three pages end at 62 with a link to 64.
    for (const auto& [pageCount, end] : {std::pair(2u, firstPage), {3u, firstPage}, {1u, 28u}, {3u, 64u}})
    {
        TiffBytes pages;
        for (std::uint32_t page = 1; page <= pageCount; ++page)
            pages.Table({{256, 3, 1, page}}, page == pageCount ? end : 8 + page * 18);
        // The added text makes the file grow, so a link that pointed behind the end could now hit
        // new data and be taken for a directory.
        const std::string updated = Update(pages, [](VYKExif& exif) { SetText(exif, {0, 271}, "maker"); });
        const VykTest::LogCapture log;
        VYKExifLocal exif;
        EXPECT_TRUE(Parse(updated, exif));
        // Pages count from 0, so an index equal to their number would be one page too many.
        EXPECT_FALSE(exif.HasTag({static_cast<int>(pageCount)}));
        EXPECT_FALSE(log.Contains("cycle"));
    }
}

TEST(TiffUpdate, KeepsAValueWhereADirectoryHasNoLink)
{
    // This number is both the link of the last table and the numerator of the focal length.
    const std::uint32_t farAway = 156000;
    // The interoperability table spans 56 to 74 with its link at 70, where the rational of tag
    // 37386 begins too: 156000 / 10000 = 15.6. Ending the chain by clearing that link would turn
    // the value into 0.
    const std::string data = TiffBytes()
                                 .Table({{34665, 4, 1, 26}})
                                 .Table({{37386, 5, 1, 70}, {40965, 4, 1, 56}})
                                 .Table({{1, 2, 4, 'R'}}, farAway)
                                 .Numbers<std::uint32_t>({10000});
    const std::string updated = Update(data, [](VYKExif& exif) { SetText(exif, {0, 271}, "maker"); });
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(updated, exif));
    EXPECT_EQ(exif.GetTagValue({0, 34665, 37386}).AsDouble(), 15.6);
}

TEST(TiffUpdate, KeepsAllEntriesOfATagUntilItChanges)
{
    // Maker notes, and a short and a long text.
    const std::string data =
        TiffBytes()
            .Table({{34665, 4, 1, 26}})
            .Table({{37500, 7, 5, 80}, {37500, 7, 6, 86}, {42036, 2, 2, 'x'}, {42036, 2, 5, 93}})
            .Text("first second lens\0"s);
    const auto countTexts = [](const std::string& file, int tag) {
        VYKStreamBuffer stream(file.data(), file.size());
        VYKExifLocal exif;
        TiffParserBase parser(stream, exif);
        EXPECT_TRUE(parser.ParseTiff());
        const auto& unread = parser.GetIfdOffsetsInfo().at(Vyk::kExifDirectory).unreadEntries;
        // The parser keeps one entry of each tag in the store and lists the repeated ones as
        // unread, so the one it read is added to the count.
        return 1 + std::ranges::count(unread, tag, [](const auto& numbered) { return numbered.second.tag; });
    };
    // This edit concerns another directory, so the repeated entries and their values at 80 and 86
    // must survive it.
    const std::string rated = Update(data, [](VYKExif& exif) {
        EXPECT_TRUE(exif.SetRawTagValue({0, 18246}, 3, {4, 0}));
    });
    EXPECT_EQ(countTexts(rated, 37500), 2);
    EXPECT_EQ(countTexts(rated, 42036), 2);
    EXPECT_EQ(rated.substr(80, 12), "first second");

    const std::string changed = Update(rated, [](VYKExif& exif) { SetText(exif, {0, 34665, 42036}, "new"); });
    // Changing the text replaces both of its entries by one, while the maker notes, which were not
    // touched, are still there twice.
    EXPECT_EQ(countTexts(changed, 37500), 2);
    EXPECT_EQ(countTexts(changed, 42036), 1);
}

TEST(TiffUpdate, KeepsABrokenThumbnailOffsetOutOfNewMetadata)
{
    // The file ends at 26, so the first entry points just behind it. The second has two values
    // where a thumbnail has a single offset.
    for (const TiffField& entry : {TiffField(513, 4, 1, 28), TiffField(513, 4, 2, 8)})
    {
        const std::string updated = Update(
            TiffBytes().Table({entry}),
            [](VYKExif& exif) {
                SetText(exif, {0, 271}, "maker");
            },
            SkipPaddingData::No);
        VYKExifLocal exif;
        EXPECT_TRUE(Parse(updated, exif));
        EXPECT_EQ(exif.GetTagValuesCount({0, 513}), entry.count);
        // An offset behind the old end must still lie behind the new one, or it would name fresh
        // metadata as the thumbnail.
        EXPECT_TRUE(entry.count > 1 || exif.GetTagValue({0, 513}).AsUnsignedInt() >= updated.size());
    }
}

TEST(TiffUpdate, KeepsUnknownDataButNoGarbage)
{
    // Maker notes point to previews that lie behind everything else.
    const std::string data = std::string(TiffBytes().Table({{270, 2, 5, 38}, {37500, 7, 4, 56}})) +
                             "text\0\0"s + "preview" + "\0\0\0"s;
    std::string updated = data;
    // Each round needs one byte more than the last. If old places were not used again, 90 rounds
    // would leave 90 texts behind.
    for (int length = 10; length < 100; ++length)
        updated = Update(
            updated,
            [length](VYKExif& exif) {
                SetText(exif, {0, 270}, std::string(length, 'x'));
            },
            SkipPaddingData::No);
    // Nothing in the tables describes these bytes, so their position has to hold through all
    // rounds.
    EXPECT_EQ(updated.substr(44, 7), "preview");
    // The last text has 99 characters and a terminator; these 100 bytes are all that is added to
    // the original 54.
    EXPECT_EQ(updated.size(), 54 + 100);
    EXPECT_EQ(updated.find("text"), updated.npos);
}

TEST(TiffUpdate, WritesOverPaddingWhenThereIsNoOtherRoom)
{
    // The table ends at 38, 300 filler bytes follow, and the thumbnail lies at 338, where tag 513
    // points.
    const std::string data =
        TiffBytes().Table({{513, 4, 1, 338}, {514, 4, 1, 9}}).Text(std::string(300, '\xFF') + "thumbnail");
    const std::string updated = Update(
        data,
        [](VYKExif& exif) {
            SetText(exif, {0, 271}, std::string(99, 'x'));
        },
        SkipPaddingData::No, KeepUnknownData::Previews);
    // The new text takes 100 bytes and the table grows by an entry of 12, yet the filler holds
    // both and the file keeps its size.
    EXPECT_EQ(updated.size(), data.size());
    VYKExifLocal exif;
    EXPECT_TRUE(Parse(updated, exif));
    EXPECT_EQ(exif.GetTagValue({0, 271}).AsString(), std::string(99, 'x'));
    EXPECT_EQ(updated.substr(338), "thumbnail");
}

TEST(TiffUpdate, WritesCommentsInTheByteOrderOfTheFile)
{
    static constexpr VYKPropertyID kComment{0, 34665, 37510};
    // The comment is an 8-byte code name followed by UTF-16 text: the bytes 66 25 and 59 29 are
    // the two characters in big-endian order.
    const std::string data = TiffBytes(false)
                                 .Table({{34665, 4, 1, 26}})
                                 .Table({{37510, 7, 12, 44}})
                                 .Text("UNICODE\0\x66\x25\x59\x29"s);
    const std::string updated = Update(data, [](VYKExif& exif) {
        EXPECT_EQ(DecodeUserCommentTagValue(exif.GetRawTagValue(kComment)), "春天");
        EXPECT_TRUE(exif.SetRawTagValue(kComment, kPropertyTypeUndefined, EncodeUserCommentTagValue("秋天")));
    });
    // The encoded comment is as long as before, so it returns to offset 44, with its characters in
    // the order of the file and not of the machine.
    EXPECT_EQ(updated.substr(44), "UNICODE\0\x79\xCB\x59\x29"s);
}

TEST(TiffUpdate, MakesAStructureFromNothing)
{
    for (const ByteOrder order : {ByteOrder::LittleEndian, ByteOrder::BigEndian})
    {
        VYKExifLocal exif;
        SetText(exif, {0, 271}, "maker");
        EXPECT_TRUE(exif.SetRawTagValue({0, 34665, 34855}, 3, {100, 0}));
        // There is no header to take over and there are no placements, so the byte order comes
        // from the argument alone.
        VYKStreamBuffer input("", 0);
        VYKMutableStreamBuffer output;
        EXPECT_TRUE(UpdateTiffData(input, output, 0xFFFFFFFF, exif, order, {}, SkipPaddingData::No));
        const bool littleEndian = order == ByteOrder::LittleEndian;
        // The main table ends at 38 and the EXIF table at 56, where the text follows. Here the
        // directories come first and the values after them, unlike in the dumper.
        const std::string expected = TiffBytes(littleEndian)
                                         .Table({{271, 2, 6, 56}, {34665, 4, 1, 38}})
                                         .Table({{34855, 3, 1, littleEndian ? 100u : 100u << 16}})
                                         .Text("maker\0"s);
        EXPECT_EQ(std::string(static_cast<const char*>(output.GetBuffer()), output.GetSize()), expected);
    }
}

TEST(TiffUpdate, CompletesAShortExifBlockButNoFile)
{
    // The thumbnail begins at 38 and claims 16 bytes, so the structure should end at 54, but just
    // 8 bytes are there and it ends at 46.
    const std::string data = TiffBytes().Table({{513, 4, 1, 38}, {514, 4, 1, 16}}).Text("half ...");
    const auto update = [&data](SkipPaddingData skipPadding) {
        return Update(
            data,
            [](VYKExif& exif) {
                SetText(exif, {0, 271}, "maker");
            },
            skipPadding);
    };
    const VykTest::LogCapture log;
    // The missing 8 bytes are filled with zeros, so that the new text does not end up inside the
    // range the thumbnail claims.
    EXPECT_EQ(update(SkipPaddingData::No).substr(38, 16), "half ..."s + std::string(8, '\0'));
    // With padding skipped the output would not match the claimed size, so the update is refused
    // and the helper returns an empty string.
    EXPECT_EQ(update(SkipPaddingData::Yes), "");
    EXPECT_TRUE(log.Contains("UpdateTiffData: Expected original stream size is 54, observed 46."));
}

TEST(TiffUpdate, RefusesImagesWithoutClearData)
{
    // The cases are an offset without a size, a main directory without image data, and one offset
    // against two sizes.
    const std::pair<std::vector<TiffField>, const char*> cases[] = {
        {{{273, 4, 1, 8}}, "Only offset or only size tag is present (both 0:273 and 0:279 are expected)."},
        {{{254, 4, 1, 0}}, "Expected IFD 0 data was not found."},
        {{{273, 4, 1, 8}, {279, 3, 2, 8}}, "Different length of offsets and sizes."},
    };
    for (const auto& [entries, message] : cases)
    {
        const VykTest::LogCapture log;
        // Nothing is edited here, so the refusal comes from the image data alone.
        EXPECT_EQ(Update(TiffBytes().Table(entries), [](VYKExif&) {}), "");
        EXPECT_TRUE(log.Contains(message)) << message;
    }
}
