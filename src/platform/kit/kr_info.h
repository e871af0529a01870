#pragma once

#include "core/names.h"
#include "host/object/object.h"

#include <string>

namespace Draxen::Manager
{

/// The result of one operation on a voice message.
struct KrInfo : Shared {
    int status = 0;        // the kit's error code
    std::string key;       // of the message on the voice service
    std::string duration;  // seconds
    std::string fileName;  // without its folder; empty after a failure
    std::string message;   // the recognised text
    std::string errorMsg;

    static void Describe(TypeBuilder<KrInfo>& t);
};

/// A result of the Windows voice library that waits to be delivered.
struct WinCallbackInfo {
    std::string key;
    Held<KrInfo> info;
};

}
