/*
 * Hangs nodes on a name plate, takes them off again and decides which of them show. AttachNode
 * files a node under its id, places it, gives it an alpha index and then lets OnNodeAttached do
 * what is special to that id; DetachNode unwinds this and ends in OnNodeDetached. Where a node's
 * coming or going affects others, the visibility is worked out afresh from the manager's static
 * flags and the plate's own state, so the refreshes can run in any state.
 */
#include "app/app_facade.h"
#include "core/text.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/hud_parts.h"
#include "ui/hud/plates/interaction/interaction_node.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"

namespace Draxen::TopLogos
{

using namespace TopLogoConst;

// Nodes for which this is true inherit place and scale from the plate's transform. The other two
// are not its children and have to be handed both.
static bool IsChangeParentNode(int nameId)
{
    return nameId != TOPLOGO_NODE_NAME_INFO && nameId != TOPLOGO_NODE_NAME_DIALOG;
}

void TopLogo::AttachNode(int nameId, TopLogoNode& node, bool useTotalAlphaIndex)
{
    // Tested before nodeDic[nameId] creates an entry, so a second attach throws and leaves the
    // first node as it was.
    if (nodeDic.contains(nameId)) throw std::invalid_argument(Format("name plate {0} has a node {1} already", entityId_, nameId));
    AttachedNode& attached = nodeDic[nameId];
    attached.node = &node;

    node.SetTopLogoInfo(topmost);
    node.parentChanged = IsChangeParentNode(nameId);
    if (node.parentChanged) {
        node.SetParent(&transform());
        // The plate's transform already carries the scale; passing cachedScale here would apply it
        // twice.
        node.SetScale(Vector3::One);
    } else {
        node.SetPosition(placement.cachedUIPos);
        node.SetScale(placement.cachedScale);
    }
    node.SetVisible(true);

    if (!useTotalAlphaIndex) {
        node.SetAlphaIndex(0);
        attached.ownAlphaIndex = AlphaIndex::NewMember(alphaIndex_);
    }
    const int nodeAlphaIndex = useTotalAlphaIndex ? alphaIndex_ : attached.ownAlphaIndex;
    node.SetAlphaIndex(nodeAlphaIndex);
    // The node's texts have written their own alpha under that index.
    if (useTotalAlphaIndex) AlphaTable::Instance().UpdateAlpha(alphaIndex_, placement.curTotalAlpha);
    // Comes last, because the refreshes look nodes up in nodeDic and may hide again what
    // SetVisible(true) has just shown.
    OnNodeAttached(nameId, node, nodeAlphaIndex);
}

void TopLogo::DetachNode(int nameId)
{
    // The entry leaves the map first, so that the refresh in OnNodeDetached no longer finds it. A
    // board still in the map would keep the info node hidden.
    const auto entry = nodeDic.extract(nameId);
    if (!entry) return;
    TopLogoNode& node = *entry.mapped().node;
    node.SetAlphaIndex(0);
    if (node.parentChanged && AppFacade::uiManager) node.SetParent(&AppFacade::uiManager->topLogoCacheRoot()->transform());
    node.SetVisible(false);
    OnNodeDetached(nameId);
}

void TopLogo::OnNodeAttached(int nameId, TopLogoNode& node, int nodeAlphaIndex)
{
    switch (nameId) {
        case TOPLOGO_NODE_NAME_INFO:
            OnInfoNodeAttached(node);
            RefreshInfoNodeVisible();
            break;
        case TOPLOGO_NODE_NAME_DIALOG: OnAttachDialogNode(node, nodeAlphaIndex); break;
        // The mere presence of these two in nodeDic hides other nodes, hence the full refresh.
        case TOPLOGO_NODE_NAME_WARNING_INFO:
        case TOPLOGO_NODE_NAME_BOARD: RefreshNodeVisible(); break;
        case TOPLOGO_NODE_NAME_HOME_FARM_INFO: countdown.text = node.GetTextMesh(TOPLOGO_HOME_FARM_INFO_NODE_STATE); break;
    }
}

void TopLogo::OnNodeDetached(int nameId)
{
    switch (nameId) {
        case TOPLOGO_NODE_NAME_INFO: info = {}; break;
        case TOPLOGO_NODE_NAME_DIALOG: dialog = {}; [[fallthrough]];  // what gave way to it shows again
        case TOPLOGO_NODE_NAME_WARNING_INFO:
        case TOPLOGO_NODE_NAME_BOARD: RefreshNodeVisible(); break;
        case TOPLOGO_NODE_NAME_HOME_FARM_INFO: countdown = {}; break;
    }
}

TopLogoNode* TopLogo::NodeAt(int nameId) const
{
    const auto found = nodeDic.find(nameId);
    return found != nodeDic.end() ? found->second.node.Get() : nullptr;
}

void TopLogo::ShowNode(int nameId, bool shown) const
{
    if (TopLogoNode* const node = NodeAt(nameId)) node->SetVisible(shown);
}

// ---- Which pieces show

/// Whether the whole game lets names and interactions show.
static bool AreNamesAllowed()
{
    return TopLogoManager::visibleInPhotographSetting && !TopLogoManager::playingQteEvent && !TopLogoManager::inDialogueHide;
}

void TopLogo::RefreshInfoNodeVisible() const
{
    const bool inPhotographs = TopLogoManager::visibleInPhotographSetting;
    const bool showsInfo = AreNamesAllowed() && !social.isActive && !lifetime.isPlaying && !NodeAt(TOPLOGO_NODE_NAME_BOARD);
    // Only one of the two is touched: while there is an info node, a fish point node keeps the
    // visibility it has.
    ShowNode(info.node ? TOPLOGO_NODE_NAME_INFO : TOPLOGO_NODE_NAME_FISH_POINT_INFO, showsInfo);
    ShowNode(TOPLOGO_NODE_NAME_BATTLE_FIELD_FLAG_INFO, showsInfo);
    // Dialogue hiding and QTE events don't count here, so with inDialogueHide set the info node
    // hides while a warning can stay.
    ShowNode(TOPLOGO_NODE_NAME_WARNING_INFO, inPhotographs && !social.isActive && !dialog.showing);
    ShowNode(TOPLOGO_NODE_NAME_HOME_FARM_INFO, inPhotographs);
}

void TopLogo::RefreshNodeVisible()
{
    const bool inCaptures = TopLogoManager::visibleInPhotographCapture;
    const bool isTakenOver = lifetime.isPlaying || NodeAt(TOPLOGO_NODE_NAME_BOARD);
    if (interaction.node) {
        // The interaction gives way to more than the others do. With social.isActive and
        // dialog.showing both true, interaction and dialog hide, and the social node shows if
        // captures allow it and nothing has taken over.
        const bool isBusy = isTakenOver || social.isActive || dialog.showing || NodeAt(TOPLOGO_NODE_NAME_WARNING_INFO);
        interaction.node->SetVisible(AreNamesAllowed() && !isBusy);
    }
    Hud::ShowByScale(socialNode, inCaptures && !isTakenOver);
    Hud::ShowByScale(photograph.root, inCaptures);
    RefreshInfoNodeVisible();
    ShowNode(TOPLOGO_NODE_NAME_DIALOG, inCaptures && dialog.showing && !social.isActive && !isTakenOver);
}

}
