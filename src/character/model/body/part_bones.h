#pragma once

#include "character/model/names.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Game
{

class AvatarPartModelLoadTask;

/// The bones that one body part adds to the model's skeleton: hair, skirts, ribbons, eyeballs.
class PartBones
{
public:
    /// Clones them from the task's source instance and binds `skin` to them. True when that has bound it completely.
    bool AddBoneToSkeleton(ModelView& model, const AvatarPartModelLoadTask& task, const SkinnedMeshRenderer& sourceSkin,
                           SkinnedMeshRenderer& skin);
    void ClearPreAddTransformList(ModelView& model);

    const std::vector<Ref<Transform>>& preAddTranList() const { return added; }

private:
    void AddOwnHairBones(ModelView& model, Transform& sourceRoot, SkinnedMeshRenderer& skin);
    void AddHairCenter(ModelView& model, SkinnedMeshRenderer& skin);
    void AddHairRoot(ModelView& model, Transform& root, SkinnedMeshRenderer& skin);
    void AddFaceBones(ModelView& model, Transform& source);
    void AddConfiguredBones(ModelView& model, const AvatarPartModelLoadTask& task, SkinnedMeshRenderer& skin);
    void AddChain(ModelView& model, std::string_view key, const Transform& bone);
    void Add(ModelView& model, Transform& bone);

    std::vector<Ref<Transform>> added;
    std::vector<Ref<DynamicBoneBuiltin>> chains;  // within them
};

}
