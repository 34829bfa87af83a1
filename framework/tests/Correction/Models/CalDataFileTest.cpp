/*
 * Tests reading and writing calibration files: header, parameter names, and a store with a common
 * model and records for single algorithms. Files are put together in memory, loaded, bound to an
 * image of fixed size, evaluated and saved again. Old forms must load and come out in the new
 * form, while cut files must be refused. For files changed in one byte, either loading fails or
 * the functions evaluate or throw the engine's own exceptions. The last tests cover header texts,
 * lazy decoding of records and replacement by algorithm.
 */
#include <Vyk/Correction/Functions/Function.h>
#include <Vyk/Correction/Models/CalDataFile.h>
#include <Vyk/Correction/Models/CanCorrect.h>
#include <Vyk/Correction/Models/CompositeModel.h>
#include <Vyk/Correction/Properties/ApiImage.h>
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>

#include "Correction/Models/HandWrittenFiles.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <utility>

#include <gtest/gtest.h>

using namespace VykTest::Stored;

namespace
{

// A file loaded from bytes together with the store it produced. The store is null if loading
// failed, so callers check it before they use the records.
struct Loaded : CalDataFile
{
    explicit Loaded(const Bytes& bytes)
    {
        auto in = Reader(bytes);
        const bool loaded = Load(in);
        // Whoever fetches the store after loading has to delete it. It is kept as a member because
        // saving still needs it.
        store.reset(static_cast<CalDataStoreImpl*>(GetCalDataStore()));
        EXPECT_EQ(loaded, store != nullptr);
    }

    std::vector<CalData*> Records() const { return std::as_const(*store).GetCalDataVector(); }

    Bytes Saved() const
    {
        OutputMemoryStream out;
        EXPECT_TRUE(Save(out));
        return Contents(out);
    }

    std::unique_ptr<CalDataStoreImpl> store;
};

/// The common model and that of the first record, for an image of 40 x 30.
struct Bound
{
    // The file must have loaded and must outlive this object, which keeps pointers to its models.
    // The image is declared before the parameters because they refer to its Exif data.
    explicit Bound(const Loaded& file) : parameters({&image.GetExif(), 40, 30}, *file.GetParamsNaming())
    {
        // Without a record, or if its data cannot be decoded, the common model is used alone.
        const CalAlgoData* data = file.Records().empty() ? nullptr : file.Records()[0]->DeserializeAlgoData();
        const Model* parts[] = {&file.store->GetCommonModel(), data ? &data->GetModel() : nullptr};
        model.SetModels(parts[0], parts[1]);
        model.SetGlobalParamEvaluator(&parameters);
        for (const Model* part : parts)
            if (part && part->GetFunctionInfoList())
                for (const int id : part->GetFunctionInfoList()->GetFunctionIds())
                    ids.push_back(id);
    }

    const VYKImage image;
    const GlobalParamEvaluator parameters;
    CompositeModel model;
    std::vector<int> ids;
};

/// Counts the answers. Anything thrown but the engine's own exceptions fails the test.
int EvaluateEverything(const Loaded& file)
{
    const Bound bound(file);
    int answers = 0;
    for (const int id : bound.ids)
    {
        std::unique_ptr<Function> function;
        ErrorOf<VykException>([&] { function.reset(bound.model.CreateFunction(id)); });
        if (!function) continue;
        const auto answered = [](auto evaluate) { return ErrorOf<VykException>(evaluate) == kNoError; };
        // A function counts once at most: the calls with no, one and two arguments are tried in
        // turn until one gives an answer.
        answers += answered([&] { function->Eval(); }) || answered([&] { function->Eval(1.5f); }) ||
                   answered([&] { function->Eval(1.5f, 0.5f); });
    }
    return answers;
}

}  // namespace

TEST(CalDataFile, TheSmallestFileIsWrittenBackTheSame)
{
    ASSERT_EQ(SmallestFile().size(), 167u);
    const Loaded file(SmallestFile());
    ASSERT_TRUE(file.store);
    const VYKImageBaseImpl image({}, false);
    EXPECT_EQ(file.GetCafInfo().GetCafId(), "C1a");
    EXPECT_EQ(IsTheImageInACorrectMode(file.store.get(), &image), CCS_YES);
    EXPECT_EQ(file.Saved(), SmallestFile());
}

