/*
 * Wraps OpenSSL for digests, signatures, AES and random bytes, and turns bytes into Base64 or hex
 * text and Base64 back. Temporary OpenSSL objects sit in `Owned` pointers, so a throw frees them
 * too, and `Fail` makes a `CryptoError` from the library's queued error. Signing and checking both
 * get their RSA key from `ReadXmlKey`, which relies on `FromBase64` for the numbers. `Md5` takes
 * its input in pieces, and `Of` and `OfFile` feed it for the common cases.
 */
#include "host/codecs/crypto.h"

#include <openssl/core_names.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/param_build.h>
#include <openssl/rand.h>
#include <pugixml.hpp>
#include <system_error>

namespace host
{

namespace
{

// The function that frees is part of the type, so the pointer needs no room for it. `unique_ptr`
// doesn't call it for null, which matters for `fclose`.
template <auto Free>
struct With {
    template <class T>
    void operator()(T* object) const
    {
        Free(object);
    }
};
template <class T, auto Free>
using Owned = std::unique_ptr<T, With<Free>>;

[[noreturn]] void Fail(const std::string& what)
{
    char reason[256] = "";
    // Takes the oldest error in the thread's queue. The rest is cleared, so that it can't turn up
    // as the reason of a later failure.
    if (const unsigned long code = ERR_get_error()) ERR_error_string_n(code, reason, sizeof reason);
    ERR_clear_error();
    throw CryptoError(what + (*reason ? std::string(": ") + reason : ""));
}

const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

unsigned char* Bytes(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

/// Kept for the run: looking it up takes longer than the digest of a short text.
const EVP_MD* Md5Method()
{
    static EVP_MD* const method = EVP_MD_fetch(nullptr, "MD5", nullptr);
    return method;
}

std::string Aes(std::string_view bytes, std::string_view key, std::string_view iv, bool encrypt)
{
    const EVP_CIPHER* cipher = key.size() == 16   ? EVP_aes_128_cbc()
                               : key.size() == 24 ? EVP_aes_192_cbc()
                               : key.size() == 32 ? EVP_aes_256_cbc()
                                                  : nullptr;
    if (!cipher) throw CryptoError("a key of " + std::to_string(key.size()) + " bytes fits no cipher");
    if (iv.size() != 16) throw CryptoError("an initialisation vector has 16 bytes, not " + std::to_string(iv.size()));

    const Owned<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
    // Padding adds 1 to 16 bytes when encrypting: 30 bytes become 32, and 32 become 48. One more
    // block is therefore enough room.
    std::string result(bytes.size() + 16, '\0');
    int length = 0, rest = 0;
    // `EVP_CipherFinal_ex` writes behind what the update gave. When decrypting it also checks the
    // padding, so a wrong key or a cut text mostly shows up there.
    if (!EVP_CipherInit_ex(context.get(), cipher, nullptr, Bytes(key), Bytes(iv), encrypt) ||
        !EVP_CipherUpdate(context.get(), Bytes(result), &length, Bytes(bytes), static_cast<int>(bytes.size())) ||
        !EVP_CipherFinal_ex(context.get(), Bytes(result) + length, &rest)) {
        Fail(encrypt ? "can't encrypt" : "can't decrypt");
    }
    // Cuts off the room that wasn't used: decrypting 32 bytes that hold 30 gives 16 from the
    // update and 14 from the end.
    result.resize(static_cast<size_t>(length + rest));
    return result;
}

Owned<EVP_PKEY, EVP_PKEY_free> ReadXmlKey(std::string_view xmlKey, bool isPrivate)
{
    // The order matters: a public key reads only the first two.
    static constexpr std::pair<const char*, const char*> fields[] = {
        {"Modulus", OSSL_PKEY_PARAM_RSA_N},    {"Exponent", OSSL_PKEY_PARAM_RSA_E},
        {"D", OSSL_PKEY_PARAM_RSA_D},          {"P", OSSL_PKEY_PARAM_RSA_FACTOR1},
        {"Q", OSSL_PKEY_PARAM_RSA_FACTOR2},    {"DP", OSSL_PKEY_PARAM_RSA_EXPONENT1},
        {"DQ", OSSL_PKEY_PARAM_RSA_EXPONENT2}, {"InverseQ", OSSL_PKEY_PARAM_RSA_COEFFICIENT1},
    };
    pugi::xml_document document;
    if (!document.load_buffer(xmlKey.data(), xmlKey.size())) throw CryptoError("the key is no XML");

    const Owned<OSSL_PARAM_BLD, OSSL_PARAM_BLD_free> builder(OSSL_PARAM_BLD_new());
    // The builder keeps pointers to the numbers, not copies, so they must live until
    // `OSSL_PARAM_BLD_to_param` has run. `BN_clear_free` wipes them, as some are private.
    std::vector<Owned<BIGNUM, BN_clear_free>> numbers;
    for (const auto& [field, parameter] : std::span(fields).first(isPrivate ? std::size(fields) : 2)) {
        // A missing element reads as empty text, which decodes to no bytes and is reported as a
        // missing field. The bytes stand with the highest first, as `BN_bin2bn` expects.
        const std::string bytes = Crypto::FromBase64(document.child("RSAKeyValue").child_value(field));
        if (bytes.empty()) throw CryptoError(std::string("the key has no ") + field);
        numbers.emplace_back(BN_bin2bn(Bytes(std::string_view(bytes)), static_cast<int>(bytes.size()), nullptr));
        OSSL_PARAM_BLD_push_BN(builder.get(), parameter, numbers.back().get());
    }
    const Owned<OSSL_PARAM, OSSL_PARAM_free> parameters(OSSL_PARAM_BLD_to_param(builder.get()));
    const Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    EVP_PKEY* key = nullptr;
    if (EVP_PKEY_fromdata_init(context.get()) <= 0 ||
        EVP_PKEY_fromdata(context.get(), &key, isPrivate ? EVP_PKEY_KEYPAIR : EVP_PKEY_PUBLIC_KEY, parameters.get()) <= 0) {
        Fail("the key can't be used");
    }
    return Owned<EVP_PKEY, EVP_PKEY_free>(key);
}

}

Md5::Md5() : context(EVP_MD_CTX_new())
{
    EVP_DigestInit_ex(context, Md5Method(), nullptr);
}

Md5::~Md5()
{
    EVP_MD_CTX_free(context);
}

void Md5::Add(std::string_view bytes)
{
    EVP_DigestUpdate(context, bytes.data(), bytes.size());
}

// Ends the computation: the context takes no more bytes after this, so it is called once, after
// the last `Add`.
Md5Digest Md5::Finish()
{
    Md5Digest digest;
    EVP_DigestFinal_ex(context, digest.data(), nullptr);
    return digest;
}

Md5Digest Md5::Of(std::string_view bytes)
{
    Md5 md5;
    md5.Add(bytes);
    return md5.Finish();
}

Md5Digest Md5::OfFile(const std::string& path)
{
    const Owned<FILE, std::fclose> file(std::fopen(path.c_str(), "rbe"));
    Md5 md5;
    std::string chunk(1 << 18, '\0');
    // Starts at 1 to let the first read happen. Only a read of 0 bytes ends the loop, and adding
    // that empty piece changes nothing.
    size_t count = 1;
    while (file && count > 0) {
        count = std::fread(chunk.data(), 1, chunk.size(), file.get());
        md5.Add({chunk.data(), count});
    }
    // A failed read gives 0 bytes just like the end of the file, and only `ferror` tells them
    // apart. A file that didn't open skips the loop and ends here too.
    if (!file || std::ferror(file.get())) throw std::system_error(errno, std::generic_category(), path);
    return md5.Finish();
}

std::string Crypto::Random(size_t size)
{
    std::string bytes(size, '\0');
    // Only 1 means success, and without it the zeros in the string must not go out as random
    // bytes.
    if (RAND_bytes(Bytes(bytes), static_cast<int>(size)) != 1) throw CryptoError("no random bytes");
    return bytes;
}

std::string Crypto::Sha1(std::string_view bytes)
{
    // A SHA-1 digest has 20 bytes. They are returned raw, and `ToHex` makes them readable.
    std::string digest(20, '\0');
    EVP_Digest(bytes.data(), bytes.size(), Bytes(digest), nullptr, EVP_sha1(), nullptr);
    return digest;
}

std::string Crypto::HmacSha256(std::string_view key, std::string_view bytes)
{
    std::string result(32, '\0');
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), Bytes(bytes), bytes.size(), Bytes(result), nullptr);
    return result;
}

