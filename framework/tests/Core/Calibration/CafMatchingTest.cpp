/*
 * Checks which modules CAFList proposes for the Exif data of a picture. Each case describes a
 * picture as a Shot, ToExif turns it into metadata, and Match asks a freshly opened index for the
 * ids. The table tests the order in which evidence counts: a fixed lens, the lens name, the lens
 * id, the focal and aperture ranges, and at last the body alone. A second test does the same with
 * the metadata of real sample files.
 */
#include <Vyk/Core/Calibration/CafList.h>
#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Support/CalibrationIndex.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <cmath>

#include <gmock/gmock.h>

namespace
{

using namespace Vyk;
using namespace VykTest;
using Texts = std::vector<std::string>;

struct Shot
{
    BodyType body;
    double focal = 50;
    double fNumber = 8;
    // From here to widestAperture, an empty or zero member means that the tag is missing. Focal
    // length and f-number are written even when they are 0.
    std::string lensId = {};
    std::string lensName = {};
    std::vector<double> ranges = {};
    double widestAperture = 0;
    bool isRaw = false;
};

Exif ToExif(const Shot& shot)
{
    Exif exif;
    exif.SetValue(Exif::kMetaDataVykBodyTypeKey, static_cast<unsigned int>(shot.body));
    exif.SetValue(Exif::kMetaDataVykIsRawKey, static_cast<unsigned int>(shot.isRaw));
    exif.SetValue(Exif::kMetaDataFocalLengthKey, shot.focal);
    exif.SetValue(Exif::kMetaDataApertureKey, shot.fNumber);
    if (!shot.lensId.empty()) exif.SetValue(Exif::kMetaDataLensIDKey, shot.lensId);
    if (!shot.lensName.empty()) exif.SetValue(Exif::kMetaDataLensNameKey, shot.lensName);
    // Exif stores this aperture as an APEX value, 2 * log2(N), so f/2.8 becomes about 2.97.
    if (shot.widestAperture != 0)
        exif.SetValue(Exif::kMetaDataMaxApertureAlternateKey, 2 * std::log2(shot.widestAperture));
    ValueArray ranges;
    for (const double value : shot.ranges)
        ranges.Append(value);
    if (!ranges.Empty()) exif.SetValue(Exif::kMetaDataVykLensInfoKey, ranges);
    return exif;
}

Texts Match(const std::string& index, const Exif& exif)
{
    Texts ids;
    const bool matched = CAFList(index).GetMatchingModules(exif, ids);
    // True must come exactly when there is at least one id.
    EXPECT_EQ(matched, !ids.empty());
    return ids;
}

TEST(CafMatchingTest, TriesTheMostSpecificEvidenceFirst)
{
    const TemporaryFolder folder;
    const std::string index = folder.File("index.db");
    // The four numbers are the shortest and longest focal length and the widest aperture at each.
    // Rows share bodies, ids and names on purpose: id 48 stands for three Canon350D lenses, once
    // with blanks around it, and Twin for two. C19a has an absurd focal length of 1e300 and must
    // be passed over without spoiling C20a, which has the same id.
    WriteModuleIndex(index, {{.id = "C1a_001", .body = "PanasonicLX3", .bridge = true, .rawOnly = true},
                             {.id = "C2a_001", .body = "PanasonicLX3", .bridge = true, .rgbOnly = true},
                             {"C3a_001", "PanasonicLX3", {}, "3", "Converter"},
                             {.id = "C4a_001", .body = "SonyR1", .bridge = true},
                             {.id = "C5a_001", .body = "SonyR1", .lensId = "5", .bridge = true},
                             {"C9a_001", "Canon350D", {18, 55, 3.5, 5.6}, " 48 ", "Tom's Kit"},
                             {"C10a_001", "Canon350D", {18, 55, 3.5, 5.6}, "49", "Twin"},
                             {"C10b_001", "Canon350D", {18, 55, 3.5, 5.6}, "49", "Twin"},
                             {"C11a_001", "Canon350D", {17, 50, 2.8, 2.8}, "48"},
                             {"C12a_001", "Canon350D", {28, 75, 3, 3}, "48"},
                             {"C13a_001", "SonyA57", {17, 50, 2.8, 2.8}, "48"},
                             {"C14a_001", "SonyA57", {28, 75, 3, 3}, "48"},
                             {"C15a_001", "PentaxK7", {8, 8, 4, 4}, "8 18"},
                             {"C16a_001", "SamsungNX1000", {18, 55, 3.5, 5.6}},
                             {"C17a_001", "SamsungNX1000"},
                             {"C18a_001", "SamsungEX1"},
                             {"C19a_001", "NikonD70", {18, 1e300, 2.8, 2.8}, "48"},
                             {"C20a_001", "NikonD70", {18, 70, 2.8, 2.8}, "48"},
                             {.id = "C21a_001", .body = "CanonG10", .bridge = true},
                             {.id = "C21a_002", .body = "CanonG10", .bridge = true}});
    // Twin names two rows, so id 48 has to decide: at 18 mm and f/3, C12a starts too long at 28 mm
    // and C9a opens only to 3.5, which leaves C11a. An aperture of 2.81 excludes the f/3 lens for
    // Canon350D but not for SonyA57, so the tolerance depends on the body. With the unknown id 1,
    // matching ranges still find lenses, but the body alone is not enough. Results are sorted as
    // text, C10a before C9a, and leave out the revision.
    const std::tuple<const char*, Shot, Texts> cases[] = {
        {"fixed lens", {PanasonicLX3, 50, 8, "3", "Converter"}, {"C2a"}},
        {"fixed lens, raw", {.body = PanasonicLX3, .isRaw = true}, {"C1a"}},
        {"two fixed lenses", {SonyR1, 50, 8, "5"}, {"C5a"}},
        {"two revisions of a fixed lens", {CanonG10}, {"C21a"}},
        {"name before id", {Canon350D, 50, 8, "49", " tom's kit "}, {"C9a"}},
        {"name of two rows", {Canon350D, 18, 3, "48", "Twin"}, {"C11a"}},
        {"name of two rows, no more", {Canon350D, 50, 8, "", "Twin"}, {}},
        {"shared id, by aperture", {Canon350D, 50, 8, "48", "", {}, 5.4}, {"C9a"}},
        {"shared id, narrow window", {Canon350D, 50, 8, "48", "", {}, 2.81}, {"C11a"}},
        {"shared id, wide window", {SonyA57, 50, 8, "48", "", {}, 2.81}, {"C13a", "C14a"}},
        {"shared id, none fits", {Canon350D, 50, 8, "48"}, {"C11a", "C12a", "C9a"}},
        {"shared id, damaged row", {NikonD70, 50, 8, "48", "", {}, 2.8}, {"C20a"}},
        {"ranges", {Canon350D, 50, 8, "1", "", {18, 55, 3.5, 5.6}}, {"C10a", "C10b", "C9a"}},
        {"focal ranges only", {Canon350D, 50, 8, "", "", {17, 50, 0, 0}}, {"C11a"}},
        {"beyond the ranges", {Canon350D, 56, 8, "", "", {18, 55, 3.5, 5.6}}, {}},
        {"lens without focal length", {PentaxK7, 0, 8, "8 18"}, {"C15a"}},
        {"no focal length", {PanasonicLX3, 0, 8, "8 18"}, {}},
        {"no aperture", {PanasonicLX3, 50, 0}, {}},
        {"body alone", {SamsungNX1000}, {"C16a", "C17a"}},
        {"body alone, unknown lens", {SamsungNX1000, 50, 8, "1"}, {}},
        {"body alone, other family", {SamsungEX1}, {}}};
    for (const auto& [name, shot, expected] : cases)
        EXPECT_EQ(Match(index, ToExif(shot)), expected) << name;

    const LogCapture log;
    // A number that belongs to no known body ends the matching with a message.
    EXPECT_EQ(Match(index, ToExif({static_cast<BodyType>(987654)})), Texts{});
    EXPECT_TRUE(log.Contains("No identification of the body possible."));
}

TEST(CafMatchingTest, MatchesRealFiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const ScopedFramework framework(1);
    const TemporaryFolder folder;
    const std::string index = folder.File("index.db");
    // Rows C6a to C9a are near misses: they have the bodies of C1a to C4a, but are meant for RGB
    // files or have another lens name, another id or other ranges. No row has the body of the
    // Nikon D1, so its file finds nothing.
    WriteModuleIndex(index,
                     {{.id = "C1a_001", .body = "PanasonicLX3", .bridge = true, .rawOnly = true},
                      {"C2a_001", "SonyA57", {50, 50, 1.8, 1.8}, "", "Sony DT 50mm F1.8 SAM (SAL50F18)"},
                      {"C3a_001", "NikonD70", {18, 70, 3.5, 4.5}, "7F 40 2D 5C 2C 34 84 06"},
                      {"C4a_001", "Canon350D", {18, 55, 3.5, 5.6}},
                      {"C5a_001", "SamsungNX300"},
                      {.id = "C6a_001", .body = "PanasonicLX3", .bridge = true, .rgbOnly = true},
                      {"C7a_001", "SonyA57", {50, 50, 1.8, 1.8}, "", "Other"},
                      {"C8a_001", "NikonD70", {18, 70, 3.5, 4.5}, "01"},
                      {"C9a_001", "Canon350D", {17, 85, 4, 5.6}}});
    const std::pair<const char*, Texts> cases[] = {{"rw2/panasonic-dmc-lx3-header.rw2", {"C1a"}},
                                                   {"jpeg/sony/slt-a57.JPG", {"C2a"}},
                                                   {"jpeg/nikon/d70.jpg", {"C3a"}},
                                                   {"cr2/canon-eos-350d-header.cr2", {"C4a"}},
                                                   {"jpeg/samsung/nx300.jpg", {"C5a"}},
                                                   {"nef/nikon-d1.NEF", {}}};
    for (const auto& [file, expected] : cases)
    {
        Exif exif;
        // Sidecars are left out so that only the data inside the file counts.
        ASSERT_TRUE(exif.Load(Sample(file), ExifLoadingOptionsNoXmpSidecar(), nullptr, nullptr)) << file;
        EXPECT_EQ(Match(index, exif), expected) << file;
    }
}

}  // namespace
