#pragma once

#include "app/base_manager.h"
#include "host/maths/matrix4.h"
#include "host/object/name_map.h"

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen
{

class DamageNumberConfig;
struct HudNumber;

/// Shows damage numbers for the scripts, and keeps the configs of their kinds. No number has a scene object.
class DamageNumberManager : public DZ::Core::BaseManager
{
public:
    inline static float collisionTime = 0.5f;           // seconds within which a number pushes the one before it
    inline static int collisionX = 5, collisionY = 50;  // by so much
    inline static int refId = 0;                        // the panel that owns the sprites of head images
    inline static int maxCount = 0;                     // of live numbers

    void Destroy() override { ClearAllAssets(); }
    void CommonUpdate() override;

    /// The record has: 1-3 the position, 8 the scale of the sideways step, 9 the entity, 16 the number, 18 a state word or 0,
    /// 19 the name of the config, 20 that of a head image.
    static void SetDamageNumberArgAccess(LuaCSMemory::LuaJitArrAccess* access);
    void AddDamageNumber();  // from that record
    void Show(std::string_view configName, const HudNumber& number);
    void TestDamage();
    void ClearAllAssets();  // ends all numbers

    static void Describe(TypeBuilder<DamageNumberManager>& t);

private:
    Ref<DamageNumberConfig> LoadConfig(std::string_view configName);
    void UpdateWorld2UIMatrix();

    NameMap<Ref<DamageNumberConfig>> configs;
    Ref<Sprite> defaultSprite;  // keeps the atlas of the digits loaded
    Matrix4 world2UIMatrix = Matrix4::Identity;
};

}
