/*
 * Checks reading, writing, listing, copying and deleting on a real temporary folder, then the
 * background calls, file addresses and the test for names that stay inside a folder. Failures are
 * compared by the id of the Error, through ErrorIdOf. Background work ends in two steps:
 * WaitUntilIdle lets the work finish, and Update then tells the waiting object. Address and name
 * checks work on text and need no files.
 */
#include "TemporaryFolder.h"

#include "runtime/loop/Background.h"

#include <gtest/gtest.h>
#include <unistd.h>

using namespace Runtime;

namespace
{

// 0 stands for no Error, so an Error whose id is 0 could not be told from success.
int ErrorIdOf(const std::function<void()>& step)
{
    try {
        step();
    } catch (const Error& error) {
        return error.Id();
    }
    return 0;
}

// Receives the results of background work and keeps them as text in the order in which they come.
struct Waiting : Object
{
    void OnRead(const Bytes& bytes, bool ok)
    {
        told.push_back(ok ? "read " + std::string(bytes.begin(), bytes.end()) : "not read");
    }
    void OnWritten(bool ok) { told.push_back(ok ? "written" : "not written"); }
    // The wait must come before Update, which could otherwise run while the work is still going
    // on. The list is emptied, so the next call gives just what is new.
    std::vector<std::string> Take()
    {
        Background::WaitUntilIdle();
        Background::Update();
        return std::exchange(told, {});
    }

    std::vector<std::string> told;
};

} // namespace

TEST(Files, WritesReadsListsAndDeletes)
{
    const TemporaryFolder folder;
    const std::string path = folder / "new/ü b%20/file";
    Files::WriteText(path, "old and long");
    // The second text is shorter, so a size of 3 shows that nothing of the first remains behind
    // it.
    Files::WriteText(path, "new");
    EXPECT_EQ(Files::ReadText(path), "new");
    EXPECT_EQ(Files::Size(path), 3u);
    Files::Write(folder / "new/B", Bytes());
    EXPECT_EQ(Files::Read(folder / "new/B"), Bytes());
    Files::MakeFolder(folder / "new/a");

    std::string names;
    for (const Files::Entry& entry : Files::List(folder / "new"))
        names += entry.name + (entry.is_folder ? "/ " : " ");
    // The order is that of the bytes, with files and folders mixed: B is 0x42, a is 0x61 and ü
    // starts with 0xC3.
    EXPECT_EQ(names, "B a/ ü b%20/ ");
    EXPECT_TRUE(Files::List(folder / "none").empty());

    Files::WriteText(folder / "over/B", "other");
    Files::WriteText(folder / "over/C", "kept");
    // Copying merges into a folder that exists: B is replaced, even by an empty file, and C stays
    // because the source has none.
    Files::Copy(folder / "new", folder / "over");
    EXPECT_EQ(Files::ReadText(folder / "over/B"), "");
    EXPECT_EQ(Files::ReadText(folder / "over/C"), "kept");
    EXPECT_EQ(Files::ReadText(folder / "over/ü b%20/file"), "new");

    Files::Delete(folder / "new");
    // Deleting what is already gone is no error.
    Files::Delete(folder / "new");
    EXPECT_FALSE(Files::Exists(folder / "new"));
    // Neither part of this path exists, and the free space must still be found.
    EXPECT_GT(Files::FreeSpace(folder / "none/yet"), 0u);
}

TEST(Files, ErrorsNameTheFileAndTellTheirKind)
{
    const TemporaryFolder folder;
    Files::WriteText(folder / "file", "12345");
    EXPECT_EQ(ErrorIdOf([&] { Files::Read(folder / "none"); }), Files::NOT_FOUND);
    // A file in the place of a parent folder counts as not found, not as a failed read.
    EXPECT_EQ(ErrorIdOf([&] { Files::Read(folder / "file/below"); }), Files::NOT_FOUND);
    EXPECT_EQ(ErrorIdOf([&] { Files::Read(folder.path); }), Files::IO_FAILED);
    EXPECT_EQ(ErrorIdOf([&] { Files::Read(folder / "file", 4); }), Files::IO_FAILED);
    // This device never ends, so the read must stop at a limit of its own even though none is
    // given.
    EXPECT_EQ(ErrorIdOf([&] { Files::Read("/dev/zero"); }), Files::IO_FAILED);
    // The limit is inclusive: 5 bytes pass with 5 and fail with 4 above.
    EXPECT_EQ(Files::Read(folder / "file", 5).size(), 5u);
    // A folder stands where the file should go: the write fails and leaves nothing behind.
    Files::MakeFolder(folder / "taken/sub");
    EXPECT_NE(ErrorIdOf([&] { Files::WriteText(folder / "taken", "x"); }), 0);
    // The two are "file" and "taken"; a half-written file beside them would be a third.
    EXPECT_EQ(Files::List(folder.path).size(), 2u);
    try {
        Files::Read(folder / "none");
    } catch (const Error& error) {
        EXPECT_NE(error.Message().find(folder / "none"), std::string::npos);
    }
}

