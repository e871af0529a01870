/*
 * Puts the account, order and live-broadcast code through random steps while the answers of a
 * pretended kit and media peer are held back. The handlers push closures into one shared queue,
 * and the test draws an action for each step, releasing a queued answer now and then. After every
 * step it compares the orders, the login message and the used names with what the account state
 * allows. Each seed ends by stopping the broadcast and draining the queue, so the next one begins
 * with no answer waiting.
 */
#include "platform_test.h"

#include "host/kits/sdk_media_peer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "platform/account/server_list_updater.h"
#include "platform/kit/rer_e3d.h"
#include "platform/live/broadcast_manager.h"

#include <random>

using namespace Draxen;
using Live::Engine::Broadcast::BroadcastManager;
using Manager::ServerListUpdater;

namespace
{

/// A player who logs in and out, pays and broadcasts, with a kit that answers late, twice, in any order or never.
class AnswersAtRandom : public PlatformTest
{
protected:
    void SetUp() override
    {
        PlatformTest::SetUp();
        JavaHost::Define(Kit)
            .Method("hasLogin", [this] { return account > 0; })
            .Method("krLogin",
                    [this] {
                        // The user number is fixed when login is asked for, not when it is
                        // answered. If logins 1 and 2 are answered in reverse, the account ends as
                        // 1. The message is queued separately, so a logout can slip in between the
                        // two.
                        late.push_back([this, user = ++logins] {
                            account = user;
                            KrHubSdk::RerE3d::setPropStr("KRAUTH_JSON", Json::Object({{"sdkuid", ToText(user)}}).Write());
                            late.push_back([] { SdkPeer::Answer("OnLoginDone"); });
                        });
                    })
            .Method("krLogout",
                    [this] {
                        // The account is emptied at once and only the answer waits. The code is 0
                        // if someone was in, 2 if nobody was.
                        const int code = std::exchange(account, 0) ? 0 : 2;
                        late.push_back([code] { SdkPeer::Answer("onLogoutDone", code); });
                    })
            .Method("krCheckOrder", [this](const std::string&) { ++orders; });

        live->On("getUserTicket", "", 0, {[this](SdkMediaPeer& peer, const Json&) {
                     late.push_back([&peer] { peer.Send(Json::Object({{"methodId", "getUserTicket"}, {"result", "t"}})); });
                     return Json();
                 }});
        // Opening takes effect at once, but closing waits in the queue.
        live->On(Live, "openSDK", 0, {[this](SdkMediaPeer&, const Json&) {
                     isLive = true;
                     return Json();
                 }});
        live->On(Live, "closeSDK", 0, {[this](SdkMediaPeer& peer, const Json&) {
                     late.push_back([this, &peer] {
                         isLive = false;
                         peer.Send(Json::Object({{"methodId", Live}, {"func", "closeSDKEvent"}, {"event", 1}}));
                     });
                     return Json();
                 }});
    }

    int Choose(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }

    void AnswerOne()
    {
        if (late.empty()) return;
        const auto which = late.begin() + Choose(static_cast<int>(late.size()));
        // A copy is needed because the erase destroys the element, and the answer itself may push
        // to the queue and invalidate the iterator.
        const auto answer = *which;
        const int fate = Choose(8);
        if (fate != 0) late.erase(which);  // else it comes twice
        if (fate != 1) answer();           // else never
    }
    void AnswerAll()
    {
        while (!late.empty()) {
            // The batch is moved out first, since a running answer may queue another. A login
            // therefore needs two rounds.
            for (const auto& answer : std::exchange(late, {})) answer();
            Play(0.1);
        }
    }

    static constexpr char Live[] = "tarnVideoLiveConvertor";
    const std::shared_ptr<SdkMediaPeer> live = SdkMediaPeer::Define();
    std::mt19937 random;
    std::vector<std::function<void()>> late;
    int account = 0, logins = 0, orders = 0;
    bool isLive = false;
};

}

TEST_ALONE(AnswersAtRandom, AreOfTheAccountThatIsInAndNothingIsPaidTwiceOrGoesOnAfterItsEnd)
{
    int asked = 0;  // the latest account whose names are asked for
    for (unsigned seed = 1; seed <= 12; ++seed) {
        // The seed fixes the random numbers, but the login count and the account carry over, so a
        // later seed repeats exactly only after those before it.
        random.seed(seed);
        for (int step = 0; step < 60; ++step) {
            SCOPED_TRACE(Format("seed {0}, step {1}", seed, step));
            int ordersWanted = 0;
            orders = 0;
            // Draws 7 and 8 both reach the default, so two steps in nine release an answer.
            switch (Choose(9)) {
                case 0: kit().TryLogin(); break;
                case 1: kit().Logout(); break;
                case 2:
                    ordersWanted = account > 0;
                    kit().CheckOrder("gems", "", "", "", "", "", "", "");
                    break;
                case 3: BroadcastManager::ShowBroadcastLive(1); break;
                case 4: BroadcastManager::StopTarnbBroiadcastLive(); break;
                case 5:
                    if (isLive) live->ExpireTicket();
                    break;
                case 6: {
                    const std::string url = "https://s/" + ToText(++asked);
                    network->Set(url, {.body = R"({"data":[")" + ToText(asked) + R"("]})", .frames = Choose(20)});
                    ServerListUpdater::instance().StartRequestUsedNames(url, "", "", ToText(asked));
                    break;
                }
                default: AnswerOne();
            }
            Play(2 * FRAME);
            ASSERT_EQ(orders, ordersWanted);
            const std::string heard = Heard();
            if (heard.find("OnLoginDone(0)") != heard.npos) {
                ASSERT_NE(heard.find(Format("|{0}@", account)), heard.npos) << heard;
            }
            const auto& names = ServerListUpdater::usedNameList;
            // After names were asked for accounts 3 and then 4, a late list for 3 must not show.
            ASSERT_TRUE(!names || names->empty() || names->front() == ToText(asked));
        }
        BroadcastManager::StopTarnbBroiadcastLive();
        AnswerAll();
        ASSERT_FALSE(isLive || BroadcastManager::m_IsTarnBroadcastLiveStarted) << seed;
        Heard();
        TimeSource::Advance(31);  // until the next broadcast may begin
    }
    log.Take("没有登录hubSDK");
}
