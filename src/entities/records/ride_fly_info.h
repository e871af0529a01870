#pragma once

#include "core/containers/rare.h"
#include "entities/records/hang_data.h"

#include <optional>
#include <vector>

namespace Draxen::Entites
{

/// One extra rider of a stack.
struct StackRideInfo {
    int modelId = 0, modelSubId = 0;
    float modelScale = 0;
    std::string animator;
    Vector3 offset;
    std::string mountBone;
};

/// The riders stacked on a mount, and how the stack sways.
struct StackRideListInfo {
    std::vector<StackRideInfo> infoList;
    float inertia = 2;
    float reboundVelocity = 1, reboundAcc = 80;
    float dampingTime = 5;
    float fps = 60;
    float heigthDumpingTime = 1, heightInertia = 0.4f;
    Vector3 direct{0, -1, 0};
};

/// A mount or wings.
struct RideFlyInfo {
    int modelId = 0, modelSubId = 0;
    float modelScale = 1;
    std::string animator;
    bool reverse = false;
    bool noStartAnim = false;
    bool isWing = false;
    bool showInUI = false;
    bool specialStartAnim = false;
    bool forbidAnim = false;
    bool hideOwnerModel = false;
    std::optional<HangData> hangData;
    std::optional<StackRideListInfo> stackRideInfo;

    bool isStackRide() const { return stackRideInfo.has_value(); }

    void Inflate();  // the stack comes from the general shared array

    /// Unlike an assignment it takes only the riders of a stack: `dest` keeps its own sway, or gets the default one.
    static void DeepCopy(Rare<RideFlyInfo>& dest, const Rare<RideFlyInfo>& src);

private:
    void InflateStack();
};

}
