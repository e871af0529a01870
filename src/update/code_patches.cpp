/*
 * Checks code patches and notes the MD5 of those that pass, throwing CodePatchError at the first
 * check that fails.
 */
#include "update/code_patches.h"

#include "app/build_settings.h"
#include "core/game_log.h"
#include "host/codecs/crypto.h"

namespace Draxen::Update
{

namespace
{

constexpr Const::BuildSetting CODE_PATCH_PUBLIC_KEY{"CODE_PATCH_PUBLIC_KEY"};  // an "RSAKeyValue"

// Handed out by reference through noted(), so a later Load shows up there and may move the
// elements.
std::vector<std::string> notedPatches;

}

void CodePatches::Load(std::string_view patch)
{
    if (!patch.starts_with(Magic)) throw CodePatchError("this is no code patch");
    if (CODE_PATCH_PUBLIC_KEY.empty()) throw CodePatchError("this build takes no code patches");
    if (!Crypto::EndsWithSignature(CODE_PATCH_PUBLIC_KEY, patch)) throw CodePatchError("the code patch has no valid signature");

    // The sum covers the whole patch, signature included. A patch loaded twice is noted twice.
    notedPatches.push_back(Crypto::ToHex(Md5::Of(patch)));
    GameLog::DevError("code patch {0} is genuine, but this build can't run it", notedPatches.back());
}

const std::vector<std::string>& CodePatches::noted()
{
    return notedPatches;
}

}
