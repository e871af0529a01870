#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/scene/component.h"

#include <algorithm>

namespace Draxen::Game
{

/// The camera's local offset during a skill, over a time from 0 to 1.
struct SkillShakeCurve {
    AnimationCurve curveX, curveY, curveZ;
    float multipleX = 0, multipleY = 0, multipleZ = 0;  // metres

    static void Describe(TypeBuilder<SkillShakeCurve>& t);
};

/// What a skill adds to the field of view, over a time from 0 to 1.
struct SkillFovCurve {
    AnimationCurve curve;
    float multiple = 0;  // degrees

    static void Describe(TypeBuilder<SkillFovCurve>& t);
};

/// The shakes and field-of-view curves of one school's skills. One of each kind plays at a time, in game time.
class CameraSkillCurve : public Component
{
public:
    /// Curves by id, stored as two lists of equal length.
    template <class Curve>
    struct SerializableDictionary {
        std::vector<int> keys;
        std::vector<Curve> values;

        const Curve* Find(int id) const
        {
            const auto place = static_cast<size_t>(std::ranges::find(keys, id) - keys.begin());
            return place < std::min(keys.size(), values.size()) ? &values[place] : nullptr;
        }
        void Validate();  // lists of different lengths are an error, and are dropped

        static void Describe(TypeBuilder<SerializableDictionary>& t);
    };
    using DicIdAndCurve = SerializableDictionary<SkillShakeCurve>;
    using DicIdAndFovCurve = SerializableDictionary<SkillFovCurve>;

    DicIdAndCurve curveDict;
    DicIdAndFovCurve fovCurve;
    bool skillCurveShaking = false, fovShaking = false;

    void PlaySkillShake(int curveId, float time);
    void StopSkillShake() { skillCurveShaking = false; }
    bool UpdateSkillShake(Transform* cameraTrans, float distanceScale);  // true while it runs

    void PlaySkillFov(int curveId, float time);
    void StopSkillFov() { fovShaking = false; }
    bool UpdateSkillFov(const Camera* camera, float defaultFov);  // true while it runs

    static void Describe(TypeBuilder<CameraSkillCurve>& t);

private:
    struct Playing {
        int curveId = 0;
        double startTime = 0;
        float length = 0;

        bool IsOver() const;
        float Progress() const;
    };

    Playing shake, fov;
};

}
