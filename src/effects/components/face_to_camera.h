#pragma once

#include "app/base_manager.h"

namespace Draxen::Tools
{

/// Turns its object towards the first camera that is the world's, and after that one's end towards the next.
class FaceToCamera : public DZ::Core::DZBehaviour
{
public:
    enum class RenderMode : int { Billboard, HorizontalBillboard, VerticalBillboard };

    RenderMode faceType = RenderMode::Billboard;

    static void Describe(TypeBuilder<FaceToCamera>& t);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<Transform> targetTrans;
};

}
