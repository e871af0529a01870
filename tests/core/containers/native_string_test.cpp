/*
 * Checks string builders of a fixed capacity: what they append, that they throw instead of
 * growing, and which characters survive. A refused Add leaves the text as it was, so the tests go
 * on with the same object.
 */
#include "core/containers/native_string.h"

#include <gtest/gtest.h>

using namespace Draxen;

namespace
{

TEST(NativeString, AddsTextsAndNumbers)
{
    NativeString text(256);
    text.CombinePath("patch_res", "AssetsExtra");
    EXPECT_EQ(text.ToString(), "patch_res/AssetsExtra");
    text.Clear();
    text.AddPath("");
    text.AddPath("res/");
    text.Add(12, "_", -12345, "/", 0);
    // Negating INT32_MIN overflows an int32, so its digits can't be had by flipping the sign
    // first.
    text.Add(INT32_MIN);
    EXPECT_EQ(text.ToString(), "res/12_-12345/0-2147483648");
    text.Clear();
    text.Join('_', 12, "a", 3);
    EXPECT_EQ(text.ToString(), "12_a_3");
}

TEST(NativeString, RefusesWhatDoesNotFit)
{
    EXPECT_THROW(NativeString(0), std::invalid_argument);

    NativeString text(8);
    EXPECT_THROW(text.Add("abcdefg"), std::out_of_range);
    text.Add("abcde");
    text.Add('f');
    EXPECT_THROW(text.Add('g'), std::out_of_range);
    EXPECT_THROW(text.Add(7), std::out_of_range);
    EXPECT_EQ(text.ToString(), "abcdef");

    // The five letters and the six characters of -12345 make 11, which a capacity of 11 refuses
    // and 12 takes.
    NativeString tight(11), enough(12);
    tight.Add("abcde");
    enough.Add("abcde");
    EXPECT_THROW(tight.Add(-12345), std::out_of_range);
    enough.Add(-12345);
    EXPECT_EQ(tight.ToString(), "abcde");
    EXPECT_EQ(enough.ToString(), "abcde-12345");
}

TEST(NativeString, OnlyTheWideOneKeepsEveryCharacter)
{
    NativeString narrow(16);
    narrow.Add("é");
    // Two bytes in UTF-8 count as one character here, and it doesn't come back as it went in.
    EXPECT_EQ(narrow.Length(), 1);
    EXPECT_NE(narrow.ToString(), "é");

    NativeUString wide(16), other(16);
    wide.Add("中文é");
    EXPECT_EQ(wide.Length(), 3);
    other.Add(wide);
    other.Add(u'文');
    other.Add("!");
    EXPECT_EQ(other.ToString(), "中文é文!");
}

}
