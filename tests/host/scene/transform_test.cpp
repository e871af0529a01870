/*
 * Checks world poses, sibling order, name lookup, change counting and the layout of rectangles.
 * The first test makes thousands of random changes to a tree and compares the transforms' answers
 * with Product, a plain calculation from the local values. The other two go through short fixed
 * sequences with results worked out by hand, where each step builds on the state left by the one
 * before. Each test ends by destroying the objects it made.
 */
#include "host/scene/scenes.h"

#include <random>

using namespace host;

namespace
{

// Multiplies the placements from the topmost parent down to the node. It asks only for local
// values, so a world value gone stale in the tree can't spoil the comparison.
Matrix4 Product(const Transform& at)
{
    const Matrix4 own = Matrix4::Placement(at.localPosition(), at.localRotation(), at.localScale());
    return at.parent() ? Product(*at.parent()) * own : own;
}

// The slack grows with the distance from the origin, as rounding does: 1e-3 allows 0.021 at length
// 20. The 1 keeps it from vanishing near zero.
void ExpectNear(Vector3 a, Vector3 b, float slack, const char* what)
{
    EXPECT_LT(Vector3::Distance(a, b), slack * (1 + b.Length())) << what << " " << a.x << " " << a.y << " " << a.z;
}

}

TEST(Transforms, WorldPosesUnderRandomChanges)
{
    // A fixed seed repeats the same changes in each run of a build, so the step named by a failure
    // can be reached again.
    std::mt19937 random(7);
    const auto number = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    // Braces evaluate their parts from left to right, which keeps the draws in a fixed order.
    // Arguments in parentheses would not.
    const auto vector = [&](float size) { return Vector3{number(-size, size), number(-size, size), number(-size, size)}; };
    const Ref<GameObject> top = GameObject::Create("top");
    std::vector<Transform*> nodes;
    for (int i = 0; i < 40; ++i) {
        nodes.push_back(&GameObject::Create("node")->transform());
        nodes.back()->SetParent(&top->transform());
    }
    for (int step = 0; step < 4000; ++step) {
        Transform& node = *nodes[random() % nodes.size()];
        Transform& other = *nodes[random() % nodes.size()];
        const Vector3 target = vector(20);
        const Quaternion turn = Quaternion::Euler(vector(180));
        switch (random() % 6) {
            case 0: node.SetLocalPosition(vector(3)); break;
            case 1: node.SetLocalRotation(turn); break;
            case 2:
                // Two times in three the scale is even, otherwise only x is stretched, which
                // shears the children that are turned.
                node.SetLocalScale(random() % 3 ? Vector3::One * number(0.8f, 1.2f) : Vector3{number(0.8f, 1.2f), 1, 1});
                break;
            case 3: {
                // A parent from below the node itself would close a loop, so this step changes
                // nothing.
                if (other.IsChildOf(node)) break;
                const Vector3 position = node.position();
                const Quaternion rotation = node.rotation();
                node.SetParent(&other);
                ExpectNear(node.position(), position, 1e-3f, "kept position");
                // A quaternion and its negative are the same rotation, so a product near -1 is as
                // good as one near 1.
                EXPECT_GT(std::fabs(Quaternion::Dot(node.rotation(), rotation)), 0.9999f);
                break;
            }
            case 4:
                node.SetPositionAndRotation(target, turn);
                ExpectNear(node.position(), target, 1e-3f, "set position");
                EXPECT_GT(std::fabs(Quaternion::Dot(node.rotation(), turn)), 0.9999f);
                break;
            // Keeps the local values, so the world pose may jump, and brings the node back to just
            // below top, which shortens chains that case 3 has made.
            case 5: node.SetParent(&top->transform(), false); break;
        }
        // Drawn apart from the changed node, so that poses of children and of untouched nodes are
        // checked too.
        const Transform& read = *nodes[random() % nodes.size()];
        const Matrix4 expected = Product(read);
        const Vector3 point = vector(2);
        ExpectNear(read.position(), expected.position(), 1e-3f, "position");
        ExpectNear(read.TransformPoint(point), expected.TransformPoint(point), 1e-3f, "point");
        ExpectNear(read.localToWorld().TransformPoint(point), expected.TransformPoint(point), 1e-3f, "matrix");
        // Wider than the others, since the way there and back rounds twice.
        ExpectNear(read.InverseTransformPoint(read.TransformPoint(point)), point, 1e-2f, "and back");
        // Stops at the first bad step, as the steps after it would mostly repeat the same error.
        ASSERT_FALSE(testing::Test::HasFailure()) << "step " << step;
    }
    DestroyNow(top.Get());
    FreeEnded();
}

