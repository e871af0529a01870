#pragma once

#include "app/base_manager.h"
#include "host/scene/routine.h"

namespace Draxen::FreeWalk
{

/// The panel where a developer chooses a scene, a device profile and a quality level, or returns to the online game.
class FreeWalkLogin : public DZ::Core::DZBehaviour
{
public:
    static inline bool autoLogin = false;  // the next panel enters its scene without a click

    static void ConfigInitScene(std::string_view sceneName);  // for that panel
    void OnLoginClick();
    void OnOnLineClick();

    static void Describe(TypeBuilder<FreeWalkLogin>& t);

    Ref<Dropdown> dropDownLevel, dropDownDevice, dropDownQuality;
    Ref<Text> dropLabelLevel;

protected:
    void Start() override;

private:
    void ListScenes();
    void OnLevelOptionChanged(int value);
    host::Routine Login();
};

}
