/*
 * Switches an object off the moment it wakes and, if that object carries the world camera, takes
 * the camera out of the manager as well. The other three components only describe themselves here.
 */
#include "effects/components/authoring_marks.h"

#include "camera/camera_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void Utility::DisableInPlayMode::Awake()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    gameObject().SetActive(false);
    // Compares the objects' identity, so a world camera on another object, even on a child, stays
    // in place.
    if (camera && &camera->gameObject() == &gameObject()) Manager::CameraManager::SetWorldCamera(nullptr);
}

void Utility::DisableInPlayMode::Describe(TypeBuilder<DisableInPlayMode>& t)
{
    t.Name("Draxen.Utility.DisableInPlayMode").Base<Component>();
}

void Utility::AnimatorPreview::Describe(TypeBuilder<AnimatorPreview>& t)
{
    t.Name("Draxen.Utility.AnimatorPreview").Base<Component>();
}

void SpecialNpcMark::Describe(TypeBuilder<SpecialNpcMark>& t)
{
    t.Name("SpecialNpcMark").Base<Component>();
}

void BakeLeafDropShadow::Describe(TypeBuilder<BakeLeafDropShadow>& t)
{
    t.Name("BakeLeafDropShadow").Base<Component>();
}

static const Registered<Utility::DisableInPlayMode, Utility::AnimatorPreview, SpecialNpcMark, BakeLeafDropShadow> registered;

}
