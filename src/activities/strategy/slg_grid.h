#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"
#include "world/streaming/i_async_handler.h"

namespace Draxen::Slg
{

/// Something on the strategy map that has a scene object while it is in view, and the state of loading that object.
class SlgGrid : public Shared, public JobStream::IAsyncHandler
{
public:
    using AsyncState = JobStream::AsyncState;
    using IAsyncHandler::state;

    Ref<GameObject> obj;

    void OnAssetLoadStart() final { Enter(AsyncState::AS_LOAD_ASSET); }
    void OnAssetLoadDone(GameObject*) final { Enter(AsyncState::AS_INSTANTIATE); }
    void OnAssetLoadFailed(GameObject*) final { Enter(AsyncState::AS_INIT); }
    void OnInstantiateStart(int instId) final { Enter(AsyncState::AS_INSTANTIATE, instId); }
    void OnInstantiateFailed(GameObject*) final { Enter(AsyncState::AS_INIT); }
    void OnCanceled() final { Enter(AsyncState::AS_CANCELED); }
    void OnInstantiateDone(GameObject* instance) final;
    void OnObjRebycle();

protected:
    explicit SlgGrid(int resId) : IAsyncHandler(resId) {}  // 0: it never has an object
    virtual void Place(Transform& object) const = 0;

private:
    void Enter(AsyncState state, int instId = 0);  // the tasks of the state before are over
};

/// What stands on a cell.
class SlgGridItem : public SlgGrid
{
public:
    SlgGridItem(int resId, Vector3 position, float rotAngle)
        : SlgGrid(resId), position(position), rotation(Quaternion::Euler(0, rotAngle, 0))
    {}

private:
    void Place(Transform& object) const override;

    const Vector3 position;
    const Quaternion rotation;
};

/// Shows to which camp a cell belongs.
class SlgGridCampEffect : public SlgGrid
{
public:
    SlgGridCampEffect(int resId, Vector3 position) : SlgGrid(resId), position(position) {}

    Vector3 position;

private:
    void Place(Transform& object) const override;
};

/// A line on the ground. Its template starts at its origin and is one unit long, forwards.
class SlgMoveLine : public SlgGrid
{
public:
    SlgMoveLine(int resId, Vector3 fromPos, Vector3 toPos) : SlgGrid(resId), fromPos(fromPos), toPos(toPos) {}

    void UpdateDirAndLength() const;

    Vector3 fromPos, toPos;

private:
    void Place(Transform& object) const override;
};
using SlgDetailMoveLine = SlgMoveLine;  // a leg of the chosen unit's path
using SlgSimpleMoveLine = SlgMoveLine;  // recorded by the scripts under a key

/// Templates may carry it; it does nothing.
class SlgGizmo : public Component
{
public:
    static void Describe(TypeBuilder<SlgGizmo>& t);
};

}
