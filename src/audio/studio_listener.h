#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Audio
{

/// Hears the game where its object is, turned as the main camera.
class StudioListener : public Component
{
public:
    int ListenerNumber = 0;  // a change counts from the next enabling

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    static void Describe(TypeBuilder<StudioListener>& t);

private:
    static constexpr int UPDATE_INTERVAL = 5;  // frames

    Ref<Body> rigidBody;
    Ref<Camera> mainCamera;
    int heardAs = 0;  // the number that it was enabled with
    int updateCount = -1;
};

}
