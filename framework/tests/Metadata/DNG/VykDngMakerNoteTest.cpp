/*
 * Checks how a dictionary of shooting parameters becomes the maker note of an Exif. MakeParameters
 * gives a set that is accepted as a whole. One test compares the tags written from it, the other
 * replaces one value at a time by a wrong one and looks for the messages and for the point where
 * writing stopped.
 */
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/VykDngMakerNote.h>

#include "Metadata/Exif/TagValues.h"
#include "Support/LogCapture.h"
#include "Support/RawFiles.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

ValueArray MakeArray(std::initializer_list<Value> values)
{
    ValueArray array;
    for (const Value& value : values)
        array.Append(value);
    return array;
}

Dictionary MakeParameters()
{
    // Some values are chosen for their conversion: -70000 needs a signed long, and 65536 + 5 is
    // stored in a short as 5.
    const std::pair<const char*, Value> values[] = {
        {kVykDNGMakerNoteNoiseProcessing, 2},
        {kVykDNGMakerNoteAnalogGainNum, 3U},
        {kVykDNGMakerNoteAnalogGainDen, 2U},
        {kVykDNGMakerNoteCameraUsingMode, 1},
        {kVykDNGMakerNoteSensorTemperature, -70000},
        {kVykDNGMakerNoteHighDynamicRangeProcessingStatus, 0},
        {kVykDNGMakerNoteHighDynamicRangeImagesNumber, 65536 + 5},
        {kVykDNGMakerNoteHighDynamicRangeImagePosition, 4},
        {kVykDNGMakerNoteHighDynamicRangeSet, "set"},
        {kVykDNGMakerNoteGravityVectorX, -1},
        {kVykDNGMakerNoteGravityVectorY, 2},
        {kVykDNGMakerNoteGravityVectorZ, -3},
        {kVykDNGMakerNoteDetectedFaces, MakeArray({1, 2, 3, 4, -5, 6, 7, 8})},
        {kVykDNGMakerNoteFocusMode, 1}};
    Dictionary parameters;
    for (const auto& [key, value] : values)
        parameters.SetValueForKey(key, value);
    return parameters;
}

TEST(VykDngMakerNote, ReplacesTheOldNote)
{
    VYKExifLocal exif;
    // The new note has no tag 10, so its absence later shows that the old note was dropped and not
    // merged.
    VykTest::SetTags(exif, {{"M:10", {1}}});
    Dictionary parameters = MakeParameters();
    ASSERT_TRUE(AddVykDNGMakerNoteTags(exif, parameters));
    // Tag number, stored type and values. Several keys can share a tag: the gain 3 over 2 is one
    // rational of 1.5 in tag 3, tag 6 takes the three dynamic range numbers and tag 8 the gravity
    // vector.
    const std::tuple<int, VYKPropertyType, std::vector<double>> tags[] = {
        {2, kPropertyTypeShort, {2}},
        {3, kPropertyTypeRational, {1.5}},
        {4, kPropertyTypeShort, {1}},
        {5, kPropertyTypeSLong, {-70000}},
        {6, kPropertyTypeShort, {0, 5, 4}},
        {8, kPropertyTypeSShort, {-1, 2, -3}},
        {9, kPropertyTypeSShort, {1, 2, 3, 4, -5, 6, 7, 8}},
        {11, kPropertyTypeSShort, {1}}};
    for (const auto& [tag, type, values] : tags)
    {
        EXPECT_EQ(exif.GetTagType(kMakerNoteDirectory + tag), type) << tag;
        EXPECT_EQ(ReadTagValues<double>(exif, kMakerNoteDirectory + tag), values) << tag;
    }
    EXPECT_EQ(exif.GetTagValue(kMakerNoteDirectory + 7).AsString(), "set");
    EXPECT_FALSE(exif.HasTag(kMakerNoteDirectory + 10));

    // An empty list of faces is no error. Its tag is left out, and the one from the first call is
    // gone too.
    parameters.SetValueForKey(kVykDNGMakerNoteDetectedFaces, ValueArray());
    ASSERT_TRUE(AddVykDNGMakerNoteTags(exif, parameters));
    EXPECT_FALSE(exif.HasTag(kMakerNoteDirectory + 9));
}

TEST(VykDngMakerNote, StopsAtAWrongParameter)
{
    // Key, wrong value, the detail expected in the log, and the name used in the closing message.
    // Faces fail as a plain number, with a text among the numbers, and with two numbers where
    // eight were accepted.
    const std::tuple<const char*, Value, const char*, const char*> cases[] = {
        {kVykDNGMakerNoteNoiseProcessing, 3, "(should fit in [0, 2] but is 3)", "noise processing"},
        {kVykDNGMakerNoteFocusMode, -1, "(should fit in [0, 1] but is -1)", "focus mode"},
        {kVykDNGMakerNoteAnalogGainDen, "two", "for key kVykDNGMakerNoteAnalogGainDen", "analog gain"},
        {kVykDNGMakerNoteDetectedFaces, 4, "Failed setting tag", "detected faces"},
        {kVykDNGMakerNoteDetectedFaces, MakeArray({1, "x"}), "Failed reading value 1", "detected faces"},
        {kVykDNGMakerNoteDetectedFaces, MakeArray({1, 2}), "count is 2", "detected faces"}};
    for (const auto& [key, value, error, name] : cases)
    {
        // A new capture for each case keeps a message of an earlier one from satisfying the
        // checks.
        const VykTest::LogCapture log;
        Dictionary parameters = MakeParameters();
        parameters.SetValueForKey(key, value);
        VYKExifLocal exif;
        EXPECT_FALSE(AddVykDNGMakerNoteTags(exif, parameters));
        EXPECT_TRUE(log.Contains(error)) << error;
        EXPECT_TRUE(log.Contains(std::string("Failed adding maker note ") + name + " tag")) << name;
        // Tag 11, the focus mode, is missing even where another key was wrong, because writing
        // ends at the first failure.
        EXPECT_FALSE(exif.HasTag(kMakerNoteDirectory + 11));
    }
}

}  // namespace
