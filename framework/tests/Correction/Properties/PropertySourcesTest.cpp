/*
 * Checks which answers property sources give to textual ids, which result stands for which kind of
 * miss, and how an evaluator gathers answers into numbered parameters. The fixture fills one Exif
 * tree, a context over it and a naming table; the tests ask through a collection, which finds a
 * source by name, or put the question to one source directly. Parameters enter the naming table
 * before a collection or an evaluator is built from it. Registration goes through free functions,
 * so a test undoes its own before its sources go out of scope.
 */
#include <Vyk/Correction/Properties/ApiImage.h>
#include <Vyk/Correction/Properties/BuiltInSources.h>
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>
#include <Vyk/Metadata/Exif/TagSetters.h>

#include <variant>

#include <gtest/gtest.h>

using vykFoundation::Property;
using vykFoundation::PropertySource;
using enum PropertySource::RESULT;

namespace
{

/// Counts how often it was asked.
struct CountingSource : PropertySource
{
    bool IsAvailable() const override { return true; }
    RESULT GetProperty(const std::string& id, Property& property) const override
    {
        // The count rises before it is handed out, so the first answer is 1 and a later number
        // tells how many questions came in.
        property = Property("Counter", id, ++count);
        return OK;
    }

    mutable float count = 0;
};

class PropertySourcesTest : public testing::Test
{
protected:
    PropertySourcesTest()
    {
        // A path starts at a directory and ends at the tag that holds the value; 34665 and 37500
        // lead on to nested tags here.
        Set<std::uint16_t>({0, 34665, 34855}, kPropertyTypeShort, {400});
        Set<std::uint32_t>({0, 34665, 37122}, kPropertyTypeRational, {9, 2});
        // A denominator of zero has no quotient, which is why 37386 is expected to end in
        // CONVERSION_FAILED.
        Set<std::uint32_t>({0, 34665, 37386}, kPropertyTypeRational, {1, 0});
        Set<char>({0, 272}, kPropertyTypeAscii, {'M', 'o', 'd', 'e', 'l', 0, 0, 0});
        Set<std::int16_t>({0, 34665, 37500, 1}, kPropertyTypeSShort, {5, -6, 7});
        // Lies beneath tag 1, which has three values of its own. The id "1:2" could therefore mean
        // this 70 or the element 7, and the table below expects the nested tag to win.
        Set<std::uint16_t>({0, 34665, 37500, 1, 2}, kPropertyTypeShort, {70});
        Set<char>({0, 34665, 37500, 2}, kPropertyTypeAscii, {'A', 'B', 0});
        Set<std::uint32_t>({9, 0}, kPropertyTypeLong, {123456});
        Set<float>({9, 3}, kPropertyTypeFloat, {117.5f});
        Set<std::uint32_t>({9, 6}, kPropertyTypeLong, {32});
        Set<std::uint8_t>({15, 1, 7}, kPropertyTypeByte, {1});
        for (const char* name :
             {"EXIF", "exif", "EXIFMakerNote_Type3", "PrivateTag", "Image", "User", "API", "Host"})
            naming.AddSourceDescriptor(name, 0, 0, 0);
    }

    // T has to be the storage type that belongs to the given property type. The values come by
    // value because item.value needs a pointer to bytes that are not const.
    template <class T>
    void Set(const VYKPropertyID& path, std::uint16_t type, std::vector<T> values)
    {
        VYKPropertyItem item;
        item.path = path;
        item.type = type;
        // Counts bytes, not elements: the rational {9, 2} is two 32-bit numbers and so 8 bytes.
        item.size = static_cast<std::uint32_t>(values.size() * sizeof(T));
        item.value = reinterpret_cast<std::uint8_t*>(values.data());
        item.holdsValue = true;
        VYKExif_SetPropertyItem(&exif, &item);
    }

