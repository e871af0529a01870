#pragma once

#include "host/ui/events/event_handlers.h"
#include "ui/framework/ui_effect_manager.h"

namespace Draxen
{
class UIButton;
}

namespace Draxen::GUIs
{

/// Plays an effect on its object, when it is told to or at a click.
class UIPlayEffect : public DZ::Core::DZBehaviour, public IPointerClick
{
public:
    Ref<GameObject> effectPrefab;  // gives its name to the path, where that is empty
    std::string effectPath;
    bool autoPlay = true;         // at a click
    bool reuse = true;            // it shares the manager's instance
    bool instantiateNow = false;  // it makes a hidden one of its own from the start

    void Play(bool state);
    bool isLoading() const { return asyncTaskId > 0; }  // one of its own
    void OnPointerClick(PointerEvent& event) override;

    static void Describe(TypeBuilder<UIPlayEffect>& t);

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    void OnEffectInstantiated(Ref<GameObject> effect);
    void ReportMissingPath() const;

    int64_t asyncTaskId = 0;
    Held<Manager::UIEffectManager::BaseUIEffect> uiEffect;  // its own
    bool curState = false;                                  // as last requested
    Ref<UIButton> button;
    bool isInit = false;  // the manager counts it as a user
};

}
