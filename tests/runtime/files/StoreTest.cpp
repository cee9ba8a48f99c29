/*
 * Checks that stores keep their values over a restart, a damaged file, a refused write and a
 * killed process. A restart is played by NewStart, which drops what is in memory and keeps the
 * folder, so whatever is read afterwards comes from disk. Values go in with Set and reach the disk
 * by Flush, FlushLater or FlushAll. The background tests read the file directly through StoreFile,
 * because an open store would answer from memory.
 */
#include "runtime/files/Store.h"

#include "TemporaryFolder.h"

#include "runtime/files/StoreFile.h"
#include "runtime/loop/Background.h"

#include <cmath>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Runtime;

namespace
{

// Gives each test a folder of its own. TearDown resets the stores while that folder still exists,
// and takes the log hook away so that it does not reach the next test.
class StoreTest : public testing::Test
{
protected:
    void SetUp() override { NewStart(); }
    void TearDown() override
    {
        Store::Reset();
        SetLogHook(nullptr);
    }
    // Changes that were not flushed are lost here, and the tests rely on that.
    void NewStart()
    {
        Store::Reset();
        Files::SetFolders(".", folder.path);
    }
    // Gives "" unless there is exactly one file, so a test must ask before a second one, such as a
    // ".damaged" file, appears.
    std::string OnlyFile() const
    {
        const std::vector<Files::Entry> files = Files::List(folder / "stores");
        return files.size() == 1 ? folder / "stores/" + files[0].name : "";
    }

    TemporaryFolder folder;
};

} // namespace

TEST_F(StoreTest, ValuesComeBackInTheirKind)
{
    Value map = Value::NewMap();
    map.Entries().Set("", Value::NewList({1, 2.0, "3", true, nullptr, Value::NewMap()}));
    const std::pair<const char*, Value> values[] = {
        {"real", 2.0},         {"minus zero", -0.0},
        {"nan", std::nan("")}, {"whole", 1'700'000'000'123},
        {"text", "a\r\n"},     {"bytes", std::string("\0\xff\x80", 3)},
        {"none", nullptr},     {"flag", false},
        {"map", map},          {"_Scene_id_7_BG_Pos.x", -12.25},
    };
    for (const auto& [key, value] : values)
        Store::Open("global")->Set(key, value);
    Store::Open("global")->Flush();
    NewStart();
    const Ref<Store> store = Store::Open("global");
    EXPECT_EQ(store->Keys().size(), std::size(values));
    for (const auto& [key, value] : values) {
        EXPECT_EQ(store->Get(key).GetKind(), value.GetKind()) << key;
        // NaN is not equal to itself, so it needs the second condition.
        EXPECT_TRUE(store->Get(key) == value || std::isnan(value.Real())) << key;
    }
    // -0.0 == 0.0 holds, so the comparison above cannot see a lost sign.
    EXPECT_TRUE(std::signbit(store->Get("minus zero").Real()));
    EXPECT_EQ(store->Get("map")[""][1].GetKind(), Value::Kind::REAL);
    // A stored null is a value, unlike a key that was never set.
    EXPECT_TRUE(store->Has("none"));
    EXPECT_FALSE(store->Has("absent"));
}

TEST_F(StoreTest, OneNameIsOneSetOfLiveData)
{
    Store::Open("a")->Set("list", Value::NewList());
    Store::Open("a")->Get("list").Clone();
    Value list = Store::Open("a")->Get("list");
    Store::Open("a")->Flush();
    // The list is changed after the flush and without a call to Set. FlushAll must still notice
    // it, because the store shares the list with whoever got it.
    list.Items().push_back("in place");
    Store::FlushAll();
    NewStart();
    EXPECT_EQ(Store::Open("a")->Get("list")[0].Text(), "in place");

    Store::Open("a")->Set("unwritten", 1);
    Store::Open("a")->Remove("list");
    NewStart();
    // Neither the new key nor the removal was flushed, so the state of the last flush comes back.
    EXPECT_EQ(Store::Open("a")->Keys(), std::vector<std::string>{"list"});
    Store::Open("a")->Clear();
    Store::Open("a")->Flush();
    NewStart();
    EXPECT_TRUE(Store::Open("a")->Keys().empty());
}

