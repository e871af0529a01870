#pragma once

#include "host/object/object.h"
#include "render/quality/character_settings.h"
#include "render/quality/scene_settings.h"
#include "render/quality/screen_settings.h"
#include "script/names.h"

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen::Quality
{

/// All settings of one quality level.
struct CustomDetailQuality : Shared {
    SetResolutionScreen resolutionScreen;
    SetResolutionShadow resolutionShadow;
    SetCharacterCount charCount;
    SetCharacterMeshTex charMeshTex;
    SetCharacterMat charMat;
    SetCharacterAnim charAnim;
    SetSceneCount sceneCount;
    SetSceneTex sceneTex;
    SetSceneMat sceneMat;
    SetEffect effect;
    SetPostProcess postProcess;
    SetOther other;
    SetCache cache;
    SetClassicPostProcess classicPostProcess;

    // In neither format: appliers set these.
    float ppiScale = 1;
    FPSType fps{};
    DPISetType dpiSet{};
    AAQualityLevel aaQuality = AAQualityLevel::CLOSE;

    // The scripts' two formats. Both throw for malformed data. A key that a table lacks gives 0, not the field's default.
    static Held<CustomDetailQuality> FromTable(LuaTable& table);
    static Held<CustomDetailQuality> FromArray(const LuaCSMemory::LuaJitArrAccess& array);
    void ReadCharCount(LuaTable& table);

    static void Describe(TypeBuilder<CustomDetailQuality>& t);
};

}
