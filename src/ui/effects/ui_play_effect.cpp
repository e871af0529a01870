/*
 * Plays an effect under this object, on a click or by a call to Play. With `reuse` the manager is
 * asked to play it by path; otherwise the component loads an instance of its own and keeps it.
 * Awake registers a reference to the path, and OnDestroy takes it back.
 */
#include "ui/effects/ui_play_effect.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "ui/widgets/ui_button.h"

namespace Draxen::GUIs
{

void UIPlayEffect::Awake()
{
    button = gameObject().GetComponent<UIButton>();
    // A path that is already set wins over the prefab. A prefab named Glow gives
    // "Effect/prefabs/ui/Glow.prefab".
    if (effectPath.empty() && effectPrefab) effectPath = Format("Effect/prefabs/ui/{0}.prefab", effectPrefab->name);
    if (effectPath.empty()) return ReportMissingPath();
    if (!AppFacade::uiEffectManager) return;

    // Set only when the reference is really added, so that OnDestroy never removes one that was
    // not.
    isInit = true;
    AppFacade::uiEffectManager->AddEffectRef(effectPath);
    if (!instantiateNow) return;
    if (reuse) GameLog::Error("UIPlayEffect({0}) 在instantiateNow==true的情况下，reuse不能为true", name());
    // An effect wanted at once has to be this component's own instance, so `instantiateNow` wins
    // over `reuse`.
    reuse = false;
    Play(curState);
}

void UIPlayEffect::OnDestroy()
{
    DZBehaviour::OnDestroy();
    const Ref<Manager::UIEffectManager> effects = AppFacade::uiEffectManager;
    if (!isInit || !effects) return;
    // A pending load would call back into this object, so it is cancelled before the reference is
    // given up.
    if (asyncTaskId > 0 && AppFacade::resManager) effects->CancelInstantiateEffectAsyncTask(std::exchange(asyncTaskId, 0));
    if (effectPath.empty()) return ReportMissingPath();
    effects->RemoveEffectRef(effectPath);
}

void UIPlayEffect::ReportMissingPath() const
{
    GameLog::Error("effectPath == nil, gameObject name is {0}", name());
}

void UIPlayEffect::Play(bool state)
{
    const Ref<Manager::UIEffectManager> effects = AppFacade::uiEffectManager;
    if (!effects) return;
    // Stored before the branches because a load may still be running. Play(true) and then
    // Play(false) during it start no second load, and the instance begins with false.
    curState = state;
    if (reuse)
        effects->PlayUIEffect(effectPath, &transform(), state);
    else if (uiEffect && uiEffect->tran)
        uiEffect->Play(state);
    else if (asyncTaskId == 0)
        asyncTaskId = effects->InstantiateEffectAsync(effectPath, &transform(), Call(this, &UIPlayEffect::OnEffectInstantiated));
}

void UIPlayEffect::OnEffectInstantiated(Ref<GameObject> effect)
{
    // Cleared even when the load failed; otherwise no later Play could start another one.
    asyncTaskId = 0;
    if (!effect) return;
    uiEffect = Make<Manager::UIEffectManager::BaseUIEffect>(effect->transform(), effectPath);
    uiEffect->InitUIEffect();
    uiEffect->Play(curState);
}

void UIPlayEffect::OnPointerClick(PointerEvent& event)
{
    // Without a button on the object each click counts; with one, only while it is interactable.
    if (autoPlay && (!button || button->interactable())) Play(true);
}

void UIPlayEffect::Describe(TypeBuilder<UIPlayEffect>& t)
{
    t.Name("Draxen.GUIs.UIPlayEffect").Base<DZ::Core::DZBehaviour>();
    t.Saved("effectPrefab", &UIPlayEffect::effectPrefab);
    t.Saved("effectPath", &UIPlayEffect::effectPath);
    t.Saved("autoPlay", &UIPlayEffect::autoPlay);
    t.Saved("reuse", &UIPlayEffect::reuse);
    t.Saved("instantiateNow", &UIPlayEffect::instantiateNow);
    t.Method("Play", &UIPlayEffect::Play);
}

static const Registered<UIPlayEffect> registered;

}
