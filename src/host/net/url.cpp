#include "host/net/url.h"

#include <curl/curl.h>
#include <memory>
#include <stdexcept>

namespace host
{

Url::Url(std::string_view address) : text(Escape(address))
{
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), &curl_url_cleanup);
    const CURLUcode code = curl_url_set(parts.get(), CURLUPART_URL, text.c_str(), CURLU_NON_SUPPORT_SCHEME);
    if (code != CURLUE_OK) {
        throw std::invalid_argument("no address: '" + std::string(WithoutQuery(address)) + "', " + curl_url_strerror(code));
    }

    const auto part = [&](CURLUPart which) {
        char* value = nullptr;
        if (curl_url_get(parts.get(), which, &value, 0) != CURLUE_OK) return std::string();
        const std::unique_ptr<char, decltype(&curl_free)> kept(value, &curl_free);
        return std::string(value);
    };
    scheme = part(CURLUPART_SCHEME);
    host = part(CURLUPART_HOST);
    path = part(CURLUPART_PATH);
    port = part(CURLUPART_PORT);
    query = part(CURLUPART_QUERY);
}

bool Url::IsWellFormed(std::string_view address)
{
    if (address.find_first_of("\"<>\\^`{|}") != std::string_view::npos || Escape(address) != address) return false;
    const auto isHex = [&](size_t i) { return i < address.size() && std::isxdigit(static_cast<unsigned char>(address[i])); };
    for (size_t i = address.find('%'); i != std::string_view::npos; i = address.find('%', i + 1)) {
        if (!isHex(i + 1) || !isHex(i + 2)) return false;
    }
    try {
        Url{address};
        return true;
    } catch (const std::invalid_argument&) {
        return false;
    }
}

std::string Url::Escape(std::string_view address)
{
    std::string escaped;
    for (const char c : address) {
        const auto byte = static_cast<unsigned char>(c);
        if (byte > ' ' && byte < 0x7f) {
            escaped += c;
        } else {
            char code[4];
            std::snprintf(code, sizeof code, "%%%02X", byte);
            escaped += code;
        }
    }
    return escaped;
}

}
