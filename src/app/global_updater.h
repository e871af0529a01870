#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Runs the registry's two passes in every frame, and tells the managers of pause, focus and quit.
class GlobalUpdater : public Component
{
public:
    static void InitQuitAction();  // once, after the first scene has loaded
    static void OnQuit();

    static void Describe(TypeBuilder<GlobalUpdater>& t);

protected:
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnApplicationPause(bool pause) override;
    void OnApplicationFocus(bool focus) override;
};

}
