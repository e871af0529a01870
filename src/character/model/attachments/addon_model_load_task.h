#pragma once

#include "character/model/tasks/prefab_load_task.h"
#include "entities/lod_types.h"
#include "entities/records/addon_records.h"

namespace Draxen::Game
{

/// Loads one add-on, decoration or fox part, and then stands for it in its slot. With model id 0 it clears the slot.
class AddonModelLoadTask : public PrefabLoadTask
{
public:
    explicit AddonModelLoadTask(int addonId) : addonId(addonId) {}

    void TakeSettings(const Entites::AddonItemInfo& item);  // how it hangs and is animated; it must have hang data
    void SetTemplate(const Entites::AddonItemInfo& item, int folderId, LODType lodType);  // after the settings
    std::string ControllerPath() const;
    void Destroy() override;

    const int addonId;  // its slot
    int modelId = 0, modelSubId = 0;
    int accessoryFolderId = 0, aniFolder = 0;
    bool loadInCharacter = false;
    Entites::HangData hang;
    float modelScale = 1;
    std::string aniPath;
    bool hasAni = false;
    bool ignoreCull = false;
    bool showsLater = false;                 // its object stays hidden until the first pose of its controller
    Ref<Entites::CombatEntity> animatedFor;  // whose `addonController` may name its controller

    // Decorations and fox parts only
    int appearanceId = 0;
    std::string baseEffect;
    int baseEffectId = -1;  // while that effect plays
};

}
