/*
 * Checks the functions that cut paths into directory, name and extension, put them back together
 * and list their components. They work on the text alone, for narrow and wide strings. Tables hold
 * edge cases such as empty paths, mixed separators and hidden files.
 */
#include <Vyk/Foundation/Files/PathStrings.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace Vyk;
using testing::ElementsAre;
using testing::ElementsAreArray;

TEST(PathStrings, SplitsAtTheLastSeparatorAndDot)
{
    struct Case
    {
        const char* path;
        const char* directory;
        const char* name;
        const char* extension;
    };
    // The directory keeps its separator and the extension loses its dot. Dots before the last
    // separator do not count, so /dir.d/file has no extension, while .hidden is all extension.
    const Case cases[] = {
        {"/dir/file.txt", "/dir/", "file", "txt"},
        {"C:\\dir\\file.txt", "C:\\dir\\", "file", "txt"},
        {"archive.tar.gz", "", "archive.tar", "gz"},
        {"/dir.d/file", "/dir.d/", "file", ""},
        {"/dir/", "/dir/", "", ""},
        {"dir/.hidden", "dir/", "", "hidden"},
        {"name.", "", "name", ""},
        {"a/b\\c.d", "a/b\\", "c", "d"},
        {"", "", "", ""},
    };
    for (const Case& c : cases)
    {
        std::string directory, name, extension;
        SplitPath(c.path, &directory, &name, &extension);
        EXPECT_EQ(directory, c.directory) << c.path;
        EXPECT_EQ(name, c.name) << c.path;
        EXPECT_EQ(extension, c.extension) << c.path;
    }
    SplitPath(L"a.b", nullptr, nullptr, nullptr);
    EXPECT_EQ(GetFileExtension(L"a.b"), L"b");
}

TEST(PathStrings, BuildsPaths)
{
    EXPECT_EQ(MakePath("/dir", "file", "txt"), "/dir/file.txt");
    EXPECT_EQ(MakePath("/dir/", "file", ".txt"), "/dir/file.txt");
    EXPECT_EQ(MakePath("C:\\dir\\", "file", ""), "C:\\dir\\file");
    EXPECT_EQ(MakePath("", "file", "txt"), "file.txt");
    EXPECT_EQ(MakePath(L"/dir", L"file"), L"/dir/file");
    // Unlike MakePath, JoinPath puts a slash between parts even where one is present, hence the
    // double slash.
    EXPECT_EQ(JoinPath({"a/", "b", "c"}), "a//b/c");
    EXPECT_EQ(MakeDirectoryString("/dir"), "/dir/");
    EXPECT_EQ(MakeDirectoryString("C:\\dir\\"), "C:\\dir\\");
    // An empty directory stays empty, as a slash would turn it into the root.
    EXPECT_EQ(MakeDirectoryString(""), "");
}

TEST(PathStrings, SplitsIntoComponents)
{
    const std::pair<const wchar_t*, std::vector<std::wstring>> cases[] = {
        {L"C:\\a/b.txt", {L"C:", L"a", L"b.txt"}},
        {L"/a/", {L"", L"a", L""}},
        {L"a//b", {L"a", L"", L"b"}},
        {L"", {L""}},
        {L"\\\\server\\share\\x", {L"//server", L"share", L"x"}},
        {L"//server/share", {L"//server", L"share"}},
        {L"//server", {L"//server"}},
    };
    // One list serves all rows, so a call must replace what the previous one left.
    std::list<std::wstring> components;
    for (const auto& [path, expected] : cases)
    {
        SplitPathComponents(path, L"\\/", components);
        EXPECT_THAT(components, ElementsAreArray(expected));
    }
    std::list<std::string> narrow;
    SplitPathComponents("a/b\\c", "/", narrow);
    EXPECT_THAT(narrow, ElementsAre("a", "b\\c"));
}
