#pragma once

#include "ui/text/dialogue_markup.h"
#include "ui/text/inline_sprites.h"
#include "ui/widgets/labels/localized_text.h"

namespace Draxen
{

/// The label of dialogue and subtitles. It lifts ruby annotations over their bases, shows pictures and emoji, and in a text of
/// two lines keeps ruby units whole and punctuation off the head of the second line. It needs four vertices for each character.
class UIDialogueText : public LocalizedText
{
public:
    bool isRelyOnFontSize = false;        // emoji are as high as the font
    bool isPrepareForTextEffect = false;  // meanwhile a changed text is not shown
    float zoomFactor = 0.6f;              // of annotations
    int secondLineStartIndex = 0;         // 0 unless there are exactly two lines

    const std::string& PrepareForShow();  // returns the text, which may have gained a line break

    float preferredWidth() override;
    float preferredHeight() override;
    void MarkVertices() override;
    void BuildMesh(VertexStream& mesh) override;

    static void Describe(TypeBuilder<UIDialogueText>& t);

protected:
    void OnEnable() override;
    void OnDisable() override { sprites.Hide(), LocalizedText::OnDisable(); }
    void Update() override;
    void OnDestroy() override;
    std::u16string_view ShownText() override { return outputText; }

private:
    void RefreshOutput();
    std::span<const TextLine> LayOut();
    void ReadLineHead(std::span<const TextLine> lines);
    void KeepRubyUnitWhole();

    bool LiftAnnotation(VertexStream& mesh, const RubyInfo& unit);
    void HangPunctuation(VertexStream& mesh) const;

    InlineSprites sprites{*this};
    std::string lastPreProcessText;  // what the next two were made of
    std::vector<RubyInfo> rubyInfos;
    std::u16string outputText;

    bool isSymbolAtLineHead = false;
    int secondLineSymbolCount = 0;
    bool isRubtText = false;
    float axisYMax = 0, axisYMin = 0;  // of all that it has ever shown
};

}
