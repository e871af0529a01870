/*
 * Turns the JSON entries of a bundle into objects. Game objects are built in two passes: the first
 * makes them with their components and notes their numbers, the second, FillFields, reads the
 * component fields and resolves references through Read and Find. An included template gets a
 * nested reader, kept until the fields are filled, so both passes go down the same tree of
 * readers. Other assets are made blank, put under their entry and filled at once. Restore works on
 * an asset made earlier and reads again only the references that were lost.
 */
#include "host/assets/asset_reader.h"

#include "host/assets/builtin_content.h"
#include "host/assets/living_assets.h"
#include "host/assets/references.h"
#include "host/device/log.h"
#include "host/object/data_asset.h"
#include "host/scene/game_object.h"
#include "host/scene/rect_transform.h"

namespace host
{

void AssetReader::Read(AssetBundle::Entry& entry)
{
    if (entry.type == "Template") {
        GameObject* root = MakeTemplate(entry, nullptr);
        entry.made = root;
        root->Visit(true, [](GameObject& object) { object.isAsset = true; });
        return FillFields();
    }

    const Type* type = Type::Find(entry.type);
    Named* asset = type ? dynamic_cast<Named*>(type->CreateBlank()) : nullptr;
    if (!asset) throw JsonError("there is no class of assets named " + std::string(entry.type));
    entry.made = asset;
    asset->isAsset = true;
    asset->name = entry.objectName;
    if (const JsonView blob = entry.content.Find("blob")) {
        auto* content = dynamic_cast<BlobAsset*>(asset);
        if (!content) throw JsonError(std::string(entry.type) + " takes no blob");
        // The shared file is handed over with the view, because the view points into memory that
        // the file owns.
        content->SetBlob({bundle.file, Blob(blob.AsLong())});
    }
    JsonFields::Read(entry.content, *type, asset, this, BundleFile::AssetKeys);
    // Read second, so that members named like one of the reserved keys, which the line above
    // passes over, get their values too.
    if (const JsonView fields = entry.content.Find("fields")) JsonFields::Read(fields, *type, asset, this);
    ObjectTable::Created(*asset);
}

/// Whether something that it refers to has ended.
static bool HasLost(const FieldKind& kind, void* field)
{
    // A reference that was never set has no id and doesn't count as lost. One with an id but no
    // object behind it does.
    return VisitReferences(kind, field, [](const Ref<Object>& reference) { return reference.Id() && !reference; });
}

void AssetReader::Restore(AssetBundle::Entry& entry)
{
    if (entry.type == "Template" || entry.isRestoring) return;
    // Reading a reference may load another asset and lead back to this entry. The flag makes that
    // inner call return at once instead of going round for ever.
    entry.isRestoring = true;
    Log::Guard([&] {
        const Type& type = *TypeOf(entry.made.Get());
        RestoreMembers(type, entry.made.Get(), entry.content);
        if (const JsonView fields = entry.content.Find("fields")) RestoreMembers(type, entry.made.Get(), fields);
    });
    entry.isRestoring = false;
}

void AssetReader::RestoreMembers(const Type& type, void* object, JsonView content)
{
    for (const Member* member : type.members()) {
        // Members that have lost nothing keep their present values, even where these differ from
        // the description.
        if (!member->saved || !member->field || !HasLost(*member->field, member->In(object))) continue;
        if (const JsonView field = content.Find(member->name)) RestoreField(*member->field, member->In(object), field);
    }
}

/// Records with names may have been sorted since.
static JsonView ContentOf(void* item, const FieldKind& kind, size_t place, JsonView list)
{
    const Member* name = kind.record ? kind.record->Built().FindMember("name") : nullptr;
    for (const JsonView content : list) {
        // Without a name the place counts down: for place 2 the tests see 2, 1 and 0, so the third
        // content is returned. Among equal names the first one wins.
        if (name ? content.Text("name") == name->Get(item).AsText() : place-- == 0) return content;
    }
    return {};
}

// Goes down to the lost references only. A record checks its members again in RestoreMembers, and
// a list checks each item here, but a reference is overwritten without a check, so the caller must
// have found it lost.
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

static void DestroyAll(const std::vector<GameObject*>& roots)
{
    for (GameObject* root : roots) DestroyNow(root);
}

std::vector<GameObject*> AssetReader::ReadObjects(JsonView list)
{
    // Outside the `try`, since MakeObjects destroys its own roots when it fails.
    const std::vector<GameObject*> roots = MakeObjects(list);
    try {
        FillFields();
    } catch (const std::exception&) {
        DestroyAll(roots);
        throw;
    }
    return roots;
}

// Objects with a "parent" number hang below an object made earlier in the list; the others go
// below `below` and are returned as roots. On failure the roots made so far are destroyed before
// the error goes on.
std::vector<GameObject*> AssetReader::MakeObjects(JsonView list, Transform* below)
{
    std::vector<GameObject*> roots;
    try {
        for (const JsonView json : list) {
            const JsonView number = json.Find("parent");
            if (number.IsNull()) {
                MakeObject(json, below, &roots);
                continue;
            }
            const auto found = objects.find(number.AsLong());
            // The number may also belong to a component. The cast then gives null and ends in the
            // same error as an unknown number.
            auto* parent = found == objects.end() ? nullptr : dynamic_cast<GameObject*>(found->second);
            if (!parent) throw JsonError("an object stands before its parent");
            MakeObject(json, &parent->transform());
        }
    } catch (const std::exception&) {
        DestroyAll(roots);
        throw;
    }
    return roots;
}

static Vector3 VectorOf(JsonView json)
{
    // Axes that the list doesn't give stay 0.
    float axes[3] = {};
    json.AsFloats(axes);
    return {axes[0], axes[1], axes[2]};
}

static void ReadPlace(JsonView json, GameObject& object)
{
    Transform& transform = object.transform();
    if (const JsonView position = json.Find("position")) transform.SetLocalPosition(VectorOf(position));
    if (const JsonView scale = json.Find("scale")) transform.SetLocalScale(VectorOf(scale));
    if (const JsonView rotation = json.Find("rotation")) {  // a quaternion, or three angles
        float parts[4] = {};
        // The count of numbers decides: [0, 90, 0] gives 3 and is taken as angles.
        if (rotation.AsFloats(parts) == 4)
            transform.SetLocalRotation({parts[0], parts[1], parts[2], parts[3]});
        else
            transform.SetLocalEulerAngles({parts[0], parts[1], parts[2]});
    }

    const JsonView rect = json.Find("rect");
    if (!rect) return;
    if (!object.rectTransform()) {
        // Taken before the component is added, so that a local position of (10, 20, 0) becomes the
        // anchored position (10, 20). The fields of "rect" are read afterwards and may replace it.
        const Vector2 position = transform.localPosition().XY();
        object.AddComponent<RectTransform>()->SetAnchoredPosition(position);
    }
    JsonFields::Read(rect, TypeOf<RectTransform>(), object.rectTransform());
}

void AssetReader::MakeObject(JsonView json, Transform* parent, std::vector<GameObject*>* roots)
{
    const JsonView include = json.Find("include");
    GameObject* object = include ? MakeIncluded(include.AsText(), parent) : GameObject::Blank("", parent);
    // Noted before anything below can throw, so that MakeObjects can destroy a half-made object.
    if (roots) roots->push_back(object);
    if (const JsonView id = json.Find("id")) objects[id.AsLong()] = object;

    // The object's present values are the defaults here and below, so an included template keeps
    // its own layer, name, tag and active state unless the including object gives others. The
    // range is checked before the number is narrowed to int.
    const int64_t layer = json.Long("layer", object->layer);
    if (layer < 0 || layer > 31) throw JsonError("there is no layer " + std::to_string(layer));
    object->layer = static_cast<int>(layer);
    object->name = json.Text("name", object->name);
    object->tag = json.Text("tag", object->tag.text());
    object->SetActive(json.Bool("active", object->activeSelf()));
    ReadPlace(json, *object);

    for (const JsonView component : json.Find("components")) MakeComponent(component, *object);
    for (const JsonView child : json.Find("children")) MakeObject(child, &object->transform());
}

/// Read again, not copied: the other template's own objects may still be waiting for their fields.
GameObject* AssetReader::MakeIncluded(std::string_view reference, Transform* parent)
{
    const AssetName name(reference);
    const Ref<AssetBundle> its = AssetBundle::FindOpen(name.bundle);
    const AssetBundle::Entry* entry = its ? its->Find(name.asset, TypeOf<GameObject>()) : nullptr;
    if (!entry) throw JsonError("no open bundle has the template \"" + std::string(reference) + '"');
    // Walks from this reader out through its includers. If A includes B and B includes A, the
    // reader of B finds A in its includer's `reading` and throws, where it would otherwise recurse
    // without end.
    for (const AssetReader* reader = this; reader; reader = reader->includer) {
        if (reader->reading == entry) throw JsonError("the template \"" + std::string(reference) + "\" includes itself");
    }
    // The list never moves its elements, so the `includer` pointers of nested readers stay valid
    // as more are added.
    return included.emplace_back(*its, this).MakeTemplate(*entry, parent);
}

GameObject* AssetReader::MakeTemplate(const AssetBundle::Entry& entry, Transform* parent)
{
    // Set before the objects are made, because MakeIncluded compares against it while they are
    // being made.
    reading = &entry;
    const std::vector<GameObject*> roots = MakeObjects(entry.content.Find("objects"), parent);
    if (roots.size() == 1) return roots[0];
    DestroyAll(roots);
    throw JsonError("a template has one top-most object");
}

void AssetReader::MakeComponent(JsonView json, GameObject& object)
{
    const std::string_view name = json.Text("type");
    const Type* type = Type::Find(name);
    if (!type || !type->Is(TypeOf<Component>())) {
        // An unknown class costs only this component: the object and its other components are
        // still made.
        Log::Write(LogType::Warning, "The class of a component of \"" + object.name + "\" is unknown: " + std::string(name));
        return;
    }
    Component* component = object.AddComponent(*type).Get();
    component->SetEnabled(json.Bool("enabled", true));
    if (const JsonView id = json.Find("id")) objects[id.AsLong()] = component;
    if (const JsonView fields = json.Find("fields")) unfilled.push_back({fields, component});
}

void AssetReader::FillFields()
{
    // Included templates come first, so the outer fields are read when the inner ones are already
    // filled.
    for (AssetReader& reader : included) reader.FillFields();
    for (const Unfilled& part : unfilled) JsonFields::Read(part.fields, *TypeOf(part.component), part.component, this);
    included.clear();
    unfilled.clear();
}

// A reference that finds nothing gives none without an error; only a found object of the wrong
// class throws. Where a component is wanted and a game object was found, the object's own
// component of that class is the answer.
Ref<Object> AssetReader::Read(JsonView reference, const Type* wanted)
{
    if (reference.IsNull()) return {};
    const Type& type = wanted ? wanted->Built() : TypeOf<Object>();
    const Ref<Object> found = Find(reference, type);
    if (!found || found.TypeOf()->Is(type)) return found;
    if (const auto object = found.As<GameObject>()) {
        if (const Ref<Component> component = object->GetComponent(type)) return component;
    }
    throw JsonError(WrongClass(*found.TypeOf(), type));
}

/// Prefers the asset of the wanted class among those of one name.
Ref<Object> AssetReader::Find(JsonView reference, const Type& wanted)
{
    // A number means an object of this list first, and only then an asset of the same bundle.
    if (reference.kind() != Json::Kind::Text) {
        const auto inside = objects.find(reference.AsLong());
        return inside != objects.end() ? Ref<Object>(inside->second) : bundle.LoadNumbered(reference.AsLong());
    }
    const AssetName name(reference.AsText());
    const bool isBuiltin = NoCase::Equal(name.bundle, BuiltinContent::BundleName);
    const auto find = [&](const Type& type) {
        return isBuiltin ? BuiltinContent::Load(name.asset, type) : LivingAssets::Find(name.bundle, name.asset, &type);
    };
    // A component is looked up by the game object that carries it; Read then takes the component
    // from there.
    const Ref<Object> fitting = find(wanted.Is(TypeOf<Component>()) ? TypeOf<GameObject>() : wanted);
    // Falls back to any class, so that Read can report a wrong class instead of taking the asset
    // for missing.
    return fitting ? fitting : find(TypeOf<Object>());
}

}