std::string Crypto::SignSha256(std::string_view xmlKey, std::string_view bytes)
{
    const auto key = ReadXmlKey(xmlKey, true);
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> context(EVP_MD_CTX_new());
    size_t length = 0;
    std::string signature;
    // The first call, without a buffer, only asks how much room the signature may need. The second
    // one signs and sets the real length, hence the second `resize`.
    if (EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) <= 0 ||
        EVP_DigestSign(context.get(), nullptr, &length, Bytes(bytes), bytes.size()) <= 0) {
        Fail("can't sign");
    }
    signature.resize(length);
    if (EVP_DigestSign(context.get(), Bytes(signature), &length, Bytes(bytes), bytes.size()) <= 0) Fail("can't sign");
    signature.resize(length);
    return signature;
}

bool Crypto::EndsWithSignature(std::string_view xmlKey, std::string_view bytes)
{
    const auto key = ReadXmlKey(xmlKey, false);
    // An RSA signature is as long as the key's modulus. With 2048 bits that is 256 bytes, so of
    // 1000 bytes the first 744 are the content.
    const auto length = static_cast<size_t>(EVP_PKEY_get_size(key.get()));
    // Has to come before the split below, where the subtraction would wrap. Input that is too
    // short counts as unsigned, while an unusable key throws.
    if (bytes.size() < length) return false;
    const std::string_view signature = bytes.substr(bytes.size() - length), content = bytes.substr(0, bytes.size() - length);
    const Owned<EVP_MD_CTX, EVP_MD_CTX_free> context(EVP_MD_CTX_new());
    const bool isGenuine = EVP_DigestVerifyInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
                           EVP_DigestVerify(context.get(), Bytes(signature), length, Bytes(content), content.size()) == 1;
    // A failed check leaves its errors in the queue, where a later `Fail` would report them as its
    // own reason.
    ERR_clear_error();
    return isGenuine;
}

