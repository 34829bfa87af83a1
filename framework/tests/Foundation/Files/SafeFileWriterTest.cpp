/*
 * Checks a writer that gathers data in a temporary file beside the target and puts it in the
 * target's place on Commit. Until then readers see the old content, and a writer that goes out of
 * scope uncommitted leaves nothing behind. Failures show in return values and in the log. The
 * tests work on real files and rely on Linux features.
 */
#include "Foundation/Files/SafeFileWriter.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/xattr.h>
#include <unistd.h>

using Vyk::SafeFileWriter;
using VykTest::ReadFile;
using VykTest::WriteFile;
namespace fs = std::filesystem;

namespace
{

class SafeFileWriterTest : public testing::Test
{
protected:
    // Counts the entries of the folder, so a temporary file left behind shows up as one too many.
    long CountFiles() const
    {
        return std::distance(fs::directory_iterator(folder_.Path()), fs::directory_iterator());
    }

    VykTest::TemporaryFolder folder_;
    VykTest::LogCapture log_;
};

}  // namespace

TEST_F(SafeFileWriterTest, TheOldFileStaysUntilCommit)
{
    const std::string photo = folder_.File("photo.jpg");
    WriteFile(photo, "old");
    {
        SafeFileWriter writer(photo);
        EXPECT_TRUE(writer.Write("half", 4));
        EXPECT_EQ(ReadFile(photo), "old");
    }
    EXPECT_EQ(ReadFile(photo), "old");
    EXPECT_EQ(CountFiles(), 1);

    SafeFileWriter writer(photo);
    EXPECT_TRUE(writer.Write("new ", 4));
    // Text appended through a second stream lands after "new ", which shows that Write has already
    // passed its bytes to the file.
    std::ofstream(writer.TemporaryPath(), std::ios::app) << "text";
    EXPECT_TRUE(writer.Commit());
    EXPECT_EQ(ReadFile(photo), "new text");
    EXPECT_EQ(CountFiles(), 1);
    EXPECT_FALSE(writer.Write("more", 4));
    EXPECT_FALSE(writer.Commit());
}

TEST_F(SafeFileWriterTest, KeepsPermissionsTagsAndLinks)
{
    const std::string photo = folder_.File("photo");
    WriteFile(photo, "old");
    fs::permissions(photo, fs::perms(0640));
    // File systems may lack user attributes, so the test notes whether the tag was set and later
    // expects its 10 bytes or a failure.
    const bool hasTags = setxattr(photo.c_str(), "user.tag", "five stars", 10, 0) == 0;
    fs::create_symlink("photo", folder_.File("link"));

    // Writing goes through the link, which must survive while the file behind it changes.
    SafeFileWriter writer(std::wstring(folder_.Path().wstring() + L"\\link"));
    EXPECT_TRUE(writer.Write("new", 3) && writer.Commit());
    EXPECT_TRUE(fs::is_symlink(folder_.File("link")));
    EXPECT_EQ(ReadFile(photo), "new");
    EXPECT_EQ(fs::status(photo).permissions(), fs::perms(0640));
    char tag[16] = {};
    EXPECT_EQ(getxattr(photo.c_str(), "user.tag", tag, sizeof(tag)), hasTags ? 10 : -1);
}

TEST_F(SafeFileWriterTest, SaysWhyItCannotWrite)
{
    SafeFileWriter missing(folder_.File("missing/photo"));
    EXPECT_FALSE(missing.IsOpen());
    EXPECT_FALSE(missing.Write("x", 1));
    EXPECT_THAT(log_.Lines(),
                testing::ElementsAre("ERROR Vyk::SafeFileWriter: cannot open '" +
                                     folder_.File("missing/photo") + "' (2: No such file or directory)"));

    // This device opens but fails writes with error 28. It must be neither replaced nor removed.
    SafeFileWriter full("/dev/full");
    EXPECT_TRUE(full.IsOpen());
    EXPECT_FALSE(full.Write("x", 1));
    EXPECT_TRUE(log_.Contains("cannot write '/dev/full' (28: No space left on device)"));
    EXPECT_TRUE(fs::exists("/dev/full"));
}

TEST_F(SafeFileWriterTest, RespectsWriteProtection)
{
    const std::string photo = folder_.File("photo");
    WriteFile(photo, "old");
    fs::permissions(photo, fs::perms(0444));
    fs::permissions(folder_.Path(), fs::perms::all);

    // Nothing is write-protected for root.
    const uid_t user = geteuid();
    ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0);
    const bool openedFile = SafeFileWriter(photo).IsOpen();
    // The user is restored after the attempt, since changing the permissions below may need root's
    // rights.
    ASSERT_EQ(seteuid(user), 0);
    // Now the file is writable but its folder is not, so the temporary file cannot be created.
    fs::permissions(photo, fs::perms(0666));
    fs::permissions(folder_.Path(), fs::perms(0555));
    ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0);
    const bool openedInFolder = SafeFileWriter(photo).IsOpen();
    ASSERT_EQ(seteuid(user), 0);
    fs::permissions(folder_.Path(), fs::perms::all);
    EXPECT_FALSE(openedFile || openedInFolder);
    EXPECT_TRUE(log_.Contains("cannot create a file beside '" + photo + "' (13: Permission denied)"));
}

TEST_F(SafeFileWriterTest, KeepsMessagesOutWhenStandardErrorIsClosed)
{
    const std::string photo = folder_.File("photo");
    const int standardError = dup(STDERR_FILENO);
    close(STDERR_FILENO);
    // A new file gets the lowest free descriptor, here 2, and stray messages would end up in the
    // photo. The write below must fail, so the writer has to keep its file under another number.
    SafeFileWriter writer(photo);
    EXPECT_TRUE(writer.Write("pixels", 6));
    EXPECT_LT(write(STDERR_FILENO, "message", 7), 0);
    dup2(standardError, STDERR_FILENO);
    close(standardError);
    EXPECT_TRUE(writer.Commit());
    EXPECT_EQ(ReadFile(photo), "pixels");
}
