/*
 * Puts off a copy until the operation finishes. `InstantiateAsync` stores source and placement in
 * a started operation, and `Finish` makes the copy if both still allow it.
 */
#include "host/assets/instantiate_operation.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

// The placement holds a bare pointer to the parent, so a `Ref` beside it tells later whether the
// parent still lives.
InstantiateOperation::InstantiateOperation(GameObject* source, const Instantiation::Placement& placement)
    : source(source), placement(placement), parent(placement.parent)
{}

void InstantiateOperation::Finish()
{
    // A parent that has gone meanwhile means no copy at all, not one at the root. Where no parent
    // was asked for, only the source counts. `result` stays empty in these cases.
    if (isCancelled || !source || (placement.parent && !parent)) return;
    copy = Instantiation::Copy(*source, placement).As<GameObject>();
}

Held<InstantiateOperation> InstantiateAsync(GameObject* source, Transform* parent)
{
    return AsyncOperation::Start<InstantiateOperation>(source, Instantiation::Placement{parent});
}

Held<InstantiateOperation> InstantiateAsync(GameObject* source, Vector3 position, Quaternion rotation, Transform* parent)
{
    const Instantiation::Placement placement{parent, Instantiation::Keep::Given, position, rotation};
    return AsyncOperation::Start<InstantiateOperation>(source, placement);
}

void InstantiateOperation::Describe(TypeBuilder<InstantiateOperation>& t)
{
    t.Name("Host.InstantiateOperation").Base<AsyncOperation>();
    t.Property("result", &InstantiateOperation::result, nullptr);
    t.Method("Cancel", &InstantiateOperation::Cancel);
}

static const Registered<InstantiateOperation> registered;

}