TEST(CalDataFile, OldFormsAreReadAndWrittenAnew)
{
    const Loaded file(FileOfEveryClass(true));
    ASSERT_TRUE(file.store);
    const CafInfo& info = file.GetCafInfo();
    EXPECT_EQ(info.GetCanceledCafId(), std::vector<std::string>{"C12a"});
    // Joining the fields checks them in one comparison. The "&amp;" left in the result shows that
    // not all of them are unescaped.
    EXPECT_EQ(info.GetUIDescription() + info.GetCopyright() + info.GetChecksum() + info.GetGroupId() +
                  info.GetUIHelp(),
              "A / Bnotice&amp;grouphelp");
    ASSERT_EQ(info.GetIndex().size(), 3u);
    EXPECT_EQ(info.GetIndex()[1].key, -2);
    EXPECT_EQ(info.GetIndex()[1].value.number, 50);
    EXPECT_EQ(*file.GetParamsNaming(),
              CParamsNaming("v7", {{1, "Image", "0", "a"}, {2, "Image", "1", "a"}, {3, "Image", "99", "a"}},
                            {{"Image", 4, -5, 6}}, "another comment"));
    EXPECT_EQ(file.store->GetDefects(), (std::vector{2u, 4u}));
    EXPECT_EQ(file.Records()[1]->GetAlgoID(), 22u);
    // The old form is read, but the bytes written must be those of the new form, so here the input
    // and the output differ on purpose.
    EXPECT_EQ(file.Saved(), FileOfEveryClass(false));
}

TEST(CalDataFile, EveryClassGivesItsValue)
{
    const Loaded file(FileOfEveryClass(true));
    ASSERT_TRUE(file.store);
    const Bound bound(file);
    const struct
    {
        int id;
        std::vector<float> arguments;
        float value;
    } cases[] = {{1, {}, 2.5f},   {2, {}, 40},  {3, {}, 2.5f},   {4, {1}, 5}, {5, {3}, 24}, {6, {}, 16},
                 {7, {0.5f}, 15}, {8, {3}, 30}, {9, {1}, 1.75f}, {10, {}, 7}, {11, {}, 16}};
    for (const auto& [id, arguments, value] : cases)
    {
        const std::unique_ptr<Function> function(bound.model.CreateFunction(id));
        // The test has to stop here if there is no function, since the next line dereferences it.
        ASSERT_TRUE(function) << id;
        EXPECT_FLOAT_EQ(function->Eval(arguments), value) << id;
    }
}

TEST(CalDataFile, ACutFileNeverLoads)
{
    for (const Bytes& whole : {SmallestFile(), FileOfEveryClass(true)})
        for (std::size_t size = 0; size < whole.size(); ++size)
            EXPECT_FALSE(Loaded(whole.substr(0, size)).store) << size;
}

TEST(CalDataFile, ADamagedFileIsRefusedOrSafeToEvaluate)
{
    VykTest::LogCapture log(Vyk::LogLevel::Error);
    for (const auto& [whole, functions] : {std::pair(SmallestFile(), 1), {FileOfEveryClass(true), 12}})
    {
        // The undamaged file sets the measure: all of its functions must answer, or a lower count
        // below would mean nothing.
        ASSERT_EQ(EvaluateEverything(Loaded(whole)), functions);
        int refused = 0, crippled = 0;
        // Four values are tried for each byte, two fixed ones and its two neighbours, which makes
        // 4 * 167 = 668 files for the smallest one.
        for (std::size_t at = 0; at < whole.size(); ++at)
            for (const int byte : {0x7f, 0xff, whole[at] - 1, whole[at] + 1})
            {
                SCOPED_TRACE(std::to_string(at) + " = " + std::to_string(byte));
                Bytes damaged = whole;
                damaged[at] = static_cast<char>(byte);
                const Loaded file(damaged);
                refused += !file.store;
                // The store is tested first because evaluation needs a loaded file.
                crippled += file.store && EvaluateEverything(file) < functions;
                // Without this the capture would go on growing through thousands of files.
                log.Clear();
            }
        // Both outcomes must occur at least once; otherwise the damage would not have reached both
        // the loader and the evaluation.
        EXPECT_GT(refused, 0);
        EXPECT_GT(crippled, 0);
    }
}