TEST(Transforms, SiblingsNamesAndChanges)
{
    const Ref<GameObject> top = GameObject::Create("top");
    Transform& root = top->transform();
    const auto add = [](std::string_view name, Transform& parent) {
        Transform& node = GameObject::Create(name)->transform();
        node.SetParent(&parent, false);
        return &node;
    };
    Transform* const a = add("a", root);
    Transform* const b = add("b", root);
    Transform* const c = add("c", root);
    Transform* const deep = add("deep", *b);
    const auto order = [&] { return root.Child(0)->name() + root.Child(1)->name() + root.Child(2)->name(); };
    c->SetAsFirstSibling();
    EXPECT_EQ(order(), "cab");
    // From "cab", c moves to place 1 and a closes up to the front.
    c->SetSiblingIndex(1);
    EXPECT_EQ(order(), "acb");
    a->SetAsLastSibling();
    EXPECT_EQ(order(), "cba");
    EXPECT_EQ(a->siblingIndex(), 2);
    EXPECT_THROW(root.Child(3), std::out_of_range);

    EXPECT_EQ(root.Indexed("deep").Get(), deep);
    root.BuildNameIndex();
    // The same question as before the index was built. The index may change the speed but not the
    // answer.
    EXPECT_EQ(root.Indexed("deep").Get(), deep);
    // The index holds the node it was built on as well as those below it.
    EXPECT_EQ(root.Indexed("top").Get(), &root);
    EXPECT_EQ(root.Indexed("b/deep").Get(), deep);

    const Ref<GameObject> other = GameObject::Create("other");
    // Here deep hangs below between, while in the first tree it hangs below b. Only the name
    // decides what is copied to where.
    add("deep", *add("between", other->transform()))->SetLocalPosition({0, 7, 0});
    root.CopySameNamed(other->transform());
    EXPECT_EQ(deep->localPosition(), Vector3(0, 7, 0)) << "wherever the name stands below";
    EXPECT_EQ(b->localPosition(), Vector3::Zero);
    DestroyNow(other.Get());
    DestroyNow(&deep->gameObject());
    // The index was built while deep existed, and it must not hand out a node destroyed since.
    EXPECT_FALSE(root.Indexed("deep"));

    const uint32_t before = a->version(), besides = b->version();
    a->SetLocalScale({1, 1, 2});
    EXPECT_EQ(b->version(), besides) << "a sibling moves nobody";
    EXPECT_NE(a->version(), before);
    root.Translate({1, 0, 0});
    root.Translate({1, 0, 0});
    // Moving a parent changes where its children are in the world, so their version counts on as
    // well.
    EXPECT_NE(b->version(), besides);
    EXPECT_EQ(a->position(), Vector3(2, 0, 0));

    root.SetLocalScale({0, 0, 0});  // a hidden parent spoils nothing
    a->SetPosition({5, 5, 5});
    // Below a scale of zero no local position leads to (5, 5, 5). Dividing by the scale would
    // leave an infinite value behind, so the result is zero.
    EXPECT_EQ(a->localPosition(), Vector3::Zero);
    root.SetLocalScale({2, 2, 0});  // nor does a flat one
    for (const Vector3 turn : {Vector3{0, 0, 30}, {40, 0, 0}, {20, 50, 70}}) {
        a->SetLocalRotation(Quaternion::Euler(turn));
        // A scale of 0 in z leaves a matrix without an inverse. Points with z 0 on the panel
        // itself still come back, whichever way it is turned.
        ExpectNear(a->InverseTransformPoint(a->TransformPoint({3, 4, 0})), {3, 4, 0}, 1e-4f, "on a flat panel");
    }
    DestroyNow(top.Get());
    FreeEnded();
}

