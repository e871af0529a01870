#include "ui/hud/plates/top_logo_node.h"

#include "core/engine/pooled_copy.h"
#include "core/math_util.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "resources/caches/instance_pools.h"
#include "script/lua_jit_arr_access.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/text/head_text_mesh.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::TopLogos
{

using Arguments = LuaCSMemory::LuaJitArrAccess;
using Utility::MathUtil;

namespace
{

template <class T>
using Elements = std::unordered_map<int, Ref<T>>;

template <class T>
Ref<T> ElementAt(const Elements<T>& elements, int key)
{
    const auto found = elements.find(key);
    return found != elements.end() ? found->second : nullptr;
}

/// `visit` gets the key of each record and the slot after it. A count beyond the array throws at its end.
template <class F>
void ForEachRecord(int stride, F&& visit)
{
    const Arguments& arguments = TopLogoManager::access();
    const int count = arguments.GetInt(1);
    for (int i = 0, slot = 2; i < count; ++i, slot += stride) visit(arguments.GetInt(slot), arguments, slot + 1);
}

template <class T>
void ForEachElement(const Elements<T>& elements, int stride, std::type_identity_t<void (*)(T&, const Arguments&, int)> apply)
{
    ForEachRecord(stride, [&](int key, const Arguments& arguments, int slot) {
        if (const Ref<T> element = ElementAt(elements, key)) apply(*element, arguments, slot);
    });
}

template <class T>
void FindElements(const Ref<Transform>& root, Elements<T>& elements)
{
    if (!root) return;
    ForEachRecord(2, [&](int key, const Arguments& arguments, int slot) {
        const Ref<T> element = ComponentAt<T>(root, TopLogoManager::GetStaticStr(arguments.GetInt(slot)));
        if (element && !elements.try_emplace(key, element).second)
            throw std::invalid_argument(Format("{0} has an element {1} already", root->name(), key));
    });
}

}

TopLogoNode::TopLogoNode() = default;
TopLogoNode::~TopLogoNode() = default;

void TopLogoNode::Load(std::string_view path, Transform* parent)
{
    if (cache) return;
    cache = TopLogoManager::GetInstance(path, true);
    if (!cache) return;
    root_ = cache->target;
    SetParent(parent);
    root_->gameObject().Collect(textMeshList, true);
    UpdateScale();  // it stays hidden until a plate places it
    PooledCopy::Note(root_->gameObject());
}

void TopLogoNode::UnLoad()
{
    TopLogoManager::ReturnInstance(std::exchange(cache, nullptr));
    SetAlphaIndex(0);
    root_ = nullptr;
    textMeshList.clear();
    textMeshDic.clear();
    gameObjectDic.clear();
}

// ---- Place

void TopLogoNode::SetParent(Transform* parent)
{
    if (root_ && root_->parent() != parent) root_->SetParent(parent, false);
}

void TopLogoNode::SetVisible(bool flag)
{
    if (!root_) return;
    visible = flag;
    UpdateScale();
}

void TopLogoNode::SetPosition(Vector3 pos)
{
    if (root_) root_->SetPosition(pos);
    if (!std::exchange(initedPos, true) && !parentChanged) UpdateScale();
}

void TopLogoNode::SetScale(Vector3 scale)
{
    cachedScale = scale;
    UpdateScale();
}

void TopLogoNode::UpdateScale()
{
    Hud::SetScaleOf(root_, visible && (initedPos || parentChanged) ? cachedScale : Vector3::Zero);
}

// ---- Texts and elements

void TopLogoNode::SetTopLogoInfo(bool topmost)
{
    SetOnAll(textMeshList, &HeadTextMesh::SetTopmost, topmost);
}

void TopLogoNode::SetNodeInfo(int sortingOrder)
{
    SetOnAll(textMeshList, &HeadTextMesh::SetSortingOrder, sortingOrder);
}

void TopLogoNode::SetAlphaIndex(int index)
{
    SetOnAll(textMeshList, &HeadTextMesh::SetAlphaIndex, index);
}

Ref<HeadTextMesh> TopLogoNode::GetTextMesh(int key) const
{
    return ElementAt(textMeshDic, key);
}

Ref<Transform> TopLogoNode::GetObject(int key) const
{
    return ElementAt(gameObjectDic, key);
}

void TopLogoNode::FindTextMeshs()
{
    FindElements(root_, textMeshDic);
}

void TopLogoNode::FindGameObjects()
{
    FindElements(root_, gameObjectDic);
}

void TopLogoNode::RefreshTextMeshs()
{
    ForEachElement(textMeshDic, 2, [](HeadTextMesh& mesh, const Arguments& a, int slot) { mesh.SetText(a.GetString(slot)); });
}

void TopLogoNode::RefreshTextMeshsFillAmount()
{
    ForEachElement(textMeshDic, 2,
                   [](HeadTextMesh& mesh, const Arguments& a, int slot) { mesh.SetFillAmount(a.GetFloat(slot)); });
}

void TopLogoNode::RefreshTextMeshsColor()
{
    ForEachElement(textMeshDic, 4, [](HeadTextMesh& mesh, const Arguments& a, int slot) {
        const auto [red, green, blue] = a.GetVector3(slot);
        if (!MathUtil::Approximately(mesh.color(), Color(red, green, blue))) mesh.SetColor({red, green, blue});
    });
}

void TopLogoNode::RefreshTextMeshsOutlineColor()
{
    ForEachElement(textMeshDic, 5, [](HeadTextMesh& mesh, const Arguments& a, int slot) {
        const auto [red, green, blue, alpha] = a.GetVector4(slot);
        const Color color(red, green, blue, alpha);
        if (!MathUtil::Approximately(mesh.outlineColor(), color)) mesh.SetOutlineColor(color);
    });
}

void TopLogoNode::RefreshTextMeshsPosition()
{
    ForEachElement(textMeshDic, 3, [](HeadTextMesh& mesh, const Arguments& a, int slot) {
        mesh.transform().SetLocalPosition(a.GetVector2(slot).WithZ(mesh.transform().localPosition().z));
    });
}

void TopLogoNode::RefreshNodePosition()
{
    ForEachElement(gameObjectDic, 4, [](Transform& object, const Arguments& a, int slot) {
        Hud::SetAnchoredPosition(object, a.GetVector3(slot).XY());
    });
}

void TopLogoNode::SetGameObjectsActive()
{
    ForEachElement(gameObjectDic, 2,
                   [](Transform& object, const Arguments& a, int slot) { object.gameObject().SetActive(a.GetInt(slot) == 1); });
}

void TopLogoNode::Describe(TypeBuilder<TopLogoNode>& t)
{
    t.Name("Draxen.TopLogos.TopLogoNode").Base<Shared>();
    t.Constructor<>();
    t.Method("SetParent", &TopLogoNode::SetParent);
    t.Method("SetVisible", &TopLogoNode::SetVisible);
    t.Method("SetNodeInfo", &TopLogoNode::SetNodeInfo);
    t.Method("GetTextMesh", &TopLogoNode::GetTextMesh);
    t.Method("FindTextMeshs", &TopLogoNode::FindTextMeshs);
    t.Method("FindGameObjects", &TopLogoNode::FindGameObjects);
    t.Method("RefreshTextMeshs", &TopLogoNode::RefreshTextMeshs);
    t.Method("RefreshTextMeshsFillAmount", &TopLogoNode::RefreshTextMeshsFillAmount);
    t.Method("RefreshTextMeshsColor", &TopLogoNode::RefreshTextMeshsColor);
    t.Method("RefreshNodePosition", &TopLogoNode::RefreshNodePosition);
    t.Method("SetGameObjectsActive", &TopLogoNode::SetGameObjectsActive);
}

static const Registered<TopLogoNode> registered;

}
