#pragma once

#include "host/scene/component.h"
#include "script/names.h"

namespace Draxen
{

/// Runs the scripts' beats: what they want called in every frame or fixed step.
class LuaLooper : public Component
{
public:
    void Attach(LuaState* state);  // none to let go of it

    static void Describe(TypeBuilder<LuaLooper>& t);

protected:
    void Update() override;
    void LateUpdate() override;
    void FixedUpdate() override;

private:
    bool HasBeats();  // fetches them for the first frame; without one of them this component ends

    Ref<LuaState> lua;
    Held<LuaTable> UpdateBeat, LateUpdateBeat, FixedUpdateBeat;
};

}
