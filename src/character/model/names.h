#pragma once

#include "entities/names.h"

// The classes of a character's model, for those who only refer to one.

namespace Draxen::Game
{
class AddonModelLoader;
class AddonModelLoadTask;
class AvatarPartModelLoader;
class DecorationModelLoader;
class DecorationModelLoadTask;
class FloatDecorationView;
class FoxPartModelLoader;
class GroupTask;
class HairPartModelLoader;
class InstrumentModelLoader;
class LODMeshInfo;
class LodMeshLoadTask;
class LODView;
class ModelPiece;
class PhysiqueModelLoader;
class RideFlyModelLoader;
class TaskQueuedScheduler;
class VehicleModelLoader;
class WeaponModelLoader;
}
