/*
 * Keeps several layouts for one text object and applies one of them at the start, picked by the
 * build's region and the current locale. Start hands the index of the first entry that matches
 * both to ApplyData, which writes the entry to the rect transform and to whichever text components
 * the object has. RecordCurrentData goes the other way and fills an existing entry from the
 * object.
 */
#include "ui/text/multilingual_text_setting.h"

#include "app/app_facade.h"
#include "app/locale_manager.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/text/mesh_text.h"
#include "host/ui/text/text.h"
#include "ui/text/region_adjusters.h"

namespace Draxen
{

// The null for an index outside the list ends the loop in Start and makes the two public methods
// do nothing. The pointer leads into the vector, so it holds until the list changes.
MultilingualTextConfig* MultilingualTextSetting::ConfigAt(int index)
{
    return index >= 0 && index < std::ssize(multilingualSettingList) ? &multilingualSettingList[static_cast<size_t>(index)]
                                                                     : nullptr;
}

void MultilingualTextSetting::Start()
{
    if (!AppFacade::localeManager) return;
    // Each number becomes one bit: locale 3 gives 8, which a mask of 10 contains and a mask of 4
    // doesn't.
    const int branch = 1 << static_cast<int>(BuildBranch), language = 1 << AppFacade::localeManager->GetCurLocale();
    for (int i = 0; const MultilingualTextConfig* config = ConfigAt(i); ++i) {
        // A mask of 0 matches nothing, and the first match ends the search, so narrower entries
        // have to stand before wider ones. Without a match the object keeps its layout.
        if ((config->applyBranch & branch) && (config->languageNameHmt & language)) return ApplyData(i);
    }
}

void MultilingualTextSetting::ApplyData(int index)
{
    const MultilingualTextConfig* const config = ConfigAt(index);
    RectTransform* const rect = gameObject().rectTransform();
    if (!config || !rect) return;
    rect->SetLocalScale(config->scale);
    rect->SetLocalEulerAngles(config->rotation);
    rect->SetAnchorMin(config->anchorMin);
    rect->SetAnchorMax(config->anchorMax);
    rect->SetAnchoredPosition(config->anchoredPosition);
    rect->SetSizeDelta(config->sizeDelta);
    rect->SetPivot(config->pivot);
    if (const Ref<Text> text = gameObject().GetComponent<Text>()) {
        // Without the flag the text keeps its own size but takes the rest of the layout.
        if (config->changeFontSize) text->SetFontSize(config->fontSize);
        text->SetHorizontalOverflow(config->horizontalWrapMode);
        text->SetVerticalOverflow(config->verticalWrapMode);
        text->SetAlignment(config->textAnchor);
    }
    if (const Ref<MeshText> text = gameObject().GetComponent<MeshText>()) {
        if (config->changeFontSize) text->fontSize = static_cast<float>(config->fontSize);
        text->enableWordWrapping = config->enableWordWrapping;
        text->overflowMode = config->textOverflowModes;
        text->alignment = config->textAlignmentOptions;
        // The lines above set plain fields, not setters as for `Text`, so the text has to be told
        // that its vertices are out of date.
        text->MarkVertices();
    }
}

void MultilingualTextSetting::RecordCurrentData(int index)
{
    MultilingualTextConfig* const config = ConfigAt(index);
    const RectTransform* const rect = gameObject().rectTransform();
    if (!config || !rect) return;
    // The branch and language masks aren't touched, so a recorded entry still applies to the same
    // regions and languages.
    config->scale = rect->localScale();
    config->rotation = rect->localEulerAngles();
    config->anchorMin = rect->anchorMin();
    config->anchorMax = rect->anchorMax();
    config->anchoredPosition = rect->anchoredPosition();
    config->sizeDelta = rect->sizeDelta();
    config->pivot = rect->pivot();
    if (const Ref<Text> text = gameObject().GetComponent<Text>()) {
        // ApplyData would ignore the recorded size without the flag.
        config->changeFontSize = true;
        config->fontSize = text->fontSize();
        config->horizontalWrapMode = text->horizontalOverflow();
        config->verticalWrapMode = text->verticalOverflow();
        config->textAnchor = text->alignment();
    }
    if (const Ref<MeshText> text = gameObject().GetComponent<MeshText>()) {
        config->changeFontSize = true;
        // The entry has one size, a whole number, for both kinds of text: a fraction is lost, and
        // on an object with both kinds this replaces the size taken above.
        config->fontSize = Mathx::ToInt(text->fontSize);
        config->enableWordWrapping = text->enableWordWrapping;
        config->textOverflowModes = text->overflowMode;
        config->textAlignmentOptions = text->alignment;
    }
}

void MultilingualTextConfig::Describe(TypeBuilder<MultilingualTextConfig>& t)
{
    // A new field of the layout needs a line here to be saved, besides one each in ApplyData and
    // RecordCurrentData.
    t.Name("MultilingualTextConfig");
    t.Saved("applyBranch", &MultilingualTextConfig::applyBranch);
    t.Saved("languageNameSea", &MultilingualTextConfig::languageNameSea);
    t.Saved("languageNameEu", &MultilingualTextConfig::languageNameEu);
    t.Saved("languageNameKr", &MultilingualTextConfig::languageNameKr);
    t.Saved("languageNameHmt", &MultilingualTextConfig::languageNameHmt);
    t.Saved("languageNameJp", &MultilingualTextConfig::languageNameJp);
    t.Saved("changeFontSize", &MultilingualTextConfig::changeFontSize);
    t.Saved("fontSize", &MultilingualTextConfig::fontSize);
    t.Saved("scale", &MultilingualTextConfig::scale);
    t.Saved("rotation", &MultilingualTextConfig::rotation);
    t.Saved("anchorMin", &MultilingualTextConfig::anchorMin);
    t.Saved("anchorMax", &MultilingualTextConfig::anchorMax);
    t.Saved("anchoredPosition", &MultilingualTextConfig::anchoredPosition);
    t.Saved("sizeDelta", &MultilingualTextConfig::sizeDelta);
    t.Saved("pivot", &MultilingualTextConfig::pivot);
    t.Saved("horizontalWrapMode", &MultilingualTextConfig::horizontalWrapMode);
    t.Saved("verticalWrapMode", &MultilingualTextConfig::verticalWrapMode);
    t.Saved("textAnchor", &MultilingualTextConfig::textAnchor);
    t.Saved("enableWordWrapping", &MultilingualTextConfig::enableWordWrapping);
    t.Saved("textOverflowModes", &MultilingualTextConfig::textOverflowModes);
    t.Saved("textAlignmentOptions", &MultilingualTextConfig::textAlignmentOptions);
}

void MultilingualTextSetting::Describe(TypeBuilder<MultilingualTextSetting>& t)
{
    t.Name("MultilingualTextSetting").Base<Component>();
    t.Saved("multilingualSettingList", &MultilingualTextSetting::multilingualSettingList);
    t.Method("ApplyData", &MultilingualTextSetting::ApplyData);
    t.Method("RecordCurrentData", &MultilingualTextSetting::RecordCurrentData);
}

static const Registered<MultilingualTextConfig, MultilingualTextSetting> registered;

}
