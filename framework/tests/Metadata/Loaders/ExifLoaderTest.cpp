/*
 * Runs the common part of the Exif loaders with a fake format, to pin down the order of its steps
 * and what a failure in each one means. StepLoader notes the hooks that LoadBasicExif calls and
 * can let one of them fail. MakeFile supplies four foreign bytes followed by real TIFF data, and
 * constructing a Load performs the load and keeps all its results.
 */
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Tiff/TiffDumper.h>

#include "Support/LogCapture.h"

#include <gmock/gmock.h>

namespace
{

/// Records its steps.
class StepLoader : public VYKExifLoader
{
public:
    // By default an unknown camera makes the load fail.
    explicit StepLoader(AcceptUnknownBody accept = AcceptUnknownBody::No) : accept_(accept) {}

    bool IsRawFormat() const override { return false; }

    std::vector<std::string> steps;
    // Must equal the name given to Step; a name that matches none lets all steps succeed.
    std::string failingStep;

protected:
    AcceptUnknownBody GetAcceptUnknownBody() const override { return accept_; }
    bool InitializeSpecificFormat(VYKStream&, LoadMakernote) override { return Step("initialize"); }
    bool ReadSpecificFormatHeader(VYKStream&) override { return Step("header"); }
    bool SetStreamOffsetForExif(VYKStream& stream) override
    {
        // Skips the "HEAD" that MakeFile puts in front. The TIFF data was written on its own, so
        // its offsets count from here.
        return Step("offset") && stream.Seek(4, VYKStream::kFromStart);
    }
    bool ParseSpecificFormatBinaryTags(VYKStream&, VYKExif&, const std::vector<VYKPropertyID>*,
                                       BodyType) override
    {
        return Step("binary tags");
    }
    bool ParseXMPData(VYKExif&) override { return Step("XMP"); }
    // The hook returns nothing, so a failure here could not reach the loader.
    void ParsePhotoshopTags(VYKExif&) override { Step("Photoshop"); }

private:
    bool Step(const char* name)
    {
        // Recorded before the outcome is decided, so a failing step is listed too. The list grows
        // with each load, hence a new loader for each.
        steps.push_back(name);
        return failingStep != name;
    }

    AcceptUnknownBody accept_;
};

/// Four bytes of another format, then the metadata of a camera.
std::string MakeFile(const char* make, const char* model)
{
    VYKExifLocal exif;
    exif.SetTagValue({0, 271}, Vyk::Value(make));
    exif.SetTagValue({0, 272}, Vyk::Value(model));
    VYKMutableStreamBuffer stream;
    EXPECT_TRUE(TiffDumper(exif, stream, nullptr, true).Dump(false));
    return "HEAD" + std::string(static_cast<const char*>(stream.GetBuffer()), stream.GetSize());
}

struct Load
{
    explicit Load(StepLoader& loader, const std::string& file, const Testable* cancel = nullptr)
    {
        VYKStreamBuffer stream(file.data(), file.size());
        isLoaded =
            loader.LoadBasicExif(exif, stream, LoadMakernote::Yes, body, nullptr, cancel, hasMakerNote);
    }

    VYKExifLocal exif;
    // Starts with a camera that no test file names, and the flag below with true, so a load that
    // leaves them alone is noticed.
    BodyType body = Canon5D;
    bool hasMakerNote = true;
    // Has no default, because the constructor sets it in any case.
    bool isLoaded;
};

TEST(ExifLoader, CallsTheStepsOfAFormat)
{
    const VykTest::LogCapture log;
    StepLoader loader;
    const Load load(loader, MakeFile("SONY", "ILCE-9"));
    EXPECT_TRUE(load.isLoaded);
    EXPECT_EQ(load.body, SonyA9);
    EXPECT_FALSE(load.hasMakerNote);
    EXPECT_THAT(loader.steps,
                testing::ElementsAre("initialize", "header", "offset", "binary tags", "XMP", "Photoshop"));
}

TEST(ExifLoader, KeepsWhatAFailedStepLeaves)
{
    const VykTest::LogCapture log;
    // Just XMP may fail without spoiling the load. The type of the list comes from its first pair,
    // so that one has to be spelled out.
    for (const auto& [step, isLoaded] : {std::pair("initialize", false),
                                         {"header", false},
                                         {"offset", false},
                                         {"binary tags", false},
                                         {"XMP", true}})
    {
        StepLoader loader;
        loader.failingStep = step;
        EXPECT_EQ(Load(loader, MakeFile("SONY", "ILCE-9")).isLoaded, isLoaded) << step;
    }
}

TEST(ExifLoader, RefusesUnidentifiedBodiesUnlessTheFormatAcceptsThem)
{
    const VykTest::LogCapture log;
    const std::string file = MakeFile("Nobody", "Nothing");
    StepLoader strict;
    EXPECT_FALSE(Load(strict, file).isLoaded);
    // The message shows that the load failed for the expected reason.
    EXPECT_TRUE(log.Contains("the camera body is unidentified."));

    StepLoader tolerant(VYKExifLoader::AcceptUnknownBody::Yes);
    const Load load(tolerant, file);
    EXPECT_TRUE(load.isLoaded);
    EXPECT_EQ(load.body, UnknownOrUndefined);
}

TEST(ExifLoader, StopsWhenCancelled)
{
    CancellableTestable cancel;
    // Cancelled before the load begins. The same file loads in the first test, so the failure is
    // due to this.
    cancel.Cancel();
    StepLoader loader;
    EXPECT_FALSE(Load(loader, MakeFile("SONY", "ILCE-9"), &cancel).isLoaded);
}

}  // namespace
