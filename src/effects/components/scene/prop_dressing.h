#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"

// Components that each set one or two values on the renderers of a prop.

namespace Draxen
{

/// Picks a quarter of the atlas for the renderers below it.
class GrassUVoffset : public DZ::Core::DZBehaviour
{
public:
    float uvOffset = 0;  // 1 to 4, row by row

    static void Describe(TypeBuilder<GrassUVoffset>& t);

protected:
    void Start() override;
};

/// How much shadow lies on the renderers of a tree.
class TreeShadow : public Component
{
public:
    float attachShadowMask = 1;  // -1 stands for 1

    static void Describe(TypeBuilder<TreeShadow>& t);

protected:
    void Start() override;
    void OnWillRenderObject() override;
};

/// Tells the shared materials of a cloud's particles where it dissolves.
class CloudDissolve : public Component
{
public:
    void UpdatePos(Vector3 pos);

    Vector3 Pos;  // -1 to 1 along each axis

    static void Describe(TypeBuilder<CloudDissolve>& t);

protected:
    void Start() override;

private:
    std::vector<Ref<ParticleRenderer>> renderers;
};

/// Keeps the mesh beside it from being culled, for all who share that mesh.
class BoundingBoxChange : public Component
{
public:
    static void Describe(TypeBuilder<BoundingBoxChange>& t);

protected:
    void Awake() override;
};

/// The drawing order of a renderer in the scene.
class PeltoSortingSceneObject : public Component
{
public:
    void SetSortingOrder(int index);
    void UpdateSortingOrder();

    int sortIndex = 0;
    Ref<Renderer> r;  // the one on the same object, unless another is set

    static void Describe(TypeBuilder<PeltoSortingSceneObject>& t);

protected:
    void Awake() override;
};

}
