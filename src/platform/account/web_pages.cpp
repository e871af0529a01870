#include "platform/account/web_pages.h"

#include "app/const/services.h"
#include "core/file_util.h"
#include "host/codecs/crypto.h"

namespace Draxen
{

std::string WebPages::LoginToken(std::string_view text)
{
    return Crypto::ToBase64(
        Utility::FileUtil::AESEncrypt(text, GameConst::DOWNLOADER_WEB_AES_KEY, GameConst::DOWNLOADER_WEB_AES_IV));
}

}
