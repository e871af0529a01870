#pragma once

#include "host/scene/component.h"
#include "render/postprocess/post_process_profile.h"

namespace Draxen::PostProcessing
{

/// A request for effects. While it is enabled, its profile is laid over those of lower priority, in every layer.
class PostProcessVolume : public Component
{
public:
    int priority = 0;
    Ref<PostProcessProfile> sharedProfile;  // an asset: never change it

    /// The volume's own profile, made at the first use from copies of the shared settings and destroyed with the volume.
    Ref<PostProcessProfile> profile();
    void SetProfile(Ref<PostProcessProfile> profile) { internalProfile = profile; }
    Ref<PostProcessProfile> profileRef() const { return internalProfile ? internalProfile : sharedProfile; }
    bool HasInstantiatedProfile() const { return static_cast<bool>(internalProfile); }

    static void Describe(TypeBuilder<PostProcessVolume>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void Update() override;

private:
    int previousPriority = 0;
    Ref<PostProcessProfile> internalProfile;
    Ref<PostProcessProfile> madeProfile;  // by `profile`; one given to `SetProfile` is the caller's
};

}