std::string Crypto::AesEncrypt(std::string_view bytes, std::string_view key, std::string_view iv)
{
    return Aes(bytes, key, iv, true);
}

std::string Crypto::AesDecrypt(std::string_view bytes, std::string_view key, std::string_view iv)
{
    return Aes(bytes, key, iv, false);
}

std::string Crypto::ToBase64(std::string_view bytes)
{
    // Each three bytes begun take four characters: 4 bytes need 8, and one more for the zero. The
    // encoder's count leaves out that zero, so `resize` drops it.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // the encoder ends it with a zero
    text.resize(static_cast<size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::string Crypto::FromBase64(std::string_view text)
{
    std::string packed;
    for (const char c : text) {
        if (c != ' ' && c != '\t' && c != '\r' && c != '\n') packed += c;
    }
    // "TWE=" has its last other character at 2, so 4 - 2 - 1 gives one sign of padding. With
    // nothing but "=" the search gives `npos`, the sum wraps round to the whole length, and four
    // of them are refused below.
    const size_t padding = packed.size() - packed.find_last_not_of('=') - 1;
    std::string bytes(packed.size() / 4 * 3, '\0');
    if (packed.empty()) return bytes;
    if (packed.size() % 4 != 0 || padding > 2 ||
        EVP_DecodeBlock(Bytes(bytes), Bytes(std::string_view(packed)), static_cast<int>(packed.size())) < 0) {
        throw CryptoError("no Base64 text");
    }
    // The decoder counts padding as zero bytes: "TWE=" gives three bytes, of which the last is cut
    // off here.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Crypto::ToHex(std::string_view bytes)
{
    static constexpr char digits[] = "0123456789abcdef";
    std::string text;
    text.reserve(bytes.size() * 2);
    // Unsigned, so that the shift gives 0 to 15 also for bytes from 128 up: 0xAF becomes "af".
    for (const unsigned char byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::string Crypto::ToHex(const Md5Digest& digest)
{
    return ToHex({reinterpret_cast<const char*>(digest.data()), digest.size()});
}

}
