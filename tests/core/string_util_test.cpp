/*
 * Checks comparing text without regard to case and reading text from binary data. The helpers
 * differ in reach: prefixes fold plain Latin letters only, while the search functions fold
 * accented ones as well.
 */
#include "core/string_util.h"

#include "core/binary.h"

#include <gtest/gtest.h>

using namespace host;
using Draxen::StringUtil;
using Draxen::Load::IgnoreCaseComparer;

TEST(StringUtil, PrefixesAndSuffixes)
{
    EXPECT_TRUE(StringUtil::CustomStartsWith("Grass01", "grass", true));
    EXPECT_FALSE(StringUtil::CustomStartsWith("Grass01", "grass"));
    // É and é stay different here even with the case ignored; the search for "été" in the next
    // test finds them equal.
    EXPECT_FALSE(StringUtil::CustomStartsWith("Été", "été", true));
    EXPECT_TRUE(StringUtil::CustomEndsWith("abC", "BC", true));
    EXPECT_TRUE(StringUtil::CustomEndsWith("abc", ""));
    EXPECT_FALSE(StringUtil::CustomEndsWith("c", "abc"));
}

TEST(StringUtil, IgnoresTheCaseOfAllLetters)
{
    EXPECT_TRUE(StringUtil::StringContainsIgnoreCase("un ÉTÉ", "été"));
    EXPECT_FALSE(StringUtil::StringContainsIgnoreCase("ete", "été"));
    EXPECT_TRUE(StringUtil::ListContainsIgnoreCase({"a", "Éa"}, "éA"));
    EXPECT_TRUE(IgnoreCaseComparer::Equals("Bundle/A", "bundle/a"));
    // The hash runs over the upper-case letters: (65 * 31 + 66) * 31 + 67 = 64578. Texts that
    // compare equal must share it, or a hashed lookup would miss them.
    for (const char* text : {"abc", "ABC", "Abc"}) EXPECT_EQ(IgnoreCaseComparer::GetHashCode(text), 64578);
    EXPECT_EQ(IgnoreCaseComparer::GetHashCode("bundles/character/player.prefab"),
              IgnoreCaseComparer::GetHashCode("Bundles/Character/Player.prefab"));
}

TEST(StringUtil, ReadsOnlyWhatIsThere)
{
    BinaryWriter data;
    data.WriteString(std::string(300, 'x'));
    data.Write<uint16_t>(5);
    data.Write("helloend");
    BinaryReader reader(data.bytes);
    EXPECT_EQ(reader.ReadString().size(), 300u);
    // The length 5 is read as an argument, before the call reads the text that follows it.
    EXPECT_EQ(StringUtil::ReadBinaryString(reader, reader.Read<uint16_t>()), "hello");
    // A negative length is refused without moving the reader, so "end" is still there. A length
    // that is too large just gives what is left, unlike Read, which throws.
    EXPECT_THROW(StringUtil::ReadBinaryString(reader, -1), std::length_error);
    EXPECT_EQ(StringUtil::ReadBinaryString(reader, INT32_MAX), "end");
    EXPECT_THROW(reader.Read<int32_t>(), std::out_of_range);
}
