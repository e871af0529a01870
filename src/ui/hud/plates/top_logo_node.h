#pragma once

#include "core/names.h"
#include "host/maths/vectors.h"
#include "host/object/object.h"

#include <string_view>
#include <unordered_map>
#include <vector>

namespace Draxen::Load
{
class InstanceItem;
}

namespace Draxen::TopLogos
{

class HeadTextMesh;

/// One piece of a name plate: an instance of a template whose elements the scripts register under keys, and then drive in bulk.
class TopLogoNode : public Shared
{
public:
    bool parentChanged = false;  // it hangs below its plate; otherwise the plate hands it every position and scale

    TopLogoNode();
    ~TopLogoNode() override;

    void Load(std::string_view path, Transform* parent);
    void UnLoad();
    Ref<Transform> root() const { return root_; }  // null while unloaded

    void SetParent(Transform* parent);
    void SetVisible(bool visible);
    void SetPosition(Vector3 pos);
    void SetScale(Vector3 scale);

    // ---- Of all its texts
    void SetTopLogoInfo(bool topmost);
    void SetNodeInfo(int sortingOrder);
    void SetAlphaIndex(int index);

    // ---- Elements; null for a key that isn't registered
    Ref<HeadTextMesh> GetTextMesh(int key) const;
    Ref<Transform> GetObject(int key) const;

    // These read the manager's shared array: a count, then that many records. Each begins with a key, which is followed by
    void FindTextMeshs();                 // the static string that has its path
    void FindGameObjects();               // the same
    void RefreshTextMeshs();              // a text
    void RefreshTextMeshsFillAmount();    // an amount
    void RefreshTextMeshsColor();         // r, g, b
    void RefreshTextMeshsOutlineColor();  // r, g, b, a
    void RefreshTextMeshsPosition();      // x, y
    void RefreshNodePosition();           // x, y and an unused z
    void SetGameObjectsActive();          // 1 for active

    static void Describe(TypeBuilder<TopLogoNode>& t);

private:
    void UpdateScale();

    Held<Load::InstanceItem> cache;
    Ref<Transform> root_;
    std::vector<Ref<HeadTextMesh>> textMeshList;
    std::unordered_map<int, Ref<HeadTextMesh>> textMeshDic;
    std::unordered_map<int, Ref<Transform>> gameObjectDic;
    Vector3 cachedScale;
    bool initedPos = false, visible = true;
};

}
