/*
 * Keeps damage numbers from their arrival to their end. A new number first gets room, then becomes
 * a row of quads, and last pushes older numbers of its entity aside. Each update erases what has
 * expired, turns the curves into poses and flags the meshes of numbers whose pose changed. Numbers
 * share meshes by texture, and a flagged mesh is written anew from its start, so all its shown
 * quads must be filled in again, not just those that moved.
 */
#include "ui/hud/damage/hud_number_render.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/scene/rect_transform.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/hud/damage/damage_number_manager.h"
#include "ui/hud/world_to_ui.h"

namespace Draxen
{

// Head image and digits may lie on different textures, so one number can flag several meshes.
void HudNumberRender::HudNumberEntry::MarkDirty() const
{
    for (const HudVertex& quad : quads) quad.hudMesh->isDirty = true;
}

// ---- New numbers

bool HudNumberRender::HasRoom() const
{
    // `count` can lag behind `maxCount`, since `MakeRoom` raises it one at a time; the larger of
    // the two is the real limit.
    const bool isFull = liveCount() >= std::max(count, DamageNumberManager::maxCount);
    return !isFull || !AppFacade::qualityManager || !AppFacade::qualityManager->LowDeviceMode();
}

/// When all entries are live, the one closest to its end gives way; of equal ones the newest.
bool HudNumberRender::MakeRoom()
{
    if (liveCount() < count) return true;
    // With 3 live, a `count` of 3 and a higher `maxCount`, `count` becomes 4 and nothing is
    // erased.
    if (count < DamageNumberManager::maxCount) return ++count, true;

    std::optional<size_t> shortest;
    float least = 1000;
    // Going from the newest back with a strict comparison keeps the newest among equals. If none
    // has less than 1000 seconds left, nothing is erased and the caller drops the new number.
    for (size_t i = entries.size(); i-- > 0;) {
        const float remaining = entries[i].duration - (Time::time - entries[i].startTime);
        if (remaining < least) least = remaining, shortest = i;
    }
    if (shortest) Erase(*shortest);
    return shortest.has_value();
}

void HudNumberRender::Erase(size_t index)
{
    // The meshes must count the quads out before the entry goes: a mesh leaves the drawing list
    // only when its count reaches zero.
    for (const HudVertex& quad : entries[index].quads) meshRender.EraseHUDVertex(quad);
    entries.erase(entries.begin() + static_cast<ptrdiff_t>(index));
}

void HudNumberRender::AddHudNumber(const HudNumber& number, DamageNumberConfig& config)
{
    if (!MakeRoom()) return;
    const auto entity = AppFacade::entityManager ? AppFacade::entityManager->GetEntity(number.entId) : nullptr;
    // The reference stays valid because nothing below adds or removes entries. Without an agent
    // the number stays at the given position.
    HudNumberEntry& entry = entries.emplace_back(HudNumberEntry{.config = &config,
                                                                .entId = number.entId,
                                                                .agent = entity ? entity->positionAgent : nullptr,
                                                                .aniOffsetScaleX = number.aniOffsetScaleX,
                                                                .startTime = Time::time,
                                                                .duration = config.duration,
                                                                .pose = {.worldPos = number.pos}});
    if (!number.headImageName.empty()) PushHeadImage(entry, number.headImageName);
    if (number.value) PushDigits(entry, *number.value);
    CheckCollision();
}

void HudNumberRender::PushHeadImage(HudNumberEntry& entry, const std::string& name)
{
    const Ref<Sprite> sprite = Utility::UIUtil::GetAtlasSprite(DamageNumberManager::refId, name, DamageNumberConst::ATLAS_NAME);
    if (sprite && sprite->texture)
        PushSprite(entry, *sprite);
    else
        GameLog::DevError("HudVertex.InitSprite error, {0}", sprite ? " sp.texture is null" : " sp is null ");
}

void HudNumberRender::PushDigits(HudNumberEntry& entry, int value)
{
    const std::vector<Ref<Sprite>>& sprites = entry.config->spriteList;
    // Widened before `abs`, because the lowest int has no positive counterpart in 32 bits. -305
    // gives the digits 3, 0 and 5.
    for (const char character : std::to_string(std::abs(int64_t(value)))) {
        const auto digit = static_cast<size_t>(character - '0');
        // A digit without a sprite is left out and takes up no width.
        if (digit < sprites.size() && sprites[digit] && sprites[digit]->texture) PushSprite(entry, *sprites[digit]);
    }
}

void HudNumberRender::PushSprite(HudNumberEntry& entry, const Sprite& sprite)
{
    // The offset is the width so far. With sprites 20 and 12 wide and a gap of 2, the offsets are
    // 0 and 22, and the width ends at 34.
    entry.quads.push_back({&meshRender.QueryMesh(sprite.texture), entry.width, sprite.rect.size(), Hud::UvExtremes(sprite)});
    entry.width += sprite.rect.width + static_cast<float>(entry.config->SpriteGap);
    meshRender.PushHUDVertex(entry.quads.back());
}

/// The newest number pushes the one before it of the same entity and kind aside, that one the next, while each came soon after.
void HudNumberRender::CheckCollision()
{
    const HudNumberEntry* newer = &entries.back();
    for (auto old = entries.rbegin() + 1; old != entries.rend(); ++old) {
        const float apart = newer->startTime - old->startTime;
        if (old->entId != newer->entId || old->config != newer->config || apart < 0 ||
            apart >= DamageNumberManager::collisionTime)
            continue;
        old->stackOffset += {old->aniOffsetScaleX * static_cast<float>(DamageNumberManager::collisionX),
                             static_cast<float>(DamageNumberManager::collisionY)};
        // The next comparison is with the number just pushed, not with the newest. If the limit
        // were 0.3, numbers started at 1.0, 1.2 and 1.4 would form one chain, though the ends are
        // 0.4 apart.
        newer = &*old;
    }
}

// ---- Every frame

void HudNumberRender::UpdateLogic(const Matrix4& world2UIMatrix)
{
    // Backwards, so that erasing shifts only entries already handled. Hidden numbers expire too,
    // but their pose rests meanwhile.
    for (size_t i = entries.size(); i-- > 0;) {
        HudNumberEntry& entry = entries[i];
        if (Time::time - entry.startTime > entry.duration || !entry.config) {
            Erase(i);
        } else if (IsShown(entry)) {
            const HudPose before = entry.pose;
            if (entry.agent) entry.pose.worldPos = Hud::UiPoint(world2UIMatrix, entry.agent->position()).position;
            PlayAnimation(entry);
            if (entry.pose != before) entry.MarkDirty();
        }
    }

    // Runs even when no number is left, so that emptied meshes are updated and their commands
    // withdrawn.
    meshRender.FillMesh(visible, [this] {
        for (const HudNumberEntry& entry : entries) {
            if (!IsShown(entry)) continue;
            for (const HudVertex& quad : entry.quads) {
                if (quad.hudMesh->isDirty) quad.hudMesh->FillVertex(quad, entry.pose);
            }
        }
    });
}

void HudNumberRender::PlayAnimation(HudNumberEntry& entry)
{
    const DamageNumberConfig& config = *entry.config;
    const float age = Time::time - entry.startTime;
    const RectTransform& canvas = *AppFacade::uiManager->uiRootCanvasRt();
    const Vector2 size = canvas.rect().size();
    // The curves and the push are in units of a 1280 by 720 canvas: on one of 1920 by 1080, a move
    // of 10 becomes 15.
    entry.pose.move =
        Vector2::Scale(Vector2{config.MoveXCurve.Evaluate(age), config.MoveYCurve.Evaluate(age)} + entry.stackOffset,
                       {size.x / 1280, size.y / 720});
    entry.pose.scale = config.ScaleCurve.Evaluate(age) * canvas.localScale().x;
    // Adding a half rounds: 0.5 gives 128. The clamp catches curves that overshoot, as 1.2 would
    // give 306.
    entry.pose.alpha = static_cast<uint8_t>(std::clamp(Mathx::ToInt(config.AlphaCurve.Evaluate(age) * 255 + 0.5f), 0, 255));
}

// ---- Hiding

void HudNumberRender::SetVisible(bool show)
{
    visible = show;
    if (!show) meshRender.ReleaseCmmmandBuffer();
}

void HudNumberRender::SetVisibleOnlyEntId(uint32_t id)
{
    blindEntId = id;
    // Showing or hiding changes no pose, so `UpdateLogic` wouldn't notice it by itself.
    for (const HudNumberEntry& entry : entries) entry.MarkDirty();
}

void HudNumberRender::Clear()
{
    // The quads point into the meshes, so they go before `Release` destroys these.
    entries.clear();
    meshRender.Release();
    visible = true;
    blindEntId = 0;
}

}
