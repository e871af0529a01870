/*
 * Checks formatting, parsing and converting text, with results in the style of .NET: the same
 * patterns, rounding and number forms. Format takes a pattern with numbered places, each with an
 * optional width and format, and throws on broken patterns. The parsers return an empty optional
 * for bad input instead.
 */
#include "core/text.h"

#include <gtest/gtest.h>
#include <stdexcept>

using namespace host;

TEST(Text, FormatsAsTheSystemDoes)
{
    EXPECT_EQ(Format("{1} {{x}} {0}", "a", std::string("b")), "b {x} a");
    // D4 counts digits and not the sign, so -7 becomes -0007.
    EXPECT_EQ(Format("{0}:{1:D2} {2:D4} {3:000}", 1, 5, -7, 12), "1:05 -0007 012");
    EXPECT_EQ(Format("{0} {1}", true, false), "True False");
    EXPECT_EQ(Format("{0} {1:X2} {1:x}", uint64_t(18446744073709551615u), 10), "18446744073709551615 0A a");
    EXPECT_EQ(Format("{0:N2} {1:N0} {2:N2}", 1234567.891, 999.5, -1000), "1,234,567.89 1,000 -1,000.00");
    // halves go away from zero, as the decimal digits show the number
    EXPECT_EQ(Format("{0:F} {1:F2} {2:F3} {3:F1} {4:F0}", 1.5f, 2.675, 0.0f, -0.04, 9.5), "1.50 2.68 0.000 0.0 10");
}

TEST(Text, PadsAndFollowsPictures)
{
    // A positive width puts the spaces before the text and a negative one after it; a width that
    // is too small cuts nothing. The é counts as one character, though it takes two bytes.
    EXPECT_EQ(Format("[{0,5}] [{1,-4}] [{2, 7:F1}] [{0,1}]", 12, "é", 2.25), "[   12] [é   ] [    2.3] [12]");
    // In a picture 0 always shows a digit and # only one that matters: 2.999 rounds to 3.00 and is
    // written as 3.
    EXPECT_EQ(Format("{0:0.00} {1:0.0} {2:0.##} {3:0.##} {4:#,0} {5:00.0#}", 1.005, -0.04f, 1.5, 2.999, 1234567, 0.004),
              "1.01 0.0 1.5 3 1,234,567 00.0");
}

namespace
{

enum class Gait { Walk, Run };
enum class Undescribed { Third = 3 };

// Walk is left out of the description on purpose, to show what happens to a constant without a
// name.
void Describe(TypeBuilder<Gait>& t)
{
    t.Name("TextTest.Gait");
    t.Constant("Run", Gait::Run);
}
Registered<Gait> registered;

}

TEST(Text, WritesCharactersVectorsAndEnumerations)
{
    // A uint8_t is written as a number and not as a character. Constants without a name, from a
    // described enumeration or not, are written as their number.
    EXPECT_EQ(Format("{0} {1} {2} {3} {4}", 'x', uint8_t(65), Gait::Run, Gait::Walk, Undescribed::Third), "x 65 Run 0 3");
    // A format given for a vector applies to each component: F0 turns 1.4 into 1.
    EXPECT_EQ(Format("{0} {1:F0}", Vector3(1, -2.5f, 0), Vector2(1.4f, 2)), "(1.00, -2.50, 0.00) (1, 2)");
    EXPECT_EQ(ToText(Color(1, 0, 0.5f, 1)), "RGBA(1.000, 0.000, 0.500, 1.000)");
}

TEST(Text, WritesNumbersInGeneralForm)
{
    // Floats show up to seven digits and doubles fifteen. 12345678 has eight digits before the
    // point, so it changes to the form with an exponent.
    for (const auto& [value, text] : std::vector<std::pair<TextValue, const char*>>{{3.0f, "3"},
                                                                                    {0.1f, "0.1"},
                                                                                    {1 / 3.0f, "0.3333333"},
                                                                                    {1 / 3.0, "0.333333333333333"},
                                                                                    {1e-5f, "1E-05"},
                                                                                    {12345678.0f, "1.234568E+07"},
                                                                                    {-0.0, "0"},
                                                                                    {NAN, "NaN"}}) {
        EXPECT_EQ(ToText(value), text);
    }
}

TEST(Text, RefusesBrokenPatterns)
{
    // These are a place without an argument, an open brace, a lone closing one, an index that is
    // no number, an unknown format, a bad precision and a bad width.
    for (const char* pattern : {"{1}", "{0", "}", "{x}", "{0:Q}", "{0:F0x}", "{0,x}"})
        EXPECT_THROW(Format(pattern, 1), std::invalid_argument) << pattern;
    EXPECT_THROW(Format("{0:D2}", 1.5), std::invalid_argument);
}

TEST(Text, SplitsAndParses)
{
    // Empty pieces are kept, also the one after the last bar.
    EXPECT_EQ(Split("a||b|", '|'), (std::vector<std::string>{"a", "", "b", ""}));
    EXPECT_EQ(Join({"a", "", "b"}, ", "), "a, , b");
    EXPECT_EQ(Trim(" \r\n a b\t"), "a b");
    EXPECT_EQ(Replace("aXbXX", "X", "--"), "a--b----");
    EXPECT_EQ(ParseInt(" +12 "), 12);
    // 2147483648 is one more than an int holds, so it is refused here, and ParseLong accepts it
    // below.
    for (const char* text : {"", "1x", "1.5", "2147483648", "+-1"}) EXPECT_EQ(ParseInt(text), std::nullopt) << text;
    EXPECT_EQ(ParseLong("2147483648"), 2147483648);
    EXPECT_EQ(ParseDouble("-1.5e3"), -1500);
}

TEST(Text, CountsSixteenBitUnits)
{
    const std::string text = "aé你😀";
    const std::u16string units = ToUtf16(text);
    // The first three characters take one unit each and the last takes a pair, which makes five.
    EXPECT_EQ(units.size(), 5u);
    EXPECT_EQ(ToUtf8(units), text);
    // Each byte that cannot be read gives its own replacement character: one for FF and two for
    // the sequence cut short after E4 BD. The z after it survives.
    EXPECT_EQ(ToUtf8(ToUtf16("a\xFF\xE4\xBDz")), "a\uFFFD\uFFFD\uFFFDz");
    EXPECT_EQ(ToUtf8(units.substr(0, 4)), "aé你\uFFFD");  // cut inside a pair
}

TEST(Text, ReadsByteOrderMarks)
{
    using namespace std::string_literals;
    // The same é comes as UTF-8 with a mark, as UTF-16 in both byte orders, and without a mark.
    // Two of them contain a zero byte, so they must be strings with a length.
    for (const std::string& bytes : {"\xEF\xBB\xBFé"s, "\xFF\xFE\xE9\0"s, "\xFE\xFF\0\xE9"s, "é"s})
        EXPECT_EQ(DecodeText(bytes), "é");
}
