#pragma once

#include "host/assets/instantiate.h"
#include "host/scene/async_operation.h"

namespace host
{

/// A copy of a template that is made at the start of a later frame.
class InstantiateOperation : public AsyncOperation
{
public:
    InstantiateOperation(GameObject* source, const Instantiation::Placement& placement);

    Ref<GameObject> result() const { return copy; }  // none before it is done
    void Cancel() { isCancelled = true; }            // does nothing once it is done

    static void Describe(TypeBuilder<InstantiateOperation>& t);

private:
    void Finish() override;

    Ref<GameObject> source, copy;
    Instantiation::Placement placement;
    Ref<Transform> parent;
    bool isCancelled = false;
};

Held<InstantiateOperation> InstantiateAsync(GameObject* source, Transform* parent = nullptr);
Held<InstantiateOperation> InstantiateAsync(GameObject* source, Vector3 position, Quaternion rotation,
                                            Transform* parent = nullptr);

}
