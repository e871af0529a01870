/*
 * Copies the flagged values of a saved record onto the components of one game object, and lists
 * the fields of those records under their names. Each ApplyTo looks up its target component and
 * leaves the object alone if there is none, then writes the values whose flag is set, so the rest
 * keep what the object had. RegionAdjuster::Awake in the header picks the record and calls
 * ApplyTo; the Describe functions and the registration at the end make the record and component
 * types known to the host.
 */
#include "ui/text/region_adjusters.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/text/mesh_text.h"
#include "ui/widgets/labels/ui_text.h"

namespace Draxen
{

// The anchored position comes last because it is measured against the anchors and the pivot.
// Whatever the earlier setters do to the position, the flagged one is what remains.
void MBARectTransData::ApplyTo(GameObject& object) const
{
    RectTransform* const rect = object.rectTransform();
    if (!rect) return;
    if (bSizeDelta) rect->SetSizeDelta(SizeDelta);
    if (bAnchorMin) rect->SetAnchorMin(AnchorMin);
    if (bAnchorMax) rect->SetAnchorMax(AnchorMax);
    if (bPivot) rect->SetPivot(Pivot);
    if (bScale) rect->SetLocalScale(Scale);
    if (bAnchoredPosition) rect->SetAnchoredPosition(AnchoredPosition);
}

// Works on two components: font settings go to the Text, rolling settings to a UIText on the same
// object. An object with just a plain Text gets the first part and skips the second.
void MBATextData::ApplyTo(GameObject& object) const
{
    const Ref<Text> text = object.GetComponent<Text>();
    if (!text) return;
    if (bFontSize) text->SetFontSize(FontSize);
    if (bHorizontalOverflow) text->SetHorizontalOverflow(HorizontalOverflow);
    if (bVerticalOverflow) text->SetVerticalOverflow(VerticalOverflow);
    if (bLineSpacing) text->SetLineSpacing(LineSpacing);
    if (bAlignment) text->SetAlignment(Alignment);

    // A RichText is found as a Text above but not as a UIText here, since it is described with
    // Text as its base. It takes the font settings and no rolling.
    const Ref<UIText> rolling = object.GetComponent<UIText>();
    // Without bAutoRoll the speed and the per-frame mode are ignored, even when their own flags
    // are set.
    if (!bAutoRoll || !rolling) return;
    // The fields are stored before the switch at the end, so whatever that call reads is already
    // the new value.
    rolling->autoRoll = AutoRoll;
    if (bRollSpeed) rolling->rollSpeed = RollSpeed;
    if (bRollFrameUpdate) rolling->updateRollPerFrame = RollFrameUpdate;
    AutoRoll ? rolling->EnableAutoRoll() : rolling->DisableAutoRoll();  // the text may be enabled already
}

// Writes the fields directly instead of through setters. Sizes are whole numbers in the record and
// floats in the component, hence the casts.
void MBAMeshTextData::ApplyTo(GameObject& object) const
{
    const Ref<MeshText> text = object.GetComponent<MeshText>();
    if (!text) return;
    if (bFontSize) text->fontSize = static_cast<float>(FontSize);
    if (bEnableWordWrapping) text->enableWordWrapping = EnableWordWrapping;
    if (bOverflowMode) text->overflowMode = OverflowMode;
    if (bFontSizeMin) text->fontSizeMin = static_cast<float>(FontSizeMin);
    if (bFontSizeMax) text->fontSizeMax = static_cast<float>(FontSizeMax);
    if (bLineSpacing) text->lineSpacing = LineSpacing;
}

// A value is listed together with its flag, because ApplyTo ignores a value whose flag is false. A
// new value needs its flag, both entries here and a line in ApplyTo.
void MBARectTransData::Describe(TypeBuilder<MBARectTransData>& t)
{
    t.Name("MBARectTransData");
    t.Saved("key", &MBARectTransData::key);
    t.Saved("bAnchoredPosition", &MBARectTransData::bAnchoredPosition);
    t.Saved("AnchoredPosition", &MBARectTransData::AnchoredPosition);
    t.Saved("bSizeDelta", &MBARectTransData::bSizeDelta);
    t.Saved("SizeDelta", &MBARectTransData::SizeDelta);
    t.Saved("bAnchorMin", &MBARectTransData::bAnchorMin);
    t.Saved("AnchorMin", &MBARectTransData::AnchorMin);
    t.Saved("bAnchorMax", &MBARectTransData::bAnchorMax);
    t.Saved("AnchorMax", &MBARectTransData::AnchorMax);
    t.Saved("bScale", &MBARectTransData::bScale);
    t.Saved("Scale", &MBARectTransData::Scale);
    t.Saved("bPivot", &MBARectTransData::bPivot);
    t.Saved("Pivot", &MBARectTransData::Pivot);
}

void MBATextData::Describe(TypeBuilder<MBATextData>& t)
{
    t.Name("MBATextData");
    t.Saved("key", &MBATextData::key);
    t.Saved("bFontSize", &MBATextData::bFontSize);
    t.Saved("FontSize", &MBATextData::FontSize);
    t.Saved("bHorizontalOverflow", &MBATextData::bHorizontalOverflow);
    t.Saved("HorizontalOverflow", &MBATextData::HorizontalOverflow);
    t.Saved("bVerticalOverflow", &MBATextData::bVerticalOverflow);
    t.Saved("VerticalOverflow", &MBATextData::VerticalOverflow);
    t.Saved("bLineSpacing", &MBATextData::bLineSpacing);
    t.Saved("LineSpacing", &MBATextData::LineSpacing);
    t.Saved("bAutoRoll", &MBATextData::bAutoRoll);
    t.Saved("AutoRoll", &MBATextData::AutoRoll);
    t.Saved("bRollSpeed", &MBATextData::bRollSpeed);
    t.Saved("RollSpeed", &MBATextData::RollSpeed);
    t.Saved("bRollFrameUpdate", &MBATextData::bRollFrameUpdate);
    t.Saved("RollFrameUpdate", &MBATextData::RollFrameUpdate);
    t.Saved("bAlignment", &MBATextData::bAlignment);
    t.Saved("Alignment", &MBATextData::Alignment);
}

void MBAMeshTextData::Describe(TypeBuilder<MBAMeshTextData>& t)
{
    t.Name("MBAMeshTextData");
    t.Saved("key", &MBAMeshTextData::key);
    t.Saved("bFontSize", &MBAMeshTextData::bFontSize);
    t.Saved("FontSize", &MBAMeshTextData::FontSize);
    t.Saved("bEnableWordWrapping", &MBAMeshTextData::bEnableWordWrapping);
    t.Saved("EnableWordWrapping", &MBAMeshTextData::EnableWordWrapping);
    t.Saved("bOverflowMode", &MBAMeshTextData::bOverflowMode);
    t.Saved("OverflowMode", &MBAMeshTextData::OverflowMode);
    t.Saved("bFontSizeMin", &MBAMeshTextData::bFontSizeMin);
    t.Saved("FontSizeMin", &MBAMeshTextData::FontSizeMin);
    t.Saved("bFontSizeMax", &MBAMeshTextData::bFontSizeMax);
    t.Saved("FontSizeMax", &MBAMeshTextData::FontSizeMax);
    t.Saved("bLineSpacing", &MBAMeshTextData::bLineSpacing);
    t.Saved("LineSpacing", &MBAMeshTextData::LineSpacing);
}

// The described base is Component; the RegionAdjuster template in between isn't mentioned. The
// list of records is inherited from that template, so it has to be listed here for each component.
void MultBranchesAdjustRectTrans::Describe(TypeBuilder<MultBranchesAdjustRectTrans>& t)
{
    t.Name("MultBranchesAdjustRectTrans").Base<Component>();
    // The order of the records matters, as Awake stops at the first one that fits.
    t.Saved("SerializeDatas", &MultBranchesAdjustRectTrans::SerializeDatas);
}

void MultBranchesAdjustText::Describe(TypeBuilder<MultBranchesAdjustText>& t)
{
    t.Name("MultBranchesAdjustText").Base<Component>();
    t.Saved("SerializeDatas", &MultBranchesAdjustText::SerializeDatas);
}

void MultBranchesAdjustMeshText::Describe(TypeBuilder<MultBranchesAdjustMeshText>& t)
{
    t.Name("MultBranchesAdjustMeshText").Base<Component>();
    t.Saved("SerializeDatas", &MultBranchesAdjustMeshText::SerializeDatas);
}

// Built during static initialisation, before any code of this namespace needs to call it. Being
// static, the name can recur in other source files without a clash.
static const Registered<MBARectTransData, MBATextData, MBAMeshTextData, MultBranchesAdjustRectTrans, MultBranchesAdjustText,
                        MultBranchesAdjustMeshText>
    registered;

}
