/*
 * Holds one camera shot as four curves and samples, edits and saves them together. Reading gathers
 * the values of all four at one time into a TimeInfo, while key edits pick a curve by its type.
 * Position keys get extra care: removing one redraws the path, and moving the one in the tangent
 * dialog carries editedTime along.
 */
#include "tools/camera_tool/cut_scene.h"

#include "host/object/json.h"
#include "host/scene/time.h"
#include "tools/camera_tool/utils.h"

namespace Draxen::PCCameraTool
{

// In the order of curves(), since ToJson and FromJson pair names with curves by index.
static constexpr std::string_view curveNames[] = {"positionCurve", "quaternionCurve", "fovCurve", "dofCurve"};

CutScene::CutScene() : GUID(Clock::UtcNow()) {}

float CutScene::lenght() const
{
    float length = 0;
    for (const CurveBase* curve : curves()) length = std::max(length, curve->GetLenght());
    return length;
}

TimeInfo CutScene::GetTimeInfo(float time) const
{
    return {.time = time,
            .pos = positionCurve.GetPosition(time, samplingType),
            .quaternion = angleCurve.GetAngle(time),
            .fov = fovCurve.GetFOV(time),
            .dofInfo = dofCurve.GetDOF(time),
            .isKey = std::ranges::any_of(curves(), [time](const CurveBase* curve) { return curve->IsKeyFram(time); })};
}

std::vector<KeyInfo> CutScene::GetKeyFramInRange(float startTime, float endTime) const
{
    std::vector<KeyInfo> keys;
    for (const CurveBase* curve : curves()) {
        for (const float time : curve->GetKeyTimes(startTime, endTime)) keys.push_back({time, curve->type()});
    }
    return keys;
}

CurveBase& CutScene::GetCurve(EKeyFramType type)
{
    for (CurveBase* curve : curves()) {
        if (curve->type() == type) return *curve;
    }
    // An unknown type ends up here too, which is why RemoveKey compares type() before it deletes
    // anything.
    return positionCurve;
}

void CutScene::SetTimeInfo(float time, const TimeInfo& info)
{
    SetDOF(time, info.dofInfo);
    SetPos(time, info.pos);
    SetFOV(time, info.fov);
    SetAngle(time, info.quaternion.EulerAngles());
}

void CutScene::RemoveKey(float time, EKeyFramType type)
{
    if (CurveBase& curve = GetCurve(type); curve.type() == type) curve.RemoveKey(time);
    if (type == EKeyFramType::Position) Utils::RefreshPath(this, samplingType);
}

bool CutScene::MoveKeys(std::span<const KeyMove> moves)
{
    // The moves are tried on copies, and the shot takes these over only once each curve has
    // accepted its own, so a refusal by the last curve leaves the first untouched.
    std::vector<CurveBase> changed;
    for (const CurveBase* curve : curves()) {
        std::vector<CurveBase::Move> own;
        for (const auto& [key, newTime] : moves) {
            if (key.keyFramType == curve->type()) own.push_back({key.time, std::max(newTime, 0.0f)});
        }
        if (!changed.emplace_back(*curve).MoveKeys(own)) return false;
    }
    for (CurveBase& curve : changed) GetCurve(curve.type()) = std::move(curve);
    // The KeyInfo built here has the default type, Position, so no other key can match. With
    // editedTime 2.0, a move from 2.03 to -1 matches within the tolerance of 0.05 and sets
    // editedTime to 0.
    const auto edited = std::ranges::find_if(moves, [this](const KeyMove& move) { return move.key.Matches({editedTime}); });
    if (edited != moves.end()) editedTime = std::max(edited->newTime, 0.0f);
    return true;
}

Json CutScene::ToJson() const
{
    Json json = Json::Object({{"Name", Name}, {"GUID", GUID}});
    for (size_t i = 0; const CurveBase* curve : curves()) json.Set(curveNames[i++], curve->ToJson());
    json.Set("samplingType", static_cast<int>(samplingType));
    json.Set("enableHandheld", enableHandheld);
    return json;
}

void CutScene::FromJson(const Json& json)
{
    Name = json["Name"].AsText();
    GUID = json["GUID"].AsLong();
    samplingType = static_cast<ESamplingType>(json["samplingType"].AsInt());
    for (size_t i = 0; CurveBase * curve : curves()) curve->FromJson(json[curveNames[i++]]);
    // JSON without this entry leaves the flag as it was.
    if (const Json* handheld = json.Find("enableHandheld")) enableHandheld = handheld->AsBool();
}

}
