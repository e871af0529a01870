/*
 * Tells the type system how the fat and slim settings are saved, binding each stored key to a
 * field. The asset holds a list of physiques and each physique a list of types, so all three
 * levels are described and registered together.
 */
#include "character/physique/body_modify_data.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

void BodyModifyData::ModyfiyData::Describe(TypeBuilder<ModyfiyData>& t)
{
    // The strings name the saved data, so their odd spelling must stay even if the C++ names
    // change.
    t.Name("Draxen.Game.BodyModifyData.ModyfiyData");
    t.Saved("ribbonOffset", &ModyfiyData::ribbonOffset);
    t.Saved("addBoneOffset", &ModyfiyData::addBoneOffset);
    t.Saved("colliderScale", &ModyfiyData::colliderScale);
    t.Saved("boneNameList", &ModyfiyData::boneNameList);
    t.Saved("boneScaleList", &ModyfiyData::boneScaleList);
}

void BodyModifyData::AvatarBodyModyfiyData::Describe(TypeBuilder<AvatarBodyModyfiyData>& t)
{
    t.Name("Draxen.Game.BodyModifyData.AvatarBodyModyfiyData");
    t.Saved("physicqueID", &AvatarBodyModyfiyData::physicqueID);
    t.Saved("bodyModifyDataList", &AvatarBodyModyfiyData::bodyModifyDataList);
    t.Saved("colliderFilters", &AvatarBodyModyfiyData::colliderFilters);
}

void BodyModifyData::Describe(TypeBuilder<BodyModifyData>& t)
{
    t.Name("Draxen.Game.BodyModifyData").Base<DataAsset>();
    t.Saved("avatarModifyDataArray", &BodyModifyData::avatarModifyDataArray);
    t.Saved("ribbonNames", &BodyModifyData::ribbonNames);
    t.Saved("addBoneContainNames", &BodyModifyData::addBoneContainNames);
}

// Exists for its constructor, which registers the three types during static initialisation.
static const Registered<BodyModifyData::ModyfiyData, BodyModifyData::AvatarBodyModyfiyData, BodyModifyData> registered;

}
