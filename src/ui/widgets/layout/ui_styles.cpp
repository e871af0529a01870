/*
 * Applies a state's record to the object: whether it is active, its colour, its picture or its
 * placement. UIStyle::DoRefreshUIStyle calls CheckComponentValid before Apply, which is why the
 * Apply methods use the component without testing for it again. The picture style also registers
 * asset references under its own Id and gives them back when it is destroyed.
 */
#include "ui/widgets/layout/ui_styles.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/image.h"
#include "host/ui/text/text_markup.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"

namespace Draxen
{

static constexpr std::string_view NoRectangle = "({0})结点不存在RectTransform组件，请检测是否添加了正确脚本";

bool UIStyleActive::CheckComponentValid()
{
    return Require(gameObject().rectTransform() != nullptr, NoRectangle);
}

void UIStyleActive::Apply(const UIStyleActiveInfo& info)
{
    // Nothing on the way from UpdateState asks whether the object is active, so a state that hides
    // it can be followed by one that shows it again.
    gameObject().SetActive(info.isActive);
}

bool UIStyleColor::CheckComponentValid()
{
    return Require(gameObject().GetComponent<Graphic>() != nullptr, "({0})结点不存在可更改颜色的组件，请检测是否添加了正确脚本");
}

void UIStyleColor::Apply(const UIStyleColorInfo& info)
{
    // Records hold the digits without the "#", so "FFFFFF" is parsed as "#FFFFFF". Text that can't
    // be parsed gives transparent black, not the previous colour.
    gameObject().GetComponent<Graphic>()->SetColor(Color(TextMarkup::ParseColor("#" + info.color).value_or(Color32{0, 0, 0, 0})));
}

Ref<Object> UIStyleImage::GetCurPic() const
{
    // Reads what the component shows now, not the record of the current state. Image is tried
    // before RawImage, as in Apply, and null means the object has neither.
    if (const Ref<Image> image = gameObject().GetComponent<Image>()) return image->sprite().Get();
    if (const Ref<RawImage> image = gameObject().GetComponent<RawImage>()) return image->texture().Get();
    return nullptr;
}

void UIStyleImage::AddConfig()
{
    UIStyle::AddConfig();
    GameLog::Debug("AddConfig");
}

bool UIStyleImage::CheckComponentValid()
{
    return Require(gameObject().GetComponent<Image>() || gameObject().GetComponent<RawImage>(),
                   "({0})结点不存在Image组件，请检测是否添加了正确脚本");
}

void UIStyleImage::Apply(const UIStyleImageInfo& info)
{
    using Manager::UIManager, Utility::UIUtil;
    if (const Ref<Image> image = gameObject().GetComponent<Image>()) {
        // Both loaders take the same arguments, so the flag only has to pick the function.
        const auto load = info.isAtlas ? &UIUtil::GetAtlasSprite : &UIUtil::GetImageSprite;
        image->SetSprite(load(Id(), info.imageName, info.imageFolder).Get());
    } else if (Require(!info.isAtlas, "RawImage不可防图集中图片")) {
        UIManager& ui = *AppFacade::uiManager;
        // Registered under this style's Id, the same key the destructor uses to remove its
        // references.
        ui.AddAssetRef(UIManager::ImagePath(info.imageFolder, info.imageName), Id());
        gameObject().GetComponent<RawImage>()->SetTexture(ui.LoadTexture(info.imageFolder, info.imageName).Get());
    }
}

UIStyleImage::~UIStyleImage()
{
    // Apply needs the manager for a RawImage, but destruction must also work when there is none.
    if (AppFacade::uiManager) AppFacade::uiManager->RemoveAssetRef(Id());  // also of one that was never shown
}

bool UIStylePos::CheckComponentValid()
{
    return Require(gameObject().rectTransform() != nullptr, NoRectangle);
}

void UIStylePos::Apply(const UIStylePosInfo& info)
{
    info.ApplyTo(*gameObject().rectTransform());
}

void UIStyleActiveInfo::Describe(TypeBuilder<UIStyleActiveInfo>& t)
{
    t.Name("Draxen.UIStyleActiveInfo");
    t.Saved("isActive", &UIStyleActiveInfo::isActive);
}

void UIStyleActive::Describe(TypeBuilder<UIStyleActive>& t)
{
    t.Name("Draxen.UIStyleActive").Base<UIStyleBase>();
    // The list is a member of the UIStyle template, and each style saves it under a key of its
    // own. Changing the key would cut existing saved data off from the list.
    t.Saved("activeConfigList", &UIStyleActive::configs);
}

void UIStyleColorInfo::Describe(TypeBuilder<UIStyleColorInfo>& t)
{
    t.Name("Draxen.UIStyleColorInfo");
    t.Saved("color", &UIStyleColorInfo::color);
}

void UIStyleColor::Describe(TypeBuilder<UIStyleColor>& t)
{
    t.Name("Draxen.UIStyleColor").Base<UIStyleBase>();
    t.Saved("colorConfigList", &UIStyleColor::configs);
}

void UIStyleImageInfo::Describe(TypeBuilder<UIStyleImageInfo>& t)
{
    t.Name("Draxen.UIStyleImageInfo");
    t.Saved("imageFolder", &UIStyleImageInfo::imageFolder);
    t.Saved("imageName", &UIStyleImageInfo::imageName);
    t.Saved("isAtlas", &UIStyleImageInfo::isAtlas);
}

void UIStyleImage::Describe(TypeBuilder<UIStyleImage>& t)
{
    t.Name("Draxen.UIStyleImage").Base<UIStyleBase>();
    t.Saved("imageConfigList", &UIStyleImage::configs);
    t.Method("GetCurPic", &UIStyleImage::GetCurPic);
}

void UIStylePosInfo::Describe(TypeBuilder<UIStylePosInfo>& t)
{
    t.Name("Draxen.UIStylePosInfo");
    // The record adds no fields of its own; they come from SafePlacement.
    DescribeFields(t);
}

void UIStylePos::Describe(TypeBuilder<UIStylePos>& t)
{
    t.Name("Draxen.UIStylePos").Base<UIStyleBase>();
    t.Saved("posConfigList", &UIStylePos::configs);
}

static const Registered<UIStyleActiveInfo, UIStyleActive, UIStyleColorInfo, UIStyleColor, UIStyleImageInfo, UIStyleImage,
                        UIStylePosInfo, UIStylePos>
    registered;

}
