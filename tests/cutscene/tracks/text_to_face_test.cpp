/*
 * Follows a face service's JSON answer until it moves a face: parsing, packing into a binary clip
 * with keys, and playing in a cutscene. The first two tests call the packing functions directly on
 * frames built in memory. The others run a whole cutscene against a scripted network, so the
 * service address and its answer have to be set before the cutscene begins. AnswerOf writes the
 * same JSON that ParseResults reads.
 */
#include "cutscene/tracks/team/text_to_face.h"
#include "app/const/services.h"
#include "character/facial/facial_animation_component.h"
#include "character/model/model_view.h"
#include "core/binary.h"
#include "entities/player/entity_main_player.h"
#include "host/device/whole_file.h"
#include "host/net/scripted_transport.h"
#include "support/cutscene_stage.h"

using namespace Draxen;
using namespace Draxen::FacialAnimation;
using namespace Draxen::Timeline::TextToFace;

namespace
{

constexpr int Marker = AnimMarker::BlendShape | AnimMarker::TolvaneEyes;

/// All channels are 0 but the first.
Frames FramesOf(const std::vector<float>& first, size_t channels = 59)
{
    Frames frames(first.size(), std::vector<float>(channels));
    for (size_t i = 0; i < first.size(); ++i) frames[i][0] = first[i];
    return frames;
}

std::string AnswerOf(const Frames& frames)
{
    Json face = Json::List();
    for (const auto& frame : frames) face.Add(Json::List({frame.begin(), frame.end()}));
    return Json::Object({{"face", face}}).Write();
}

TEST(TextToFace, KeepsTheFramesWhereAChannelBends)
{
    // Frames on a straight run are dropped; the first, the last and those where the slope changes
    // stay. In {0, 1, 2, 3, 3, 3, 3} the slope goes from 1 to 0 at frame 3, so the keys are 0, 3
    // and 6.
    const struct {
        std::vector<float> values;
        std::vector<int> keys;
    } cases[] = {{{7}, {0}},
                 {{0, 0.05f, 0.1f, 0.15f}, {0, 3}},
                 {{0, 1, 2, 3, 3, 3, 3}, {0, 3, 6}},
                 {{0, 0, 0, 0, 0, 50, 50, 50, 50, 50}, {0, 4, 5, 9}},
                 {{0, 1, 2, 3, 4}, {0, 4}}};
    for (const auto& each : cases) {
        const PlayData clip = PlayData::Decode("", Category::None, CompressData(FramesOf(each.values), Marker, 0.1f, 0.1f));
        std::vector<int> keys;
        for (const auto& key : clip[0].keys) keys.push_back(Mathx::RoundToInt(key.time * FRAME_COUNT));
        EXPECT_EQ(keys, each.keys);
    }
    // 72 channels don't fit into one 64-bit mask, and the decoded marker says so with MultiMask.
    const int wide = AnimMarker::EmotionFace | AnimMarker::ExtensionEmotion | AnimMarker::Eyes;
    EXPECT_EQ(PlayData::Decode("", Category::None, CompressData(FramesOf({0, 9}, 72), wide, 0.1f, 0.1f)).marker,
              wide | AnimMarker::MultiMask);
    EXPECT_THROW(CompressData({}, Marker, 0.1f, 0.1f), std::invalid_argument);
    EXPECT_THROW(CompressData(FramesOf({0, 1}, 58), Marker, 0.1f, 0.1f), std::invalid_argument);
}

TEST(TextToFace, NormalisesAnAnswerAndStoresSixteenBits)
{
    Frames answer = FramesOf({0, 50});
    answer[0][1] = -3, answer[1][1] = 250;
    const std::string bytes = CompressData(ParseResults(AnswerOf(answer)), Marker, 0.1f, 0.1f);
    // Two 4-byte numbers, two 8-byte masks, a 4-byte count and 59 * 2 values of 2 bytes: 8 + 16 +
    // 4 + 236 = 264.
    ASSERT_EQ(bytes.size(), 264u);

    BinaryReader in(bytes);
    EXPECT_EQ(in.Read<int32_t>(), 9);
    EXPECT_EQ(in.Read<int32_t>(), 2);
    for (int frame = 0; frame < 2; ++frame) EXPECT_EQ(in.Read<uint64_t>(), (uint64_t{1} << 59) - 1);
    EXPECT_EQ(in.Read<int32_t>(), 118);
    // Values are stored channel by channel, both frames of one before the next. 50 becomes 0.5 *
    // 65535, cut to 32767; -3 is held at 0 and 250 at 65535.
    for (const int value : {0, 32767, 0, 65535}) EXPECT_EQ(in.Read<uint16_t>(), value);
    // Channels 0 and 1 are read and 49 more are skipped, so the next value is channel 51 in frame
    // 0. Its 0 is stored as the middle of the range.
    in.Take(49 * 4);
    EXPECT_EQ(in.Read<uint16_t>(), 32767);
    EXPECT_EQ(ParseResults(AnswerOf(FramesOf({250}))), FramesOf({250}));
}

/// The main player is the team's model.
class SpeakingFace : public CutsceneStage
{
protected:
    static constexpr char Service[] = "https://faces.game.example";

