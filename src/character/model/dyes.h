#pragma once

#include "character/model/names.h"
#include "entities/records/colorful_color.h"
#include "host/object/object.h"
#include "host/render/materials/property_values.h"

namespace Draxen::GraphicUtility
{
class DyeColorSwift;
}

// What the dyes of bodies, hair and attachments have in common.

namespace Draxen::Game
{

/// The light of a turning cube map. A negative value keeps the material's own.
struct CubemapLight {
    float colorStrength, changeSpeed, vague, lightStrength;
    std::string_view texPath;

    /// From a record with the five `fl` fields.
    template <class Record>
    static CubemapLight Of(const Record& record)
    {
        return {record.flColorStrength, record.flLightChangeSpeed, record.flVague, record.flLightStrength, record.flTexPath};
    }
    void ApplyTo(Material& material, int modelInstanceId) const;
};

/// Gives the materials the authored values of whatever dyes, decals, balayage and hat lines change.
void TakeOffDyes(const ModelView& model, const std::vector<Ref<Material>>& materials);
void RestoreNumbers(Material& material, const PropertyValues& authored, std::initializer_list<PropertyKey> keys);

inline float OrOwn(float value, float own)
{
    return value < 0 ? own : value;
}

void SetCubemapTint(Material& material, const Vector4& lightDye);  // zero switches the light off

/// Fur and plain character shaders take the colour of a fox's fur.
bool TakesFurColor(const Shader& shader);

/// Clears the areas that are switched off, then sets the listed ones.
void SetColorfulAreas(GraphicUtility::DyeColorSwift& swift, const Entites::ColorfulColor& color);

}
