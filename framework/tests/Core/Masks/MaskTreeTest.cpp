/*
 * Mask trees are handled here mostly as dictionaries: builders write them, extractors read them
 * back, and visitors walk or change them without making a mask. The blender tests go one step
 * further and combine real weights, first through the blend rules and then through the factory.
 * Trees nest through the keys Element and Elements, so a visitor has to extract the children,
 * visit them and put changed ones back into their parents. ForEachMask does the walking for an
 * array of described masks, and IMaskTypeVisitor maps a type name to a Visit overload.
 */
#include <Vyk/Core/Masks/MaskBlender.h>
#include <Vyk/Core/Masks/MaskGeometryVisitors.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Support/LogCapture.h"

#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// Both are leaves in a tree, but the mask factories can create only the second. The blender tests
// use kBrush as a child that fails.
const Dictionary kBrush{{"Type", "Brush"}}, kNoMask = MakeNoMask();

/// The same weight everywhere in a rectangle.
class FlatMask : public SimpleMaskBase<FlatMask>
{
public:
    FlatMask(float weight, const Rect& rect) : weight_(weight), rect_(rect) {}
    static std::string GetTypeName() { return "Flat"; }
    // The weight ignores the rectangle, which matters only for intersection and region.
    float ComputeWeight(const Point2D_T<int>&) const override { return weight_; }
    bool TestIntersection(const Rect& rect) const override { return rect_.TestIntersection(rect); }
    Region GetValidRegion() const override { return rect_; }

private:
    float weight_;
    Rect rect_;
};

}  // namespace

TEST(MaskTreeBuilders, AreReadBack)
{
    Dictionary first, second;
    EXPECT_TRUE(ExtractComplementFromDictionary(MakeComplement(kBrush), first));
    EXPECT_EQ(first, kBrush);

    int opacity = 0;
    // The value 250 comes back as it was written: builder and extractor don't clamp, that is left
    // to the opacity mask.
    EXPECT_TRUE(ExtractOpacityFromDictionary(MakeOpacity(kNoMask, 250), first, opacity));
    EXPECT_EQ(first, kNoMask);
    EXPECT_EQ(opacity, 250);
    // Without an Opacity key the extractor reports 100, overwriting the 250 left from the call
    // before.
    EXPECT_TRUE(ExtractOpacityFromDictionary({{"Type", "Opacity"}, {"Element", kBrush}}, first, opacity));
    EXPECT_EQ(opacity, 100);

    std::string blend;
    EXPECT_TRUE(ExtractBlenderFromDictionary(MakeBlender("Add", kBrush, kNoMask), blend, first, second));
    EXPECT_EQ(blend, "Add");
    EXPECT_EQ(first, kBrush);
    EXPECT_EQ(second, kNoMask);

    const std::vector<MaskBlendStep> steps{{"Add", kBrush}, {"Max", kNoMask}};
    std::vector<MaskBlendStep> read;
    EXPECT_TRUE(ExtractBlendListFromDictionary(MakeBlendList(steps), read));
    EXPECT_EQ(read, steps);
    // An empty list is valid and leaves the vector as it was, so the steps read earlier are still
    // there. Clear the vector before using it again.
    EXPECT_TRUE(ExtractBlendListFromDictionary(MakeBlendList({}), read));
    EXPECT_EQ(read, steps);
}

TEST(MaskTreeBuilders, RefuseOtherDictionaries)
{
    Dictionary element = kBrush, second;
    std::string blend = "before";
    // The type name differs only in case and is refused, with the output left untouched.
    EXPECT_FALSE(ExtractComplementFromDictionary({{"Type", "complement"}, {"Element", kNoMask}}, element));
    EXPECT_EQ(element, kBrush);

    // A blender takes exactly two elements. With three, the blend name isn't written either,
    // although it is present and readable.
    const ValueArray three = ValueArray().Append(kBrush).Append(kBrush).Append(kBrush);
    EXPECT_FALSE(ExtractBlenderFromDictionary({{"Type", "Blender"}, {"Blend", "Add"}, {"Elements", three}},
                                              blend, element, second));
    EXPECT_EQ(blend, "before");

    const Dictionary step{{"Blend", "Add"}, {"Element", kBrush}};
    // The third step lacks its Element. The two sound steps before it are already in the vector
    // when the call returns false, so the output is partial on failure.
    const ValueArray elements = ValueArray().Append(step).Append(step).Append(Dictionary{{"Blend", "Add"}});
    std::vector<MaskBlendStep> steps;
    EXPECT_FALSE(ExtractBlendListFromDictionary({{"Type", "BlendList"}, {"Elements", elements}}, steps));
    EXPECT_EQ(steps.size(), 2);
}

