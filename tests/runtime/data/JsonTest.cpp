/*
 * Reads JSON into values and writes it back, checking that kinds, order and large numbers survive,
 * and that broken, oversized or endless input ends in an Error.
 */
#include "runtime/data/Json.h"

#include "runtime/base/Error.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace Runtime;

TEST(Json, ReadsAndWritesWithKindsAndOrder)
{
    const std::string text =
        R"({"z":[1,-2.5,true,null,"ü\n\"\\"],"":{"b":{},"a":[]},"big":9007199254740993})";
    const Value value = Json::Read(text);
    EXPECT_EQ(Json::Write(value), text);
    // This is 2^53 + 1, which no double can hold; read as a real it would end in 992.
    EXPECT_EQ(value["big"].Whole(), 9007199254740993);
    EXPECT_TRUE(value[""]["b"].IsMap());
    EXPECT_EQ(value["z"][4].Text(), "ü\n\"\\");

    EXPECT_EQ(Json::Read("2.0").GetKind(), Value::Kind::REAL);
    // Whole numbers beyond the signed 64 bits become reals instead of wrapping round.
    EXPECT_EQ(Json::Read("18446744073709551615"), Value(18446744073709551615.0));
    EXPECT_EQ(Json::Read("-123456789012345678901234567890"), Value(-123456789012345678901234567890.0));
    EXPECT_EQ(Json::Read(R"({"a":1,"a":2})")["a"], Value(2));
    // Nan and infinity have no form in JSON and become null. A byte that is no UTF-8 is replaced
    // in writing, though reading refuses it.
    EXPECT_EQ(Json::Write(Value::NewList({2.0, std::nan(""), INFINITY, 1e21, "\xff"})),
              "[2,null,null,1e+21,\"\xEF\xBF\xBD\"]");
}

TEST(Json, RefusesWhatIsNoJson)
{
    // A reader that recursed without a limit would run out of stack here, yet 200 levels must
    // still pass.
    const std::string deep(1'000'000, '[');
    std::string deep_maps;
    for (int i = 0; i < 1000; i++)
        deep_maps += "{\"a\":";
    for (const std::string& text :
         {std::string(), std::string("{"), std::string("[1,]"), std::string("{a:1}"), std::string("1 2"),
          std::string("nan"), std::string("<html>"), std::string("\"\xff\""), deep, deep_maps})
        EXPECT_THROW(Json::Read(text), Error) << text.substr(0, 20);
    EXPECT_THROW(Json::Read("1" + std::string(32 << 20, ' ')), Error);
    EXPECT_NO_THROW(Json::Read(std::string(200, '[') + std::string(200, ']')));

    Value endless = Value::NewList();
    endless.Items().push_back(endless);
    EXPECT_THROW(Json::Write(endless), Error);
    // The list holds itself; emptying it cuts the circle.
    endless.Items().clear();
}