TEST(CalDataFile, CirclesAndAvalanchesOfReferencesEnd)
{
    const VykTest::LogCapture log;
    std::vector<Bytes> entries = {Entry(100, Ref(101)), Entry(101, Ref(100)), Entry(61, Constant(1))};
    // Each function names its successor twice, so the work doubles at every step: function 1 would
    // ask for function 61 2^60 times. None of them forms a circle, so detecting circles alone
    // would not stop this.
    for (int id = 1; id <= 60; ++id)
        entries.push_back(Entry(id, Description(300, List({Frame(F32(1) + List({U16(1), U16(1)}))}) + U32(0),
                                                {ParamId(3, id + 1), ParamId(3, id + 1)})));
    // The start of the smallest file is kept as the header, and its store is replaced by the one
    // with these entries.
    const Loaded file(SmallestFile().substr(0, 54) + Store(entries));
    ASSERT_TRUE(file.store);
    const Bound bound(file);
    for (const int id : {100, 1})
        EXPECT_EQ(ErrorOf<FunctionEvaluationException>([&] { bound.model.GetConstantFunctionValue(id); }), 3);
    // Six doublings from 55 to 61 are only 64 evaluations of the constant, which must still be
    // allowed.
    EXPECT_EQ(bound.model.GetConstantFunctionValue(55), 1);
}

TEST(CalDataFile, PartialLoadsNeverReachTheDamage)
{
    const Bytes whole = FileOfEveryClass(false);
    // The marker has to occur in the file, or the cut would keep everything and the test would
    // prove nothing.
    const Bytes cut = whole.substr(0, whole.find(U32(400)));
    CalDataFile file;
    // Loading uses up a stream, so each attempt gets a reader of its own.
    auto header = Reader(cut), naming = Reader(cut), tooShort = Reader(cut.substr(0, cut.size() - 30));
    ASSERT_TRUE(file.LoadCafInfo(header));
    EXPECT_EQ(file.GetCafInfo().GetCafId(), "C12b");
    EXPECT_EQ(file.GetParamsNaming(), nullptr);

    ASSERT_TRUE(file.LoadCafInfoAndParamsNaming(naming));
    // The store has to be taken over here, because the failed load further down leaves the file
    // without one.
    const std::unique_ptr<CalDataStoreImpl> store(static_cast<CalDataStoreImpl*>(file.GetCalDataStore()));
    EXPECT_EQ(file.GetParamsNaming()->GetParamsNamingDataForParam(2).GetParamIdFromSource(), "1");
    // An unknown parameter gives an empty name rather than an error.
    EXPECT_EQ(file.GetParamsNaming()->GetParamsNamingDataForParam(9), CParamsNaming::CParamName());
    // The store exists after a partial load, but its functions have not been read.
    EXPECT_FALSE(store->GetCommonModel().HasFunction(1));

    EXPECT_EQ(ErrorOf([&] { file.LoadCafInfoAndParamsNaming(tooShort); }), 1);
    EXPECT_EQ(file.GetCalDataStore(), nullptr);
}

TEST(CalDataFile, AFailedSaveIsReportedAndLeavesTheOldFile)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("C1a.caf");
    const Loaded file(SmallestFile());
    EXPECT_EQ(LoadCalDataStore(path.c_str()), nullptr);
    ASSERT_TRUE(SaveCalDataFile(path, file));

    CalDataStoreImpl withoutFunctions;
    // The store lives on the stack, so a file must not delete a store that was passed to it.
    EXPECT_FALSE(SaveCalDataFile(path, CalDataFile({}, &withoutFunctions)));
    EXPECT_FALSE(SaveCalDataFile(path, CalDataFile()));
    // The two refused saves used the same path, so the content shows that the old file was neither
    // emptied nor replaced.
    EXPECT_EQ(VykTest::ReadFile(path), SmallestFile());
    EXPECT_TRUE(std::unique_ptr<const CalDataStore>(LoadCalDataStore(path.c_str())));

    EXPECT_FALSE(SaveCalDataFile(folder.File("none/C1a.caf"), file));
    // This Linux device can be opened, but each write to it fails as if the disk were full.
    OutputFileStream full("/dev/full");
    ASSERT_TRUE(full.IsUsable());
    EXPECT_EQ(ErrorOf([&] { file.Save(full); }), 4);
}

