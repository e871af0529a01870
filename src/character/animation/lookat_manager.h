#pragma once

#include "app/base_manager.h"
#include "character/animation/ik/ilookat_view.h"
#include "host/maths/values.h"

namespace Draxen::Manager
{

/// Gives characters their look-at views and steers them. An operation does nothing where the entity, model or view is missing.
class LookatManager : public DZ::Core::BaseManager
{
public:
    /// A model view, given as itself or by its entity.
    struct Model {
        Model(Game::ModelView* modelView);
        Model(Entites::Entity* entity);

        Ref<Game::ModelView> view;
    };

    static std::string GetLookatDataPath(std::string_view name);

    bool CreateLookAt(Entites::Entity* entity);
    Ref<IK::ILookatView> CreateLookatView(Game::ModelView* modelView);  // keeps one that is there; null for an unmapped physique
    void LoadConfig(Model model, std::string_view name);

    bool LookAtPreCheck(Entites::Entity* entity, Transform* target, float angle, float range) const;
    bool IsLookingAt(Model model) const;
    void EnableLookat(Model model);
    void DisableLookat(Model model, float time);
    void SetLookAtTarget(Entites::Entity* entity, Transform* target, float speed);
    void SetEntityLookAtPos(Entites::Entity* entity, Vector3 localPosition, float speed);
    void SetLookAtCamera(Entites::Entity* entity, bool active);

    // ---- Not for the dragon
    void SetModelViewLookAtPos(Game::ModelView* modelView, Vector3 localPosition, float speed);
    void ResetBoneDataRotation(Model model);
    void ForceLookAt(Entites::Entity* entity);
    void ForceIgnoreSmooth(Entites::Entity* entity, bool ignore);
    void SetGlobalLookatEyeballRandomEnable(bool enable) { isEnableEyeballRandom = enable; }
    void SetLookatEyeballRandomEnable(Model model, bool enable);  // ignored while the global switch is off
    void SetLookatEyeballRandomLookatPlayerEnable(Model model, bool enable);
    void SetLookatEyeballHoriClampScale(Model model, float clampScale, float toClampSpeed);
    void SetLookatEyeballAllEffectEnable(Model model, bool enable);
    void ResetLookatEyeballRotation(Game::ModelView* modelView);

    static void Describe(TypeBuilder<LookatManager>& t);

private:
    bool isEnableEyeballRandom = true;
};

}
