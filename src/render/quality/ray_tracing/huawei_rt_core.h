#pragma once

#include "core/containers/ordered_map.h"
#include "core/singleton_mono.h"
#include "host/maths/values.h"

#include <memory>

namespace Huawei
{

struct RTObject;

/// Mirrors a part of the scene into a plug-in that traces its reflections. Two of these components share all state: the
/// singleton follows the scenes and puts the other on the main camera, which sends what has changed after each picture.
class HuaweiRTCore : public Draxen::Utility::TSingletonMono<HuaweiRTCore>
{
public:
    // ---- Set by other rooms
    static inline bool enterCloseShot = false, enterPhotographMode = false;
    static inline bool sceneLoadFinish = false;   // the plug-in's copy of the scene is to be made again
    static inline bool needRefreshFace = false;   // a face has new merged textures
    static inline bool skinColorChanged = false;  // the last change of a skin colour was a large one
    static inline bool weatherChanged = false;    // a fade of the weather has ended

    // ---- Switches
    static void RefreshEnableRTForServer();
    static void SetEnableRTForLua(bool enableRT);  // the player's choice; ignored outside the listed scenes
    static bool IsSupportRT();
    static bool EnableRTFinalState() { return enableRTForLua && IsSupportRT(); }
    static bool IsInRTScene();
    static const std::string& GetCurrentScene();

    // ---- Objects
    static void OnGameObjectCreate(GameObject* object);
    static void OnGameObjectCreateNoClear(GameObject* object);  // leaves it to the next pass
    static void OnGameObjectDelete(GameObject* object);
    static void ReInitAllObjects(bool containMainplayer);
    static void InitRTObjectsInScene();  // only those that the scene's lists name
    static void ClearAllObjects();

    static void Describe(TypeBuilder<HuaweiRTCore>& t);

protected:
    void Start() override;
    void Update() override;
    void OnPostRender() override;
    void OnDestroy() override { OnResetInstance(); }
    void OnResetInstance() override;

private:
    using Table = OrderedMap<int, std::shared_ptr<RTObject>>;  // by the id of the scene object

    /// Reused for every object. Each is sized to what is sent from it.
    struct Buffers {
        std::vector<Vector4> vertices, normals, tangents, uvs;
        std::vector<Vector3> deltas;
        std::vector<Matrix4> bones;
        std::vector<float> targetWeights;
        std::vector<int> bvhIds, reflIds, invalidIds;
    };

    // Life cycle and pass
    bool IsHost() const { return NameContains(TypeOf<HuaweiRTCore>().name); }
    static void CheckSceneChanged();
    static void CheckRTScript();
    static void CountWaitFrame();
    static bool CheckNeedRT();
    static void SendScreenSizeToNative();
    static void SendLightParamsToNative();
    static void SendAllObjectsInfosToNative();
    static void SendMovingObject(const std::shared_ptr<RTObject>& object, int id);
    static void SendFace(const std::shared_ptr<RTObject>& face, int id);
    static void SendChangedMaterials(RTObject& object, int id);
    static void ResendInvalidTextures();
    static void UpdateCameraInfo();
    static void SendBVHAndReflObjsListToNative();

    // Registry
    static bool IsBVHObject(const GameObject& object);
    static bool IsReflObject(const GameObject& object);
    static void InitAllObjects(bool containMainplayer);
    static void ReCheckOldObjects();
    static void Unregister(int id);  // the plug-in deletes it too

    // Geometry and materials
    static void InitBuffers();
    static void ClearAllBuffers() { buffers = {}; }
    static void CreateObjectInNative(const RTObject& object, int id);
    static void ReAllocBuffersIsNecessary(const RTObject& object);
    static void SendObjectBlendShapeInfosToNative(const RTObject& object, int id);
    static void SendObjectMeshToNative(const RTObject& object, int id);
    static void SendObjectSubMeshInfosToNative(const RTObject& object, int id);
    static void SendObjectBonesToNative(const RTObject& object, int id);
    static void SendObjectMaterialsToNative(const RTObject& object, int id);

    static inline bool enableRTForServer = false, enableRTForLua = true;
    static inline bool started = false;     // the plug-in is valid and the buffers exist
    static inline bool shouldInit = false;  // counting the frames after entering a listed scene
    static inline bool waitReady = false;   // that wait is over: passes may run
    static inline int timer = 0;
    static inline bool objectsChanged = false;                   // the lists of ids are to be sent
    static inline bool faceReFreshed = false;                    // the face was created again for its blend shapes
    static inline int changedObjCnt = 0, lastChangedObjCnt = 0;  // moving objects of this pass and of the last
    static inline Vector2Int lastScreenSize;
    static inline std::string curScene;
    static inline Ref<HuaweiRTCore> rtComponent;  // the camera's

    static inline Table allObjects, bvhObjects, reflObjects;  // the latter two are parts of the first
    static inline Table needCheckObjects;                     // waiting for another validation
    static inline Buffers buffers;
};

}