TEST_F(StoreTest, NamesNeitherLeaveTheFolderNorCollide)
{
    // Chosen in groups that could fall together: separators against dots and escapes, upper
    // against lower case, and two long names that differ in their last character, which cutting to
    // a file name's usual 255 bytes would make equal.
    const std::string names[] = {"com/kivoro/a",
                                 "com.kivoro.a",
                                 "com%2fkivoro%2fa",
                                 "COM/kivoro/a",
                                 "../../out",
                                 "..",
                                 "/",
                                 "",
                                 "ü",
                                 "a\nb",
                                 std::string("a\0b", 3),
                                 std::string(300, 'x'),
                                 std::string(300, 'x') + "y"};
    for (const std::string& name : names)
        Store::Open(name)->Set("name", name);
    Store::FlushAll();
    NewStart();
    for (const std::string& name : names)
        EXPECT_EQ(Store::Open(name)->Get("name").Text(), name);
    EXPECT_EQ(Files::List(folder / "stores").size(), std::size(names));
    // "stores" must be the one entry, so no name has put a file beside it.
    EXPECT_EQ(Files::List(folder.path).size(), 1u);
}

TEST_F(StoreTest, ADamagedFileIsSetAside)
{
    static int lines;
    lines = 0;
    SetLogHook([](std::string_view) { lines++; });
    Store::Open("a")->Set("key", "some text");
    Store::Open("a")->Flush();
    // Taken now, while the store's file is alone in the folder.
    const std::string path = OnlyFile();
    const Bytes good = Files::Read(path);
    // Four kinds of damage: an empty file, one byte missing at the end, zeros in the full length,
    // and a single changed bit in the last byte.
    std::vector<Bytes> broken = {{}, {good.begin(), good.end() - 1}, Bytes(good.size()), good};
    broken.back().back() ^= 1;
    for (const Bytes& bytes : broken) {
        Files::Write(path, bytes);
        NewStart();
        EXPECT_TRUE(Store::Open("a")->Keys().empty());
        // The content is kept under another name, and a later damaged file replaces an earlier
        // one.
        EXPECT_EQ(Files::Read(path + ".damaged"), bytes);
        EXPECT_FALSE(Files::Exists(path));
    }
    EXPECT_EQ(lines, int(broken.size()));
    Store::Open("a")->Set("key", 1);
    Store::Open("a")->Flush();
    NewStart();
    EXPECT_EQ(Store::Open("a")->Get("key"), Value(1));
}

TEST_F(StoreTest, ARefusedWriteThrowsAndKeepsTheValues)
{
    Files::WriteText(folder / "stores", "a file where the folder should be");
    Store::Open("a")->Set("key", 1);
    EXPECT_THROW(Store::Open("a")->Flush(), Error);
    SetLogHook([](std::string_view) {});
    Store::FlushAll();
    Files::Delete(folder / "stores");
    // Nothing was set since the refused flush, so the store must have remembered that its values
    // are still unwritten.
    Store::FlushAll();
    NewStart();
    EXPECT_EQ(Store::Open("a")->Get("key"), Value(1));

    Value endless = Value::NewList();
    // The list now contains itself. Flush must answer with an Error instead of descending without
    // end.
    endless.Items().push_back(endless);
    Store::Open("a")->Set("endless", endless);
    EXPECT_THROW(Store::Open("a")->Flush(), Error);
    // Breaks the circle, so that the list no longer holds itself.
    endless.Items().clear();
}

