/*
 * Answers in place of a native library and a Java class, through functions that share one peer
 * object, so a test changes the answers by changing its fields. The client hands over its handler
 * through AddRAMHandler, and switches are confirmed to it later by way of PeerClock and Send.
 */
#include "support/frame_rate_peer.h"

#include "host/kits/java.h"
#include "host/kits/native_libraries.h"
#include "host/kits/peer_clock.h"

namespace host
{

static constexpr int UserStateOff = 2, UserStateOn = 3;
static constexpr double SwitchSeconds = 0.1;

std::shared_ptr<FrameRatePeer> FrameRatePeer::Define()
{
    const auto peer = std::make_shared<FrameRatePeer>();
    const auto confirm = [peer](int state) { PeerClock::After(SwitchSeconds, [peer, state] { peer->Send(state); }); };
    NativeLibraries::Define(Library)
        .AcceptAll()
        .Function("CheckAPIVersion", [peer] { return peer->apiLevel; })
        .Function("CheckIrisGeneration", [peer] { return peer->irisGeneration; })
        .Function("AddRAMHandler", [peer](void (*handler)(int)) { peer->handler = handler; });
    JavaHost::Define(JavaClassName)
        .AcceptAll()
        .Method("getRaApiVersion", [peer] { return peer->raApiVersion; })
        .Method("isSupportSR", [peer] { return peer->supportsSuperResolution; })
        .Method("isSupportGameFrc", [peer] { return peer->supportsGameFrc; })
        .Method("isSupportGameFrcMode", [peer](int) { return peer->supportsSeparateUi; })
        .Method("turnOnGameFrc",
                [peer, confirm](int mode, int fps) {
                    // The flag is read when the call comes, not when the confirmation is due.
                    // Switching off is confirmed whatever the flag says.
                    if (peer->canSwitchOn) confirm(UserStateOn);
                })
        .Method("turnOffGameFrc", [confirm] { confirm(UserStateOff); });
    return peer;
}

void FrameRatePeer::Send(int eventId) const
{
    // The handler is copied, so an event already under way still goes to the one that was set when
    // it was sent. With no handler the event is dropped.
    if (handler) PeerClock::After(0, [handler = handler, eventId] { handler(eventId); });
}

}
