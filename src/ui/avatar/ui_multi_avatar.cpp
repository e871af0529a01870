#include "ui/avatar/ui_multi_avatar.h"

#include "app/const/layer_define.h"
#include "character/model/model_view.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::GUIs
{

void UIMultiAvatar::InitSubModels(int count)
{
    subModels.clear();
    targets.clear();
    modelsTrans = modelRoot()->Find("SubModels");
    for (int i = 0; i < count; ++i) {
        const Ref<GameObject> slot = GameObject::Create(Format("SubModel{0}", i));
        slot->transform().SetParent(modelsTrans.Get(), false);
        slot->layer = LayerDefine::LAYER_UI_3D_MODEL;
        subModels.push_back(&slot->transform());
        targets.push_back(Make<UIMultiAvatarUnit>(CreateModelView(slot->transform())));
    }
}

void UIMultiAvatar::SetSubViewInfo(int index, Entites::ViewInfoEntity* viewInfo)
{
    UIMultiAvatarUnit& unit = *targets.at(static_cast<size_t>(index));
    unit.modelView()->ChangeModel(viewInfo);
    unit.curViewInfo = viewInfo;
}

void UIMultiAvatar::OnDestroy()
{
    for (const Held<UIMultiAvatarUnit>& unit : targets) {
        if (unit->modelView()) unit->modelView()->DestroyAllModel(true);
    }
    UIAvatar::OnDestroy();
}

void UIMultiAvatar::Describe(TypeBuilder<UIMultiAvatar>& t)
{
    t.Name("Host.UI.UIMultiAvatar").Base<UIAvatar>();
}

static const Registered<UIMultiAvatar> registered;

}
