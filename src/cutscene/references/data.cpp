/*
 * Ties the members of `RefInfo` and `Data` to the names they are saved under, and registers both
 * types while the program's static objects are constructed.
 */
#include "cutscene/references/data.h"

#include "host/object/describe.h"

namespace Draxen::Timeline
{

void RefInfo::Describe(TypeBuilder<RefInfo>& t)
{
    // The names are separate strings, so a member can be renamed as long as its string stays.
    // There is no `Base` here: an entry is a plain struct, held by value in `Data::reference`.
    t.Name("Draxen.Timeline.RefInfo");
    t.Saved("isSceneObject", &RefInfo::isSceneObject);
    t.Saved("relativePath", &RefInfo::relativePath);
    t.Saved("component", &RefInfo::component);
    t.Saved("refKey", &RefInfo::refKey);
    t.Saved("refAsset", &RefInfo::refAsset);
}

void Data::Describe(TypeBuilder<Data>& t)
{
    t.Name("Draxen.Timeline.Data").Base<DataAsset>();
    t.Saved("canvasOrder", &Data::canvasOrder);
    t.Saved("serializeTemplate", &Data::serializeTemplate);
    t.Saved("willAnimateCamera", &Data::willAnimateCamera);
    t.Saved("isCameraCutscene", &Data::isCameraCutscene);
    t.Saved("weather", &Data::weather);
    t.Saved("weatherFadeTime", &Data::weatherFadeTime);
    t.Saved("pps", &Data::pps);
    t.Saved("IsUseBrunch", &Data::IsUseBrunch);
    t.Saved("BrunchIndex", &Data::BrunchIndex);
    t.Saved("functionKeys", &Data::functionKeys);
    t.Saved("reference", &Data::reference);
    t.Saved("scenePath", &Data::scenePath);
    t.Saved("preparePivot", &Data::preparePivot);
    t.Saved("updateCameraPosUseRolePos", &Data::updateCameraPosUseRolePos);
}

static const Registered<RefInfo, Data> registered;

}
