#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <array>
#include <optional>

namespace Draxen::PostProcessing
{
class Lut;
class PostProcessVolume;
class RadialBlur;
}

namespace Draxen::ParticleEffect
{

/// Sits on a camera and plays what skill effects do to its picture: darkness, blur, shaking, a lookup texture, rotation. Each
/// of these belongs to the object that started it last, and a stop by any other object is ignored.
class ParticleEffectBehaviour : public Component
{
public:
    void PlayGlobalDarkWorld(GameObject* owner, const AnimationCurve& curve);
    void StopGlobalDarkWorld(GameObject* owner);
    void PlayRadialBlur(GameObject* owner, const AnimationCurve& strength, const AnimationCurve& mask, float multiplier,
                        float distance, float colorImpact, Transform* movingCenter);
    void StopRadialBlur(GameObject* owner);
    void PlayCameraShake(GameObject* owner, AnimationClip* clip);
    void StopCameraShake(GameObject* owner);
    void PlayLutBlendTo(GameObject* owner, Texture2D* texture, const AnimationCurve& curve);
    void StopLutBlendTo(GameObject* owner);
    /// Ends by itself. A rotation that interrupts another one returns to where that one began.
    void PlayCameraRotate(const AnimationCurve& x, const AnimationCurve& y, const AnimationCurve& z, GameObject* owner = nullptr);
    void StopCameraRotate();
    void StopCameraRotate(GameObject* owner);
    void SetOfflineMode(bool offline) { isOffline = offline; }

    bool isOffline = true;  // no camera effect manager has taken the camera

    static void Describe(TypeBuilder<ParticleEffectBehaviour>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    struct Accompaniment {
        void Start(GameObject* starter, const AnimationCurve& shape);
        bool Stop(GameObject* stopper);  // false for another one than its owner
        bool isRunning() const { return curve.length() > 0; }
        float elapsed() const;
        float value() const { return curve.Evaluate(elapsed()); }

        Ref<GameObject> owner;
        AnimationCurve curve;
        double startTime = 0;
    };
    struct Rotation {
        std::array<AnimationCurve, 3> curves;
        Vector3 startAngle;
        double startTime = 0;
        float totalTime = 0;
        Ref<GameObject> owner;
    };

    void Darken(float darkness);
    void SetRadialBlur(float strength, float mask);
    void SetLutBlend(float blend);
    void UpdateRotation();

    Ref<PostProcessing::PostProcessVolume> ppv;
    Ref<PostProcessing::RadialBlur> radialBlur;
    Ref<PostProcessing::Lut> lut;

    Accompaniment darkWorld, blur, lutBlend;
    bool darkens = false;
    AnimationCurve maskCurve;
    float radialBlurStrengthMultiplier = 1;
    Ref<Transform> radialBlurMovingCenter;
    Ref<GameObject> cameraShakeOwner;
    std::optional<Rotation> rotation;
};

}
