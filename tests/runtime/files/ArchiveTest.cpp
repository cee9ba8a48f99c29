/*
 * Builds small zip archives in memory and checks that they can be listed, read and unpacked, or
 * that they are refused with the right message. The good archives come from MakeArchive; the bad
 * ones are mostly made from those by changing bytes in place or by inserting records. The bytes
 * then go through Archive::Open to Read or Unpack, and MessageOf turns a thrown Error into text
 * that can be compared. Unpacking happens in a fresh temporary folder, so that leftovers show up
 * in a plain listing.
 */
#include "runtime/files/Archive.h"

#include "TemporaryFolder.h"

#include <gtest/gtest.h>
#include <unistd.h>

using namespace Runtime;

namespace
{

Bytes BytesOf(std::string_view text)
{
    return {text.begin(), text.end()};
}

// Gives "" when the step ends without an Error, so a search for a reason fails if nothing was
// thrown. Exceptions of other types pass through.
std::string MessageOf(const std::function<void()>& step)
{
    try {
        step();
    } catch (const Error& error) {
        return error.Message();
    }
    return "";
}

/// Changes a number in the archive's central directory, `offset` bytes into its entry.
Bytes WithEntryField(Bytes archive, size_t offset, uint64_t value, size_t size)
{
    const std::string text(archive.begin(), archive.end());
    // Finds the first entry of the directory, so in an archive with several entries the later ones
    // keep their values.
    const size_t entry = text.find("PK\x01\x02");
    // Zip numbers have their lowest byte first: 4'000'000'000 is 0xEE6B2800 and is written as 00
    // 28 6B EE.
    for (size_t i = 0; i < size; i++)
        archive[entry + offset + i] = uint8_t(value >> 8 * i);
    return archive;
}

// Offsets from the start of a central directory entry, signature included. MADE_BY is the byte
// that names the system whose file attributes are used.
constexpr size_t MADE_BY = 5, UNPACKED_SIZE = 24, ATTRIBUTES = 38;

/// Adds the Zip64 end record, which claims that many entries, and its locator.
Bytes WithZip64Record(Bytes archive, uint64_t entries)
{
    // The end record has 22 bytes when the archive has no comment, so this is where it starts.
    const size_t end = archive.size() - 22;
    const uint64_t directory = std::string(archive.begin(), archive.end()).find("PK\x01\x02");
    // Pairs of value and width in bytes. The first nine make the 56 bytes of the record, whose own
    // size field leaves out the first 12 and so says 44. The last four are the 20 bytes of the
    // locator, which points to `end` because the record is inserted there.
    const std::pair<uint64_t, int> fields[] = {
        {0x06064B50, 4},      {44, 8},        {45, 2},         {45, 2}, {0, 8},   {entries, 8}, {entries, 8},
        {end - directory, 8}, {directory, 8}, {0x07064B50, 4}, {0, 4},  {end, 8}, {1, 4}};
    Bytes records;
    for (const auto& [value, size] : fields)
        for (int i = 0; i < size; i++)
            records.push_back(uint8_t(value >> 8 * i));
    archive.insert(archive.begin() + end, records.begin(), records.end());
    return archive;
}

} // namespace

TEST(Archive, ListsAndReadsInItsOrder)
{
    // Equal bytes pack well, so the limit of 2000 below shows that the content is really
    // compressed.
    const Bytes big(300000, 7);
    const Bytes bytes = MakeArchive({{"z/ü b.txt", BytesOf("hello")}, {"a.bin", big}, {"empty", {}}});
    // The same entries must give the same bytes when packed again.
    EXPECT_EQ(bytes, MakeArchive({{"z/ü b.txt", BytesOf("hello")}, {"a.bin", big}, {"empty", {}}}));
    EXPECT_LT(bytes.size(), 2000u);

    const TemporaryFolder folder;
    Files::Write(folder / "archive.zip", bytes);
    for (const Ref<Archive>& archive : {Archive::Open(bytes), Archive::OpenFile(folder / "archive.zip")}) {
        ASSERT_EQ(archive->Entries().size(), 3u);
        EXPECT_EQ(archive->Entries()[0].name, "z/ü b.txt");
        EXPECT_EQ(archive->Entries()[1].size, big.size());
        EXPECT_EQ(archive->Find("a.bin"), 1);
        EXPECT_EQ(archive->Find("none"), -1);
        EXPECT_EQ(archive->Read(0), BytesOf("hello"));
        EXPECT_EQ(archive->Read(1), big);
        EXPECT_EQ(archive->Read(2), Bytes());
        // The second argument limits the unpacked size, and the entry has 300000 bytes.
        EXPECT_THROW(archive->Read(1, 1000), Error);
        EXPECT_THROW(archive->Read(3), Error);
        EXPECT_THROW(archive->Read(-1), Error);
    }
}

