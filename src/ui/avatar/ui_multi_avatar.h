#pragma once

#include "entities/records/view_info_entity.h"
#include "ui/avatar/ui_avatar.h"

namespace Draxen::GUIs
{

/// Drives the model in one slot of an avatar.
// TODO(ui/avatar): its callbacks, the show mode and rides
class UIMultiAvatarUnit : public Shared
{
public:
    explicit UIMultiAvatarUnit(Ref<Game::ModelView> view) : modelView_(view) {}
    Ref<Game::ModelView> modelView() const { return modelView_; }

    Held<Entites::ViewInfoEntity> curViewInfo = Make<Entites::ViewInfoEntity>();

private:
    Ref<Game::ModelView> modelView_;
};

/// An avatar with further models, in slots below its stage's child "SubModels".
// TODO(ui/avatar): actions of the sub-models, and what else the scripts get
class UIMultiAvatar : public UIAvatar
{
public:
    std::vector<Ref<Transform>> subModels;
    std::vector<Held<UIMultiAvatarUnit>> targets;
    Ref<Transform> modelsTrans;

    void InitSubModels(int count);
    Held<Entites::ViewInfoEntity> GetSubViewInfo(int index) const { return targets.at(static_cast<size_t>(index))->curViewInfo; }
    void SetSubViewInfo(int index, Entites::ViewInfoEntity* viewInfo);

    static void Describe(TypeBuilder<UIMultiAvatar>& t);

protected:
    void OnDestroy() override;
};

}
