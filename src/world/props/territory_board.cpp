/*
 * Connects a board in the scene with the Lua scripts: it reports being enabled and disabled, and
 * offers calls to show its target and change the texture there. The renderer is looked up once in
 * Awake, and SetTexture must have found a material before ClearTexture has an effect.
 */
#include "world/props/territory_board.h"

#include "app/app_facade.h"
#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"

namespace Draxen::Tools
{

void TerritoryBoard::Awake()
{
    if (target) targetRenderer = target->GetComponent<Renderer>();
}

void TerritoryBoard::OnEnable()
{
    // Without a Lua manager there is nobody to tell, so the call is left out.
    if (AppFacade::luaManager) AppFacade::instance().CallLuaFunc("dz.cmd.onTerritoryBoardEnable", this, Id());
}

void TerritoryBoard::OnDisable()
{
    if (AppFacade::luaManager) AppFacade::instance().CallLuaFunc("dz.cmd.onTerritoryBoardDisable", Id());
}

void TerritoryBoard::SetTargetVisible(bool visible)
{
    GameObjectEx::CustomSetActive(target.Get(), visible);
}

void TerritoryBoard::SetTexture(Texture* texture)
{
    // The material is remembered so that ClearTexture empties the same one that was given the
    // texture.
    targetMat = targetRenderer ? targetRenderer->material() : nullptr;
    if (targetMat) targetMat->SetMainTexture(texture);
}

void TerritoryBoard::ClearTexture()
{
    if (targetMat) targetMat->SetMainTexture(nullptr);
}

void TerritoryBoard::Describe(TypeBuilder<TerritoryBoard>& t)
{
    t.Name("Draxen.Tools.TerritoryBoard").Base<ReserveGameObject>();
    t.Saved("target", &TerritoryBoard::target);
    t.Method("SetTargetVisible", &TerritoryBoard::SetTargetVisible);
    t.Method("SetTexture", &TerritoryBoard::SetTexture);
    t.Method("ClearTexture", &TerritoryBoard::ClearTexture);
}

static const Registered<TerritoryBoard> registered;

}
