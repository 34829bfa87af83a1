/*
 * Checks the table of defect types, the set of defects a user wants corrected, the version texts
 * and the global hooks. Defect ids are single bits, so a selection is a mask, and the table turns
 * its bits into abbreviations for strings and file prefixes. Several rows may share an id or an
 * abbreviation, which makes the order of rows matter.
 */
#include <Vyk/Correction/ApiInfo.h>
#include <Vyk/Correction/CorUserPref.h>
#include <Vyk/Correction/CorrectionHooks.h>
#include <Vyk/Correction/DefectTypes.h>

#include <gmock/gmock.h>

TEST(DefectTypes, TheFirstRowAnswers)
{
    EXPECT_EQ(GetDefectCount(), 29);
    EXPECT_EQ(GetDefectName(4), "Vignetting");
    EXPECT_EQ(GetDefectName(0x00800000), "?");
    EXPECT_EQ(GetDefectAbbreviation(0x8000), "H");
    EXPECT_EQ(GetDefectAbbreviation(0), "?");
    // Two rows are abbreviated H, 0x400 and 0x8000, and the earlier answers. Strings are matched
    // by case, so v finds nothing, unlike the character below.
    for (const auto& [text, id] : {std::pair("V2", 4u), {"H", 0x400}, {"v", 0}, {"", 0}, {"?", 0}})
        EXPECT_EQ(GetDefectID(std::string(text)), id) << text;
    for (const auto& [character, id] : {std::pair('v', 4u),
                                        {'2', 4},
                                        {'1', 0x20000},
                                        {'4', 0x10000000},
                                        {'C', 2},
                                        {'X', 0},
                                        {'\0', 0},
                                        {'\xe9', 0}})
        EXPECT_EQ(GetDefectID(character), id) << character;
    // 5 is 1 and 4. Here both rows of id 4 contribute, V and V2, not just the first.
    EXPECT_EQ(GetCorrectedImageFilePrefix(5), "uDVV2");
    EXPECT_EQ(GetCorrectedImageFilePrefix(0x00800000), "");
}

TEST(CorUserPref, KeepsTheOrderOfAddingExceptInACopy)
{
    CorUserPref preferences(0x11);
    // The bit is already part of 0x11, so nothing is added and the answer is false.
    EXPECT_FALSE(preferences.AddDefectTypesToCorrect(0x10));
    EXPECT_TRUE(preferences.AddDefectTypesToCorrect(0x100));
    EXPECT_TRUE(preferences.AddDefectTypesToCorrect(0x16));
    EXPECT_EQ(preferences.GetDefectTypesToCorrect(), 0x117u);
    // Copy construction sorts by bit: D, DC, V, B, N. Assignment below keeps the order of adding:
    // D, B, N, DC, V.
    EXPECT_EQ(CorUserPref(preferences).GetDefectTypesString(), "DDCVBN");

    CorUserPref assigned;
    assigned = preferences;
    preferences.Reset();
    EXPECT_EQ(assigned.GetDefectTypesString(), "DBNDCV");
    EXPECT_EQ(preferences.GetDefectTypesToCorrect(), 0u);
    EXPECT_EQ(CorUserPref::GetAllDefectTypes(), 0xF07FFFFFu);
}

TEST(CorrectionApiInfo, TellsItsVersion)
{
    EXPECT_EQ(APIInfo::GetUniqueInstance()->GetDescription(), "VYK Correction API v1.4 build 2");
    EXPECT_EQ(APIInfo::GetUniqueInstance()->GetBackwardCompatibleVersion(), 0x00010003u);
    // The upper half is read as unsigned: 0x8002 is 32770 and 0x000A is 10.
    EXPECT_EQ(GetVersionString(0x8002000A), "32770.10");
    EXPECT_THAT(GetCompilationInfo(), testing::MatchesRegex("[0-9/]{10}, [0-9:]{8}, release"));
}

TEST(CorrectionHooks, GetRecordAndContextUntilRemoved)
{
    int record = 3, sum = 0;
    SetNotifyHook([](void* step, void* total) { *static_cast<int*>(total) += *static_cast<int*>(step); },
                  &sum);
    SetStopQueryHook([](void* step, void* awaited) { return step == awaited; }, &record);
    CallNotifyHook(&record);
    EXPECT_TRUE(CallStopQueryHook(&record));
    EXPECT_FALSE(CallStopQueryHook(&sum));

    // A null hook removes the old one. The hooks outlast this test and their contexts point to its
    // locals, so both must be gone before it returns.
    SetNotifyHook(nullptr, &sum);
    ResetStopQueryHook();
    CallNotifyHook(&record);
    EXPECT_FALSE(CallStopQueryHook(&record));
    EXPECT_EQ(sum, 3);
}