TEST(RectTransforms, SizeAndPlaceFollowFromAnchors)
{
    struct Watcher : Component {
        int resized = 0;

    protected:
        void OnRectDimensionsChanged() override { ++resized; }
    };
    const Ref<GameObject> screen = GameObject::Create("screen"), panel = GameObject::Create("panel"),
                          text = GameObject::Create("text");
    panel->transform().SetLocalPosition({10, 20, 0});
    panel->transform().SetParent(&screen->transform(), false);
    text->transform().SetParent(&panel->transform(), false);
    EXPECT_FALSE(panel->rectTransform());
    EXPECT_FALSE(panel->GetComponent<RectTransform>());
    // Goes from the top down and turns transforms that already have parents and positions into
    // rectangles.
    for (const auto& object : {screen, panel, text}) object->AddComponent<RectTransform>();
    RectTransform& rect = *panel->rectTransform();
    EXPECT_EQ(panel->GetComponent<RectTransform>().Get(), &rect);
    // The position set before the change is carried over, measured from the anchors.
    EXPECT_EQ(rect.anchoredPosition(), Vector2(10, 20));

    screen->rectTransform()->SetSizeDelta({800, 600});
    const Ref<Watcher> watcher = panel->AddComponent<Watcher>(), inner = text->AddComponent<Watcher>();
    rect.SetAnchorMin({0, 0});  // the values are independent, in any order
    rect.SetSizeDelta({-100, -20});
    rect.SetAnchorMax({1, 1});
    rect.SetAnchoredPosition({0, 0});
    // The anchors span the whole screen, so the size is 800 - 100 by 600 - 20. With the pivot in
    // the middle the corner lies at minus half of 700 and 580.
    EXPECT_EQ(rect.rect(), Rect(-350, -290, 700, 580));
    // Both anchors and the size delta changed the size, once each. Moving the rectangle did not.
    EXPECT_EQ(watcher->resized, 3);
    EXPECT_EQ(inner->resized, 0);

    rect.SetPivot({0, 0});
    // The pivot now refers to the lower left corner of the screen, which is 800 by 600 around its
    // middle.
    EXPECT_EQ(rect.localPosition(), Vector3(-400, -300, 0));
    // The text stays at the panel's centre, half of 700 and 580 from the new origin.
    EXPECT_EQ(text->transform().localPosition(), Vector3(350, 290, 0));
    EXPECT_EQ(watcher->resized, 4);  // it lies elsewhere around its origin
    screen->rectTransform()->SetSizeDelta({400, 600});
    // The panel's width follows the screen's, from 700 to 300, which is one more change.
    EXPECT_EQ(watcher->resized, 5);
    EXPECT_EQ(inner->resized, 0);
    Vector3 corners[4];
    rect.GetWorldCorners(corners);
    // The upper right corner: the origin at (-200, -300) plus the size of 300 by 580.
    EXPECT_EQ(corners[2], Vector3(100, 280, 0));

    rect.SetLocalPosition({0, 0, 0});
    // The anchors' reference point is (-200, -300), so reaching 0 takes an offset of (200, 300).
    EXPECT_EQ(rect.anchoredPosition(), Vector2(200, 300));

    const Type& type = *TypeOf(&rect);  // scripts may also say where the corners are
    type.FindMember("offsetMin")->Set(&rect, Value::Of(Vector2(10, 20)));
    type.FindMember("offsetMax")->Set(&rect, Value::Of(Vector2(-30, -40)));
    EXPECT_EQ(type.FindMember("offsetMin")->Get(&rect).As<Vector2>(), Vector2(10, 20));
    // The offsets count from the screen's corners: 400 - 10 - 30 is 360 and 600 - 20 - 40 is 540.
    EXPECT_EQ(rect.rect(), Rect(0, 0, 360, 540));
    // The lower left corner at (-200, -300), moved by the offset of (10, 20).
    EXPECT_EQ(rect.localPosition(), Vector3(-190, -280, 0));
    DestroyNow(screen.Get());
    FreeEnded();
}