    void SetUp() override
    {
        CutsceneStage::SetUp();
        Run("function answers.getTeamModel() return dz.me.entity.modelView.gameObject end "
            "function answers.getExtraInfoMouthText() return 'Hello' end");
        AddFamily("TeamModeFaceAnimRuntime", 1, 9, R"({"modelid": 5, "emotionTag": 10, "frame": 240})");
        HttpTransport::Use(network);
    }
    static void GiveAddress()
    {
        ReplaceFile(HostPaths::streamingAssetsPath() + "/build_settings.json",
                    Json::Object({{"TEXT_TO_FACE_URL", Service}, {"TEXT_TO_FACE_APP_KEY", "key"}}).Write());
        Const::BuildSetting::ReadFile();
    }

    std::shared_ptr<ScriptedTransport> network = std::make_shared<ScriptedTransport>();
};

TEST_ALONE(SpeakingFace, PlaysTheAnswerAndJumpsAtItsEnd)
{
    Begin();
    Destroy();
    EXPECT_TRUE(network->requests().empty());

    GiveAddress();
    network->Set(Service, {.body = AnswerOf(FramesOf(std::vector<float>(30, 40)))});
    Begin();
    PlayTo(1.5);
    EXPECT_EQ(network->requests().at(0).body,
              R"({"appkey":"key","avatar_id":"woman","face_model_id":"M022","inputs":["text"],"outputs":["face"],)"
              R"("tags":{"emotion":"10"},"text":"Hello","face_amplitude":0.5})");
    EXPECT_EQ(AppFacade::me()->modelView->facialAnimationComponent->GetPlayer(MaskType::All)->animLength(), 1);
    // 30 frames make a face of 1 second, which is over at 2. The director then goes to frame 240,
    // which is 8 seconds at 30 frames a second.
    At(2);
    EXPECT_EQ(director().time(), 8);
    At(1.55);
    for (int frame = 0; frame < 6; ++frame) FrameLoop::Step(0.1f);
    EXPECT_GE(director().time(), 8);
}

TEST_ALONE(SpeakingFace, ABadAnswerLeavesTheCutscenePlaying)
{
    GiveAddress();
    const std::pair<ScriptedTransport::Answer, int> cases[] = {
        {{.status = 500}, 0}, {{.body = "<html>"}, 1}, {{.body = "{}"}, 1}, {{.body = R"({"face": [[1], [2]]})"}, 1}};
    for (const auto& [answer, errors] : cases) {
        network->Set(Service, answer);
        Begin();
        PlayTo(1.5);
        // Taking the errors also empties the log, or the third case would count 2.
        EXPECT_EQ(CleanLog::Take(""), errors) << answer.body;
        EXPECT_EQ(director().state(), PlayState::Playing);
        Destroy();
    }
}

}
