#include "movement/motor/motor_view.h"

#include "entities/movable_entity.h"
#include "host/navigation/nav_agent.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

void MotorView::Init(Entites::MovableEntity* owner)
{
    entity = owner;
}

void MotorView::InitNaviAgent()
{
    // TODO(movement/motor): set the agent up
    navAgent = entity->positionAgent->gameObject().GetComponent<NavAgent>();
}

void MotorView::StopNavigation(bool naviEnd, bool forceEnd, bool isFromLua)
{
    // TODO(movement/motor): end the other kinds of navigation, and leave the main player's to the scripts
    if (entity && entity->isSpaceNav) entity->StopSpaceNavi();
}

void MotorView::SetSpeed(float speed)
{
    speed_ = speed;
    if (navAgent) navAgent->speed = speed;
}

NavHit MotorView::SamplePositionOnNavMesh(Vector3 pos, float maxDist)
{
    NavHit hit;
    NavWorld::FindNearest(pos, maxDist, hit);
    return hit;
}

void MotorView::Describe(TypeBuilder<MotorView>& t)
{
    t.Name("Draxen.Game.MotorView").Base<Shared>();
}

static const Registered<MotorView> registered;

}
