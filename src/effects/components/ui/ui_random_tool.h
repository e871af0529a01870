#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Lets an element of the interface wander, sway, pulse and breathe without ever repeating. Each of the four channels is a
/// wave whose speed is multiplied by a factor from its `randomRange`, drawn again now and then; `randomness` says how much of
/// that factor counts.
class UIRandomTool : public Component
{
public:
    void ManualUpdate();  // puts back what the channels that are switched off have changed
    void RecordDefaultPosition(), RecordDefaultRotation(), RecordDefaultTransparent(), RecordDefaultScale();
    void UpdatePosition(), UpdateRotation(), UpdateTransparent(), UpdateScale();  // from the present phase
    static Vector2 MultiplyV2(Vector2 a, Vector2 b) { return Vector2::Scale(a, b); }

    inline static bool globalControl = true;  // false stops all of them where they are
    Ref<Image> image;
    float randomInterval = 1;  // seconds
    float smoothness = 1;      // 0 lets the factors jump
    float seed = 0;            // added to all phases
    bool auto_randomize_seed = true;

    bool enableWalk = false, inited_walk = false;
    Vector3 initPos;
    float walkX = 200, walkY = 200;
    float randomness_walk = 1;
    Vector2 randomRange_walk{0.2f, 2}, changeSpeed_walk{1, 1}, progression_walk;

    bool enableRotate = false, inited_rot = false;
    Vector3 initRot;
    float rotX = 0, rotY = 0, rotZ = 30;
    float randomness_rot = 1;
    Vector2 randomRange_rot{0.2f, 2};
    Vector3 changeSpeed_rot{1, 1, 1}, progression_rot;

    bool enableTrans = false, inited_trans = false;
    float initTrans = 1;
    Vector2 transRange{0, 1}, randomRange_trans{0.2f, 2};
    float randomness_trans = 1, changeSpeed_trans = 1, progress_trans = 0;

    bool enableScale = false, inited_scale = false;
    Vector3 initScale{1, 1, 1};
    Vector2 scaleRange{0.5f, 2}, randomRange_scale{0.2f, 2};
    float randomness_scale = 1, changeSpeed_scale = 1, progress_scale = 0;

    static void Describe(TypeBuilder<UIRandomTool>& t);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    bool FindImage();
    void SetAlpha(float alpha);
    void Restore(bool evenRunning);
    void DrawFactors();
    void Step();

    float clock = 0;
    Vector2 randScale_walk{1, 1};  // the factors drawn last
    float randScale_rot = 1, randScale_trans = 1, randScale_scale = 1;
    float currRandScale_rot = 1, currRandScale_trans = 1, currRandScale_scale = 1;  // these follow the drawn ones smoothly
};

}
