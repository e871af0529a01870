/*
 * Stirs an avatar board with seeded random moves and compares each photograph with what was asked
 * for last. Invite() writes down what a slot should show, a listener on the board's camera calls
 * CheckPhotograph() just before that camera renders, and Frames() looks after each frame whether
 * somebody vanished too early. They share people and models, in which the same index means the
 * same slot. The flag isWaiting ties them together: Invite() sets it and CheckPhotograph() clears
 * it.
 */
#include "character/face/facial_view.h"
#include "character/lighting/light_manager.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "ui/avatar/avatar_fixture.h"
#include "ui/avatar/capture/avatar_capture_run_time.h"

#include <random>
#include <set>

using namespace host;
using namespace Draxen;
using Game::AvatarCapture::AvatarCaptureRunTime;

namespace
{

/// Asks a board for people at random, each time as the seed says, also while others load, are photographed or fade in:
/// - Whoever is photographed is who was asked for last, in his clothes, and black all over if he is a silhouette.
/// - Nobody leaves before his photograph. Every capture and every change ends.
/// - Once the board has gone, nothing of it is left.
struct RandomCaptures : Avatar {
    // What a slot is expected to show. The look is a printed set of renderer names, so a mismatch
    // can be read straight from the failure message.
    struct Person {
        std::string look;
        bool isSilhouette = false, isWaiting = false;  // for his photograph
    };

    std::mt19937 random;
    Ref<AvatarCaptureRunTime> board;
    std::vector<Ref<Game::ModelView>> models;
    std::array<Person, 5> people;

    // From 0 to count - 1; count must not be 0. The standard fixes the numbers of std::mt19937 but
    // not those of its distributions, so with a plain remainder a seed repeats its picks under any
    // standard library.
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }

    static bool IsThere(const Ref<Game::ModelView>& model) { return static_cast<bool>(model->animatorView()); }
    // The set sorts the names, so the order in which the renderers are found doesn't matter. One
    // material with another shader is enough for a renderer not to be black; a renderer without
    // materials counts as black.
    static std::string Look(const Game::ModelView& model)
    {
        std::set<std::string> parts;
        std::vector<Ref<Renderer>> renderers;
        model.gameObject().Collect(renderers);
        for (const Ref<Renderer>& renderer : renderers) {
            const bool isBlack = std::ranges::all_of(renderer->sharedMaterials(), [](const Ref<Material>& material) {
                return material->shader()->NameContains("SimpleColor");
            });
            parts.insert(renderer->name() + (isBlack ? " black" : ""));
        }
        return testing::PrintToString(parts);
    }
    // Must spell the parts just as Look() does, since the two strings are compared. Body 2 and
    // hair 1 as a silhouette give 10004_1_eyeball, 10004_1_face, 10004_1_hair and 10004_2_body,
    // each followed by " black". Whoever had the slot before is overwritten, so his photograph is
    // no longer waited for.
    Record Invite(Person& person)
    {
        const int body = 1 + Pick(2), hair = 1 + Pick(2);
        person = {.isSilhouette = Pick(2) == 0, .isWaiting = true};
        std::set<std::string> parts;
        for (const std::string& part :
             {Format("{0}_body", body), Format("{0}_hair", hair), std::string("1_face"), std::string("1_eyeball")})
            parts.insert("10004_" + part + (person.isSilhouette ? " black" : ""));
        person.look = testing::PrintToString(parts);
        return ModelTest::Person(body, hair);
    }

