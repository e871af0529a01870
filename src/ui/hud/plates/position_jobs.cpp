/*
 * Places the plates on the screen in three steps per frame, using rows that stand for the plates.
 * The first copies world positions from the plates into their rows, the second projects the rows
 * in a job, and the third hands the results back to the plates. The frame number stamped on a row
 * in the first step decides whether the other two take it up. Nothing runs while the rows are
 * switched off, or without a manager or plates.
 */
#include "ui/hud/plates/position_jobs.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/jobs/frame_system.h"
#include "host/jobs/jobs.h"
#include "host/scene/time.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "ui/hud/world_to_ui.h"

namespace Draxen::TopLogos
{

namespace
{

/// One of the three steps that place the plates ahead of the manager's late update.
class PositionStep : public FrameSystem
{
public:
    // Position is 101 and Output 102, so the steps follow each other at the same point of the
    // frame.
    enum Order { Input = 100, Position, Output };

    explicit PositionStep(Order order) : FrameSystem(FramePoint::BeforeLateUpdate, order) {}

    void OnUpdate() final
    {
        if (TopLogoManager::enableEcs && AppFacade::toplogoManager && TopLogoManager::toplogoSet.count() > 0)
            Run(*AppFacade::toplogoManager);
    }

protected:
    virtual void Run(TopLogoManager& manager) = 0;

    // Finds each row's plate through the set and slot in its config, and skips rows whose slot is
    // empty.
    template <class F>
    static void ForEachPlate(F&& visit)
    {
        EntityQuery::Of<ToplogoBaseConfig, ToplogoUpdatePositionData>().EachBlock([&](EntityBlock& block) {
            const auto configs = block.Column<ToplogoBaseConfig>();
            const auto rows = block.Column<ToplogoUpdatePositionData>();
            for (size_t i = 0; i < rows.size(); ++i) {
                if (TopLogo* const plate = TopLogoManager::toplogoSet.At({configs[i].index1, configs[i].index2}))
                    visit(*plate, rows[i]);
            }
        });
    }
};

class ToplogoUpdatePositionInputSystem : public PositionStep
{
public:
    ToplogoUpdatePositionInputSystem() : PositionStep(Input) {}

private:
    void Run(TopLogoManager& manager) override
    {
        manager.MarkNeedUpdateInCurTick();
        ForEachPlate([](TopLogo& plate, ToplogoUpdatePositionData& data) {
            // A plate that isn't due this frame leaves its row with an older stamp, and so the
            // later steps pass it over.
            if (plate.updateTick != Time::frameCount) return;
            data.pos = plate.GetUpdataToplogoPositionInputPos();
            data.updateTick = plate.updateTick;
        });
    }
};

// Holds copies of the matrix, the player's position and the settings, so the blocks are computed
// without reaching into the manager or the plates.
struct PositionJob {
    Matrix4 matrix;
    Vector3 playerPos;
    bool inCutscene;
    DistanceConfig distances;
    int timeTick;

    void operator()(EntityBlock& block) const
    {
        const auto configs = block.Column<ToplogoBaseConfig>();
        const auto states = block.Column<ToplogoVibisleStatusData>();
        const auto rows = block.Column<ToplogoUpdatePositionData>();
        for (size_t i = 0; i < rows.size(); ++i) {
            if (rows[i].updateTick == timeTick) Project(configs[i], states[i], rows[i]);
        }
    }

    void Project(const ToplogoBaseConfig& config, ToplogoVibisleStatusData status, ToplogoUpdatePositionData& data) const
    {
        // Stays 0 if the plate is hidden, missing or occluded, or if ScaleAt gives no scale;
        // outputUiPos then keeps its old value.
        data.outputScale = 0;
        if (!status.visible || status.missing || status.occlusion) return;
        const Hud::UiPoint point(matrix, data.pos);
        // In a cutscene the depth of the projected point stands in for the distance to the player.
        data.dis2Player = inCutscene ? point.depth : Vector3::Distance(data.pos, playerPos);
        if (const auto scale = distances.ScaleAt(point.depth, data.dis2Player, config.visibleInFar, config.forceHideDis)) {
            data.outputScale = *scale;
            data.outputUiPos = point.position;
        }
    }
};

class ToplogoUpdatePositionSystem : public PositionStep
{
public:
    ToplogoUpdatePositionSystem() : PositionStep(Position) {}

private:
    void Run(TopLogoManager& manager) override
    {
        const auto me = AppFacade::me();
        if (!me || !me->positionAgent) return;
        // Comes before the job is built, because the job takes a copy of the matrix.
        manager.UpdateWorldToUIMatrix();
        const PositionJob job{manager.worldToUIMatrix(), me->positionAgent->position(), TopLogoManager::inCutscene,
                              TopLogoManager::distances(), Time::frameCount};
        // Waits for all blocks, so the output step reads finished rows.
        Jobs::ScheduleBlocks(EntityQuery::Of<ToplogoBaseConfig, ToplogoVibisleStatusData, ToplogoUpdatePositionData>(), job)
            .Complete();
    }
};

class ToplogoUpdatePositionOutputSystem : public PositionStep
{
public:
    ToplogoUpdatePositionOutputSystem() : PositionStep(Output) {}

private:
    void Run(TopLogoManager& manager) override
    {
        ForEachPlate([&](TopLogo& plate, const ToplogoUpdatePositionData& data) {
            if (data.updateTick == Time::frameCount) plate.OnGetUpdateToplogoPositionOutputData(data, manager.worldToUIMatrix());
        });
        manager.LateUpdateMarked();  // after the walk: it calls the scripts, which may make and destroy rows
    }
};

const FrameSystems::Registered<ToplogoUpdatePositionInputSystem> input;
const FrameSystems::Registered<ToplogoUpdatePositionSystem> position;
const FrameSystems::Registered<ToplogoUpdatePositionOutputSystem> output;

}

}
