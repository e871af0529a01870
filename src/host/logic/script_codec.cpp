/*
 * Packs a script by compressing it, enciphering it and putting a mark in front, and unpacks it in
 * the reverse order.
 */
#include "host/logic/script_codec.h"

#include "host/codecs/compression.h"
#include "host/codecs/crypto.h"

namespace host
{

namespace
{

constexpr std::string_view Mark = "KWS1";

bool AreKeys(std::string_view key, std::string_view iv)
{
    return key.size() == 16 && iv.size() == 16;
}

}

std::optional<std::string> ScriptCodec::Pack(std::string_view plain, std::string_view key, std::string_view iv)
{
    if (!AreKeys(key, iv)) return {};
    // Compression has to come first, since enciphered bytes hardly shrink.
    return std::string(Mark) + Crypto::AesEncrypt(Compression::ToZlib(plain), key, iv);
}

std::optional<std::string> ScriptCodec::Unpack(std::string_view stored, std::string_view key, std::string_view iv)
{
    if (!stored.starts_with(Mark)) return std::string(stored);
    if (!AreKeys(key, iv)) return {};
    try {
        // The mark was never enciphered and is cut off first.
        return Compression::FromZlib(Crypto::AesDecrypt(stored.substr(Mark.size()), key, iv));
    } catch (const CryptoError&) {
        return {};
    } catch (const CompressionError&) {
        return {};
    }
}

}
