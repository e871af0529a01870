#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Dissolves one dressing of a scene into another, within a second. It needs renderers on active objects below both roots.
class ManualCrossFade : public Component
{
public:
    static constexpr std::string_view CROSSFADE_ALPHATEST_FADE_ON = "_ALPHATEST_FADE_ON";

    void StartCrossFade();  // one that is under way ends first
    void FinishCrossFade();
    void DoFade() const;

    Ref<GameObject> prefabRootFrom, prefabRootTo;
    float transparency = 1;  // falls to 0

    static void Describe(TypeBuilder<ManualCrossFade>& t);

protected:
    void Update() override;

private:
    bool isFading() const { return !oldMatsFrom.empty() && !oldMatsTo.empty(); }

    std::vector<Ref<Renderer>> oldMatsFrom, oldMatsTo;
};

}
