#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Makes its mesh a mirror: a camera below it draws into the main texture of the mesh's material.
class FittingroomCamera : public Component
{
public:
    Vector2Int MirrorResolution{512, 512};

    void StartFittingroomMirror();  // nothing without a camera
    void EndFittingroomMirror();
    void SetMirrorResolution(int width, int height);
    void SetMirrorCamera(Vector3 pos, Vector3 rot, float fov);  // its local pose

    static void Describe(TypeBuilder<FittingroomCamera>& t);

protected:
    void Awake() override;
    void Start() override { StartFittingroomMirror(); }
    void OnDestroy() override { EndFittingroomMirror(); }

private:
    Ref<Camera> camera;
    Ref<Material> material;
    Ref<RenderTexture> rt;
};

}
