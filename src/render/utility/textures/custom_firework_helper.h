#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"
#include "host/scene/routine.h"

namespace Draxen::GraphicUtility
{

/// Makes a firework's texture of the text on its object, or of the screen under it. The callback owns the texture.
class CustomFireworkHelper : public Component
{
public:
    using TextureCallback = Callback<void(Ref<Texture2D>)>;

    void GetTextTexture(TextureCallback onTextureGenerated, int width, int height, bool gammaToLinear = true);
    /// Captures once the frame is drawn. Nothing is called back when the rectangle leaves the screen.
    void GetScreenPart(TextureCallback onScreenCaptured, int rtWidth, int rtHeight, Color cutoutColor, Vector2 border,
                       bool gammaToLinear);
    Rect RectTransformToScreenSpace(Vector2 border) const;  // in whole pixels

    static void Describe(TypeBuilder<CustomFireworkHelper>& t);

private:
    Routine TakeScreenShot(TextureCallback onScreenCaptured, int rtWidth, int rtHeight, Color cutoutColor, Vector2 border,
                           bool gammaToLinear);
};

}
