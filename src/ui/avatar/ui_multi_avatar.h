/*
 * Declares the further characters of an avatar's stage and the avatar that owns them; a unit holds
 * one slot's model view and load state, and the avatar finds units by index.
 */
#pragma once

#include "ui/avatar/ui_avatar.h"

namespace Draxen::GUIs
{

/// One further character on an avatar's stage.
class UIMultiAvatarUnit : public Shared, public Game::IRideChange
{
public:
    UIMultiAvatarUnit();
    ~UIMultiAvatarUnit() override;

    void Init(int index, UIAvatar* owner, Transform* modelTranform);
    void Show(Entites::ViewInfoEntity* viewInfo);
    void SetMultiModelshowModel(bool value);
    void Destroy();  // the character; the slot stays
    void OnRideChange(bool isEnd) override;

    Ref<Transform> model() const { return model_; }
    Ref<Game::ModelView> modelView() const { return modelView_; }

    Held<Entites::ViewInfoEntity> curViewInfo;
    // False from a Show with a view info until the model view reports that it has finished.
    bool isModelReady = false;
    // As found by the last SetMultiModelshowModel; a model change does not refresh it.
    std::vector<Ref<SkinnedMeshRenderer>> skinMeshArray;
    Callback<void()> actionSkeletonLoaded, actionModelLoaded;

    static void Describe(TypeBuilder<UIMultiAvatarUnit>& t);

private:
    void onModelLoaded();
    void OnSkeletonLoaded();

    Ref<Transform> model_;
    Ref<Game::ModelView> modelView_;
    Ref<UIAvatar> owner;
    // Tells the owner which slot's foot offset is wanted.
    int index = 0;
};

/// An avatar with a row of further characters under the stage's "SubModels". An index without a slot throws.
class UIMultiAvatar : public UIAvatar
{
public:
    // InitSubModels replaces this default with its own count.
    int subModelCount = 3;
    std::vector<Ref<Transform>> subModels;
    std::vector<Held<UIMultiAvatarUnit>> targets;
    Ref<Transform> modelsTrans;

    void InitSubModels(int count);
    Held<Entites::ViewInfoEntity> GetSubViewInfo(int index) const;
    void SetSubViewInfo(int index, Entites::ViewInfoEntity* viewInfo);
    void PlaySubModelAction(int index, std::string_view path, std::string_view actionName, bool quitLoop, bool forceLoop);
    void DestroyTargetModel(int index);

    static void Describe(TypeBuilder<UIMultiAvatar>& t);

private:
    Held<UIMultiAvatarUnit> Target(int index) const;
};

}
