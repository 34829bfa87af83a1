/*
 * Checks the built-in table of DNG parameters, partly by walking through all declared bodies and
 * partly by comparing single entries. The walks skip bodies without parameters and test what
 * lookups depend on: unique names that lead back to a body, and tables sorted by speed. The single
 * entries pin down exceptions, such as borrowed matrices, a lone matrix or different calibrations
 * for the two lights.
 */
#include "Cameras/Dng/DngParameterDatabase.h"

#include <algorithm>

#include <gtest/gtest.h>

TEST(DngParameterDatabase, NamesBodiesAsTheirFilesDo)
{
    for (const BodyType body : GetAllDeclaredBodies())
    {
        if (!BodyTypeHasDNGParams(body)) continue;
        const TagDNGParams parameters = BuildTagDNGParamsForBody(body);
        EXPECT_TRUE(parameters.ColorMatrices) << body;
        // Two pairs of bodies share a name.
        const BodyType first = body == DJIMavic3E         ? DJIMavic3
                               : body == HasselbladX1DMk2 ? HasselbladX1D
                                                          : body;
        // A shared name can lead back to one body only, so the second body of each pair is
        // expected to return the first.
        EXPECT_EQ(GetBodyTypeFromUniqueCameraModel(parameters.UniqueCameraModel), first) << body;
    }
    // The lookup minds upper and lower case.
    EXPECT_EQ(GetBodyTypeFromUniqueCameraModel("canon EOS 5D"), UnknownOrUndefined);
    EXPECT_EQ(GetBodyTypeFromUniqueCameraModel(""), UnknownOrUndefined);
}

TEST(DngParameterDatabase, HasTablesThatCanBeLookedUp)
{
    // Looks for a neighbor that is not larger, so equal speeds fail as well. Empty tables and
    // those with one entry pass, which is why emptiness is checked separately below.
    const auto isAscending = [](const auto& table) {
        return std::ranges::adjacent_find(table, [](auto a, auto b) { return a.iso >= b.iso; }) ==
               table.end();
    };
    for (const BodyType body : GetAllDeclaredBodies())
    {
        if (!BodyTypeHasDNGParams(body)) continue;
        const TagDNGParams parameters = BuildTagDNGParamsForBody(body);
        EXPECT_TRUE(isAscending(parameters.BaselineExposureTable)) << body;
        EXPECT_TRUE(isAscending(parameters.WhiteLevelTable)) << body;
        // These bodies take their values from the image, so their tables may be empty.
        if (parameters.BaseExpCalcType == BaseExpCalcType::kUsingExif) continue;
        EXPECT_FALSE(parameters.BaselineExposureTable.empty()) << body;
        EXPECT_FALSE(parameters.WhiteLevelTable.empty()) << body;
    }
}

TEST(DngParameterDatabase, KnowsWhatIsUnusualOfABody)
{
    const TagDNGParams canon = BuildTagDNGParamsForBody(CanonR5);
    // Round brackets build two equal matrices, one for each entry of the list.
    EXPECT_EQ(canon.CameraCalibration, std::vector(2, IntMatrix3x3{9870, 0, 0, 0, 10000, 0, 0, 0, 10197}));
    EXPECT_EQ(canon.SerialNumberID, "E:42033");
    EXPECT_FALSE(canon.ChromaBlurRadius);
    EXPECT_EQ(BuildTagDNGParamsForBody(OMSystemTG7).CameraCalibration,
              (std::vector<IntMatrix3x3>{{9786, 0, 0, 0, 10000, 0, 0, 0, 9974},
                                         {9474, 0, 0, 0, 10000, 0, 0, 0, 10000}}));

    const TagDNGParams nikon = BuildTagDNGParamsForBody(NikonD50);
    EXPECT_EQ(nikon.ChromaBlurRadius, Vyk::Rational_T<unsigned int>(3, 2));
    EXPECT_EQ(nikon.AntiAliasStrength, 25U);
    EXPECT_FALSE(nikon.CameraCalibration);
    EXPECT_EQ(BuildTagDNGParamsForBody(Minolta5D).LocalizedName, "Konica Minolta Dynax 5D");
    EXPECT_EQ(BuildTagDNGParamsForBody(HasselbladX1D).ColorMatrices->size(), 1U);

    // Both lists are held by value, and value() throws if a body has no matrices. The first matrix
    // is shared between the two bodies, while the second differs.
    const auto lender = BuildTagDNGParamsForBody(OlympusTG4).ColorMatrices.value();
    const auto borrower = BuildTagDNGParamsForBody(OlympusPENF).ColorMatrices.value();
    EXPECT_EQ(borrower.at(0), lender.at(0));
    EXPECT_NE(borrower.at(1), lender.at(1));
    EXPECT_EQ(BuildTagDNGParamsForBody(CanonR3).ColorMatrices,
              BuildTagDNGParamsForBody(Canon5DMkIV).ColorMatrices);
}

TEST(DngParameterDatabase, EstimatesTheMatrixForTungstenLight)
{
    // The whole numbers must match exactly, so even a change in rounding of one of the 18 entries
    // shows.
    EXPECT_EQ(BuildTagDNGParamsForBody(PentaxK5).ColorMatrices,
              (std::vector<IntMatrix3x3>{{9645, -4037, 27, -3576, 10690, 3333, -179, 858, 6915},
                                         {8713, -2833, -743, -4342, 11900, 2772, -722, 1543, 6247}}));
}
