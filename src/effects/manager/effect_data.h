#pragma once

#include "effects/manager/effect_mount.h"
#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/object/object.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen::Audio
{
class StudioEventEmitter;
}

namespace Draxen::Load
{
class EffectItem;
}

namespace Draxen::Utility
{
class EffectFade;
}

namespace Draxen::Game
{

enum class EffectStatus : int {
    Ready = 0,  // waits for its delay
    Playing = 1,
    Scraped = 3,  // ended for good
    Faded = 4,    // is fading out
    Loading = 6,
    StopOnLoading = 7,
};

enum class EffectVisibleKey : int { Custom, EffectView };  // the latter hides while the owner's model is rebuilt

/// The materials of one renderer of an effect on a character in the interface.
struct EffectRendererInfo {
    Ref<Renderer> renderer;
    std::vector<Ref<Material>> sharedMaterials;         // as authored
    std::vector<Ref<Material>> separateAlphaMaterials;  // each is the authored one, or a copy that the effect owns
};

/// One effect of a generator, from the request to its end.
class EffectData : public Shared
{
public:
    static constexpr uint32_t VISIBLE_FLAG = 3;  // a bit for each `EffectVisibleKey`

    struct SkipFrameTask {
        Vector3 originScale;
        int frameIndex = -1;
    };

    bool IsValid() const;  // the scripts still have its description
    bool IsVisible() const { return visible == VISIBLE_FLAG; }
    bool hasEnded() const { return status == EffectStatus::Scraped; }
    void ChangeEffectStatus(EffectStatus to)
    {
        if (!hasEnded()) status = to;
    }

    Held<Entites::EffectItemInfo> effectInfo;
    Ref<Transform> effectTrans;  // the instance; null until it is loaded and after the end
    EffectStatus status = EffectStatus::Ready;
    EffectMountType mountType = EffectMountType::Local;  // read when the instance arrives

    // ---- Time
    float delayTime = 0, durationTime = 0;  // seconds left
    float currentSpeed = 1, defaultSpeed = 1;
    bool isLoop = false;
    bool freezeWithAnimator = true;
    bool needLight = false;
    std::optional<SkipFrameTask> skipTask;

    // ---- The skill's vertical direction, in degrees
    bool needAdjustYDir = false, yDirChanged = false;
    float yDir = 0, skillYDirOffset = 0;

    // ---- The request
    int effectId = 0;  // shared by all that were played without a new id
    std::string key;
    bool forceSync = false, skipFirstFrame = false;
    int skillEffectType = 0;       // 0: no skill effect
    uint32_t countedEntityId = 0;  // for whom it counts in the budget of skill effects, if it does
    uint32_t visible = VISIBLE_FLAG;
    bool effectAlphaChangeOn = false;
    float effectAlpha = 1;

    // ---- The instance
    Held<Load::EffectItem> effectItem;  // null for a private copy
    bool isNewInstance = false;
    Ref<Utility::EffectFade> effectFade;           // null once it has faded
    Ref<Audio::StudioEventEmitter> silentEmitter;  // gets the effect's volume and parameters as soon as it plays
    std::vector<Ref<Renderer>> renderers;          // those that were active when it arrived
    std::vector<EffectRendererInfo> rendererTable;

    // ---- The mount
    bool isDropped = false;  // it doesn't follow its bone any more
    std::string bone;
    Vector3 offset, linkEndOffset;
    Ref<Transform> linkStartTrans, linkEndTrans, posSyncBone;
    float linkLength = 1, linkChangeLength = 0;
    int linkChangeStatus = 0;  // the name of the child that shows: 1 while the link is long, 2 while it is short
    bool linkParallelWithFloor = false;
};

}
