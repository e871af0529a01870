#pragma once

#include "host/maths/curve.h"
#include "host/ui/events/event_handlers.h"
#include "ui/framework/i_clear.h"
#include "ui/text/inline_sprites.h"
#include "ui/widgets/labels/ui_text.h"

namespace Draxen
{

/// A label with pictures, emoji, links and a colour gradient. It rolls and translates as a `UIText`, but searches for one
/// don't find it.
class RichText : public UIText, public IPointerDown, public IPointerUp, public IPointerExit, public IPointerClick, public IClear
{
public:
    Callback<void()> actionLongPress;
    double longPressTime = 0.5;  // real seconds
    bool enableGradient = false;
    Gradient effectGradient{{{{0, 0, 0, 1}, 0}, {Color::White, 1}}, {{1, 0}, {1, 1}}};  // from left to right
    bool isRelyOnFontSize = false;                                                      // emoji are as high as the font
    Event<std::string_view> onHrefClick;  // with the link's parameter; empty beside all links

    void SetRaycastTarget(bool value) { raycastTarget = value; }
    void SetGradientColors(const std::vector<Color>& colors);  // parts from 0 to 255
    bool SetClickAction(Callback<void(std::string_view)> call, Callback<void(std::string_view)> defCall);
    void OnClear() override { actionLongPress = nullptr; }

    void MarkVertices() override;
    void BuildMesh(VertexStream& mesh) override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { isPress = false; }
    void OnPointerExit(PointerEvent&) override { isPress = isLongPress = false; }
    void OnPointerClick(PointerEvent& event) override;

    static void Describe(TypeBuilder<RichText>& t);

protected:
    void OnEnable() override;
    void OnDisable() override { sprites.Hide(), UIText::OnDisable(); }
    void Update() override;
    void OnDestroy() override;
    std::u16string_view ShownText() override { return outputText.empty() ? units() : outputText; }

private:
    struct LinkBox {
        Rect area;
        size_t link = 0;
    };

    void RefreshOutput();
    void TakeGeneratedLinks();
    void FindLinkBoxes(const VertexStream& mesh);
    void ApplyGradient(VertexStream& mesh) const;
    Routine TrackLongPress();

    InlineSprites sprites{*this};
    std::string convertedText;  // what `outputText` was made of
    std::u16string outputText;
    std::vector<TextLink> links;
    std::vector<LinkBox> linkBoxes;  // one for each line of each link
    bool isPress = false, isLongPress = false;
};

}
