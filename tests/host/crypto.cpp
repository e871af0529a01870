/*
 * Checks hashes, AES, Base64 and RSA signatures, partly against fixed results and partly by
 * undoing what was just done. Texts, keys and binary results are handed over as std::string, so
 * bytes are turned into hex or Base64 before they are compared with a literal. Unusable keys and
 * malformed input must throw CryptoError, while content that doesn't fit its signature merely
 * gives false.
 */
#include "host/device/crypto.h"

#include <gtest/gtest.h>

using namespace host;

TEST(Crypto, KnownDigests)
{
    EXPECT_EQ(Crypto::ToHex(Md5::Of("")), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Crypto::ToHex(Md5::Of("abc")), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Crypto::ToHex(Crypto::HmacSha256("key", "The quick brown fox jumps over the lazy dog")),
              "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8");
}

TEST(Crypto, AesReadsWhatItWrote)
{
    // Key and start vector have 16 characters each. The 5 bytes of "hello" are padded to one block
    // of 16, hence the 32 hex digits.
    const std::string key = "0123456789abcdef", iv = "fedcba9876543210";
    EXPECT_EQ(Crypto::ToHex(Crypto::AesEncrypt("hello", key, iv)), "7bedceb0655f38941069789f36462091");
    // These lengths lie on both sides of a 16 byte block, where the padding changes the number of
    // blocks; 1000 is 62 blocks and 8 bytes.
    for (const size_t length : {0u, 1u, 15u, 16u, 17u, 1000u}) {
        const std::string text(length, 'x');
        EXPECT_EQ(Crypto::AesDecrypt(Crypto::AesEncrypt(text, key, iv), key, iv), text);
    }
    EXPECT_THROW(Crypto::AesEncrypt("hello", "short", iv), CryptoError);
    // These are 14 bytes, which can't be the result of an encryption in blocks of 16.
    EXPECT_THROW(Crypto::AesDecrypt("no whole block", key, iv), CryptoError);
}

TEST(Crypto, Base64)
{
    // The explicit length in the last pair is needed, because the literal begins with a zero byte
    // that would otherwise end it.
    for (const auto& [bytes, text] : std::vector<std::pair<std::string, std::string>>{
             {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {std::string("\0\xff", 2), "AP8="}}) {
        EXPECT_EQ(Crypto::ToBase64(bytes), text);
        EXPECT_EQ(Crypto::FromBase64(text), bytes);
    }
    // White space is skipped at both ends and in the middle of a group of four.
    EXPECT_EQ(Crypto::FromBase64(" Zm\r\n9v "), "foo");
    // In turn: the padding is absent, one letter holds just 6 bits and so no byte, a foreign
    // character follows the padding, and there is padding without data.
    for (const char* text : {"Zg", "Z===", "Zg=!", "===="}) EXPECT_THROW(Crypto::FromBase64(text), CryptoError) << text;
}

TEST(Crypto, SignsWithAnXmlKey)
{
    const std::string key =
        "<RSAKeyValue><Modulus>vr6dBDxg+/wo97jLvjU1fQhM9sZSiHW8ia+Lmtz8yCksGMQ8t9nXUDYy5iz07WGsoiAHPfSLHKJn1t"
        "TWfoGP3hq6eXQRgZ0ah22BhzdOfSgjF/dccC8QgYsfHXQcqqWwxE34y1uGlSKv5uy01QNNBlN9NwOLfjrXhSZPZepgP6k=</Modu"
        "lus><Exponent>AQAB</Exponent><P>5eLLJSmWnjDiUs72h3k/lyAgwBCnUNBL8BAVcWHbI0gPzg9e5oRqJE3ZdYO/vQC4I2hE"
        "Dg8s44zpDyaiE7LM2w==</P><Q>1GmRnuPoXrYPFrXEmkDmT3PUn2QsqBKEjcx9LJ/xC7rT+HMBFGg1cJvZfGg1sP5qnUMYxDGoc"
        "PcoTHyWesnKyw==</Q><DP>wyRR7anwATjd5g1pmHaEVHUhV+jLHv6yd4YvrZ+zta9mOzUxCd09fLPY9Lhx+q6xoNzRaF3ZbRAgh"
        "ov06WPOIQ==</DP><DQ>poMHa6Y/r5dKpsPhFgcQRHKJ2FVgCHVTwhDug3/yJv7TUi1dSFEUq20RBcxvYoteql9B1/MRl1S5G5SD"
        "JkhwFw==</DQ><InverseQ>c/73HlzQ39NPwHA+Dd6A31396vJYCkqsbKesxVRuQ9jczL1AXHYV1HdqVFkiitcDQRJXZvrHsyULg"
        "8vVO9NM1Q==</InverseQ><D>dLscRlpZE/zmaWurLFVNzZ3F1APcwGwlHLHUosp43FnuBZ4adn0XOpxgm+KJZbivuGwXYoAEnlp"
        "5Z8zLE5JgowJUgLPrUFwQFc+M5qySIrAZU5dZA41YexDdVy/eM6S3lj/wZZgxwEeqM2dXhRTPHOVeDcS6pxCFo8g1hHDGqq0=</D"
        "></RSAKeyValue>";
    // made by: printf 'content é' | openssl dgst -sha256 -sign key.pem | base64
    const std::string signature =
        "DxSExrB/VXquu6qLa7kM2W0roDewDvB94aqSo+Z10aQy4jgBdjzfEudvt5JOXm7nAJXEF1UpQNDp+V6B6NrasiM7uq2BD8swvBNo"
        "p2B6i+8/XghRqqYyjCQJgVWuR9ghSwdM7oQOCyUJ8VOM3Dno9bujUOx6zI/g8EJdd5Q0S0s=";
    EXPECT_EQ(Crypto::ToBase64(Crypto::SignSha256(key, "content é")), signature);
    // A signed patch is the content with the raw bytes of the signature behind it, not their
    // Base64 text.
    const std::string patch = "content é" + Crypto::FromBase64(signature);
    EXPECT_TRUE(Crypto::EndsWithSignature(key, patch));
    EXPECT_FALSE(Crypto::EndsWithSignature(key, "x" + patch));
    // Text shorter than a signature is answered with false, not with an exception.
    EXPECT_FALSE(Crypto::EndsWithSignature(key, "short"));
    EXPECT_THROW(Crypto::SignSha256("<RSAKeyValue/>", "content"), CryptoError);
}
