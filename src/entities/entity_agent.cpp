/*
 * Moves an entity's agent transform and keeps two records of its place in step with it:
 * `serverPos`, with the yaw in `w`, and the array behind `luaArrAccess`. A setter for position or
 * angle rejects infinite or NaN input with a logged error, writes the transform, then calls an
 * overload of `RefreshArrAccess`. The getters prefer the live transform and fall back on
 * `serverPos` when there is no agent.
 */
#include "core/game_log.h"
#include "core/math_util.h"
#include "entities/entity.h"
#include "host/scene/transform.h"
#include "script/lua_arr_access.h"

namespace Draxen::Entites
{

namespace
{

// Slots count from 1, as Lua arrays do, so the yaw lands in slot 4.
enum PositionSlot { X = 1, Y, Z, Yaw };

constexpr std::string_view BAD_POSITION = "The pos Vector3 contains Infinity or NaN value";
constexpr std::string_view BAD_ROTATION = "The rot Quaternion contains Infinity or NaN value";
constexpr std::string_view BAD_ANGLES = "The eulerAngles vector contains Infinity or NaN value";
constexpr std::string_view BAD_SCALE = "The scale Vector3 contains Infinity or NaN value";

// Logs the complaint itself, so a caller only has to return on false, before it has changed any
// state.
template <class T>
bool CheckFinite(const T& value, std::string_view complaint)
{
    if (!Utility::MathUtil::IsInfinityOrNaN(value)) return true;
    GameLog::Error(complaint);
    return false;
}

}

void Entity::SetPositionAgent(Transform* agent)
{
    positionAgent = agent;
}

void Entity::SetAgentPositionAndRotation(Vector3 pos, const Quaternion& rot)
{
    if (!CheckFinite(pos, BAD_POSITION) || !CheckFinite(rot, BAD_ROTATION)) return;
    positionAgent->SetPositionAndRotation(pos, rot);
    RefreshArrAccess(pos, rot.EulerAngles().y);
    materialId = tempMaterialId;
}

void Entity::SetAgentPositionAndRotation(const Vector4& posRot)
{
    if (!positionAgent || !CheckFinite(posRot.XYZ(), BAD_POSITION) || !CheckFinite(posRot.w, BAD_ROTATION)) return;
    // `w` is a yaw in degrees; pitch and roll become zero.
    positionAgent->SetPositionAndRotation(posRot.XYZ(), Quaternion::Euler(0, posRot.w, 0));
    RefreshArrAccess(posRot.XYZ(), Mathx::Repeat(posRot.w, 360));  // much cheaper than reading it back from the rotation
    materialId = tempMaterialId;
}

void Entity::SetAgentPosition(Vector3 pos, bool updateMaterialId)
{
    if (!CheckFinite(pos, BAD_POSITION)) return;
    positionAgent->SetPosition(pos);
    RefreshArrAccess(pos);
    if (updateMaterialId) materialId = tempMaterialId;
}

void Entity::SetAgentRotation(const Quaternion& rot)
{
    if (!CheckFinite(rot, BAD_ROTATION)) return;
    positionAgent->SetLocalRotation(rot);
    RefreshArrAccess(rot.EulerAngles().y);
}

void Entity::SetAgentEulerAngles(float yaw)
{
    SetAgentEulerAngles(Vector3{0, yaw, 0});
}

void Entity::SetAgentEulerAngles(Vector3 eulerAngles)
{
    if (!CheckFinite(eulerAngles, BAD_ANGLES)) return;
    positionAgent->SetEulerAngles(eulerAngles);
    RefreshArrAccess(eulerAngles.y);
}

void Entity::SetAgentLocalScale(Vector3 scale)
{
    if (CheckFinite(scale, BAD_SCALE)) positionAgent->SetLocalScale(scale);
}

void Entity::SetAgentLookAt(Vector3 pos)
{
    if (!positionAgent) return;
    const Vector3 own = positionAgent->position();
    // Taking the agent's own height keeps the turn horizontal: from height 2, a look at (5, 9, 5)
    // aims at (5, 2, 5).
    const Vector3 target{pos.x, own.y, pos.z};
    if (!CheckFinite(target, BAD_POSITION)) return;
    // A target straight above or below equals `own` and gives no direction, so the rotation stays
    // and the current yaw is still published.
    if (target != own) positionAgent->LookAt(target);

    const float yaw = positionAgent->localEulerAngles().y;
    SetServerPosAngle(yaw);
    RefreshArrAccess(yaw);
}

Vector3 Entity::GetPositionVec3() const
{
    return positionAgent ? positionAgent->position() : serverPos.XYZ();
}

Vector4 Entity::GetPositionVec4() const
{
    if (!positionAgent) return serverPos;
    const Vector3 pos = positionAgent->position();
    return {pos.x, pos.y, pos.z, positionAgent->eulerAngles().y};
}

void Entity::RefreshArrAccess(Vector3 pos, float w)
{
    RefreshArrAccess(pos);
    RefreshArrAccess(w);
}

void Entity::RefreshArrAccess(Vector3 pos)
{
    // The old yaw in `w` is kept, and `serverPos` is updated before the array is tested, so it
    // stays current even with no array.
    serverPos = {pos.x, pos.y, pos.z, serverPos.w};
    LuaArrAccess* const array = luaArrAccess.Get();
    if (!array) return;
    array->SetDouble(X, pos.x);
    array->SetDouble(Y, pos.y);
    array->SetDouble(Z, pos.z);
}

void Entity::RefreshArrAccess(float w)
{
    serverPos.w = w;
    if (luaArrAccess) luaArrAccess->SetDouble(Yaw, w);
}

}