TEST(CafInfo, TextsBecomeOnePlainLine)
{
    // Entities are decoded in a single pass, so "&amp;lt;" becomes "/lt;" and is not decoded
    // again. A carriage return and a line feed give one blank each. A curly apostrophe becomes a
    // plain one, even if its last byte is cut off, while other characters outside ASCII stay.
    for (const auto& [text, plain] : {std::pair("a&amp;b &lt;c&gt;&nbsp;d", "a/b <c> d"),
                                      {"one\r\ntwo", "one  two"},
                                      {"&amp;lt;", "/lt;"},
                                      {"it\xE2\x80\x99s \xE2\x82\xAC", "it's \xE2\x82\xAC"},
                                      {"end\xE2\x80", "end'"}})
        EXPECT_EQ(UnescapeCafText(text), plain);

    CafInfo info, read;
    info.SetUIHelp("&lt;");
    info.AddCanceledCafId("&lt;");
    info.SetCalMeth(3);
    info.SetDefects({2, 16});
    OutputMemoryStream out;
    out << info;
    Reader(Contents(out)) >> read;
    // The help text is unescaped as soon as it is set, whereas the canceled id keeps its entity
    // even after being written and read.
    EXPECT_EQ(info.GetUIHelp() + read.GetCanceledCafId().at(0), "<&lt;");
    EXPECT_EQ(read.GetCalMeth(), 3);
    EXPECT_EQ(read.GetDefectsVector(), (std::vector{2u, 16u}));
}

TEST(CalData, DecodesOnceAndOnlyWhatIsSound)
{
    const Bytes sound = AlgoData({Entry(1, Constant(2))});
    CalData record(2, 21);
    // One record is used for all the attempts, so setting new bytes must also discard the outcome
    // of the last decoding.
    for (const Bytes& bytes : {Bytes(), U32(0), U32(999), Constant(1), sound.substr(0, sound.size() - 1)})
    {
        record.SetAlgoDataBytes(MemoryDataObject(bytes));
        EXPECT_EQ(record.DeserializeAlgoData(), nullptr);
    }

    record.SetAlgoDataBytes(MemoryDataObject(sound));
    const CalAlgoData* data = record.DeserializeAlgoData();
    ASSERT_TRUE(data);
    // The same pointer shows that the second call returns the stored result instead of decoding
    // again.
    EXPECT_EQ(record.DeserializeAlgoData(), data);

    // A copy takes the bytes but not the decoded object, so it decodes for itself and the two
    // records share nothing.
    CalData copy(record);
    EXPECT_EQ(copy.GetAlgoData(), nullptr);
    ASSERT_TRUE(copy.DeserializeAlgoData());
    EXPECT_EQ(copy.GetAlgoData()->GetModel().GetConstantFunctionValue(1), 2);
    // Assignment must drop what the target had already decoded, as it belongs to the old bytes.
    copy = record;
    EXPECT_EQ(copy.GetAlgoData(), nullptr);
}

TEST(CalDataStore, ARecordReplacesTheOneOfItsAlgorithm)
{
    CalDataStoreImpl store;
    auto* blur = new CalData(16, 1);
    // The third record has the algorithm of the first and takes its place, which keeps the order
    // 16, 4. Adding the same pointer again must not delete the record that is being added.
    for (CalData* record : {new CalData(2, 1), new CalData(4, 2), blur, blur})
        store.AddCalData(record);
    EXPECT_EQ(store.GetDefects(), (std::vector{16u, 4u}));
}
