#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "entities/names.h"

namespace Draxen::FacialAnimation
{
class FacialAnimationComponent;
enum class Category : int;
enum class MaskType : int;
}

namespace Draxen::Manager
{

/// Plays facial animations for scripts, and updates the faces of scene objects that have no model view.
/// A missing object, entity or model view is ignored. A negative loop offset plays the clip once.
class FacialAnimationManager : public DZ::Core::BaseManager
{
public:
    using Face = FacialAnimation::FacialAnimationComponent;
    using Category = FacialAnimation::Category;
    using MaskType = FacialAnimation::MaskType;

    FacialAnimationManager();
    ~FacialAnimationManager() override;
    void CommonLateUpdate() override;
    void Destroy() override;

    // ---- Settings
    void TryLoadMap();
    void ReloadBankMap();
    void EnableReadBank(bool enable);
    void SetLoadDefaultDialogueData(bool voiced, bool unvoiced);
    void SetEyeballRotateByOffsetEnable(bool enable);

    // ---- Scene objects
    static Held<Face> CreateComponent(GameObject* object, std::string_view name, Category category);
    void Register(Face* face);  // it is updated until it stops playing
    void Unregister(Face* face);
    void PlayAnimation(GameObject* object, std::string_view name, Category category, float loopOffset = -1);
    void StopAnimation(GameObject* object, MaskType mask);
    void DestroyAnimation(GameObject* object);

    // ---- Model views
    void PlayAnimation(Game::ModelView* view, std::string_view name, Category category, float loopOffset, float crossDuration,
                       bool useConstraint = true);
    void PlayGameFacialSpecificFrameOnModelView(Game::ModelView* view, std::string_view name, float frameTime,
                                                bool useConstraint);
    void PlayAdditiveAnimation(Game::ModelView* view, MaskType mask, std::string_view name, Category category);
    void StopFacialAnimation(Game::ModelView* view, MaskType mask);
    bool IsPlayingFacialAnimation(Game::ModelView* view);
    bool IsPlayingFacialAnimation(Game::ModelView* view, MaskType mask);
    bool IsPlayingAdditiveAnimation(Game::ModelView* view, MaskType mask);
    void SetRestoreTime(Game::ModelView* view, float seconds, MaskType mask);  // 0 resets at once, below 0 keeps the last pose
    void RegisterCompleteByModelView(Game::ModelView* view, Callback<void()> callback);  // dropped while it has no face component
    void UnregisterCompleteByModelView(Game::ModelView* view, Callback<void()> callback);

    // ---- Entities
    void PlayGameFacial(Entites::Entity* entity, std::string_view name, bool loop, bool useConstraint);
    void PlayGameFacialSpecificFrame(Entites::Entity* entity, std::string_view name, float frameTime, bool useConstraint);
    void PlayDialogueFacialAnimation(Entites::Entity* entity, uint32_t id, uint16_t index, std::string_view extension,
                                     bool hasVoice, float duration);
    void StopFacialAnimation(Entites::Entity* entity, MaskType mask);
    bool IsPlayingFacialAnimation(Entites::Entity* entity);
    void RegisterComplete(Entites::Entity* entity, Callback<void()> callback);
    void UnregisterComplete(Entites::Entity* entity, Callback<void()> callback);

    static void Describe(TypeBuilder<FacialAnimationManager>& t);

private:
    struct ObjectFace {
        Ref<GameObject> object;
        Held<Face> face;
    };

    OrderedMap<const Face*, Held<Face>> playing;
    OrderedMap<int32_t, ObjectFace> animationMap;  // by the object's id
};

}
