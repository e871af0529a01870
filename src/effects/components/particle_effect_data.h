#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::ParticleEffect
{

/// Curves by name.
class ParticleEffectData : public DataAsset
{
public:
    /// Two parallel lists, as content stores a dictionary.
    struct DicStringAndCurve {
        std::vector<std::string> keys;
        std::vector<AnimationCurve> values;

        static void Describe(TypeBuilder<DicStringAndCurve>& t);
    };

    void RegisterCurve(std::string_view ID, AnimationCurve value);  // in place of one of that name
    void UnRegister(std::string_view ID);
    const AnimationCurve& GetCurve(std::string_view ID) const;  // throws `std::out_of_range` for an unknown name

    static void Describe(TypeBuilder<ParticleEffectData>& t);

protected:
    void OnEnable() override;  // throws `std::invalid_argument` for lists that make no dictionary

private:
    size_t PlaceOf(std::string_view ID) const;  // behind the last one when it is missing

    DicStringAndCurve animCurves;
};

}
