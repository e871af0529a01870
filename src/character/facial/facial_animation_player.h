#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::FacialAnimation
{

enum class Category : int { None, Dialogue_CV, Dialogue_Text, Mocap_Cutscene, GAME_FACIAL, CLOSE_SHOT, Dialogue_CV_EN };

/// Plays one facial clip.
class FacialAnimationPlayer : public Shared
{
public:
    // TODO(character/facial): load and sample the clip
    void Load(std::string_view name, Category category) {}
    void CrossFade(std::string_view name, Category category, float duration) {}
    bool dataValid() const { return false; }
    void Play(float clipIn, float speed) {}
    void Stop() {}
    void FreezeSpecificFrame(float frameTime) {}

    bool isLoop = false;
    float loopOffset = 0;
};

}
