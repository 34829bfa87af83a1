/*
 * Masks are built here from nested dictionaries by InternalMaskFactory, then weighed, queried or
 * visited. A composite mask has its children created first, and a child that fails makes its
 * parents fail too, with log lines along the way. Other tests construct ComplementMask and
 * OpacityMask directly to reach their limits and null checks. The remaining ones cover the typed
 * cast of shared pointers held in values and the order in which a visitor walks the mask tree.
 */
#include <Vyk/Core/Masks/ComplementMask.h>
#include <Vyk/Core/Masks/ConvertedImageData.h>
#include <Vyk/Core/Masks/MaskTreeBuilders.h>
#include <Vyk/Core/Masks/NoMask.h>
#include <Vyk/Core/Masks/OpacityMask.h>
#include <Vyk/Core/Masks/SharedPointerCast.h>
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Core/Masks/MaskInput.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

const Size kSize(40, 30);

Dictionary MakeGradient(double from, double to)
{
    return {{"Type", "AxialGradient"},
            {"NoCorrectionPoint", ValueArray().Append(from).Append(0.5)},
            {"FullCorrectionPoint", ValueArray().Append(to).Append(0.5)}};
}

}  // namespace

TEST(MaskFactory, MakesOnlyKnownMasks)
{
    const InternalMaskFactory factory;
    // A new mask type in the factory has to be added to this set as well. The comparison is for
    // equality, so extra types fail like absent ones.
    EXPECT_EQ(factory.GetMaskTypes(),
              (std::set<std::string>{"AxialGradient", "Bitmap", "BitmapWithLumaXStrength", "Blender",
                                     "Complement", "ControlPoint", "HueMask", "HueMaskPicker",
                                     "LuminosityMask", "LuminosityMaskPicker", "NoMask", "Opacity"}));
    // Brush, Polygon and BlendList are types that the tree visitors recognise, yet this factory
    // makes no mask from them. The last entry shows that case matters.
    for (const char* type : {"", "Brush", "Polygon", "BlendList", "nomask"})
    {
        VykTest::LogCapture log(LogLevel::Info);
        EXPECT_EQ(factory.Create({{"Type", type}}, kSize, 0), nullptr);
        EXPECT_TRUE(
            log.Contains("Vyk::MaskUniversalFactory::Create Couldn't find a mask factory working for "
                         "mask type '" +
                         std::string(type) + "'"));
    }
}

TEST(MaskFactory, DescribesTheDictionaries)
{
    const InternalMaskFactory factory;
    EXPECT_EQ(factory.GetSerializationHelpForType("Opacity"),
              "{ Type = \"Opacity\", Opacity = <Opacity>, Element = <Mask1> }\n");
    EXPECT_EQ(factory.GetSerializationHelpForType("opacity"), "unsupported mask type");
    EXPECT_NE(factory.GetSerializationHelpString().find("{Type = \"NoMask\"}\n\n"), std::string::npos);
    // Help comes from the factories that were passed in, so with an empty list even Opacity is
    // unknown.
    EXPECT_EQ(MaskUniversalFactory({}).GetSerializationHelpForType("Opacity"), "unsupported mask type");
}

TEST(MaskFactory, NestsMasks)
{
    const Dictionary gradient = MakeGradient(0, 1);
    // The resulting weight is 1 - 0.5 * g for a gradient weight g. At x = 20, g is 0.5 and the
    // result 0.75. At x = 45, beyond the image width of 40, g stays at 1 and the result at 0.5.
    const auto mask = InternalMaskFactory().Create(MakeComplement(MakeOpacity(gradient, 50)), kSize, 0);
    ASSERT_NE(mask, nullptr);
    EXPECT_FLOAT_EQ(mask->ComputeWeight({0, 3}), 1);
    EXPECT_FLOAT_EQ(mask->ComputeWeight({20, 3}), 0.75f);
    EXPECT_FLOAT_EQ(mask->ComputeWeight({45, 3}), 0.5f);
    EXPECT_EQ(mask->GetValidRegion(), Region(0, 0, 40, 30));
    EXPECT_TRUE(mask->TestIntersection({0, 0, 1, 1}));
    // The gradient has no weight at this pixel, so its complement has full weight, for which the
    // luma strength is 0.5 and not 1.
    EXPECT_FLOAT_EQ(mask->ComputeLumaXStrength({0, 0}), 0.5f);
}

