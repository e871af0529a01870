#pragma once

#include <array>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

struct evp_md_ctx_st;

namespace host
{

/// A wrong key or a damaged input.
struct CryptoError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

using Md5Digest = std::array<uint8_t, 16>;

/// The MD5 of bytes that come in pieces.
class Md5
{
public:
    Md5();
    ~Md5();
    Md5(const Md5&) = delete;

    void Add(std::string_view bytes);
    Md5Digest Finish();

    static Md5Digest Of(std::string_view bytes);
    static Md5Digest OfFile(const std::string& path);  // throws `std::system_error`

private:
    evp_md_ctx_st* context;
};

/// Ciphers, signatures and encodings. Keys and results are plain bytes.
class Crypto
{
public:
    static std::string Random(size_t size);  // safe for keys
    static std::string Sha1(std::string_view bytes);
    static std::string HmacSha256(std::string_view key, std::string_view bytes);
    /// RSA with PKCS #1 v1.5; the private key as "RSAKeyValue" element with Base64 fields.
    static std::string SignSha256(std::string_view xmlKey, std::string_view bytes);
    /// Whether the bytes end with the signature of what stands before it. The public key needs "Modulus" and "Exponent".
    static bool EndsWithSignature(std::string_view xmlKey, std::string_view bytes);

    /// CBC mode with PKCS #7 padding. The key's length chooses AES-128, -192 or -256.
    static std::string AesEncrypt(std::string_view bytes, std::string_view key, std::string_view iv);
    static std::string AesDecrypt(std::string_view bytes, std::string_view key, std::string_view iv);

    static std::string ToBase64(std::string_view bytes);
    static std::string FromBase64(std::string_view text);
    static std::string ToHex(std::string_view bytes);  // lower case
    static std::string ToHex(const Md5Digest& digest);
};

}
