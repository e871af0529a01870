#pragma once

#include "host/scene/component.h"

#include <string>

namespace host
{

class Font;

/// A text that stands in the scene. The renderer on its object draws it, with a material that shows the font's texture.
class SceneText : public Component
{
public:
    std::string text;
    Ref<Font> font;

    static void Describe(TypeBuilder<SceneText>& t);
};

}
