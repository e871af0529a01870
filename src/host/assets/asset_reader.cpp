#include "host/assets/asset_reader.h"

#include "host/assets/living_assets.h"
#include "host/device/log.h"
#include "host/object/data_asset.h"
#include "host/scene/game_object.h"

namespace host
{

template <class T>
static T FieldOf(const Json& json, std::string_view key, T otherwise)
{
    const Json* field = json.Find(key);
    return field ? JsonFields::ToValue(*field).As<T>() : otherwise;
}

void AssetReader::Read(AssetBundle::Entry& entry)
{
    if (entry.type == "Template") {
        const Json* list = entry.content.Find("objects");
        const std::vector<GameObject*> roots = list ? ReadObjects(*list) : std::vector<GameObject*>();
        if (roots.size() != 1) throw JsonError("a template has one top-most object");
        entry.made = roots[0];
        roots[0]->Visit(true, [](GameObject& object) {
            object.isAsset = true;
            return false;
        });
        return;
    }

    const Type* type = Type::Find(entry.type);
    Object* asset = type ? dynamic_cast<Object*>(type->CreateBlank()) : nullptr;
    if (!asset) throw JsonError("there is no class of assets named " + entry.type);
    entry.made = asset;
    asset->isAsset = true;
    asset->name = entry.objectName;
    if (entry.blob >= 0) {
        auto* content = dynamic_cast<BlobAsset*>(asset);
        if (!content) throw JsonError(entry.type + " takes no blob");
        content->SetBlob({bundle.file, bundle.file->Blob(entry.blob)});
    }
    JsonFields::Read(entry.content, *type, asset, this);
    ObjectTable::Created(*asset);
}

static bool HasLost(const FieldKind& kind, void* field)
{
    if (kind.isReference) {
        const auto& reference = *static_cast<const Ref<Object>*>(field);
        return reference.Id() && !reference;
    }
    if (kind.record) {
        return std::ranges::any_of(kind.record->Built().members(), [field](const Member* member) {
            return member->saved && member->field && HasLost(*member->field, member->In(field));
        });
    }
    if (!kind.element || !(kind.element->isReference || kind.element->record)) return false;
    for (size_t i = 0; i < kind.count(field); ++i) {
        if (HasLost(*kind.element, kind.at(field, i))) return true;
    }
    return false;
}

void AssetReader::Restore(AssetBundle::Entry& entry)
{
    if (entry.type != "Template") RestoreMembers(*TypeOf(entry.made.Get()), entry.made.Get(), entry.content);
}

void AssetReader::RestoreMembers(const Type& type, void* object, const Json& content)
{
    for (const Member* member : type.members()) {
        if (!member->saved || !member->field || !HasLost(*member->field, member->In(object))) continue;
        if (const Json* field = content.Find(member->name)) RestoreField(*member->field, member->In(object), *field);
    }
}

/// Records with names may have been sorted since.
static const Json* ContentOf(void* item, const FieldKind& kind, size_t place, const Json& list)
{
    const Member* name = kind.record ? kind.record->Built().FindMember("name") : nullptr;
    if (!name) return place < list.size() ? &list[place] : nullptr;
    for (const Json& content : list.Items()) {
        if (content.Text("name") == name->Get(item).AsText()) return &content;
    }
    return nullptr;
}

void AssetReader::RestoreField(const FieldKind& kind, void* field, const Json& content)
{
    if (kind.isReference) return kind.set(field, Value::Of(Read(content, kind.holds.type)));
    if (kind.record) return RestoreMembers(kind.record->Built(), field, content);
    for (size_t i = 0; i < kind.count(field); ++i) {
        void* item = kind.at(field, i);
        if (!HasLost(*kind.element, item)) continue;
        if (const Json* its = ContentOf(item, *kind.element, i, content)) RestoreField(*kind.element, item, *its);
    }
}

std::vector<GameObject*> AssetReader::ReadObjects(const Json& list)
{
    std::vector<GameObject*> roots;
    try {
        for (const Json& json : list.Items()) ReadObject(json, roots);
        for (const Unfilled& part : unfilled) {  // now that all exist that they may refer to
            if (const Json* fields = part.json->Find("fields"))
                JsonFields::Read(*fields, *TypeOf(part.component), part.component, this);
        }
    } catch (const std::exception&) {
        for (GameObject* root : roots) DestroyNow(root);
        throw;
    }
    unfilled.clear();
    return roots;
}

GameObject* AssetReader::ReadObject(const Json& json, std::vector<GameObject*>& roots)
{
    Transform* parent = nullptr;
    if (const Json* number = json.Find("parent"); number && !number->IsNull()) {
        const auto found = objects.find(number->AsLong());
        auto* above = found == objects.end() ? nullptr : dynamic_cast<GameObject*>(found->second);
        if (!above) throw JsonError("an object stands before its parent");
        parent = &above->transform();
    }
    GameObject* object = GameObject::Blank(json.Text("name"), parent);
    if (!parent) roots.push_back(object);
    objects[json.Long("id")] = object;
    object->layer = json.Int("layer");
    object->tag = json.Text("tag", object->tag);
    object->SetActive(json.Bool("active", true));

    Transform& transform = object->transform();
    transform.SetLocalPosition(FieldOf(json, "position", Vector3()));
    const Json* rotation = json.Find("rotation");  // a quaternion, or three angles
    if (rotation && rotation->size() == 3)
        transform.SetLocalEulerAngles(JsonFields::ToValue(*rotation).As<Vector3>());
    else if (rotation)
        transform.SetLocalRotation(JsonFields::ToValue(*rotation).As<Quaternion>());
    transform.SetLocalScale(FieldOf(json, "scale", Vector3::One));

    if (const Json* components = json.Find("components")) {
        for (const Json& component : components->Items()) ReadComponent(component, *object);
    }
    return object;
}

void AssetReader::ReadComponent(const Json& json, GameObject& object)
{
    const std::string name = json.Text("type");
    const Type* type = Type::Find(name);
    if (!type || !type->Is(TypeOf<Component>())) {
        Log::Write(LogType::Warning, "The class of a component of \"" + object.name + "\" is unknown: " + name);
        return;
    }
    Component* component = object.AddComponent(*type).Get();
    component->SetEnabled(json.Bool("enabled", true));
    if (const Json* id = json.Find("id")) objects[id->AsLong()] = component;
    unfilled.push_back({&json, component});
}

Ref<Object> AssetReader::Read(const Json& reference, const Type* wanted)
{
    Ref<Object> found;
    if (reference.kind() == Json::Kind::Text) {
        const std::string& text = reference.AsText();
        const size_t hash = text.find('#');
        found =
            LivingAssets::Find(text.substr(0, hash), hash == std::string::npos ? std::string() : text.substr(hash + 1), wanted);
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

std::optional<std::string_view> AssetReader::Bytes(const Json& json)
{
    const Json* number = json.size() == 1 ? json.Find("blob") : nullptr;
    if (!number) return {};
    return bundle.file->Blob(number->AsLong());
}

}