TEST(MaskBlender, CombinesWeights)
{
    struct Case
    {
        MaskBlendType type;
        float first, second, result;
    };
    const auto blend = [](MaskBlendType type, MaskInterface& first, MaskInterface& second) {
        switch (type)
        {
            case MaskBlendType::Add: return MaskBlendAdd().Blend({}, first, second);
            case MaskBlendType::DeadLeaves: return MaskBlendDeadLeaves().Blend({}, first, second);
            case MaskBlendType::Max: return MaskBlendMax().Blend({}, first, second);
            default: return MaskBlendSubtract().Blend({}, first, second);
        }
    };
    // Add gives a + b - ab, so 0.5 and 0.5 make 0.75 and the sum can't pass 1. DeadLeaves takes
    // the first weight unless it is zero, and negative zero counts as zero. Subtract gives a * (1
    // - b): 0.8 * 0.75 = 0.6, and 0.25 * 0.2 = 0.05.
    for (const Case& test : {Case{MaskBlendType::Add, 0.5f, 0.5f, 0.75f},
                             {MaskBlendType::Add, 1, 0.3f, 1},
                             {MaskBlendType::DeadLeaves, 0.3f, 0.9f, 0.3f},
                             {MaskBlendType::DeadLeaves, -0.0f, 0.9f, 0.9f},
                             {MaskBlendType::Max, 0.2f, 0.7f, 0.7f},
                             {MaskBlendType::Max, 0.7f, 0.2f, 0.7f},
                             {MaskBlendType::Subtract, 0.8f, 0.25f, 0.6f},
                             {MaskBlendType::Subtract, 0.25f, 0.8f, 0.05f}})
    {
        // Named variables are needed because Blend is handed non-const references. Their empty
        // rectangles play no part in the weights.
        FlatMask first(test.first, {}), second(test.second, {});
        EXPECT_FLOAT_EQ(blend(test.type, first, second), test.result) << test.type;
    }
    const MaskBlender<const MaskBlendAdd> blender(std::make_shared<FlatMask>(1, Rect(0, 0, 2, 2)),
                                                  std::make_shared<FlatMask>(1, Rect(5, 5, 2, 2)));
    EXPECT_TRUE(blender.TestIntersection({1, 1, 1, 1}));
    EXPECT_TRUE(blender.TestIntersection({6, 6, 3, 3}));
    // The rectangle covers 2 to 4 in both directions and fits into the gap between the children,
    // which end at 1 and start at 5. Testing against a box around both would wrongly report a hit.
    EXPECT_FALSE(blender.TestIntersection({2, 2, 3, 3}));
}

TEST(MaskBlender, IsMadeForKnownRulesOnly)
{
    EXPECT_EQ(ParseBlendType("Subtract"), MaskBlendType::Subtract);
    EXPECT_EQ(ParseBlendType("max"), std::nullopt);
    std::ostringstream text;
    // A value outside the enumeration prints nothing, so the text ends after the first name.
    text << MaskBlendType::Subtract << static_cast<MaskBlendType>(7);
    EXPECT_EQ(text.str(), "Subtract");

    const MaskBlenderFactory factory;
    VykTest::LogCapture log;
    EXPECT_NE(factory.Create(MakeBlender("Add", kNoMask, kNoMask), {4, 4}, 0), nullptr);
    // A dictionary of another type is no error for this factory: it returns null and logs nothing,
    // as the next line checks.
    EXPECT_EQ(factory.Create(kNoMask, {4, 4}, 0), nullptr);
    EXPECT_TRUE(log.Lines().empty());
    // The second entry fails on its first child and the third on its second, so the message has to
    // tell the two apart.
    for (const auto& [dictionary, message] :
         {std::pair(MakeBlender("add", kNoMask, kNoMask),
                    "Vyk::`anonymous-namespace'::CreateMaskBlender: invalid blend type 'add'"),
          {MakeBlender("Add", kBrush, kNoMask),
           "Vyk::MaskBlenderFactory::Create: the first composite element is invalid "},
          {MakeBlender("Add", kNoMask, kBrush),
           "Vyk::MaskBlenderFactory::Create: the second composite element is invalid "}})
    {
        EXPECT_EQ(factory.Create(dictionary, {4, 4}, 0), nullptr);
        EXPECT_TRUE(log.Contains(message));
    }
}

