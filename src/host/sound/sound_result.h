#pragma once

#include <string_view>

namespace host
{

/// How a call to the sound system ended. Its own codes end with 81; the three after it are made by its callers.
enum class SoundResult : int {
    OK = 0,
    ERR_CHANNEL_STOLEN = 3,
    ERR_DSP_INUSE = 10,
    ERR_FILE_NOTFOUND = 11,
    ERR_FORMAT = 12,
    ERR_INITIALIZED = 13,
    ERR_INVALID_PARAM = 14,
    ERR_OUTPUT_INIT = 15,
    ERR_UNINITIALIZED = 16,
    ERR_INVALID_HANDLE = 30,
    ERR_NET_SOCKET_ERROR = 43,
    ERR_EVENT_ALREADY_LOADED = 60,
    ERR_EVENT_NOTFOUND = 61,
    ERR_STUDIO_NOT_LOADED = 62,
    ERR_TOOMANYSAMPLES = 81,
    ERR_BANK_NOT_LOADED = 82,
    ERR_CALLBACK_WRONG_RET = 83,
    ERR_PROXY_INST_NOT_EXIST = 84,
};

std::string_view ResultName(SoundResult result);  // "ERR_INVALID_HANDLE"
std::string_view ResultText(SoundResult result);  // a sentence for log lines

}
