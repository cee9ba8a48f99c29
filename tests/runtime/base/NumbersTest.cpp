/*
 * Checks how numbers are read from text, cut to 32 bits and written back. Tables pair an input
 * with the wanted result, and ExpectSame compares where the result may be NaN.
 */
#include "runtime/base/Numbers.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

using namespace Runtime;

namespace
{

constexpr double NAN_ = std::numeric_limits<double>::quiet_NaN();
constexpr double INF = std::numeric_limits<double>::infinity();

// NaN doesn't equal itself, so it needs a check of its own. Zeros of either sign count as equal,
// as in the table row for -0.0.
void ExpectSame(double got, double wanted, const std::string& what)
{
    if (std::isnan(wanted))
        EXPECT_TRUE(std::isnan(got)) << what << " gave " << got;
    else
        EXPECT_EQ(got, wanted) << what;
}

} // namespace

TEST(Numbers, ReadingsDifferAsTheirNamesSay)
{
    struct Case
    {
        const char* text;
        double integer, real, whole;
    };
    // The integer and the real stop at the first character that doesn't fit, and give NaN if
    // nothing came before it. The whole reading refuses leftovers, as in 12.7px, but takes
    // hexadecimal and reads an empty text as 0. An exponent without digits isn't taken: 2e is 2
    // for the real and NaN for the whole.
    const Case cases[] = {
        {"12", 12, 12, 12},
        {"12.7", 12, 12.7, 12.7},
        {"12.7px", 12, 12.7, NAN_},
        {" \t\n-3 ", -3, -3, -3},
        {"+5", 5, 5, 5},
        {"0x1F", 0, 0, 31},
        {"0XffFFffg", 0, 0, NAN_},
        {"0x", 0, 0, NAN_},
        {"", NAN_, NAN_, 0},
        {"  ", NAN_, NAN_, 0},
        {"px12", NAN_, NAN_, NAN_},
        {".5", NAN_, .5, .5},
        {"5.", 5, 5, 5},
        {".", NAN_, NAN_, NAN_},
        {"-", NAN_, NAN_, NAN_},
        {"1e3", 1, 1000, 1000},
        {"2e", 2, 2, NAN_},
        {"2e+x", 2, 2, NAN_},
        {"1,5", 1, 1, NAN_},
        {"1 2", 1, 1, NAN_},
        {"nan", NAN_, NAN_, NAN_},
        {"inf", NAN_, NAN_, NAN_},
        {"-Infinity", NAN_, -INF, -INF},
        {"1e999", 1, INF, INF},
        {"-1e-999", -1, 0, 0},
        {"99999999999999999999", 1e20, 1e20, 1e20},
    };
    for (const Case& c : cases) {
        ExpectSame(Numbers::LeadingInteger(c.text), c.integer, std::string("integer of ") + c.text);
        ExpectSame(Numbers::LeadingReal(c.text), c.real, std::string("real of ") + c.text);
        ExpectSame(Numbers::WholeReal(c.text), c.whole, std::string("whole ") + c.text);
    }
    const std::string many_digits(400, '9');
    EXPECT_EQ(Numbers::WholeReal(many_digits), INF);
    EXPECT_EQ(Numbers::WholeReal("0." + std::string(400, '0') + "1"), 0);
    EXPECT_EQ(Numbers::Or(NAN_, 7), 7);
    // Zero is a number like others; NaN is what gets replaced.
    EXPECT_EQ(Numbers::Or(0, 7), 0);
}

TEST(Numbers, IntegersAreCutAndWrapAround)
{
    // The fraction is dropped towards zero and the rest taken modulo 2^32: 4294967301 leaves 5,
    // and 2147483648 becomes INT32_MIN. 1e300 is a multiple of 2^32 and gives 0, as do NaN and the
    // infinities. The unsigned result has the same bits, so -2.9 gives 4294967294.
    const std::pair<double, int32_t> cases[] = {
        {2.9, 2},
        {-2.9, -2},
        {-0.5, 0},
        {2147483647, INT32_MAX},
        {2147483648.0, INT32_MIN},
        {-2147483649.0, INT32_MAX},
        {4294967296.0 + 5, 5},
        {-4294967297.0, -1},
        {1e300, 0},
        {1700000000123.0, int32_t(uint32_t(1700000000123ull))},
        {NAN_, 0},
        {INF, 0},
        {-INF, 0},
    };
    for (const auto& [value, wanted] : cases) {
        EXPECT_EQ(Numbers::ToInt(value), wanted) << value;
        EXPECT_EQ(Numbers::ToUnsigned(value), uint32_t(wanted)) << value;
    }
}

TEST(Numbers, TextIsTheShortestThatReadsBack)
{
    // Exponents begin at 1e21 and below 0.000001. The second check in the loop reads the text
    // back.
    const std::pair<double, const char*> cases[] = {
        {12, "12"},
        {-0.0, "0"},
        {0.1, "0.1"},
        {-12.25, "-12.25"},
        {0.1 + 0.2, "0.30000000000000004"},
        {100, "100"},
        {1700000000000, "1700000000000"},
        {123456789012345680000.0, "123456789012345680000"},
        {1e21, "1e+21"},
        {-1.5e300, "-1.5e+300"},
        {0.000001, "0.000001"},
        {0.0000015, "0.0000015"},
        {1.5e-7, "1.5e-7"},
        {5e-324, "5e-324"},
        {NAN_, "NaN"},
        {-INF, "-Infinity"},
    };
    for (const auto& [value, wanted] : cases) {
        EXPECT_EQ(Numbers::ToText(value), wanted);
        ExpectSame(Numbers::WholeReal(wanted), value, wanted);
    }
    // As a double this value would need fewer digits to read back; the 64-bit integer keeps them
    // all.
    EXPECT_EQ(Numbers::ToText(int64_t(INT64_MIN)), "-9223372036854775808");
}

TEST(Numbers, FixedDecimalsRoundHalvesAwayFromZero)
{
    // Halves are judged by the stored value: 0.125 is exact and gives 0.13, while 1.45 is stored
    // slightly below itself and gives 1.4. A result of zero loses its minus sign.
    const std::tuple<double, int, const char*> cases[] = {
        {2.005, 1, "2.0"},
        {1.45, 1, "1.4"},
        {0.5, 0, "1"},
        {2.5, 0, "3"},
        {-2.5, 0, "-3"},
        {0.125, 2, "0.13"},
        {9.5, 0, "10"},
        {99.75, 1, "99.8"},
        {9.96875, 4, "9.9688"},
        {199.5, 0, "200"},
        {-0.001, 2, "0.00"},
        {3, 2, "3.00"},
        {1e22, 0, "10000000000000000000000"},
    };
    for (const auto& [value, decimals, wanted] : cases)
        EXPECT_EQ(Numbers::ToFixed(value, decimals), wanted) << value;
}
