#pragma once

#include "character/animation/names.h"
#include "character/animation/view/animator_names.h"
#include "host/object/object.h"

#include <optional>

namespace Draxen::Game
{

/// Takes all animation requests for one character model.
class AnimatorView : public Shared, public AnimatorNames
{
public:
    bool HasAnimator() const { return static_cast<bool>(anim); }

    // TODO(character/animation): hand these to the playable controller or the animator
    Ref<AnimatorController> GetController() const { return nullptr; }
    void SetAnimatorSkipFrameMode(SkipFrameMode mode) {}
    void SetAnimatorCullMode(AnimatorCulling mode) {}
    void RebindAnimator(ANIMATOR_TYPE type) {}
    void SetTrigger(int hash, bool value) {}
    void SetBool(int hash, bool value) {}
    void SetFloat(int hash, float value) {}
    void SetInt(int hash, int value) {}
    bool GetBool(int hash) const { return false; }
    void SetTrigger(std::string_view name, bool value) {}
    void SetBool(std::string_view name, bool value) {}
    void SetFloat(std::string_view name, float value) {}
    void SetInt(std::string_view name, int value) {}
    void SetDisengageLayer() {}
    void PlayAnimation(int hash, int layer, float transitionDuration, float speed) {}
    void PlayAnimation(std::string_view name, int layer, float transitionDuration, float speed) {}
    void PlayAction(std::string_view state) {}
    void CrossFade(std::string_view state, float duration) {}
    void StopMove() {}
    void BreakSkillAnim(float transitionDuration) {}
    void SetMaskMoveAnim(float moveAnimType) {}
    std::optional<std::string> GetClipNameByState(std::string_view state) const { return std::nullopt; }
    int GetOutClipFrame() const { return 1; }
    int GetOutClipTotalFrame() const { return 0; }

    Ref<Animator> anim;
    bool forbidAnim = false;
    bool isInSkill = false;
    bool isFloating = false, isFly = false, isFlyCombat = false, isInDiving = false, isDivingCombat = false;
};

}
