/*
 * Lays an extra material and an animation clip over the skinned mesh of a bone and takes them off
 * again. overlays holds one entry per bone with the skill's id and the clip, so a new overlay
 * first clears the former one, and a removal can tell whether the overlay is still its own.
 */
#include "effects/manager/effect_view.h"

#include "app/app_facade.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "core/engine/game_object_ex.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/render/skinned_mesh_renderer.h"
#include "resources/resources_manager.h"

namespace Draxen::Game
{

using Manager::LoadSessionKey;

EffectView::EffectView(SkeletonView* skeletonView) : skeletonView(skeletonView) {}

void EffectView::AddMatAndAnim(int id, std::string_view bone, ShaderView* shaderView, std::string_view matPath,
                               std::string_view animPath, int submeshId)
{
    if (!shaderView || !skeletonView) return;
    // Clears the bone whatever skill its overlay came from. With the empty path the material step
    // is skipped, so this removes the entry and its clip.
    RemoveMatAndAnim(DELETE_ALL_ID, bone, shaderView, {}, submeshId);
    const Ref<Transform> node = skeletonView->GetNode(bone);
    if (!node) return;

    shaderView->AddMaterialToRenderer(node->gameObject().GetComponent<SkinnedMeshRenderer>().Get(), matPath, submeshId, 0);
    const auto player = ComponentEx::GetOrAddComponent<ClipPlayer>(*node);
    player->playAutomatically = false;
    const auto clip = AppFacade::resManager->LoadAsset<AnimationClip>(animPath, LoadSessionKey::InvalidKey);
    if (clip) {
        player->AddClip(clip.Get(), clip->name);
        player->defaultClip = clip;
        player->Play(clip->name);
        player->State(clip->name)->time = 0;
    }
    // Stored even if the clip did not load, so that the material can still be taken off by id.
    overlays[std::string(bone)] = {id, clip};
}

void EffectView::RemoveMatAndAnim(int id, std::string_view bone, ShaderView* shaderView, std::string_view materialPath,
                                  int submeshId)
{
    const auto found = overlays.find(bone);
    if (!shaderView || !skeletonView || found == overlays.end()) return;
    // An overlay of skill 12 stays when skill 11 asks for removal, as it may have taken the bone
    // over since.
    if (id != DELETE_ALL_ID && id != found->second.skillId) return;
    // Copied out first, because erasing the entry invalidates found.
    const Ref<AnimationClip> clip = found->second.clip;
    overlays.erase(found);
    const Ref<Transform> node = skeletonView->GetNode(bone);
    if (!node) return;

    const auto renderer = node->gameObject().GetComponent<SkinnedMeshRenderer>();
    if (!materialPath.empty()) shaderView->RemoveMaterialFromRenderer(renderer.Get(), materialPath, submeshId, 0);
    if (!clip) return;
    const auto player = ComponentEx::GetOrAddComponent<ClipPlayer>(*node);
    // Playback is stopped only if this clip is still the default one; another may have replaced
    // it.
    if (player->defaultClip == clip) {
        player->defaultClip = nullptr;
        player->Stop();
        if (shaderView->modelView) shaderView->modelView->PutBack();  // a head that looks aside
        player->PutBack();
    }
    // States are found by name and two clips may share one, so the clip itself is compared before
    // removal.
    if (const ClipState* state = player->State(clip->name); state && state->clip == clip) player->RemoveClip(clip->name);
}

}
