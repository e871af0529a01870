#pragma once

#include "host/object/event.h"
#include "host/ui/graphic.h"
#include "host/ui/text/text_options.h"

namespace host
{

class Font;

/// A text that draws itself on a mesh of its own, with a font made for it. Only its properties are known here.
class MeshText : public Graphic
{
public:
    Ref<Font> font;
    std::string fontAsset;  // the name of the font that was made for it
    float fontSize = 36, fontSizeMin = 18, fontSizeMax = 72;
    bool enableAutoSizing = false, enableWordWrapping = true, richText = true;
    int overflowMode = 0;
    TextAnchor alignment = TextAnchor::UpperLeft;
    float characterSpacing = 0, lineSpacing = 0;

    const std::string& text() const { return text_; }
    void SetText(std::string_view text);

    inline static Event<std::string_view, std::string_view> textShown;  // the text and its `fontAsset`

    void BuildMesh(VertexStream&) override {}
    static void Describe(TypeBuilder<MeshText>& t);

protected:
    void OnEnable() override;

private:
    void Show() const;

    std::string text_;
};

}