TEST(Files, BackgroundWorkReportsBetweenFrames)
{
    using Told = std::vector<std::string>;
    const TemporaryFolder folder;
    const Ref<Waiting> waiting = Make<Waiting>();
    Files::WriteLater(folder / "a/b", {'x', 'y'}, {waiting, &Waiting::OnWritten});
    // Nothing is told from inside the call, even if the write is already done.
    EXPECT_EQ(waiting->told, Told());
    EXPECT_EQ(waiting->Take(), Told{"written"});
    Files::ReadLater(folder / "a/b", {waiting, &Waiting::OnRead});
    EXPECT_EQ(waiting->Take(), Told{"read xy"});

    // Static, so that the hook can count without a capture. It is set to 0 separately because a
    // repeated run of the test keeps the old value.
    static int lines;
    lines = 0;
    SetLogHook([](std::string_view) { lines++; });
    Files::ReadLater(folder / "none", {waiting, &Waiting::OnRead});
    EXPECT_EQ(waiting->Take(), Told{"not read"});
    // "a/b" is a file by now, so no folder can be made for "c".
    Files::WriteLater(folder / "a/b/c", {}, {waiting, &Waiting::OnWritten});
    EXPECT_EQ(waiting->Take(), Told{"not written"});
    // One line for the failed read and one for the failed write.
    EXPECT_EQ(lines, 2);
    SetLogHook(nullptr);
}

TEST(Files, AWriteNeverFollowsAPlantedLink)
{
    const TemporaryFolder folder;
    Files::WriteText(folder / "victim", "safe");
    // The link has the name of the file to write plus ".new". WriteText must stop there with an
    // Error; following the link would put "x" into the victim.
    ASSERT_EQ(symlink((folder / "victim").c_str(), (folder / "file.new").c_str()), 0);
    EXPECT_THROW(Files::WriteText(folder / "file", "x"), Error);
    EXPECT_EQ(Files::ReadText(folder / "victim"), "safe");
}

TEST(Files, AddressesGoBothWays)
{
    for (const char* path : {"/a/b.txt", "/a b/ü/я.png", "/100%/a%20b", "/a?b#c&d=e", "/"})
        EXPECT_EQ(Files::FromAddress(Files::ToAddress(path)), path);
    // The slash stays, a space and a percent sign are escaped, and ü becomes its two UTF-8 bytes,
    // C3 and BC.
    EXPECT_EQ(Files::ToAddress("/a b/%ü"), "file:///a%20b/%25%C3%BC");
    const std::string relative = Files::FromAddress(Files::ToAddress("some/file"));
    EXPECT_TRUE(relative[0] == '/' && relative.ends_with("/some/file")) << relative;
    // Characters that should have been escaped are accepted, and the query is cut off.
    EXPECT_EQ(Files::FromAddress("file:///a b/ü.xml?rand=0.5"), "/a b/ü.xml");
    EXPECT_EQ(Files::FromAddress("FILE://localhost/a"), "/a");
    // An address that cannot be a local path gives "" instead of an Error: no scheme, another
    // scheme, another host, no path, or a zero byte in it.
    for (const char* address : {"", "/a", "http://a/b", "file://host/a", "file://", "file:///a%00b"})
        EXPECT_EQ(Files::FromAddress(address), "") << address;
}

TEST(Files, OnlyNamesThatStayInsideAreTaken)
{
    for (const char* name :
         {"a", "a/b.png", "a/b/", "./a", "a//b", "..a", "a..", "a b/ü", "100%", ".hidden", "a/b:c"})
        EXPECT_TRUE(Files::IsInside(name)) << name;
    // Refused in any spelling: "%252e%252e/a" becomes "%2e%2e/a" and then "../a", and "%43%3A/a"
    // becomes "C:/a". "a/../b" is refused too, although it would end up inside.
    for (const char* name : {"",           ".",
                             "./",         "..",
                             "../a",       "a/..",
                             "a/../../b",  "a/../b",
                             "/a",         "\\a",
                             "..\\a",      "a\\..\\..\\b",
                             "C:/a",       "c:a",
                             "C:\\a",      "http://a/b",
                             "file:///a",  "%2e%2e/a",
                             "%2E%2E%2Fa", "%252e%252e/a",
                             "%2Fa",       "a%2f..%2f..%2fb",
                             "..%5ca",     "a%00b",
                             "a/.. /b",    "...",
                             "%43%3A/a"})
        EXPECT_FALSE(Files::IsInside(name)) << name;
    // The length is given because a plain C string would end at the zero byte and look like the
    // good name "a".
    EXPECT_FALSE(Files::IsInside(std::string_view("a\0b", 3)));
}

TEST(Files, TheLastOfManyWritesStays)
{
    const TemporaryFolder folder;
    // Eight large writes go ahead of a tiny one. If they ran side by side, the tiny one could
    // finish first and be overwritten.
    for (int i = 0; i < 8; i++)
        Files::WriteLater(folder / "a", Bytes(1 << 20, 'a'), nullptr);
    Files::WriteLater(folder / "a", {'z'}, nullptr);
    Background::WaitUntilIdle();
    Background::Update();
    // Compared outside of EXPECT_EQ, which would print up to a megabyte of text on failure.
    EXPECT_TRUE(Files::ReadText(folder / "a") == "z");
}
