/*
 * Makes the text object of a subtitle, adds typing to it and places it on the screen. A label
 * comes from CreateSubtitleLabel first; its font size must be set before LayOutAsBand, which
 * measures by it.
 */
#include "cutscene/tracks/story/subtitle_label.h"

#include "app/app_facade.h"
#include "app/const/interface.h"
#include "cutscene/story_utils.h"
#include "host/object/utf16.h"
#include "host/scene/game_object.h"
#include "host/ui/mesh_effect.h"
#include "host/ui/text/font.h"
#include "resources/resources_manager.h"
#include "ui/text/ui_dialogue_text.h"
#include "ui/text/ui_text_type_effect.h"
#include "ui/widgets/labels/text_pro.h"

namespace Draxen::StoryTelling
{

Ref<Text> CreateSubtitleLabel(Transform& parent, bool isTyped)
{
    GameObject& object = Utils::CreateRect("", &parent).gameObject();
    const Ref<Text> label = isTyped ? Ref<Text>(object.AddComponent<UIDialogueText>()) : object.AddComponent<TextPro>();
    label->raycastTarget = false;  // a pause makes it anew, then it lies above the buttons of the scripts
    label->SetRichText(true);
    label->SetFont(
        AppFacade::resManager->LoadAsset<Font>(GameConst::DEFAULT_FONT_PATH, Manager::LoadSessionKey::InvalidKey).Get());
    object.AddComponent<TextOutline>();
    return label;
}

Ref<UITextTypeEffect> AddTypewriter(Text& label, float breakTime, float letterInterval)
{
    const auto typewriter = label.gameObject().AddComponent<UITextTypeEffect>();
    typewriter->InitTextComponent();
    typewriter->InitDialogueSetting(breakTime, letterInterval);
    // The caller moves the typing on, as MultSubtitleMixer does with ProcessToTime.
    typewriter->processByOutside = true;
    return typewriter;
}

void LayOutAsBand(Text& label, float scale)
{
    const float scaledFont = scale * static_cast<float>(label.fontSize());
    RectTransform& rect = label.rectTransform();
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 0});
    rect.SetPivot({0.5f, 0});
    rect.SetAnchoredPosition({0, 0});
    // The anchors span the parent's width, so the width here is a difference. At scale 1 and font
    // size 30 it is -60, leaving 30 free on each side, and the band is 180 high.
    rect.SetSizeDelta({-2 * scaledFont, 6 * scaledFont});
}

double FullTypingTime(std::string_view unparsedLine, float letterInterval)
{
    // Counts UTF-16 units, not bytes, so an accented letter of two UTF-8 bytes isn't timed twice.
    // Marks in the unparsed line count as well.
    return static_cast<double>(ToUtf16(unparsedLine).size()) * letterInterval;
}

}
