#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/scene/component.h"

namespace Draxen
{

class GyroLight;

/// Closes a decorated panel: plays its clips, hurries its particles and burns it away, then reports and hides it.
class PanelEffect : public Component
{
public:
    std::vector<std::string> prefab;       // paths of the animated children
    std::vector<Ref<AnimationClip>> clip;  // one for each of them
    std::vector<std::string> hide;         // paths of the children that go at once
    std::string mask, particleroot;        // paths
    Callback<void()> OnAniFinsh;
    bool rePlay = false;  // starts again in the next frame
    float closeSpeed = 10;

    void Init();
    void StartPlay(float startspeed);

    static void Describe(TypeBuilder<PanelEffect>& t);

protected:
    void Update() override;
    void OnDisable() override;

private:
    Ref<GameObject> Child(std::string_view path) const;
    bool hasPlayers() const { return isSetUp && anim.size() == prefab.size(); }
    bool IsPlaying() const;
    void Finish();
    void Show(const Ref<GameObject>& child, bool shown);
    void Enable(const Ref<Component>& part, bool enabled);

    std::vector<Ref<ClipPlayer>> anim;
    std::vector<Ref<ParticleSystem>> particles;
    std::vector<float> particleSpeeds;   // before the closing
    std::vector<Callback<void()>> undo;  // what `Init` has shown, hidden and switched, for the next opening
    Ref<GyroLight> gyro;
    bool isSetUp = false, finished = false;
};

}
