#include "host/ui/text/mesh_text.h"

#include "host/object/describe.h"

namespace host
{

void MeshText::OnEnable()
{
    Graphic::OnEnable();
    Show();
}

void MeshText::Show() const
{
    if (!text_.empty()) textShown.Raise(text_, fontAsset);
}

void MeshText::SetText(std::string_view text)
{
    if (text_ == text) return;
    text_ = text;
    if (IsActive()) Show();
}

void MeshText::Describe(TypeBuilder<MeshText>& t)
{
    t.Name("Host.UI.MeshText").Base<Graphic>();
    t.SavedProperty("text", &MeshText::text_, &MeshText::text, &MeshText::SetText);
    t.Saved("font", &MeshText::font);
    t.Saved("fontAsset", &MeshText::fontAsset);
    t.Saved("fontSize", &MeshText::fontSize);
    t.Saved("fontSizeMin", &MeshText::fontSizeMin);
    t.Saved("fontSizeMax", &MeshText::fontSizeMax);
    t.Saved("enableAutoSizing", &MeshText::enableAutoSizing);
    t.Saved("enableWordWrapping", &MeshText::enableWordWrapping);
    t.Saved("richText", &MeshText::richText);
    t.Saved("overflowMode", &MeshText::overflowMode);
    t.Saved("alignment", &MeshText::alignment);
    t.Saved("characterSpacing", &MeshText::characterSpacing);
    t.Saved("lineSpacing", &MeshText::lineSpacing);
}

static const Registered<MeshText> registered;

}
