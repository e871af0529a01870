/*
 * Checks that NoCase equates the two cases of a letter and nothing else, and hashes equal texts
 * alike, at each length from empty upwards.
 */
#include "host/object/no_case.h"

#include <gtest/gtest.h>

using namespace host;

TEST(NoCase, TreatsOnlyLettersAlike)
{
    const std::string lower = "a/b_c-1[x]{y}@`prefab", upper = "A/B_C-1[X]{Y}@`PREFAB";
    for (size_t size = 0; size <= lower.size(); ++size) {
        const std::string a = lower.substr(0, size), b = upper.substr(0, size);
        EXPECT_TRUE(NoCase::Equal(a, b)) << a;
        EXPECT_EQ(NoCase::Hash(a), NoCase::Hash(b)) << a;
        for (size_t i = 0; i < size; ++i) {
            std::string other = b;
            // Replacements like @ for ` differ only in bit 0x20.
            other[i] = other[i] == '@' ? '`' : other[i] == '[' ? '{' : '@';  // as far apart as a letter's two cases
            EXPECT_FALSE(NoCase::Equal(a, other)) << other;
        }
    }
}
