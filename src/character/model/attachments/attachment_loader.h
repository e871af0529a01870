#pragma once

#include "character/model/names.h"
#include "entities/lod_types.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen::Game
{

/// What the loaders of the things that a model carries, wears or rides have in common.
class AttachmentLoader : public Shared
{
public:
    void Initialize(const Ref<ModelView>& owner) { modelView = owner; }

protected:
    Ref<Entites::CombatEntity> entity() const;                                    // null for a model in the interface
    std::vector<Ref<Material>> MaterialsOf(const Ref<Renderer>& renderer) const;  // this model's own, with a shader
    std::vector<Ref<Material>> MaterialsOf(const ModelPiece& piece) const;
    void RefreshChains() const;  // after pieces have added theirs

    Ref<ModelView> modelView;
};

}
