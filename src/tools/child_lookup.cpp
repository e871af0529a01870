#include "tools/child_lookup.h"

#include "resources/resources_manager.h"

namespace Draxen
{

GameObject& RequiredChild(const Transform& root, std::string_view path)
{
    const Ref<Transform> child = root.Find(path);
    if (!child) throw MissingObject(Format("\"{0}\" has no child \"{1}\"", root.name(), path));
    return child->gameObject();
}

GameObject& AddCopy(GameObject& item, Transform& parent)
{
    GameObject& copy = *Manager::ResourcesManager::ResInstantiate(Ref<GameObject>(&item), &parent, false);
    copy.transform().SetLocalScale(Vector3::One);
    copy.SetActive(true);
    return copy;
}

}
