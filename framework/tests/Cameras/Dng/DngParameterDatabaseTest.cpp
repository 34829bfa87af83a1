#include "Cameras/Dng/DngParameterDatabase.h"

#include <algorithm>

#include <gtest/gtest.h>

TEST(DngParameterDatabase, NamesBodiesAsTheirFilesDo)
{
    int count = 0;
    for (const BodyType body : GetAllDeclaredBodies())
    {
        const TagDNGParams parameters = BuildTagDNGParamsForBody(body);
        count += BodyTypeHasDNGParams(body);
        EXPECT_EQ(BodyTypeHasDNGParams(body), parameters != TagDNGParams()) << body;
        if (!BodyTypeHasDNGParams(body)) continue;
        EXPECT_TRUE(parameters.ColorMatrices) << body;
        // Two pairs of bodies share a name.
        const BodyType first = body == DJIMavic3E         ? DJIMavic3
                               : body == HasselbladX1DMk2 ? HasselbladX1D
                                                          : body;
        EXPECT_EQ(GetBodyTypeFromUniqueCameraModel(parameters.UniqueCameraModel), first) << body;
    }
    EXPECT_EQ(count, 524);
    EXPECT_EQ(GetBodyTypeFromUniqueCameraModel("canon EOS 5D"), UnknownOrUndefined);
    EXPECT_EQ(GetBodyTypeFromUniqueCameraModel(""), UnknownOrUndefined);
}

TEST(DngParameterDatabase, KnowsTheLevelsOfCanonBodies)
{
    const auto getWhiteLevel = [](BodyType body, int iso) {
        const auto table = BuildTagDNGParamsForBody(body).WhiteLevelTable;
        const auto found = std::ranges::lower_bound(table, iso, {}, &WhiteLevelEntry::iso);
        return found != table.end() ? found->wl : table.back().wl;
    };
    EXPECT_EQ(getWhiteLevel(Canon5DMkIII, 160), 13100U);
    EXPECT_EQ(getWhiteLevel(Canon5DMkIII, 161), 15000U);
    EXPECT_EQ(getWhiteLevel(Canon5DMkIII, 20000), 13000U);
    EXPECT_EQ(getWhiteLevel(Canon5DMkIII, 409600), 16000U);

    const TagDNGParams parameters = BuildTagDNGParamsForBody(CanonR5);
    EXPECT_EQ(parameters.CameraCalibration,
              std::vector(2, IntMatrix3x3{9870, 0, 0, 0, 10000, 0, 0, 0, 10197}));
    EXPECT_EQ(parameters.SerialNumberID, "E:42033");
}