TEST_F(StoreTest, AKilledProgramLeavesTheOldOrTheNewState)
{
    int64_t last = 0;
    for (int round = 0; round < 60; round++) {
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t child = fork();
        if (child == 0) {
            NewStart();
            const Ref<Store> store = Store::Open("a");
            // "first" and "last" get the same count around a filling whose length follows from it:
            // count 9 gives 2 * 30000 = 60000. A mix of two states would therefore show. The count
            // is told after Flush has returned, and the loop never returns into the test, which
            // belongs to the parent.
            for (int64_t count = last + 1;; count++) {
                store->Set("first", count);
                store->Set("filling", std::string(size_t(count % 7) * 30000, 'x'));
                store->Set("last", count);
                store->Flush();
                if (write(told[1], &count, sizeof(count)) < 0)
                    _exit(1);
            }
        }
        // Without this the parent would itself hold the pipe open, and the draining loop below
        // would never see its end.
        close(told[1]);
        if (round % 2) { // half of the rounds get past their first write, however slow the machine is
            ASSERT_EQ(read(told[0], &last, sizeof(last)), ssize_t(sizeof(last)));
        }
        // Spreads the kill over 3 to 8 milliseconds: round 51 waits 7947 microseconds and round 52
        // only 3044.
        usleep(useconds_t(3000 + round * 97 % 5000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        // Empties the pipe after the child is gone, so `last` ends as the newest count that was
        // told. At the end of the pipe it keeps its value.
        while (read(told[0], &last, sizeof(last)) == sizeof(last)) {
        }
        close(told[0]);

        NewStart();
        const Ref<Store> store = Store::Open("a");
        const int64_t found = store->Get("first").Whole();
        // One more than `last` is right when the kill came after the write to disk and before the
        // count was told.
        EXPECT_TRUE(found == last || found == last + 1) << found << " after " << last;
        EXPECT_EQ(store->Get("last").Whole(), found);
        EXPECT_EQ(store->Get("filling").Text().size(), size_t(found % 7) * 30000);
        last = found;
    }
    EXPECT_GT(last, 0);
    EXPECT_LE(Files::List(folder / "stores").size(), 2u); // the store and what one kill may leave
}

TEST_F(StoreTest, WritesInTheBackgroundNeverUndoALaterState)
{
    for (const bool ends_with_flush : {false, true}) {
        const Ref<Store> store = Store::Open("a");
        for (int i = 1; i <= 20; i++) {
            store->Set("count", i);
            if (i == 20 && ends_with_flush)
                store->Flush();
            else
                store->FlushLater();
        }
        // FlushLater must write the state at the time of its call, so this value may not reach the
        // file.
        store->Set("count", "never flushed");
        Background::WaitUntilIdle();
        Background::Update();
        EXPECT_EQ(StoreFile::Read(Files::Read(OnlyFile())).Find("count")->ToText(), "20");
    }
}

TEST_F(StoreTest, FlushReportsARefusedWriteWhileBackgroundWritesAreUnderWay)
{
    const Ref<Store> store = Store::Open("a");
    store->Set("coins", 5);
    Files::WriteText(folder / "stores", "a file where the folder should be");
    SetLogHook([](std::string_view) {});
    int unreported = 0;
    // Repeated many times because the outcome could depend on how far the four background writes
    // are when Flush starts.
    for (int round = 0; round < 500; round++) {
        for (int i = 0; i < 4; i++)
            store->FlushLater();
        try {
            store->Flush();
            unreported++;
        } catch (const Error&) {
        }
        Background::WaitUntilIdle();
        Background::Update();
    }
    EXPECT_EQ(unreported, 0);

    Files::Delete(folder / "stores");
    // No new Set comes before it: the refused writes must have left the value marked as unwritten.
    store->FlushLater();
    Background::WaitUntilIdle();
    Background::Update();
    EXPECT_EQ(StoreFile::Read(Files::Read(OnlyFile())).Find("coins")->ToText(), "5");
}
