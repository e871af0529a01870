#include "host/logic/script_codec.h"

#include "host/device/crypto.h"

#include <zlib.h>

namespace host
{

namespace
{

constexpr std::string_view Mark = "KWS1";

bool AreKeys(std::string_view key, std::string_view iv)
{
    return key.size() == 16 && iv.size() == 16;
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
    if (!AreKeys(key, iv)) return {};
    return std::string(Mark) + Crypto::AesEncrypt(Deflate(plain), key, iv);
}

std::optional<std::string> ScriptCodec::Unpack(std::string_view stored, std::string_view key, std::string_view iv)
{
    if (!stored.starts_with(Mark)) return std::string(stored);
    if (!AreKeys(key, iv)) return {};
    try {
        return Inflate(Crypto::AesDecrypt(stored.substr(Mark.size()), key, iv));
    } catch (const CryptoError&) {
        return {};
    }
}

}
