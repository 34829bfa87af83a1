/*
 * Tests the table of camera bodies: their numbers and names, the ranges that belong to makers, and
 * the search by make and model. The last test reads the body from the tags of an image, which
 * depends on a framework object being alive. Numbers are written as literals in many rows, so a
 * renumbered body makes them fail.
 */
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

TEST(BodyTypes, EveryBodyHasItsNumberAndName)
{
    struct Case
    {
        int body;
        const char* name;
    };
    const Case cases[] = {{1001, "Canon1DMkII"},      {1013, "Canon5D"},       {1102, "CanonR100"},
                          {2027, "RGBCustom"},        {2082, "NikonZF"},       {4092, "SonyA7CR"},
                          {5063, "PanasonicG9II"},    {7001, "Olymp500UZ"},    {8021, "SamsungNX500"},
                          {9047, "FujiGFX100II"},     {10031, "PentaxKF"},     {11020, "LeicaQ3"},
                          {15001, "VykartaTest"},     {17001, "Ravlen"},       {18019, "DJIMini4Pro"},
                          {19001, "UncalibratedDNG"}, {22002, "ParrotAnafiAi"}};
    for (const Case& c : cases)
        EXPECT_STREQ(BodyNameFromBodyType(BodyType{c.body}), c.name);

    // The way from number to name and back must end at the same body, which fails if two bodies
    // share a name.
    for (const BodyType body : GetAllDeclaredBodies())
    {
        EXPECT_EQ(BodyNameToBodyType(BodyNameFromBodyType(body)), body);
        EXPECT_TRUE(IsBodyDeclared(body));
    }
    // 1000 and 1999 share their thousand with Canon bodies such as 1001 but are not declared; a
    // number is not accepted for its range alone.
    for (const int other : {0, 1000, 1999, 16001, -1})
    {
        EXPECT_STREQ(BodyNameFromBodyType(BodyType{other}), "UnknownOrUndefined");
        EXPECT_FALSE(IsBodyDeclared(BodyType{other}));
    }
    // Names must match exactly: other case, a missing letter or a trailing blank gives 0.
    for (const char* other : {"canon5d", "Canon5", "Canon5D ", "", "UnknownOrUndefined"})
        EXPECT_EQ(BodyNameToBodyType(other), 0) << other;
    EXPECT_EQ(BodyNameToBodyType(nullptr), 0);
}

TEST(BodyTypes, MakersOwnARangeOfBodies)
{
    struct Case
    {
        int maker;
        int first;
        int last;
    };
    // The thousands of a body do not always name its maker: maker 30000 owns body 22004. The range
    // therefore cannot be computed from the number of the maker.
    const Case cases[] = {
        {3000, 3001, 3005}, {14000, 14001, 14002}, {15000, 15001, 15001}, {30000, 22004, 22004}};
    for (const Case& c : cases)
        EXPECT_EQ(GetMakerDeclaredBodies(MakerType{c.maker}), std::pair(BodyType{c.first}, BodyType{c.last}));
    // The index -1 from the end gives the last element, so the range of the last maker must close
    // with the last declared body.
    EXPECT_EQ(GetMakerDeclaredBodies(std::end(GetAllDeclaredMakers())[-1]).second,
              std::end(GetAllDeclaredBodies())[-1]);

    EXPECT_TRUE(IsBodyOfMaker(UnidentifiedCanon, MakerType::Canon));
    // Ricoh bodies can belong to the range of Pentax.
    EXPECT_TRUE(IsBodyOfMaker(RicohGR, MakerType::Pentax));
    EXPECT_FALSE(IsBodyOfMaker(BodyType{1999}, MakerType::Canon));
    EXPECT_FALSE(IsBodyOfMaker(VykartaTest, MakerType{16000}));
}

TEST(BodyTypes, CamerasAreFoundByMakeAndModel)
{
    struct Case
    {
        const char* make;
        const char* model;
        BodyType body;
    };
    // Case and surrounding white space do not matter, and regional names such as Kiss X80 lead to
    // the same body. The make on the tag need not be the maker of the body: L1D-20c from
    // Hasselblad is a DJI. A known make with an unknown or empty model gives the unidentified body
    // of that maker, but without a known make the model is not enough.
    const Case cases[] = {
        {"Canon", "Canon EOS 5D Mark II", Canon5DMkII},
        {" CANON\r\n", "\tcanon eos kiss x80 ", Canon1300D},
        {"NIKON", "NIKON D850", NikonD850},
        {"OM Digital Solutions", "E-M1MarkIII", OlympusEM1MkIII},
        {"Hasselblad", "L1D-20c", DJIMavic2Pro},
        {"Apple", "iPhone12,1", AppleIPhone11},
        {"Canon", "Canon EOS 9999D", UnidentifiedCanon},
        {"Vyk", "", UnidentifiedRavlen},
        {"", "Canon EOS 5D", UnknownOrUndefined},
        {"Unheard", "Canon EOS 5D", UnknownOrUndefined},
    };
    for (const Case& c : cases)
        EXPECT_EQ(FindBodyTypeByMakeAndModel(c.make, c.model), c.body) << c.make << ", " << c.model;
}

TEST(BodyTypes, ImagesTellTheirBody)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    exif.SetTagValue({0, 271}, "SONY");
    exif.SetTagValue({0, 272}, "ILCE-9");
    EXPECT_EQ(GetBodyType(&exif), UnknownOrUndefined) << "only the framework object deduces bodies";

    // From here to the end of the test a framework exists, and the same tags now lead to a body.
    const Vyk::ScopedFramework framework(1);
    EXPECT_EQ(GetBodyType(&exif), SonyA9);
    // A body number stored in the image wins over the make and model, which still say SONY and
    // ILCE-9.
    exif.SetTagValue({9, 24}, 123456U);
    EXPECT_EQ(GetBodyType(&exif), 123456);

    // An Exif without properties and a null pointer both give UnknownOrUndefined, even with a
    // framework.
    const VYKExif withoutProperties;
    EXPECT_EQ(GetBodyType(&withoutProperties), UnknownOrUndefined);
    EXPECT_EQ(GetBodyType(nullptr), UnknownOrUndefined);
}
