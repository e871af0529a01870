#pragma once

#include "host/object/event.h"
#include "host/ui/graphic.h"
#include "host/ui/text/text_generator.h"

namespace host
{

class Font;

/// A text with a font made for it, whose size is a fraction and whose spacings add to those of the font, in hundredths of its
/// size.
class MeshText : public Graphic
{
public:
    Ref<Font> font;
    std::string fontAsset;  // the name of the font that was made for it
    float fontSize = 36, fontSizeMin = 18, fontSizeMax = 72;
    bool enableAutoSizing = false, enableWordWrapping = true, richText = true;
    int overflowMode = 0;  // 0: what has no room is drawn all the same
    TextAnchor alignment = TextAnchor::UpperLeft;
    float characterSpacing = 0, lineSpacing = 0;

    const std::string& text() const { return text_; }
    void SetText(std::string_view text);

    inline static Event<std::string_view, std::string_view> textShown;  // the text and its `fontAsset`

    Texture* mainTexture() const override;
    void BuildMesh(VertexStream& mesh) override;
    static void Describe(TypeBuilder<MeshText>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Show() const;
    void OnTextureRebuilt(Font& rebuilt);

    std::string text_;
    TextGenerator generator;
};

}
