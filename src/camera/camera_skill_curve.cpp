/*
 * Plays camera offsets and field-of-view changes from curves stored by id. A Play method checks
 * the request and records the curve, the start time and the length; the owner then calls the
 * matching Update method repeatedly, which samples the curve, applies the result and returns false
 * once the time is up. Shake and field of view have separate records and can overlap, while a new
 * request of the same kind replaces the running one. Shake strength and the block on new
 * field-of-view curves come from the shared camera manager.
 */
#include "camera/camera_skill_curve.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Game
{

// A record that was never started has length 0 and counts as over, which also keeps Progress from
// dividing by zero. At exactly the full length it still runs, so the curve can be sampled at 1.
bool CameraSkillCurve::Playing::IsOver() const
{
    return length <= 0 || Time::time - startTime > length;
}

// Call only while IsOver is false. Started at 10 with length 2, it gives 0.25 at time 10.5.
float CameraSkillCurve::Playing::Progress() const
{
    return (Time::time - startTime) / length;
}

void CameraSkillCurve::PlaySkillShake(int curveId, float time)
{
    curveDict.Validate();
    // Written as a negation so that a NaN time is refused too. A refused request leaves the
    // running shake as it is.
    if (!curveDict.Find(curveId) || !(time > 0))
        return GameLog::Warn("相机技能震动曲线配置错误， 曲线ID: {0} 时间 {1}", curveId, time);
    skillCurveShaking = true;
    shake = {curveId, Time::time, time};
}

// Goes by the recorded curve and time and does not look at skillCurveShaking; that flag is for the
// caller to test.
bool CameraSkillCurve::UpdateSkillShake(Transform* cameraTrans, float distanceScale)
{
    if (!cameraTrans) return false;
    const SkillShakeCurve* const curve = curveDict.Find(shake.curveId);
    // Nothing is written to the node on this path, so it keeps its last offset until the caller
    // moves it.
    if (!curve || shake.IsOver()) {
        StopSkillShake();
        return false;
    }
    const float u = shake.Progress();
    const Vector3 offset{curve->curveX.Evaluate(u) * curve->multipleX, curve->curveY.Evaluate(u) * curve->multipleY,
                         curve->curveZ.Evaluate(u) * curve->multipleZ};
    // Replaces the local position instead of adding to it. A curve value of 0.5 with multiple 0.2,
    // distanceScale 2 and shakeRatio 0.5 gives 0.1.
    cameraTrans->SetLocalPosition(offset * distanceScale * AppFacade::cameraManager->shakeRatio);
    return true;
}

void CameraSkillCurve::PlaySkillFov(int curveId, float time)
{
    // Refused without a warning, since this is a setting and not a mistake in the data.
    if (AppFacade::cameraManager->shakeLimitFovAndBlur) return;
    fovCurve.Validate();
    if (!fovCurve.Find(curveId) || !(time > 0))
        return GameLog::Warn("相机技能fov曲线配置错误， 曲线ID: {0} 时间 {1}", curveId, time);
    fovShaking = true;
    fov = {curveId, Time::time, time};
}

bool CameraSkillCurve::UpdateSkillFov(const Camera* camera, float defaultFov)
{
    if (!camera) return false;
    const SkillFovCurve* const curve = fovCurve.Find(fov.curveId);
    if (!curve || fov.IsOver()) {
        StopSkillFov();
        return false;
    }
    // The curve adds to the default: 0.5 with multiple -10 on a default of 60 gives 55.
    AppFacade::cameraManager->SetCameraFov(curve->curve.Evaluate(fov.Progress()) * curve->multiple + defaultFov);
    return true;
}

// Keys and values belong together by position, so with unequal lengths the pairing is in doubt and
// both lists are emptied. Later lookups then find nothing.
template <class Curve>
void CameraSkillCurve::SerializableDictionary<Curve>::Validate()
{
    if (keys.size() == values.size()) return;
    GameLog::LogError(Format(
        "there are {0} keys and {1} values after deserialization. Make sure that both key and value types are serializable.",
        keys.size(), values.size()));
    keys.clear();
    values.clear();
}

template <class Curve>
void CameraSkillCurve::SerializableDictionary<Curve>::Describe(TypeBuilder<SerializableDictionary>& t)
{
    // Both kinds of dictionary share this body, so the curve type picks the name.
    t.Name(std::is_same_v<Curve, SkillShakeCurve> ? "Draxen.Game.DicIdAndCurve" : "Draxen.Game.DicIdAndFovCurve");
    t.Saved("keys", &SerializableDictionary::keys);
    t.Saved("values", &SerializableDictionary::values);
}

void SkillShakeCurve::Describe(TypeBuilder<SkillShakeCurve>& t)
{
    t.Name("Draxen.Game.SkillShakeCurve");
    t.Saved("curveX", &SkillShakeCurve::curveX);
    t.Saved("curveY", &SkillShakeCurve::curveY);
    t.Saved("curveZ", &SkillShakeCurve::curveZ);
    t.Saved("multipleX", &SkillShakeCurve::multipleX);
    t.Saved("multipleY", &SkillShakeCurve::multipleY);
    t.Saved("multipleZ", &SkillShakeCurve::multipleZ);
}

void SkillFovCurve::Describe(TypeBuilder<SkillFovCurve>& t)
{
    t.Name("Draxen.Game.SkillFovCurve");
    t.Saved("curve", &SkillFovCurve::curve);
    t.Saved("multiple", &SkillFovCurve::multiple);
}

// Only the curves are saved; what is playing is not.
void CameraSkillCurve::Describe(TypeBuilder<CameraSkillCurve>& t)
{
    t.Name("Draxen.Game.CameraSkillCurve").Base<Component>();
    t.Saved("curveDict", &CameraSkillCurve::curveDict);
    t.Saved("fovCurve", &CameraSkillCurve::fovCurve);
}

static const Registered<SkillShakeCurve, SkillFovCurve, CameraSkillCurve::DicIdAndCurve, CameraSkillCurve::DicIdAndFovCurve,
                        CameraSkillCurve>
    registered;

}