TEST(Archive, BrokenBytesThrow)
{
    const Bytes good = MakeArchive({{"a", BytesOf("hello hello hello hello")}});
    EXPECT_THROW(Archive::Open({}), Error);
    // The text is longer than the 22 bytes of an end record, so length alone cannot be the reason
    // for the refusal.
    EXPECT_THROW(Archive::Open(BytesOf("no archive at all, but long enough to hold an end record")), Error);
    EXPECT_THROW(Archive::Open({good.begin(), good.end() - 4}), Error);
    EXPECT_THROW(Archive::OpenFile("/none/such.zip"), Error);

    const Bytes huge = WithZip64Record(good, 5'000'000);
    EXPECT_NE(MessageOf([&] { Archive::Open(huge); }).find("larger"), std::string::npos);

    Bytes damaged = good;
    // A local header takes 30 bytes and the name "a" one more, so without extra fields the packed
    // data starts at 31.
    damaged[33] ^= 0x55; // in the packed data
    EXPECT_THROW(Archive::Open(damaged)->Read(0), Error);
    // The text has 23 bytes. The false sizes are none, too few, one too many and far too many, and
    // Read must notice them all.
    for (const uint64_t lie : {0, 5, 24, 100'000'000})
        EXPECT_THROW(Archive::Open(WithEntryField(good, UNPACKED_SIZE, lie, 4))->Read(0), Error) << lie;
}

TEST(Archive, UnpacksOverWhatIsThere)
{
    const TemporaryFolder folder;
    const std::string target = folder / "deep/target";
    Archive::Open(MakeArchive({{"a/b", BytesOf("1")}, {"c", BytesOf("2")}, {"folder/", {}}}))->Unpack(target);
    EXPECT_TRUE(Files::IsFolder(target + "/folder"));

    // What was a file becomes a folder, and a link is replaced, not followed.
    Files::MakeFolder(folder / "outside");
    ASSERT_EQ(symlink((folder / "outside").c_str(), (target + "/link").c_str()), 0);
    // "c" was a file and must give way to a folder, while "a" is a folder already and keeps its
    // "b".
    Archive::Open(MakeArchive({{"a/new", BytesOf("3")}, {"c/d", BytesOf("4")}, {"link/e", BytesOf("5")}}))
        ->Unpack(target);
    EXPECT_EQ(Files::ReadText(target + "/a/b"), "1");
    EXPECT_EQ(Files::ReadText(target + "/a/new"), "3");
    EXPECT_EQ(Files::ReadText(target + "/c/d"), "4");
    EXPECT_EQ(Files::ReadText(target + "/link/e"), "5");
    EXPECT_TRUE(Files::List(folder / "outside").empty());
    // Nothing but the target may remain in its parent folder, so no working copy stays beside it.
    EXPECT_EQ(Files::List(folder / "deep").size(), 1u);
}