    void ShowAll()
    {
        std::vector<Record> records;
        std::vector<bool> silhouettes;
        // The comma keeps the order: Invite() has to decide on the silhouette before it is read.
        for (Person& person : people) records.push_back(Invite(person)), silhouettes.push_back(person.isSilhouette);
        board->SetViewInfos(records, silhouettes);
    }
    void ShowOne()
    {
        const int slot = Pick(5);
        Person& person = people[static_cast<size_t>(slot)];
        const Record record = Invite(person);
        board->ChangeViewInfo(slot, record, person.isSilhouette);
    }
    void Start()
    {
        // One empty slot is enough to invite all five anew, so neither start is asked for with a
        // gap on the board.
        if (!std::ranges::all_of(models, IsThere)) ShowAll();
        Pick(2) == 0 ? board->StartChanging() : board->StartRendering();
    }
    void CheckPhotograph()
    {
        for (size_t i = 0; i < models.size(); ++i) {
            if (!models[i]->IsVisible(false)) continue;
            EXPECT_EQ(Look(*models[i]), people[i].look) << "in slot " << i;
            people[i].isWaiting = false;
        }
    }
    // Compares who was there before and after each frame. The flag is read after the frame, so
    // somebody photographed and dismissed within the same frame is fine. Each face gets ready with
    // a chance of one in four per frame, hence in an order that differs from seed to seed.
    void Frames(int count)
    {
        for (int frame = 0; frame < count && !HasFailure(); ++frame) {
            std::array<bool, 5> wereThere;
            std::ranges::transform(models, wereThere.begin(), IsThere);
            Play(FRAME);
            for (size_t i = 0; i < models.size(); ++i) {
                if (!IsThere(models[i]))
                    EXPECT_FALSE(wereThere[i] && people[i].isWaiting) << "from slot " << i;
                else if (Pick(4) == 0)
                    models[i]->CreateFacialView()->isFaceAsyncReady = true;  // as scripts do
            }
        }
    }
};

}

TEST_ALONE(RandomCaptures, ABoardShowsWhoWasAskedForLast)
{
    AppFacade::lightManager->target = GameObject::Create("Sun")->AddComponent<Light>();
    AppFacade::lightManager->target->cullingMask = 1;
    // Taken before the first board, and compared again after each seed.
    const int lent = Lent(), slot = FreeSlot();
    for (unsigned seed = 4; seed <= 12 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        const Ref<GameObject> surface = GameObject::CreatePrimitive(Primitive::Quad);
        const auto display = New<Material>();
        surface->GetComponent<Renderer>()->SetSharedMaterial(display.Get());
        board = surface->AddComponent<AvatarCaptureRunTime>();
        board->CreateRenderTexture(32, 64);
        models = board->GetModelViews();
        const Ref<Camera> camera = models[0]->transform().root()->gameObject().InChildren<Camera>();
        // The event is raised for other cameras too, so the board's own has to be picked out.
        const int listener = Camera::onPreRender.Add([&](Camera& rendering) {
            if (&rendering == camera.Get()) CheckPhotograph();
        });

        for (int move = 0; move < 25 && !HasFailure(); ++move) {
            switch (Pick(7)) {
                case 0: ShowAll(); break;
                case 1:
                case 2: ShowOne(); break;
                case 3: Start(); break;
                case 4: Frames(Pick(60)); break;
                case 5:
                    Start();
                    // Stops as soon as no more than late people wait: with 4 after the first
                    // photograph, with 0 after the last. The limit of 60 frames ends it when faces
                    // take too long.
                    for (int frame = 0, late = Pick(5); frame < 60 && std::ranges::count_if(people, &Person::isWaiting) > late;
                         ++frame)
                        Frames(1);
                    Pick(2) == 0 ? ShowAll() : ShowOne();  // between two photographs, or just when the others leave
                    break;
                case 6:
                    // 300 frames have to be enough for whatever is under way, also for a change
                    // asked for before. Only one loan may be left then.
                    Start(), Frames(300);
                    for (const Person& person : people) EXPECT_FALSE(person.isWaiting) << person.look;
                    EXPECT_FALSE(display->IsKeywordEnabled("_TRANSITION"));
                    EXPECT_EQ(Lent(), lent + 1);
                    EXPECT_TRUE(std::ranges::none_of(models, IsThere)) << "they have been photographed";
            }
            Frames(Pick(8));
        }
        // The listener refers to the local camera, so it must go before this round ends.
        Camera::onPreRender.Remove(listener);
        DestroyNow(surface.Get());
        for (const char* name : {"_MainTexDown", "_MainTexUp", "_TransitionMaskTex"}) EXPECT_FALSE(display->GetTexture(name));
        EXPECT_FALSE(display->IsKeywordEnabled("_TRANSITION"));
        EXPECT_EQ(Lent(), lent);
        EXPECT_EQ(FreeSlot(), slot);
    }
}
