#pragma once

#include "character/render/materials.h"
#include "entities/names.h"
#include "host/maths/curve.h"
#include "host/scene/component.h"
#include "host/scene/routine.h"

namespace Draxen::Game
{

/// Switches the outfit on its object between two variants, at once or behind a burning front.
class ChangeCloth : public Component
{
public:
    using Textures = std::array<Ref<Texture>, 3>;  // colour, embroidery, parameters

    /// What is authored of one variant.
    struct Clothtype {
        Color SpecularPBRColor;  // of opaque cloth; all below are of transparent cloth
        Color changeSpecularColor;
        float starScale = 0, starDensity = 0, starSize = 0, starTime = 0;
        Color changeTransparentFresnelColor;
        float changeFresnelRange = 0, changeFresnelUseAlbedo = 0, changeFresnelStrength = 0;

        Vector4 BuildFresnelParam() const { return {changeFresnelRange, changeFresnelUseAlbedo, changeFresnelStrength, 1}; }
        Vector4 BuildStarParam() const { return {starSize, starDensity, starScale, starTime}; }

        static void Describe(TypeBuilder<Clothtype>& t);
    };

    Ref<ModelView> modelView;
    bool turnOff = false;    // all further changes are ignored
    bool lockChange = true;  // true while no change runs
    bool current = false;    // the variant that is shown or on its way
    AnimationCurve anim;     // the place of the front over the change's time from 0 to 1
    Ref<Texture> changeDissolveTex;
    Color edgeColor = Color::White;
    float edge = 0.1f, tilling = 2, noiseStrength = 0.1f;
    float totalTime = 2;  // seconds
    float down = 0.5f, top = -0.5f;
    std::vector<Clothtype> clothTypes{2};
    std::array<Textures, 2> textures;  // of the variants, by `SetClothTexture`; a copy of the outfit has none

    const Materials& matArr();  // the cloth's materials

    void SetClothTexture(std::string_view url1, std::string_view url2, std::string_view url3, bool clothNumber);
    void SetChangeClothProp(const Color& color, float edgelength, float till, float duringTime);
    void SetAnim(const AnimationCurve& curve) { anim = curve; }
    void TurnOffChangeCloth();

    /// `duration` only chooses between the two ways below: an animated change lasts `totalTime`.
    void ChangeFashionColor(bool defaultColor, float duration);
    void SetCurrentClothPart(bool clothNumber);
    void ChangeClothPart(bool clothNumber);
    void initChangeClothPart();
    void IfBreak();

    static void Describe(TypeBuilder<ChangeCloth>& t);

protected:
    void OnDisable() override;
    void OnDestroy() override;

private:
    Clothtype& Variant(bool clothNumber);
    const Materials& WornMaterials() const;
    const Materials& GatheredMaterials();
    void RefreshCopies() const;
    Routine ChangingCloth();
    void FinishChange();
    void UnloadReplacedTextures();
    void UnloadTextures();

    Materials materials;
    std::vector<Ref<Texture>> replacedTextures;  // the materials show them until the variant is written again
    float front = 0;
    RoutineRef changing;
};

}
