/*
 * Keeps the object that a playback has bound to a record, along with the time window in which it
 * is needed, and describes how each kind of record is saved. The base class does the work and asks
 * virtual methods for what differs: `assetType` and `holdsSceneObject` decide what `SetAsset`
 * accepts, and `asset` decides what others get to see. `Dispose` ends the life of both object and
 * record.
 */
#include "cutscene/references/ref_asset.h"

#include "host/animation/animator.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Timeline
{

const Type& RefAsset::assetType() const
{
    return TypeOf<Object>();
}

bool RefAsset::holdsSceneObject() const
{
    // Compares addresses, as there is one `Type` object per class. Kinds derived from
    // `RefGameObject` thus answer true through `assetType`, while `RefSceneObject` and
    // `RefTemplate` override this method instead.
    return &assetType() == &TypeOf<GameObject>();
}

void RefAsset::SetAsset(const Ref<Object>& object)
{
    // The condition covers the whole `&&`: a kind that holds scene objects stores null for
    // anything but a `GameObject`, which also drops what it held before. Other kinds store
    // whatever they are given.
    asset_ = holdsSceneObject() && !object.As<GameObject>() ? nullptr : object;
}

Ref<RefAsset> RefAsset::Clone()
{
    const Ref<RefAsset> copy = Instantiate(this);
    // Set explicitly, so the copy has the record's own name whatever `Instantiate` gives it.
    copy->name = name;
    return copy;
}

void RefAsset::UpdateAssetTime(float load, float unload)
{
    constexpr float withPreparation = 1;  // seconds; what is needed by then isn't worth waiting for
    // The earlier load and the later unload win: a window of 4 to 9 merged with 6 to 12 becomes 4
    // to 12. A load time of 1 or less becomes 0, so the object is created while preparing.
    loadTime = std::min(loadTime, load);
    if (loadTime <= withPreparation) loadTime = 0;
    unloadTime = std::max(unloadTime, unload);
    // A window that ends no later than it starts is no window. With both times at 5, the unload
    // time becomes 0, and the object is kept to the end.
    if (unloadTime <= loadTime) unloadTime = 0;
}

void RefAsset::Dispose()
{
    // The object goes first, because `asset()` reads this record and the next call destroys it.
    // Callers must not touch the record afterwards.
    DestroyNow(asset().Get());
    DestroyNow(this, true);
}

const Type& RefGameObject::assetType() const
{
    return TypeOf<GameObject>();
}

const Type& RefProjectAsset::typeToLoad() const
{
    // `type` is null until `OnEnable` has restored it from the saved bytes, and stays null if that
    // fails; any kind of object is then accepted.
    return subAssetType.type ? *subAssetType.type : TypeOf<Object>();
}

Ref<Object> PlayerAvatar::asset() const
{
    // Falls back to the stored object while there is no clone or the clone has no animator.
    // `asset_` itself still holds the whole clone.
    const auto clone = asset_.As<GameObject>();
    const Ref<Animator> animator = clone ? clone->InChildren<Animator>() : nullptr;
    return animator ? &animator->gameObject() : asset_;
}

void RefAsset::Describe(TypeBuilder<RefAsset>& t)
{
    t.Name("Draxen.Timeline.RefAsset").Base<DataAsset>();
    t.Saved("slot", &RefAsset::slot);
    // Saves the raw member, not `bindType()`, so `None` survives and keeps meaning the default of
    // the record's class.
    t.Saved("bindType", &RefAsset::bindType_);
    t.Saved("bindName", &RefAsset::bindName);
    t.Saved("loadTime", &RefAsset::loadTime);
    t.Saved("unloadTime", &RefAsset::unloadTime);
}

void RefEmptyTransform::Describe(TypeBuilder<RefEmptyTransform>& t)
{
    // `RefGameObject` has no description of its own and isn't registered, so the kinds derived
    // from it name `RefAsset` as their base.
    t.Name("Draxen.Timeline.RefEmptyTransform").Base<RefAsset>();
    t.Saved("position", &RefEmptyTransform::position);
    t.Saved("rotation", &RefEmptyTransform::rotation);
    t.Saved("scale", &RefEmptyTransform::scale);
    t.Saved("m_Asset", &RefEmptyTransform::asset_);
}

void RefInstanceAsset::Describe(TypeBuilder<RefInstanceAsset>& t)
{
    t.Name("Draxen.Timeline.RefInstanceAsset").Base<RefAsset>();
    t.Saved("m_Asset", &RefInstanceAsset::asset_);
}

void RefSceneObject::Describe(TypeBuilder<RefSceneObject>& t)
{
    t.Name("Draxen.Timeline.RefSceneObject").Base<RefAsset>();
    t.Saved("objectPath", &RefSceneObject::objectPath);
    // The base class doesn't describe `asset_`, because the saved name differs between kinds: here
    // "m_go", in `RefTemplate` "m_template", elsewhere "m_Asset".
    t.Saved("m_go", &RefSceneObject::asset_);
}

void RefTemplate::Describe(TypeBuilder<RefTemplate>& t)
{
    t.Name("Draxen.Timeline.RefTemplate").Base<RefAsset>();
    t.Saved("templatePath", &RefTemplate::templatePath);
    t.Saved("m_template", &RefTemplate::asset_);
}

void RefProjectAsset::Describe(TypeBuilder<RefProjectAsset>& t)
{
    t.Name("Draxen.Timeline.RefProjectAsset").Base<RefAsset>();
    t.Saved("assetPath", &RefProjectAsset::assetPath);
    t.Saved("subAssetName", &RefProjectAsset::subAssetName);
    t.Saved("subAssetType", &RefProjectAsset::subAssetType);
    t.Saved("m_Asset", &RefProjectAsset::asset_);
}

void CharacterAvatar::Describe(TypeBuilder<CharacterAvatar>& t)
{
    t.Name("Draxen.Timeline.CharacterAvatar").Base<RefAsset>();
    t.Saved("m_Asset", &CharacterAvatar::asset_);
}

void ModelAvatar::Describe(TypeBuilder<ModelAvatar>& t)
{
    t.Name("Draxen.Timeline.ModelAvatar").Base<RefAsset>();
    t.Saved("isMain", &ModelAvatar::isMain);
    t.Saved("useClothPhysic", &ModelAvatar::useClothPhysic);
    t.Saved("receiveShadows", &ModelAvatar::receiveShadows);
    t.Saved("isHairUtralMode", &ModelAvatar::isHairUtralMode);
    t.Saved("isKeepLayer", &ModelAvatar::isKeepLayer);
    t.Saved("modelID", &ModelAvatar::modelID);
    t.Saved("templateID", &ModelAvatar::templateID);
    t.Saved("isInstantiateMat", &ModelAvatar::isInstantiateMat);
    t.Saved("m_Asset", &ModelAvatar::asset_);
}

void DynamicNpcAvatar::Describe(TypeBuilder<DynamicNpcAvatar>& t)
{
    t.Name("Draxen.Timeline.DynamicNpcAvatar").Base<ModelAvatar>();
}

void NpcAvatar::Describe(TypeBuilder<NpcAvatar>& t)
{
    t.Name("Draxen.Timeline.NpcAvatar").Base<RefAsset>();
    t.Saved("id", &NpcAvatar::id);
    t.Saved("m_Asset", &NpcAvatar::asset_);
}

void PlayerAvatar::Describe(TypeBuilder<PlayerAvatar>& t)
{
    t.Name("Draxen.Timeline.PlayerAvatar").Base<RefAsset>();
    t.Saved("isMain", &PlayerAvatar::isMain);
    t.Saved("m_Asset", &PlayerAvatar::asset_);
}

static const Registered<RefAsset, RefEmptyTransform, RefInstanceAsset, RefSceneObject, RefTemplate, RefProjectAsset,
                        CharacterAvatar, ModelAvatar, DynamicNpcAvatar, NpcAvatar, PlayerAvatar>
    registered;

}
