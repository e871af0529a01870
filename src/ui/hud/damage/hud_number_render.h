#pragma once

#include "core/singleton.h"
#include "host/maths/matrix4.h"
#include "ui/hud/damage/damage_number_config.h"
#include "ui/hud/damage/hud_render.h"

#include <optional>

namespace Draxen
{

/// A damage number that is to be shown.
struct HudNumber {
    Vector3 pos;                // in the interface camera's world; it counts until the entity is found
    uint32_t entId = 0;         // it follows this one
    float aniOffsetScaleX = 0;  // of its sideways step, when a newer one pushes it
    std::optional<int> value;   // its sign isn't shown
    std::string headImageName;  // of a sprite before the digits
};

/// Owns the live damage numbers and animates them.
class HudNumberRender : public Utility::Singleton<HudNumberRender>
{
public:
    bool HasRoom() const;  // on weak devices no live number gives way
    void AddHudNumber(const HudNumber& number, DamageNumberConfig& config);
    void UpdateLogic(const Matrix4& world2UIMatrix);

    bool isVisible() const { return visible; }
    void SetVisible(bool show);
    void SetVisibleOnlyEntId(uint32_t id);  // 0 shows those of all entities
    void Clear();

    int liveCount() const { return static_cast<int>(entries.size()); }
    std::span<HudMesh* const> meshes() const { return meshRender.meshesInUse(); }

private:
    struct HudNumberEntry {
        Ref<DamageNumberConfig> config;
        uint32_t entId = 0;
        Ref<Transform> agent;
        float aniOffsetScaleX = 0;
        double startTime = 0;
        float duration = 0;
        std::vector<HudVertex> quads;
        float width = 0;

        Vector2 stackOffset;
        HudPose pose;

        void MarkDirty() const;
    };

    bool MakeRoom();
    void Erase(size_t index);
    void PushHeadImage(HudNumberEntry& entry, const std::string& name);
    void PushDigits(HudNumberEntry& entry, int value);
    void PushSprite(HudNumberEntry& entry, const Sprite& sprite);
    void CheckCollision();
    bool IsShown(const HudNumberEntry& entry) const { return blindEntId == 0 || blindEntId == entry.entId; }
    static void PlayAnimation(HudNumberEntry& entry);

    std::vector<HudNumberEntry> entries;  // the oldest first
    int count = 0;                        // the most that were ever live
    uint32_t blindEntId = 0;
    bool visible = true;
    HudRender meshRender;
};

}
