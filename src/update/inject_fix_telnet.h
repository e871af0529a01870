#pragma once

#include "update/code_patches.h"

namespace Draxen::Update
{

/// Takes the code patches that arrive on the developers' debug channel.
class InjectFixTelnet
{
public:
    static constexpr std::string_view MAGIC_BYTES = CodePatches::Magic;

    static bool CheckPatch(std::string_view rcvStr) { return rcvStr.starts_with(MAGIC_BYTES); }  // otherwise it is a command

    /// On the main thread, with exactly the bytes that were received: the signature ends them. A refusal is logged.
    static void LoadPatch(std::string_view patch);
};

}
