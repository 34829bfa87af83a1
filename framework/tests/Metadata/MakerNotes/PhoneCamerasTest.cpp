/*
 * Checks which lenses are known for some phones, how they are counted and what they are called,
 * and that other cameras have none.
 */
#include <Vyk/Metadata/MakerNotes/MakerNoteCodec.h>

#include "Metadata/MakerNotes/PhoneCameras.h"

#include <gtest/gtest.h>

using Vyk::LensType;

TEST(PhoneCameras, HaveSeveralLenses)
{
    // The iPhone 11 has no telephoto lens between its front and its ultra-wide one.
    EXPECT_EQ(VYKMakerNoteCodec::GetLensCount(AppleIPhone11), 3);
    const Vyk::PhoneCamera* phone = Vyk::FindPhoneCamera(AppleIPhone11);
    ASSERT_TRUE(phone);
    // The zeros in the third place keep the order of the lenses, so three of the four places
    // count.
    EXPECT_EQ(phone->fNumbers, (std::array{1.8F, 2.2F, 0.F, 2.4F}));
    EXPECT_EQ(phone->focalLengths, (std::array{4.25F, 2.71F, 0.F, 1.54F}));
    EXPECT_EQ(VYKMakerNoteCodec::GetLensCount(Canon5D), 0);
    EXPECT_FALSE(Vyk::FindPhoneCamera(Canon5D));
}

TEST(PhoneCameras, NameTheirLenses)
{
    EXPECT_EQ(Vyk::GetPhoneCameraName(AppleIPhoneX, LensType::Telephoto), "iPhone10,6 back telephoto camera");
    EXPECT_EQ(Vyk::GetPhoneCameraName(AppleIPhone11, LensType::UltraWide), "");
    EXPECT_EQ(Vyk::GetPhoneCameraName(AppleIPhone8, LensType::Back), "");
}
