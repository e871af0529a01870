#pragma once

#include "camera/virtual/clips/fly_show_base_virtual_camera.h"

namespace Draxen::Game
{

/// The show flight beside a whale. The character's clip must be in the clip cache.
class FlyShowVirtualCamera : public FlyShowBaseVirtualCamera
{
public:
    static constexpr float TAIL_TOTAL_TIME = 6.3f;  // seconds

    void Configure(AnimationClip* clip, int modelId, std::string_view animName) override;
    void PlayWhaleEffect(int effectId);  // 0 starts the tail effect again, 1 the other
    void Dispose() override;

private:
    std::string_view RigName() const override { return "FlyShowVirtualCamera"; }
    void OnRigBuilt() override;
    bool FindClips() override;
    void OnSampled(const Transform& player) override;

    void ReleaseWhale();
    void Restart(Ref<GameObject>& effect, const Ref<GameObject>& source) const;

    Ref<GameObject> whalePrefab, whaleTailPrefab, whaleEffPrefab;
    Ref<AnimationClip> whaleClip;

    Ref<GameObject> whaleSub;   // the whale's place under the player
    Ref<GameObject> whaleSub2;  // the whale that measures the clip's offset
    Ref<GameObject> whaleObj;   // the whale that is moved to that place
    Ref<Transform> whaleSub2Biped, whaleObjBiped;
    Ref<GameObject> whaleTail, whaleEff;
    double tailStartTime = 0;
};

}
