#pragma once

#include "core/names.h"
#include "host/object/ref.h"

#include <optional>
#include <vector>

namespace Huawei
{

enum class ObjectState : int {
    RIGHT = 1,
    NONE = 0,
    OBJNULL = -1,
    MESHNULL = -2,
    SUBMESHERROR = -3,
    MATERIALERROR = -4,
    CLONEOBJNOTREADY = -5,
    MESHNOTREADY = -6
};

/// A reflectable object shows reflections; a reflected one is in the acceleration structure (BVH).
enum class GameObjectType : int { None, Reflectable, Reflected, Both };
enum class ReflType : int { None, Mirror, Glass, Water, Metal };

/// The kinds of material that the plug-in can shade.
enum class ShaderType : int {
    NotSet = -2,
    NotAdapt,
    CharacterPBR,
    CharacterSkin,
    ScenePBR,
    Hair,
    EyeBall,
    Eyelash,
    CharacterPBRTransparent,
    HairUltraOpaque,
    WaveGrass,
    SpriteDecalBlendHDR,
    ParticleBlendHDR,
    ParticleAddHDR,
    DiffuseFresnelWithNormal,
    TreeLeaf,
    BlendFresnelWithNormal,
    Standard,
    ScenePBRUnMerge,
    FurShader,
    Beard
};

/// A scene object that the plug-in has, or is to get once it is ready.
struct RTObject {
    Ref<GameObject> obj;
    Ref<Mesh> mesh;
    std::optional<std::vector<Ref<Material>>> materials;  // one for each sub-mesh; none without a renderer
    Ref<Renderer> meshRenderer;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    bool isFace = false, isMainPlayer = false;
    bool objectChanged = true;    // its materials are to be sent
    bool testedReadable = false;  // the mesh has passed once
    ReflType reflType = ReflType::None;
    GameObjectType gameObjectType = GameObjectType::None;

    explicit RTObject(GameObject& object);

    void LookUpMeshAndMaterials();
    ObjectState Validate();
};

}