TEST(MaskGeometryVisitor, CarriesChangesToTheRoot)
{
    struct PaintBrushes : MaskTreeTransformVisitor
    {
        using MaskTreeTransformVisitor::Visit;
        // This overload would hide the others of the base class, which the using declaration above
        // keeps visible. Returning true lets the walk go on.
        bool Visit(const MaskBrushTag&, Dictionary& dictionary) override
        {
            dictionary.SetValueForKey("Size", 5);
            return true;
        }
    } visitor;
    // The leaf occurs twice and at different depths, once under a complement and a blender and
    // once under an opacity, so a change has to travel up both paths.
    const auto makeTree = [](const Dictionary& leaf) {
        return MakeBlendList({{"Add", MakeComplement(MakeBlender("Max", kNoMask, leaf))},
                              {"Subtract", MakeOpacity(leaf, 30)}});
    };
    Dictionary tree = makeTree(kBrush);
    // The extra key is absent from the expected tree, so this checks that a changed root is
    // rebuilt from its known parts and drops whatever else it held.
    tree.SetValueForKey("Comment", "is not part of the form");
    EXPECT_TRUE(visitor.GeometryAccept(tree));
    EXPECT_EQ(tree, makeTree({{"Type", "Brush"}, {"Size", 5}}));

    // Both leaves have an unknown type. The call fails and must leave the dictionary exactly as it
    // was.
    const Dictionary unsound = makeTree({{"Type", "Triangle"}});
    Dictionary copy = unsound;
    VykTest::LogCapture log;
    EXPECT_FALSE(visitor.GeometryAccept(copy));
    EXPECT_EQ(copy, unsound);
    EXPECT_TRUE(log.Contains("Vyk::MaskGeometryVisitor::GeometryAccept - Unhandled mask type: Triangle"));
}

TEST(MaskGeometryVisitor, RefusesUnsoundDictionaries)
{
    // The base visitor works without overrides, so these failures come from the walk itself.
    MaskTreeTransformVisitor visitor;
    // A type that isn't a string is refused before any lookup. The other four entries name a known
    // type but lack the children it needs.
    for (const auto& [dictionary, message] :
         {std::pair(Dictionary{{"Type", 3}}, " - invalid mask type"),
          {Dictionary{{"Type", "Blender"}}, " : dictionary for Blend is not valid."},
          {Dictionary{{"Type", "BlendList"}}, " : dictionary for BlendList is not valid."},
          {Dictionary{{"Type", "Complement"}}, " : dictionary for Complement is not valid."},
          {Dictionary{{"Type", "Opacity"}}, " : dictionary for Opacity is not valid."}})
    {
        VykTest::LogCapture log;
        // GeometryAccept may change its argument, while the loop variable is const.
        Dictionary copy = dictionary;
        EXPECT_FALSE(visitor.GeometryAccept(copy));
        EXPECT_TRUE(log.Contains(std::string("Vyk::MaskGeometryVisitor::GeometryAccept") + message));
    }
}

