#include "host/logic/script_codec.h"

#include <openssl/evp.h>
#include <zlib.h>

namespace host
{

namespace
{

constexpr std::string_view Mark = "KWS1";
constexpr size_t BlockSize = 16;

std::optional<std::string> Cipher(std::string_view in, std::string_view key, std::string_view iv, bool encrypt)
{
    if (key.size() != BlockSize || iv.size() != BlockSize) return {};

    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    const auto bytes = [](std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); };
    std::string out(in.size() + BlockSize, '\0');
    uint8_t* const start = reinterpret_cast<uint8_t*>(out.data());
    int length = 0, rest = 0;
    if (!EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, bytes(key), bytes(iv), encrypt) ||
        !EVP_CipherUpdate(context.get(), start, &length, bytes(in), static_cast<int>(in.size())) ||
        !EVP_CipherFinal_ex(context.get(), start + length, &rest)) {
        return {};
    }
    out.resize(length + rest);
    return out;
}

std::string Deflate(std::string_view plain)
{
    uLongf length = compressBound(plain.size());
    std::string out(length, '\0');
    compress(reinterpret_cast<Bytef*>(out.data()), &length, reinterpret_cast<const Bytef*>(plain.data()), plain.size());
    out.resize(length);
    return out;
}

std::optional<std::string> Inflate(std::string_view packed)
{
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = static_cast<uInt>(packed.size());

    std::string out;
    int result = Z_OK;
    while (result == Z_OK) {
        const size_t done = out.size();
        out.resize(done + std::max<size_t>(packed.size() * 4, 4096));
        stream.next_out = reinterpret_cast<Bytef*>(out.data() + done);
        stream.avail_out = static_cast<uInt>(out.size() - done);
        result = inflate(&stream, Z_NO_FLUSH);
    }
    out.resize(stream.total_out);
    inflateEnd(&stream);
    if (result != Z_STREAM_END) return {};
    return out;
}

}

std::optional<std::string> ScriptCodec::Pack(std::string_view plain, std::string_view key, std::string_view iv)
{
    const auto enciphered = Cipher(Deflate(plain), key, iv, true);
    if (!enciphered) return {};
    return std::string(Mark) + *enciphered;
}

std::optional<std::string> ScriptCodec::Unpack(std::string_view stored, std::string_view key, std::string_view iv)
{
    if (!stored.starts_with(Mark)) return std::string(stored);
    const auto packed = Cipher(stored.substr(Mark.size()), key, iv, false);
    if (!packed) return {};
    return Inflate(*packed);
}

}
