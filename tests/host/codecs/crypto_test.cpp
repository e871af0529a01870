/*
 * Compares digests, AES, Base64 and RSA signatures with fixed results, and checks that malformed
 * input throws. Round trips alone would miss a mistake made equally in both directions, so AES and
 * Base64 are held against known output too.
 */
#include "host/codecs/crypto.h"

#include "support/test_key.h"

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
    const std::string key = "0123456789abcdef", iv = "fedcba9876543210";
    EXPECT_EQ(Crypto::ToHex(Crypto::AesEncrypt("hello", key, iv)), "7bedceb0655f38941069789f36462091");
    // Lengths around the 16-byte block, where padding changes: 15 needs one byte, 16 a whole extra
    // block.
    for (const size_t length : {0u, 1u, 15u, 16u, 17u, 1000u}) {
        const std::string text(length, 'x');
        EXPECT_EQ(Crypto::AesDecrypt(Crypto::AesEncrypt(text, key, iv), key, iv), text);
    }
    EXPECT_THROW(Crypto::AesEncrypt("hello", "short", iv), CryptoError);
    // These 14 bytes are no multiple of 16.
    EXPECT_THROW(Crypto::AesDecrypt("no whole block", key, iv), CryptoError);
}

TEST(Crypto, Base64)
{
    // Covers each padding form: one byte leaves two signs, two leave one, three none. The last
    // entry passes its length because it contains a zero byte.
    for (const auto& [bytes, text] : std::vector<std::pair<std::string, std::string>>{
             {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {std::string("\0\xff", 2), "AP8="}}) {
        EXPECT_EQ(Crypto::ToBase64(bytes), text);
        EXPECT_EQ(Crypto::FromBase64(text), bytes);
    }
    EXPECT_EQ(Crypto::FromBase64(" Zm\r\n9v "), "foo");
    // Padding that is missing, too long, followed by more, or without data.
    for (const char* text : {"Zg", "Z===", "Zg=!", "===="}) EXPECT_THROW(Crypto::FromBase64(text), CryptoError) << text;
}

TEST(Crypto, SignsWithAnXmlKey)
{
    // made by: printf 'content é' | openssl dgst -sha256 -sign key.pem | base64
    const std::string signature =
        "DxSExrB/VXquu6qLa7kM2W0roDewDvB94aqSo+Z10aQy4jgBdjzfEudvt5JOXm7nAJXEF1UpQNDp+V6B6NrasiM7uq2BD8swvBNo"
        "p2B6i+8/XghRqqYyjCQJgVWuR9ghSwdM7oQOCyUJ8VOM3Dno9bujUOx6zI/g8EJdd5Q0S0s=";
    EXPECT_EQ(Crypto::ToBase64(Crypto::SignSha256(TestRsaKey, "content é")), signature);
    // The signature follows the content as raw bytes, not as Base64.
    const std::string patch = "content é" + Crypto::FromBase64(signature);
    EXPECT_TRUE(Crypto::EndsWithSignature(TestRsaKey, patch));
    EXPECT_FALSE(Crypto::EndsWithSignature(TestRsaKey, "x" + patch));
    EXPECT_FALSE(Crypto::EndsWithSignature(TestRsaKey, "short"));
    EXPECT_THROW(Crypto::SignSha256("<RSAKeyValue/>", "content"), CryptoError);
}