TEST(Archive, UnpacksWhatOtherToolsWrite)
{
    const Bytes text = BytesOf("hello");
    const std::pair<const char*, Bytes> cases[] = {
        {"dots", MakeArchive({{"./", {}}, {"./content/", {}}, {"./content/a.txt", text}})},
        {"backslashes", MakeArchive({{"content\\", {}}, {"content\\a.txt", text}})},
        {"Zip64", WithZip64Record(MakeArchive({{"content/a.txt", text}}), 1)},
    };
    for (const auto& [what, bytes] : cases) {
        const TemporaryFolder folder;
        // The empty text stands for no Error. The checks inside the step report on their own.
        EXPECT_EQ(MessageOf([&] {
                      Archive::Open(bytes)->Unpack(folder / "target");
                      EXPECT_EQ(Files::Read(folder / "target/content/a.txt"), text);
                      // One entry at the top means that "./" made no folder of its own and that
                      // the backslash was taken as a separator, not as part of a name.
                      EXPECT_EQ(Files::List(folder / "target").size(), 1u);
                  }),
                  "")
            << what;
    }
}

TEST(Archive, HostileArchivesLeaveNothingBehind)
{
    const Bytes text = BytesOf("hello hello hello hello hello");
    const Bytes plain = MakeArchive({{"a", text}, {"b", text}});
    // Changing the byte wherever it stands renames entry b both in its local header and in the
    // central directory, which gives two entries called "a".
    Bytes twice = plain;
    for (uint8_t& byte : twice)
        if (byte == 'b')
            byte = 'a';
    Bytes second_broken = plain;
    // The search starts at 4 to pass the signature at the very beginning, so it finds the header
    // of entry b. Entry a stays good, and the error comes when there is already something
    // unpacked.
    second_broken[std::string(plain.begin(), plain.end()).find("PK\x03\x04", 4) + 33] ^= 0x55;
    const auto nested = [](int depth) {
        std::string path;
        for (int i = 0; i < depth; i++)
            path += "a/";
        return path;
    };
    // Each tree needs 31 folders, its number and 30 levels below it, so 200 entries ask for 6200
    // folders.
    std::vector<std::pair<std::string, Bytes>> forest;
    for (int tree = 0; tree < 200; tree++)
        forest.emplace_back(std::to_string(tree) + "/" + nested(30), Bytes());

    // Pairs of an archive and a piece of the message that it must cause. For the link, the entry
    // claims to come from Unix (3), where the upper 16 bits of the attributes hold the file mode,
    // and 0120777 is the mode of a symbolic link.
    const std::pair<Bytes, const char*> cases[] = {
        {MakeArchive({{nested(200) + "b", text}}), "too long"},
        {MakeArchive({{std::string(60'000, '%'), text}}), "too long"},
        {MakeArchive(forest), "too many folders"},
        {MakeArchive({{"fine", text}, {"../evil", text}}), "outside"},
        {MakeArchive({{"fine", text}, {"/etc/evil", text}}), "outside"},
        {MakeArchive({{"a\\..\\..\\evil", text}}), "outside"},
        {MakeArchive({{"./../", {}}}), "outside"},
        {MakeArchive({{".//etc/evil", text}}), "outside"},
        {MakeArchive({{"\\evil", text}}), "outside"},
        {twice, "twice"},
        {MakeArchive({{"a/b", text}, {".\\a\\b", text}}), "twice"},
        {WithEntryField(WithEntryField(plain, MADE_BY, 3, 1), ATTRIBUTES, 0120777u << 16, 4), "link"},
        {WithEntryField(plain, UNPACKED_SIZE, 4'000'000'000, 4), "more than"},
        {MakeArchive({{"zeros", Bytes(80 << 20)}}), "more than"},
        {second_broken, "entry b"},
        {MakeArchive({{"a", text}, {"a/b", text}}), "cannot"},
    };
    for (const auto& [bytes, reason] : cases) {
        const TemporaryFolder folder;
        const std::string message = MessageOf([&] { Archive::Open(bytes)->Unpack(folder / "target"); });
        EXPECT_NE(message.find(reason), std::string::npos) << message << " has no " << reason;
        // Lists the parent of the target, so neither the target itself nor an entry such as
        // "fine", which comes before the bad one, may remain.
        EXPECT_TRUE(Files::List(folder.path).empty()) << reason;
    }
}
