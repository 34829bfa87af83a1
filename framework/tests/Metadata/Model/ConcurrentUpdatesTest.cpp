/*
 * Updates the metadata of one file from threads and processes at once and checks that no update is
 * lost and no reader sees half of one. UpdateBesideAReader runs the four writers, which call
 * Update, while a thread repeats Read; ExpectLaterState compares each state with the counts of the
 * one before. Two more tests hold a stream or a lock and watch whether the file is replaced or the
 * other side waits. The last one lets two images race for one sidecar.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Foundation/Files/FileLocks.h"
#include "ImageIO/SafeFileStream.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/ImageSamples.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"
#include "Support/TiffFile.h"

#include <array>
#include <chrono>
#include <cstdlib>
#include <future>
#include <latch>
#include <thread>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace std::literals;
using namespace Vyk::Metadata;
using Vyk::XmpNamespace::kXmp;

namespace
{

/// Two threads and two processes. Each counts its updates in a property of its own.
constexpr std::array kWriters{"A", "B", "C", "D"};
using Counts = std::array<int, kWriters.size()>;

class ConcurrentUpdates : public testing::Test
{
protected:
    // The first description must be there before a reader starts, since ExpectLaterState asks for
    // one in each state it sees. ASSERT_TRUE cannot be used here, because it contains a return
    // that a constructor does not allow.
    ConcurrentUpdates()
    {
        VykTest::WriteFile(path_, VykTest::EncodeTiff(image_));
        EXPECT_TRUE(Describe("first").Apply(path_) == MetadataUpdateStatus::Success);
    }

    static VYKMetadataUpdate Describe(const std::string& text)
    {
        return VYKMetadataUpdate().UpdateTag(TagId::ContentDescription, text);
    }

    // The description changes its length with the count, between 1 and 50 characters: "A" with i =
    // 49 has 50, and with i = 50 it has 1. A writer sets no count but its own, so an update that
    // starts from an old state of the file would set back the count of another writer.
    bool Update(const char* writer, int count) const
    {
        for (int i = 1; i <= count; ++i)
            if (Describe(writer + std::string(i % 50, 'x'))
                    .UpdateXmpTag({kXmp, writer}, std::to_string(i))
                    .Apply(path_) != MetadataUpdateStatus::Success)
                return false;
        return true;
    }

    /// EXIF and XMP come from one update, and no count has gone back.
    static void ExpectLaterState(const Metadata& metadata, Counts& counts)
    {
        const auto description = metadata.GetTagItemFromLocation(Location::Exif, TagId::ContentDescription);
        EXPECT_TRUE(description);
        EXPECT_EQ(description, metadata.GetTagItemFromLocation(Location::XMPIPTC, TagId::ContentDescription));
        for (std::size_t i = 0; i < counts.size(); ++i)
        {
            // 0 is the count of a writer that has not written yet.
            Vyk::Value count(0);
            metadata.GetXmpRepresentation()->GetProperty(kXmp, kWriters[i], Vyk::ValueType::Integer, count);
            EXPECT_GE(count.AsInt(), counts[i]);
            // This count is now the least that the next state may show.
            counts[i] = count.AsInt();
        }
    }

    // The full load of the image is held to the same rule: its samples must be unchanged, and the
    // metadata it carries must not be older than that of the ten loads before it.
    void Read(Counts& counts) const
    {
        for (int i = 0; i < 10; ++i)
        {
            const auto metadata = Metadata::LoadMetadata(path_, nullptr);
            ASSERT_TRUE(metadata);
            ExpectLaterState(*metadata, counts);
        }
        VYKImageLocal loaded;
        ASSERT_TRUE(VYKImage_Load(loaded, path_, nullptr, nullptr));
        EXPECT_TRUE(VykTest::GetSamples(loaded) == image_.samples);
        ExpectLaterState(*Metadata::CreateMetadata_Legacy(Vyk::Exif(loaded.GetExif())), counts);
    }

    void UpdateBesideAReader(int count) const
    {
        std::vector<pid_t> processes;
        // The processes are forked before a thread starts: a child has just the calling thread, so
        // a lock held by another one would stay locked in it. The child leaves by _Exit, so it
        // neither goes on with the test nor runs the cleanup at exit. Its result reaches the
        // parent as the exit status.
        for (const char* writer : {kWriters[0], kWriters[1]})
            if (processes.emplace_back(fork()) == 0) std::_Exit(Update(writer, count) ? 0 : 1);
        Counts counts{};
        {
            // The end of the block destroys the threads in reverse order: the writer is joined
            // first, then the reader is told to stop and joined. So the reader works for as long
            // as there are writers, and afterwards counts is free for the last Read.
            const std::jthread reader([&](const std::stop_token& stop) {
                while (!stop.stop_requested())
                    Read(counts);
            });
            const std::jthread writer([&] { EXPECT_TRUE(Update(kWriters[2], count)); });
            EXPECT_TRUE(Update(kWriters[3], count));
            for (const pid_t process : processes)
            {
                // Starting from -1, a status that waitpid does not set counts as a failure.
                int status = -1;
                EXPECT_TRUE(waitpid(process, &status, 0) == process && status == 0);
            }
        }
        Read(counts);
        EXPECT_EQ(counts, (Counts{count, count, count, count}));
        EXPECT_TRUE(VykTest::DecodeTiff(VykTest::ReadFile(path_)).samples == image_.samples);
    }

    // The inode number stays when a file is changed in place and differs when a new file takes
    // over the path. 0 means that stat failed.
    ino_t GetFileNumber() const
    {
        struct stat status;
        return stat(path_.c_str(), &status) == 0 ? status.st_ino : 0;
    }

    std::wstring GetWidePath() const { return std::filesystem::path(path_).wstring(); }

    const VykTest::LogCapture log_{Vyk::LogLevel::Error};
    const VykTest::TemporaryFolder folder_;
    // Made from folder_, so it must be declared after it.
    const std::string path_ = folder_.File("photo.tif");
    const VykTest::TiffFile image_ = VykTest::AddNoise({.width = 3000, .height = 3000});
};

}  // namespace

TEST_F(ConcurrentUpdates, LoseNothingAndShowOnlyWholeStates) { UpdateBesideAReader(15); }

/// Run it with --gtest_also_run_disabled_tests after a change to the locks.
TEST_F(ConcurrentUpdates, DISABLED_HoldOutLong) { UpdateBesideAReader(500); }

TEST_F(ConcurrentUpdates, ChangeInPlaceOnlyWhatNobodyReads)
{
    const ino_t number = GetFileNumber();
    EXPECT_TRUE(Update("A", 1));
    EXPECT_EQ(GetFileNumber(), number);

    const std::string old = VykTest::ReadFile(path_);
    // The open stream makes the update write a new file instead of changing this one. It also
    // keeps the old inode in use, so the new file cannot get the same number, and the old bytes
    // can still be read through it.
    VYKStreamFile reader(GetWidePath(), VYKStreamFile::kRead);
    EXPECT_TRUE(Update("B", 1));
    EXPECT_NE(GetFileNumber(), number);
    EXPECT_TRUE(VYKStream::ReadString(reader) == old);
}

TEST_F(ConcurrentUpdates, MakeReadersAndSavesWait)
{
    const int file = open(path_.c_str(), O_WRONLY);
    // Declared outside the block because the destructor of a future from std::async waits for its
    // task. Declared after the exclusion inside the block, it would wait for a load that the
    // exclusion still holds back. The same goes for save below.
    std::future<bool> load;
    {
        const Vyk::ReaderExclusion exclusion(file);
        load =
            std::async(std::launch::async, [&] { return Metadata::LoadMetadata(path_, nullptr) != nullptr; });
        EXPECT_EQ(load.wait_for(50ms), std::future_status::timeout);
    }
    EXPECT_TRUE(load.get());

    // A length of 0 locks up to the end of the file, however long it gets. Such a lock must not
    // stop a load.
    EXPECT_EQ(lockf(file, F_LOCK, 0), 0);
    EXPECT_TRUE(Metadata::LoadMetadata(path_, nullptr)) << "the lock of another program";
    close(file);

    std::future<bool> save;
    {
        const Vyk::FileUpdateLock lock(path_);
        save = std::async(std::launch::async, [&] { return Vyk::SafeFileStream(GetWidePath()).Commit(); });
        EXPECT_EQ(save.wait_for(50ms), std::future_status::timeout);
    }
    EXPECT_TRUE(save.get());
}

TEST(ConcurrentSidecarUpdates, OfImagesWithOneNameLoseNothing)
{
    using Write = MetadataUpdateStatus (*)(const std::string& path);
    // The label is the path of the image itself, so reading it back shows whether its own entry
    // was kept.
    const Write apply = [](const std::string& path) {
        return VYKMetadataUpdate().UpdateXmpTag({kXmp, "Label"}, path).Apply(path);
    };
    const Write toSidecar = [](const std::string& path) {
        return UpdateXmpSidecar({}, {}, {}, {{{kXmp, "Label"}, path}}, {}, path, Vyk::FileFormat::Jpeg,
                                DcSubjectType::LastLevels);
    };
    const VykTest::LogCapture log;
    // The texts start at 38, behind 8 bytes of header, 2 for the number of entries, 2 * 12 for the
    // entries and 4 for the next directory. The make takes 18 bytes with its zero, so the model
    // starts at 38 + 18 = 56.
    const std::string raw = VykTest::TiffBytes()
                                .Table({{271, 2, 18, 38}, {272, 2, 11, 56}})
                                .Text("NIKON CORPORATION\0NIKON D700\0"s);
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(8, 8, 3));
    for (const auto& [name, bytes, write] :
         {std::tuple("photo.nrw", raw, apply), {"photo.jpg", jpeg, toSidecar}})
        for (int round = 0; round < 20; ++round)
        {
            const VykTest::TemporaryFolder folder;
            const std::string first = folder.File("photo.nef"), second = folder.File(name);
            VykTest::WriteFile(first, raw);
            VykTest::WriteFile(second, bytes);
            // Both want photo.xmp, which is not there yet, or is nobody's.
            ASSERT_TRUE(round % 2 == 0 || Vyk::XmpMeta().SaveToXMPFile(folder.File("photo.xmp")));

            // Neither update starts before both threads have arrived, which makes them overlap in
            // the search for the sidecar.
            std::latch start(2);
            const auto update = [&start](Write how, const std::string& path) {
                start.arrive_and_wait();
                EXPECT_EQ(how(path), MetadataUpdateStatus::Success);
            };
            std::thread other(update, write, second);
            update(apply, first);
            other.join();
            for (const std::string& path : {first, second})
                ASSERT_EQ(Metadata::LoadMetadata(path, nullptr)->GetXmpTagValue(kXmp, "Label"), path);
        }
}
