#pragma once

#include "cutscene/references/serializable_type.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::Timeline
{

enum class RefBindingType : int {
    None = 0,
    Static = 1,    // created, and left where it stands
    Dynamic = 2,   // supplied by the scripts
    Retarget = 4,  // created, and moved under the cutscene's root
};

/// What is bound into a timeline, how it is obtained, and for how long. The factories go by the exact class.
class RefAsset : public DataAsset
{
public:
    int slot = 0;  // 1 or more: the scripts are first asked for the object on this slot
    std::string bindName;
    float loadTime = 0, unloadTime = 0;  // seconds of playback; 0: created while preparing, kept to the end

    RefBindingType bindType() const { return bindType_ == RefBindingType::None ? defaultBindType() : bindType_; }
    bool isCreated() const { return bindType() == RefBindingType::Static || bindType() == RefBindingType::Retarget; }

    virtual Ref<Object> asset() const { return asset_; }  // what this playback has created or bound
    void SetAsset(const Ref<Object>& object);
    virtual bool isMainAsset() const { return true; }  // created even when the quality allows no more characters
    virtual const Type& assetType() const;

    template <class Kind>
    Kind* Exactly()
    {
        return Class() == &TypeOf<Kind>() ? static_cast<Kind*>(this) : nullptr;
    }

    Ref<RefAsset> Clone();
    void UpdateAssetTime(float load, float unload);  // merges another time window into its own
    void Dispose();                                  // destroys its object and itself

    static void Describe(TypeBuilder<RefAsset>& t);

protected:
    virtual RefBindingType defaultBindType() const { return RefBindingType::Retarget; }
    virtual bool holdsSceneObject() const;

    RefBindingType bindType_ = RefBindingType::None;
    Ref<Object> asset_;
};

/// The kinds that stand for a scene object.
class RefGameObject : public RefAsset
{
public:
    const Type& assetType() const override;
};

class RefEmptyTransform : public RefGameObject
{
public:
    Vector3 position;
    Quaternion rotation;
    Vector3 scale = Vector3::One;

    static void Describe(TypeBuilder<RefEmptyTransform>& t);
};

/// Nothing is created for it: its object comes from a slot or from the scripts.
class RefInstanceAsset : public RefAsset
{
public:
    static void Describe(TypeBuilder<RefInstanceAsset>& t);
};

class RefSceneObject : public RefAsset
{
public:
    std::string objectPath;  // below "root"

    static void Describe(TypeBuilder<RefSceneObject>& t);

protected:
    RefBindingType defaultBindType() const override { return RefBindingType::Static; }
    bool holdsSceneObject() const override { return true; }
};

/// The template itself is bound, not a copy.
class RefTemplate : public RefAsset
{
public:
    std::string templatePath;

    static void Describe(TypeBuilder<RefTemplate>& t);

protected:
    bool holdsSceneObject() const override { return true; }
};

class RefProjectAsset : public RefAsset
{
public:
    std::string assetPath, subAssetName;
    SerializableType subAssetType;

    const Type& typeToLoad() const;

    static void Describe(TypeBuilder<RefProjectAsset>& t);

protected:
    void OnEnable() override { subAssetType.OnAfterDeserialize(); }
};

/// Nothing is created for it: its object comes from a slot or from the scripts.
class CharacterAvatar : public RefGameObject
{
public:
    static void Describe(TypeBuilder<CharacterAvatar>& t);
};

class ModelAvatar : public RefGameObject
{
public:
    bool isMain = false, useClothPhysic = false, receiveShadows = false, isHairUtralMode = false, isKeepLayer = false;
    std::string modelID;  // a number, or "assets" when `templateID` is a whole path
    std::string templateID;
    bool isInstantiateMat = false;

    bool isMainAsset() const override { return isMain; }

    static void Describe(TypeBuilder<ModelAvatar>& t);
};

/// The scripts make it by its `bindName`.
class DynamicNpcAvatar : public ModelAvatar
{
public:
    static void Describe(TypeBuilder<DynamicNpcAvatar>& t);
};

class NpcAvatar : public RefGameObject
{
public:
    int id = 0;

    static void Describe(TypeBuilder<NpcAvatar>& t);
};

/// A clone of the main player.
class PlayerAvatar : public RefGameObject
{
public:
    bool isMain = true;

    Ref<Object> asset() const override;  // the part of it that has the animator
    bool isMainAsset() const override { return isMain; }

    static void Describe(TypeBuilder<PlayerAvatar>& t);
};

}