    VYKExifLocal exif;
    // The sizes come back as ids 0 and 1 of "Image", the bits of 0b101 as ids of "User": bit 2
    // gives 1, bit 31 gives 0.
    PropertySourceCreatorContext context{&exif, 600, 400, 0b101};
    CParamsNaming naming;
};

using Answer = std::variant<float, std::string, PropertySource::RESULT>;

// Folds result, number and text into one comparable value, so that a table can mix successes with
// failures. The property is looked at only after OK.
Answer Ask(const PropertySourceCollection& sources, const std::string& source, const std::string& id)
{
    Property property;
    const PropertySource::RESULT result = sources.GetProperty(source, id, property);
    if (result != OK) return result;
    return property.kind == Property::kNumber ? Answer(property.number) : Answer(property.GetText());
}

TEST_F(PropertySourcesTest, AnswerTheIdsOfCalibrationFiles)
{
    // Numbers are read leniently and cut to 16 bits: " +100391 and more" is 100391 - 65536 =
    // 34855. For "User" nothing wraps, so 32 and 4294967296 are both misses. Names are
    // case-sensitive, but a suffix such as "_Type9" still reaches the maker note. In its ids a
    // last part may pick an element: "M:1:1" is the second value of tag 1, -6, and "2:1" is the
    // letter B, 66.
    const std::tuple<const char*, const char*, Answer> cases[] = {
        {"EXIF", "34855", 400.0f},
        {"exif", " +100391 and more", 400.0f},
        {"Exif", "34855", NO_SUCH_SOURCE},
        {"EXIF", "272", "Model"},
        {"EXIF", "Model", PROPERTY_NOT_FOUND},
        {"EXIF", "37386", CONVERSION_FAILED},
        {"EXIFMakerNote", "1", 5.0f},
        {"EXIFMakerNote_Type9", "M:1:1", -6.0f},
        {"EXIFMakerNote", "1:2", 70.0f},
        {"EXIFMakerNote", "1:3", PROPERTY_NOT_FOUND},
        {"EXIFMakerNote", "0:34665:37500:2", "AB"},
        {"EXIFMakerNote", "2:1", 66.0f},
        {"EXIFMakerNote", "-1", PROPERTY_NOT_FOUND},
        {"EXIFMakerNote", "1:1:1:1:1:1:1:1:1:1:1:1:1:1:1:1", PROPERTY_NOT_FOUND},
        {"PrivateTag", "6", 32.0f},
        {"PrivateTag", "7", PROPERTY_NOT_FOUND},
        {"Image", "0", 600.0f},
        {"Image", "1", 400.0f},
        {"Image", "2", PROPERTY_NOT_FOUND},
        {"Image", "3", 9.0f},
        {"Image", "5", 123456.0f},
        {"Image", "6", 117.5f},
        {"Image", "7", 0.0f},
        {"Image", "8", 32.0f},
        {"Image", "9", 1.0f},
        {"User", "2", 1.0f},
        {"User", "31", 0.0f},
        {"User", "32", PROPERTY_NOT_FOUND},
        {"User", "4294967296", PROPERTY_NOT_FOUND},
        {"API", "0", 1.4f},
        {"Host", "0", NO_SUCH_SOURCE},
    };
    const PropertySourceCollection sources(context, naming);
    for (const auto& [source, id, expected] : cases)
        EXPECT_EQ(Ask(sources, source, id), expected) << source << ' ' << id;
}

TEST_F(PropertySourcesTest, NameTheirAnswers)
{
    Property property;
    // The answer carries the id after the cut to 16 bits, while the maker note below hands back
    // the id as it was asked.
    PropertySource_Exif(&exif).GetProperty("100391", property);
    EXPECT_EQ(property, Property("exif", "34855", 400));
    PropertySource_ExifMakerNote(&exif).GetProperty("M:1:1", property);
    EXPECT_EQ(property, Property("EXIFMakerNote", "M:1:1", -6));
    // 0x20003 holds 3 in its low 16 bits and 2 in its high ones, and the low half is spelled
    // first. The leading directory 0 is left out.
    EXPECT_EQ(VYKPropertyID_ConvertToString({0, 0x20003}), "3:2");
}

TEST_F(PropertySourcesTest, OfAnImageObjectDifferInTheirFacts)
{
    VYKImageBaseImpl image(VYKImage(6, 4, Vyk::kSampleType8u, Vyk::kSampleLayoutY), true);
    VYKExif_Copy(&exif, &image.GetVYKImagePointer()->GetExif(), true);
    // Built from an image object, the source gives 4.5 for id "3", the quotient of {9, 2}; built
    // from the context it gives 9. Ids "7" and "8" differ as well.
    const PropertySource_Image source(&image);
    Property property;
    source.GetProperty("3", property);
    EXPECT_EQ(property, Property("Image", "37122", 4.5f));
    source.GetProperty("8", property);
    EXPECT_EQ(property, Property("Image", "8", 1));
    EXPECT_EQ(source.GetProperty("7", property), PROPERTY_NOT_FOUND);
    EXPECT_EQ(PropertySource_PrivateTag(&image).GetProperty("6", property), OK);
}

TEST_F(PropertySourcesTest, AreUnavailableWithoutMetadata)
{
    const VYKExif withoutTree;
    // A tree that was never filled and a null pointer must look the same to the caller. The cast
    // gives both list elements one type, without which the loop would not compile.
    for (const VYKExif* none : {&withoutTree, static_cast<const VYKExif*>(nullptr)})
        for (const char* source : {"EXIF", "EXIFMakerNote", "PrivateTag", "Image"})
            EXPECT_EQ(Ask({{none}, naming}, source, "0"), Answer(SOURCE_UNAVAILABLE)) << source;
}

TEST_F(PropertySourcesTest, RegisteredOnesServeTheNamesThatAreLeft)
{
    const CountingSource first, second;
    naming.AddParamName(7, "Host", "x", "");
    // Built before anything is registered, so the answers below show that registered sources are
    // looked up when a question is asked.
    const PropertySourceCollection sources(context, naming);
    EXPECT_FALSE(RegisterPropertySource("Host", nullptr));
    EXPECT_TRUE(RegisterPropertySource("Host", &first));
    EXPECT_TRUE(RegisterPropertySource("Host", &second));
    // Accepted, yet without effect on the built-in "Image", which goes on answering 600 below.
    EXPECT_TRUE(RegisterPropertySource("Image", &second));
    Property property;
    EXPECT_EQ(sources.GetProperty(7, property), OK);
    EXPECT_EQ(sources.GetProperty(8, property), PARAMETER_NOT_NAMED);
    EXPECT_EQ(Ask(sources, "Image", "0"), Answer(600.0f));
    // A second registration under a taken name also returns true but does not replace the first,
    // so only the first source was asked, and once.
    EXPECT_EQ(std::pair(first.count, second.count), std::pair(1.0f, 0.0f));

    // Both sources are locals of this test, so their registrations have to end before it does.
    EXPECT_TRUE(UnregisterPropertySource("Host") && UnregisterPropertySource("Image"));
    EXPECT_FALSE(UnregisterPropertySource("Host"));
    EXPECT_EQ(sources.GetProperty(7, property), NO_SUCH_SOURCE);
}

TEST_F(PropertySourcesTest, AnEvaluatorKeepsTheFirstValueOfEachParameter)
{
    naming.AddParamName(1, "EXIF", "1", "fails");
    naming.AddParamName(1, "EXIF", "34855", "");
    naming.AddParamName(1, "Image", "0", "comes too late");
    naming.AddParamName(2, "EXIF", "272", "");
    naming.AddParamName(3, "EXIF", "272", "");
    naming.AddParamName(3, "Image", "1", "");
    const GlobalParamEvaluator evaluator(context, naming);
    std::string values;
    for (const int id : {1, 2, 3, 4})
        values += VariantToString(evaluator.GetGlobalParamVariant(id)) +
                  (evaluator.IsGlobalParamEvaluationSucceeded(id) ? " " : "! ");
    // Parameter 1 takes 400 from its second entry, and the mark stays because its first entry
    // failed. Parameter 3 shows that a later number goes before an earlier text. Parameter 4 has
    // no entry: it is void but does not count as failed.
    EXPECT_EQ(values, "400! \"Model\" 400 (void) ");
}

TEST_F(PropertySourcesTest, AnEvaluatorCollectsAgainWithItsOwnTable)
{
    naming.AddParamName(1, "EXIF", "34855", "");
    naming.AddParamName(2, "ExtraData", "0", "");
    // Declared ahead of the evaluator and so destroyed after it, because the sources hold its
    // address.
    CountingSource extra;
    auto* const sources = new PropertySourceCollection(context, naming);
    sources->AddUserPropertySource(&extra);
    GlobalParamEvaluator evaluator(sources, naming);
    EXPECT_TRUE(GlobalParamEvaluator(nullptr, naming).IsGlobalParamEvaluationSucceeded(2));
    // Emptying the fixture's table must not matter to an evaluator that has already been built.
    naming = CParamsNaming();

    evaluator.CollectGlobalParamValues();
    // The constructor collected once and the call above a second time, so the counter stands at 2.
    EXPECT_EQ(evaluator.GetGlobalParamVariant(2).number, 2);
    // Starts over from an empty argument: the Exif tree is gone, and so is the source added by
    // hand, so both parameters fail.
    evaluator.ReCollectGlobalParamValues({});
    float value = 0;
    for (const int id : {1, 2})
        EXPECT_FALSE(evaluator.GetGlobalParamFloat(id, value) ||
                     evaluator.IsGlobalParamEvaluationSucceeded(id));
}

}  // namespace
