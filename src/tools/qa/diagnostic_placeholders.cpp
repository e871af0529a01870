/*
 * Gives the host the name, base and single saved field of two scene components, registered through
 * one static object as the program loads.
 */
#include "tools/qa/diagnostic_placeholders.h"

#include "host/object/describe.h"

namespace Draxen
{

void UWAManager::Describe(TypeBuilder<UWAManager>& t)
{
    t.Name("Draxen.UWAManager").Base<Component>();
    t.Saved<Access::None>("uwaPrefab", &UWAManager::uwaPrefab);
}

void AssetDebug::Describe(TypeBuilder<AssetDebug>& t)
{
    t.Name("AssetDebug").Base<Component>();
    t.Saved<Access::None>("entIdx", &AssetDebug::entIdx);
}

static const Registered<UWAManager, AssetDebug> registered;

}
