#pragma once

#include "host/scene/component.h"
#include "host/ui/text/text_generator.h"

#include <string>

namespace host
{

class Font;
class Mesh;

/// A text that stands in the scene, around its object's place. The `MeshRenderer` on its object draws it, with a material that
/// shows the font's texture.
class SceneText : public Component
{
public:
    std::string text;
    Ref<Font> font;
    int fontSize = 32;     // in pixels of the font's texture
    float lineHeight = 1;  // in units
    TextAnchor anchor = TextAnchor::MiddleCenter;
    Color color = Color::White;

    ~SceneText() override;
    static void Describe(TypeBuilder<SceneText>& t);

protected:
    void LateUpdate() override;

private:
    TextGenerator generator;
    Ref<Mesh> mesh;
    std::u16string shown;
    GenerationSettings shownSettings;
    uint32_t rebuilds = 0;
};

}
