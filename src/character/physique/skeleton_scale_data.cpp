/*
 * Registers the proportions asset and its entry type with the object system, field by field, so
 * that saved data can fill them.
 */
#include "character/physique/skeleton_scale_data.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

void SkeletonScaleData::PhysiqueScaleData::Describe(TypeBuilder<PhysiqueScaleData>& t)
{
    t.Name("Draxen.Game.SkeletonScaleData.PhysiqueScaleData");
    // The name list and the scale list are saved separately, and nothing here checks that their
    // lengths agree; SkeletonScaleComp::Init copes with a difference.
    t.Saved("physiqueId", &PhysiqueScaleData::physiqueId);
    t.Saved("scaleBone", &PhysiqueScaleData::scaleBone);
    t.Saved("scaleValue", &PhysiqueScaleData::scaleValue);
    t.Saved("rootYOffset", &PhysiqueScaleData::rootYOffset);
}

void SkeletonScaleData::Describe(TypeBuilder<SkeletonScaleData>& t)
{
    t.Name("Draxen.Game.SkeletonScaleData").Base<DataAsset>();
    t.Saved("scaleDatas", &SkeletonScaleData::scaleDatas);
    t.Saved("enableScale", &SkeletonScaleData::enableScale);
}

static const Registered<SkeletonScaleData::PhysiqueScaleData, SkeletonScaleData> registered;

}