TEST(ForEachMask, OffersParentsBeforeChildren)
{
    const auto describe = [](const Dictionary& geometry) { return Dictionary{{"Geometry", geometry}}; };
    // The visit follows the array order and goes down into a mask before turning to the next one.
    // The type <Mixed> is accepted as a leaf.
    const ValueArray masks = ValueArray()
                                 .Append(describe(MakeOpacity(kNoMask, 10)))
                                 .Append(describe(MakeBlender("Max", kBrush, {{"Type", "<Mixed>"}})));
    const auto walk = [&](const std::string& last) {
        std::string types;
        const bool complete = ForEachMask(masks, [&](const Dictionary& mask) {
            types += mask["Type"].AsString() + " ";
            return mask["Type"].AsString() != last;
        });
        return types + (complete ? "all" : "");
    };
    EXPECT_EQ(walk(""), "Opacity NoMask Blender Brush <Mixed> all");
    // Refusing at the blender leaves its own children unvisited and makes the whole call return
    // false.
    EXPECT_EQ(walk("Blender"), "Opacity NoMask Blender ");

    VykTest::LogCapture log;
    const auto accept = [](const Dictionary&) { return true; };
    // An empty array counts as a complete walk. The calls after it fail at one level deeper each
    // time: no array, an entry that is no dictionary, and a dictionary without Geometry.
    EXPECT_TRUE(ForEachMask(ValueArray(), accept));
    EXPECT_FALSE(ForEachMask(3, accept));
    EXPECT_TRUE(log.Contains("Vyk::ForEachMask : Invalid input parameter (not an array)."));
    EXPECT_FALSE(ForEachMask(ValueArray().Append(3), accept));
    EXPECT_TRUE(log.Contains("expected a Dictionary but got a integer"));
    EXPECT_FALSE(ForEachMask(ValueArray().Append(Dictionary{{"Name", "x"}}), accept));
    EXPECT_TRUE(log.Contains("couldn't find a valid 'Geometry' parameter dictionary"));
}

TEST(MaskTypeVisitor, FindsTheFunctionOfAType)
{
    struct Names : IMaskTypeVisitor
    {
        // Assigns the name and returns true for any name that isn't empty. The name stays until
        // the next visit, so a failed lookup leaves the old one in place.
        bool Set(const char* name) { return !(found = name).empty(); }
        bool Visit(const MaskNoMaskTag&) override { return Set("NoMask"); }
        bool Visit(const MaskMixedTag&) override { return Set("<Mixed>"); }
        bool Visit(const MaskOpacityTag&) override { return Set("Opacity"); }
        bool Visit(const MaskLuminosityPickerTag&) override { return Set("LuminosityMaskPicker"); }
        bool Visit(const MaskLuminosityTag&) override { return Set("LuminosityMask"); }
        bool Visit(const MaskHuePickerTag&) override { return Set("HueMaskPicker"); }
        bool Visit(const MaskHueTag&) override { return Set("HueMask"); }
        bool Visit(const MaskComplementTag&) override { return Set("Complement"); }
        bool Visit(const MaskControlPointTag&) override { return Set("ControlPoint"); }
        bool Visit(const MaskGradientTag&) override { return Set("AxialGradient"); }
        bool Visit(const MaskPolygonTag&) override { return Set("Polygon"); }
        bool Visit(const MaskBrushTag&) override { return Set("Brush"); }
        bool Visit(const MaskBlendListTag&) override { return Set("BlendList"); }
        bool Visit(const MaskBlendTag&) override { return Set("Blender"); }
        // The name of this tag differs from the type string it belongs to, so the string can't be
        // derived from the tag.
        bool Visit(const MaskBitmapWithKorvaneStrengthTag&) override
        {
            return Set("BitmapWithLumaXStrength");
        }
        bool Visit(const MaskBitmapTag&) override { return Set("Bitmap"); }
        std::string found;
    } visitor;
    // The list has one name for each overload above. Two overloads swapped in the dispatch would
    // show as a wrong name in found, even though both return true.
    for (const char* type : {"NoMask", "<Mixed>", "Opacity", "LuminosityMaskPicker", "LuminosityMask",
                             "HueMaskPicker", "HueMask", "Complement", "ControlPoint", "AxialGradient",
                             "Polygon", "Brush", "BlendList", "Blender", "BitmapWithLumaXStrength", "Bitmap"})
    {
        EXPECT_TRUE(visitor.GeometryAccept(type));
        EXPECT_EQ(visitor.found, type);
    }
    VykTest::LogCapture log;
    // Type names are matched with case here too, so no overload is called and the lookup reports
    // failure.
    EXPECT_FALSE(visitor.GeometryAccept("bitmap"));
    EXPECT_TRUE(log.Contains("Vyk::IMaskTypeVisitor::GeometryAccept - Unhandled mask type: bitmap"));
}
