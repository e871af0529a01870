#pragma once

#include "host/scene/component.h"
#include "ui/avatar/capture/avatar_capture_object.h"

#include <deque>

namespace Draxen::Game::AvatarCapture
{

/// Shows portraits of up to three characters, each on two of its children. They are photographed in order, at most one per
/// frame, each when it is ready.
class AvatarCaptureGuildTalentShow : public Component
{
public:
    static constexpr size_t modelCount = 3;
    using Names = std::vector<std::string>;

    void SetViewInfos(const std::vector<Held<Entites::ViewInfoEntity>>& viewInfos);  // throws for more than three
    void PlayOuterAction(const std::optional<Names>& paths, const std::optional<Names>& actionNames);
    std::vector<Ref<ModelView>> GetModelViews() const;
    void StartRendering();

    static void Describe(TypeBuilder<AvatarCaptureGuildTalentShow>& t);

protected:
    void Awake() override { Initialize(); }
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void Initialize();

    Vector2Int rtSize;
    Ref<GameObject> rootPrefab;
    Ref<Transform> rootTransform;
    Ref<Camera> cam;
    Ref<Light> ui3DModelLight;
    std::vector<int> modelRootIndice;
    std::vector<AvatarCaptureObject> avatars;
    size_t viewInfoCount = 0;
    std::deque<size_t> renderTaskQueue;  // indices of `avatars`
    PooledTexture depthRT;               // while the queue isn't empty
};

}
