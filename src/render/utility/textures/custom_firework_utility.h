#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <string_view>

namespace Draxen::GraphicUtility
{

/// Captures pictures for fireworks, and puts them on an effect's renderers without touching its shared materials.
class CustomFireworkUtility
{
public:
    static constexpr std::string_view GenerateAlphaShaderName = "Velmara Shaders/Util/Generate Alpha By Color";
    static constexpr std::string_view TextToTextureShaderName = "Velmara Shaders/Util/Firework Text Render";
    static constexpr std::string_view KEYWORD_GAMMA_TO_LINEAR = "_GAMMA_TO_LINEAR";

    static void SetTextureToRender(Renderer* renderer, Texture* tex, int materialIndex);
    static void SetTextureToParticleSystem(ParticleSystem* ps, Texture* tex);
    static void SetTextureToGameObject(GameObject* go, Texture* tex);
    static void SetMaskToRender(Renderer* renderer, Texture* tex, int materialIndex);
    static void SetMaskToParticleSystem(ParticleSystem* ps, Texture* tex);
    static void SetMaskToGameObject(GameObject* go, Texture* tex);
    static void ClearMaskToGameObject(GameObject* go);
    static void SetColorToRender(Renderer* renderer, Color color, int materialIndex);
    static void SetColorToParticleSystem(ParticleSystem* ps, Color color);
    static void SetColorToGameObject(GameObject* go, Color color);

    /// A new texture in which `cutoutColor` is transparent; null when the rectangle leaves the screen.
    static Ref<Texture2D> GetScreenPart(Rect screenSpaceRect, int rtWidth, int rtHeight, Color cutoutColor, bool gammaToLinear);
    static Rect RectTransformToScreenSpace(const RectTransform& transform);
    /// Logs an error in the name of `operation` when the rectangle leaves the screen.
    static bool CheckOnScreen(std::string_view operation, const Rect& rect);

    static void Describe(TypeBuilder<CustomFireworkUtility>& t);
};

}
