/*
 * Keeps texts in sets of limited size and starts, updates or marks them by walking through these.
 * An update pass runs only after Wake, and passes go on until one finds nothing to do. The set of
 * each text is stored under its id, so leaving searches one set only.
 */
#include "ui/hud/plates/text/text_mesh_registry.h"

#include "ui/hud/plates/text/head_text_mesh.h"
#include "ui/hud/plates/top_logo_const.h"

#include <algorithm>

namespace Draxen::TopLogos
{

bool TextMeshRegistry::RegisterTextMesh(HeadTextMesh& mesh)
{
    if (textMeshSetKey.contains(mesh.Id())) return false;
    auto set = std::ranges::find_if(sets, [](const auto& s) { return s.size() < TopLogoConst::TEXTMESH_SET_LIST_MAX_COUNT; });
    if (set == sets.end()) set = sets.emplace(sets.end());
    set->push_back(&mesh);
    Wake();
    textMeshSetKey[mesh.Id()] = static_cast<size_t>(set - sets.begin());
    return true;
}

void TextMeshRegistry::UnregisterTextMesh(HeadTextMesh& mesh)
{
    // An unknown id does nothing. An emptied set stays in place, because the stored set numbers of
    // other texts depend on it.
    if (const auto key = textMeshSetKey.extract(mesh.Id())) std::erase(sets[key.mapped()], Ref(&mesh));
}

/// By index: a text that resizes its rectangle tells other components, which may add and destroy texts.
template <class F>
void TextMeshRegistry::ForEach(F&& visit) const
{
    for (size_t set = 0; set < sets.size(); ++set) {
        for (size_t i = 0; i < sets[set].size(); ++i) {
            if (HeadTextMesh* const mesh = sets[set][i].Get()) visit(*mesh);
        }
    }
}

void TextMeshRegistry::UpdateHeadTextMesh(int startLimit)
{
    if (!hasWork) return;
    bool isQuiet = true;
    ForEach([&](HeadTextMesh& mesh) {
        // Asked before the update, so a pass that did work is followed by another, which also
        // catches a text marked after its turn. With a limit of 2 and five new texts, three wait
        // and keep `hasWork` set.
        isQuiet &= !mesh.needsUpdate();
        if (mesh.startCalled()) {
            mesh.DoUpdate();
        } else if (startLimit > 0) {
            --startLimit;
            mesh.DoStart();
        }
    });
    hasWork = !isQuiet;
}

void TextMeshRegistry::OnFontTextureChanged()
{
    ForEach([](HeadTextMesh& mesh) { mesh.OnFontTextrueChanged(); });
}

void TextMeshRegistry::MarkAllDirty()
{
    ForEach([](HeadTextMesh& mesh) { mesh.MarkDirty(); });
}

}
