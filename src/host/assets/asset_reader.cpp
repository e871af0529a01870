#include "host/assets/asset_reader.h"

#include "host/assets/living_assets.h"
#include "host/assets/references.h"
#include "host/device/log.h"
#include "host/object/data_asset.h"
#include "host/scene/game_object.h"

namespace host
{

static Vector3 VectorOf(JsonView json, Vector3 otherwise)
{
    float axes[3] = {};
    if (!json) return otherwise;
    json.AsFloats(axes);
    return {axes[0], axes[1], axes[2]};
}

void AssetReader::Read(AssetBundle::Entry& entry)
{
    if (entry.type == "Template") {
        const std::vector<GameObject*> roots = ReadObjects(entry.content.Find("objects"));
        if (roots.size() != 1) throw JsonError("a template has one top-most object");
        entry.made = roots[0];
        roots[0]->Visit(true, [](GameObject& object) { object.isAsset = true; });
        return;
    }

    const Type* type = Type::Find(entry.type);
    Object* asset = type ? dynamic_cast<Object*>(type->CreateBlank()) : nullptr;
    if (!asset) throw JsonError("there is no class of assets named " + std::string(entry.type));
    entry.made = asset;
    asset->isAsset = true;
    asset->name = entry.objectName;
    if (const JsonView blob = entry.content.Find("blob")) {
        auto* content = dynamic_cast<BlobAsset*>(asset);
        if (!content) throw JsonError(std::string(entry.type) + " takes no blob");
        content->SetBlob({bundle.file, Blob(blob.AsLong())});
    }
    JsonFields::Read(entry.content, *type, asset, this, BundleFile::AssetKeys);
    ObjectTable::Created(*asset);
}

/// Whether something that it refers to has ended.
static bool HasLost(const FieldKind& kind, void* field)
{
    return VisitReferences(kind, field, [](const Ref<Object>& reference) { return reference.Id() && !reference; });
}

void AssetReader::Restore(AssetBundle::Entry& entry)
{
    if (entry.type != "Template") RestoreMembers(*TypeOf(entry.made.Get()), entry.made.Get(), entry.content);
}

void AssetReader::RestoreMembers(const Type& type, void* object, JsonView content)
{
    for (const Member* member : type.members()) {
        if (!member->saved || !member->field || !HasLost(*member->field, member->In(object))) continue;
        if (const JsonView field = content.Find(member->name)) RestoreField(*member->field, member->In(object), field);
    }
}

/// Records with names may have been sorted since.
static JsonView ContentOf(void* item, const FieldKind& kind, size_t place, JsonView list)
{
    const Member* name = kind.record ? kind.record->Built().FindMember("name") : nullptr;
    for (const JsonView content : list) {
        if (name ? content.Text("name") == name->Get(item).AsText() : place-- == 0) return content;
    }
    return {};
}

void AssetReader::RestoreField(const FieldKind& kind, void* field, JsonView content)
{
    if (kind.isReference) return kind.set(field, Value::Of(Read(content, kind.holds.type)));
    if (kind.record) return RestoreMembers(kind.record->Built(), field, content);
    for (size_t i = 0; i < kind.count(field); ++i) {
        void* item = kind.at(field, i);
        if (!HasLost(*kind.element, item)) continue;
        if (const JsonView its = ContentOf(item, *kind.element, i, content)) RestoreField(*kind.element, item, its);
    }
}

std::vector<GameObject*> AssetReader::ReadObjects(JsonView list)
{
    std::vector<GameObject*> roots;
    try {
        for (const JsonView json : list) ReadObject(json, roots);
        for (const Unfilled& part : unfilled)  // now that all exist that they may refer to
            JsonFields::Read(part.fields, *TypeOf(part.component), part.component, this);
    } catch (const std::exception&) {
        for (GameObject* root : roots) DestroyNow(root);
        throw;
    }
    unfilled.clear();
    return roots;
}

GameObject* AssetReader::ReadObject(JsonView json, std::vector<GameObject*>& roots)
{
    Transform* parent = nullptr;
    if (const JsonView number = json.Find("parent"); !number.IsNull()) {
        const auto found = objects.find(number.AsLong());
        auto* above = found == objects.end() ? nullptr : dynamic_cast<GameObject*>(found->second);
        if (!above) throw JsonError("an object stands before its parent");
        parent = &above->transform();
    }
    GameObject* object = GameObject::Blank(json.Text("name"), parent);
    if (!parent) roots.push_back(object);
    objects[json.Long("id")] = object;
    object->layer = static_cast<int>(json.Long("layer"));
    object->tag = json.Text("tag", object->tag);
    object->SetActive(json.Bool("active", true));

    Transform& transform = object->transform();
    transform.SetLocalPosition(VectorOf(json.Find("position"), {}));
    if (const JsonView rotation = json.Find("rotation")) {  // a quaternion, or three angles
        float parts[4];
        if (rotation.AsFloats(parts) == 3)
            transform.SetLocalEulerAngles({parts[0], parts[1], parts[2]});
        else
            transform.SetLocalRotation({parts[0], parts[1], parts[2], parts[3]});
    }
    transform.SetLocalScale(VectorOf(json.Find("scale"), Vector3::One));

    for (const JsonView component : json.Find("components")) ReadComponent(component, *object);
    return object;
}

void AssetReader::ReadComponent(JsonView json, GameObject& object)
{
    const std::string_view name = json.Text("type");
    const Type* type = Type::Find(name);
    if (!type || !type->Is(TypeOf<Component>())) {
        Log::Write(LogType::Warning, "The class of a component of \"" + object.name + "\" is unknown: " + std::string(name));
        return;
    }
    Component* component = object.AddComponent(*type).Get();
    component->SetEnabled(json.Bool("enabled", true));
    if (const JsonView id = json.Find("id")) objects[id.AsLong()] = component;
    if (const JsonView fields = json.Find("fields")) unfilled.push_back({fields, component});
}

Ref<Object> AssetReader::Read(JsonView reference, const Type* wanted)
{
    Ref<Object> found;
    if (reference.kind() == Json::Kind::Text) {
        const std::string_view text = reference.AsText();
        const size_t hash = std::min(text.find('#'), text.size());
        found = LivingAssets::Find(text.substr(0, hash), text.substr(std::min(hash + 1, text.size())), wanted);
    } else if (!reference.IsNull()) {
        const int64_t number = reference.AsLong();
        const auto inside = objects.find(number);
        found = inside != objects.end() ? Ref<Object>(inside->second) : bundle.LoadNumbered(number);
    }
    if (const auto object = found.As<GameObject>();
        object && wanted && TypeOf<Transform>().Is(*wanted) && !TypeOf<GameObject>().Is(*wanted)) {
        return &object->transform();
    }
    return found;
}

}
