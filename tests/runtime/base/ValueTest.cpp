/*
 * Fixes the rules of a value that can be nothing, a flag, a number, a text, a list or a map.
 * Reading it as the wrong kind gives a fallback instead of an error, copies share their contents,
 * and maps remember the order in which keys came.
 */
#include "runtime/base/Value.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;

TEST(Value, ReadsOnlyItsOwnKind)
{
    const Value none, flag = true, whole = 7, real = -2.7, text = "5", list = Value::NewList({1, "x"});
    EXPECT_EQ(whole.Real(), 7);
    EXPECT_EQ(real.Whole(), -2);
    // Too large for 64 bits, so the result stops at the highest whole number; nan has no nearest
    // one and gives the fallback.
    EXPECT_EQ(Value(1e300).Whole(), INT64_MAX);
    EXPECT_EQ(Value(std::nan("")).Whole(3), 3);
    EXPECT_EQ(text.Whole(9), 9);
    EXPECT_EQ(flag.Whole(9), 9);
    EXPECT_TRUE(whole.Flag(true));
    EXPECT_EQ(none.Text(), "");
    EXPECT_EQ(list[1].Text(), "x");
    EXPECT_TRUE(list[2].IsNone());
    EXPECT_TRUE(list["a"]["b"][3].IsNone());
    EXPECT_EQ(text.Items().size(), 0u);

    // Items and Entries may be called on a number, but what is added there is lost.
    Value number = 1;
    number.Items().push_back(2);
    number.Entries().Set("a", 2);
    EXPECT_EQ(number.Items().size(), 0u);
    EXPECT_EQ(number.Entries().Size(), 0u);
}

TEST(Value, ListsAndMapsAreShared)
{
    Value list = Value::NewList();
    Value same = list;
    const Value copy = list.Clone();
    same.Items().push_back(Value::NewMap());
    list.Items()[0].Entries().Set("a", 1);
    EXPECT_EQ(same[0]["a"].Whole(), 1);
    EXPECT_EQ(copy.Items().size(), 0u);
}

TEST(Value, MapsKeepTheOrderOfInsertion)
{
    // 7919 shares no factor with 3 or 1000, so i * 7919 % count meets each key once and out of
    // order: for 3 they come as 0, 2, 1.
    for (const int count : {3, 1000}) { // a walk, a hash table
        Value::Map map;
        std::string wanted, got;
        for (int i = 0; i < count; i++)
            map.Set("key" + std::to_string(i * 7919 % count), i);
        // Setting a key anew keeps its place, while removing it first sends it to the end. That is
        // why key1 is left out of wanted and added last.
        map.Set("key0", "again");
        EXPECT_TRUE(map.Remove("key1"));
        EXPECT_FALSE(map.Remove("key1"));
        map.Set("key1", "last");
        for (int i = 0; i < count; i++)
            if (i * 7919 % count != 1)
                wanted += "key" + std::to_string(i * 7919 % count);
        for (const auto& [key, value] : map) {
            got += key;
            EXPECT_EQ(map.Find(key), &value);
        }
        EXPECT_EQ(got, wanted + "key1");
        EXPECT_EQ(map.Find("key0")->Text(), "again");
        EXPECT_EQ(map.Find("nothing"), nullptr);
    }
}

TEST(Value, Compares)
{
    EXPECT_EQ(Value(2), Value(2.0));
    EXPECT_NE(Value(2), Value("2"));
    // As a double, INT64_MAX rounds up to 2^63, so comparing the two as doubles would call them
    // equal.
    EXPECT_NE(Value(INT64_MAX), Value(9223372036854775808.0));
    EXPECT_NE(Value(std::nan("")), Value(std::nan("")));
    EXPECT_NE(Value(), Value(0));
    EXPECT_NE(Value(false), Value(0));
    EXPECT_EQ(Value::NewList({1, Value::NewMap()}), Value::NewList({1.0, Value::NewMap()}));
    Value a = Value::NewMap(), b = Value::NewMap();
    a.Entries().Set("x", 1);
    a.Entries().Set("y", 2);
    b.Entries().Set("y", 2);
    EXPECT_NE(a, b);
    b.Entries().Set("x", 1);
    EXPECT_EQ(a, b);

    // A number and a text compare by value, so 1.5 equals "1.50"; two texts compare letter by
    // letter.
    EXPECT_TRUE(Value::EqualAsText("1", 1));
    EXPECT_TRUE(Value::EqualAsText(1.5, "1.50"));
    EXPECT_FALSE(Value::EqualAsText(0, ""));
    EXPECT_FALSE(Value::EqualAsText("1", "1.0"));
    EXPECT_FALSE(Value::EqualAsText(Value(), "0"));
}
