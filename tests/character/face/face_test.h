/*
 * Dresses a person with a face that can be painted and sculpted, for tests that derive from the
 * class. Create has to run first: it sets the model and its facial view, which the helpers and the
 * tests dereference and which are empty before.
 */
#pragma once

#include "character/appearance/character_util.h"
#include "character/face/facial_view.h"
#include "character/model/body/avatar_part_model_loader.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "host/render/materials/material.h"
#include "host/render/skinned_mesh_renderer.h"
#include "support/model_test.h"

/// A person with the sample's customisable face. Use it through `TEST_ALONE`.
class FaceTest : public ModelTest
{
protected:
    static constexpr int Customisable = 10000, Nose = 10001, Cheeks = 10002, Eyeballs = 10035;
    static constexpr int Move = 1, Turn = 2, Scale = 3;

    static Record WithFace(int faceId)
    {
        const Record record = Person();
        record->modelInfo->face = faceId;
        return record;
    }
    /// The parts load at once; `sync` is for the makeup.
    void Create(bool sync = true, bool isCustomising = false)
    {
        model = Dressed(WithFace(Customisable));
        if (isCustomising) model->SetFacialMode();
        // Makeup loads by the flag as it stands during InitFacialView, so the flag goes back to
        // true only after that call.
        model->forceSyncLoad = sync;
        // A failed start returns here and leaves the facial view empty.
        ASSERT_TRUE(model->InitFacialView(64, false, false));
        model->forceSyncLoad = true;
        face = model->facialView;
    }
    host::Ref<host::Material> FaceMaterial(int slot = 0) const
    {
        return model->shaderView->GetRuntimeMaterials(model->GetFacePartSkinnedMeshRenderer().Get()).at(slot);
    }
    host::Ref<host::Transform> Bone(std::string_view name) const { return model->skeletonView->GetBone(name); }

    host::Ref<ModelView> model;
    host::Ref<Draxen::Game::FacialView> face;
};
