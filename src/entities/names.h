/*
 * Declares entity and view classes without defining them. That is enough for pointers and
 * references; code that calls their members, derives from them or needs their size must include
 * the full header.
 */
#pragma once

#include "core/names.h"

// The classes of entities, for those who only refer to one.

namespace Draxen::Entites
{
class CombatEntity;
class EffectItemInfo;
class Entity;
class EntityBase;
class EntityMainPlayer;
class EntityPlayer;
class EntitySprite;
class EntityVehicle;
class MainPlayerConfig;
class MovableEntity;
class ViewInfoEntity;
}

namespace Draxen::Game
{
class AnimatorEventView;
class AnimatorView;
class EffectGenerator;
class LODView;
class ModelView;
class MotorView;
class PlayerMotorView;
class ShaderView;
class SkeletonView;

class BoxTrigger;
class CapsuleTrigger;
class SphereTrigger;
class TriggerBase;
}