TEST(MaskFactory, TellsWhichChildIsWrong)
{
    VykTest::LogCapture log(LogLevel::Info);
    // The empty dictionary at the bottom has no type. Its failure passes up through Complement and
    // Opacity, and both add their own line, so the log shows the path to the faulty child.
    EXPECT_EQ(InternalMaskFactory().Create(MakeOpacity(MakeComplement({}), 50), kSize, 0), nullptr);
    EXPECT_EQ(log.Lines().size(), 5);
    EXPECT_TRUE(log.Contains("Vyk::MaskComplementFactory::Create: the element is invalid "));
    EXPECT_TRUE(log.Contains("Vyk::MaskOpacityFactory::Create: the element is invalid "));

    // The count below has to start from nothing. With no Element key at all, a single line is
    // logged.
    log.Clear();
    EXPECT_EQ(InternalMaskFactory().Create({{"Type", "Complement"}}, kSize, 0), nullptr);
    EXPECT_EQ(log.Lines().size(), 1);
}

TEST(MaskFactory, KeepsOpacitiesInRange)
{
    // NoMask weighs 0, so its complement weighs 1 everywhere and the result equals the opacity
    // itself.
    const auto all = std::make_shared<ComplementMask>(std::make_shared<NoMask>(), kSize);
    // Opacities outside 0 to 100 are clamped when the mask is used: 150 acts like 100 and -20 like
    // 0.
    for (const auto& [opacity, weight] : {std::pair(50, 0.5f), {150, 1.0f}, {-20, 0.0f}, {100, 1.0f}})
        EXPECT_EQ(OpacityMask(all, kSize, opacity).ComputeWeight({1, 1}), weight);
    EXPECT_THROW(OpacityMask(all, kSize, 50).ComputeLumaXStrength({1, 1}), std::runtime_error);

    VykTest::LogCapture log;
    // A null child is refused on construction, so a finished mask can rely on having one.
    EXPECT_THROW(OpacityMask(nullptr, kSize, 50), InternalInconsistencyException);
    EXPECT_THROW(ComplementMask(nullptr, kSize), InternalInconsistencyException);
}

TEST(MaskFactory, RefusesSharedPointersOfAnotherType)
{
    VykTest::LogCapture log;
    // Starting from true proves that a failed cast writes false. The successful cast at the end
    // must then set it back to true.
    bool ok = true;
    EXPECT_EQ(CastAsSharedPtr<ConvertedImageData>(VykTest::Share(std::make_shared<int>(3)), &ok), nullptr);
    EXPECT_FALSE(ok);
    EXPECT_TRUE(
        log.Contains("Vyk::CastAsSharedPtr::82 Error: Value @shared is not of "
                     "std::shared_ptr<ConvertedImageData> type'"));
    // A plain number holds no shared pointer at all, and fails in the same way as one of another
    // type.
    EXPECT_EQ(CastAsSharedPtr<ConvertedImageData>(7, &ok), nullptr);
    EXPECT_FALSE(ok);
    EXPECT_EQ(*CastAsSharedPtr<int>(VykTest::Share(std::make_shared<int>(3)), &ok), 3);
    EXPECT_TRUE(ok);
}

TEST(MaskVisitor, WalksFromTheRootUntilRefused)
{
    const Dictionary blender = MakeBlender("Max", MakeComplement(MakeNoMask()), MakeGradient(0, 1));
    const auto mask = InternalMaskFactory().Create(MakeOpacity(blender, 100), kSize, 0);
    ASSERT_NE(mask, nullptr);

    // The type is noted before the callback answers, so the mask that refuses is still listed. An
    // empty name matches no type and lets the walk finish.
    const auto walk = [&mask](const std::string& last) {
        std::string types;
        RecursiveMaskInterfaceVisitor visitor([&](const MaskInterface& visited) {
            types += visited.GetType() + " ";
            return visited.GetType() != last;
        });
        const bool complete = mask->Accept(visitor);
        return types + (complete ? "all" : "");
    };
    EXPECT_EQ(walk(""), "Opacity Blender Complement NoMask AxialGradient all");
    // The refusal inside the first branch of the blender also ends the walk for its second branch,
    // so the gradient isn't reached.
    EXPECT_EQ(walk("NoMask"), "Opacity Blender Complement NoMask ");
    EXPECT_EQ(walk("Opacity"), "Opacity ");
}
