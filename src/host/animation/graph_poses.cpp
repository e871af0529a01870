/*
 * Mixes the clips below an output's source into one pose and writes it to the output's animator.
 * `WritePose` decides whether a pose is wanted and starts a `PoseMixer` at the source. Clips add
 * values multiplied by their weights to a `PoseSum`, mixers pass scaled weights down, and layer
 * nodes lay one sum over another. Root motion gathers in the mixer on the way and moves the
 * transform only after the pose is written.
 */
#include "host/animation/animated_pose.h"
#include "host/animation/animated_property.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/avatar_mask.h"
#include "host/animation/clip_tracks.h"
#include "host/animation/graph_nodes.h"
#include "host/animation/pose_layout.h"
#include "host/animation/pose_sum.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/object/lent.h"
#include "host/scene/transform.h"

namespace host
{

namespace
{

using Node = GraphNodes::Node;

constexpr Float4 NoTurn = {0, 0, 0, 1};

/// Mixes what the nodes of a graph show into a pose of one animator.
class PoseMixer
{
public:
    // At most one of the two flags is set by `WritePose`: a clip's root either goes into the pose
    // or moves the transform step by step.
    PoseMixer(GraphNodes& graph, AnimatedPose& pose, bool placesRoot, bool movesRoot)
        : graph(graph), pose(pose), layout(pose.sharedLayout()), placesRoot(placesRoot), movesRoot(movesRoot)
    {}

    /// In an additive layer the node adds how far clips are from their beginnings.
    void Add(PoseSum& sum, uint32_t node, float weight, bool additive);
    void AddLayers(PoseSum& sum, const Node& node);
    void Move(Transform& transform) const;  // as far as root motion leads in this step

private:
    void AddClip(PoseSum& sum, const Node& node, float weight, bool additive);
    void Lay(PoseSum& below, const PoseSum& layer, const GraphNodes::Input& input);

    GraphNodes& graph;
    AnimatedPose& pose;
    const std::shared_ptr<PoseLayout> layout;
    const bool placesRoot, movesRoot;

    Vector3 move;
    Float4 turn{};
    float moveWeight = 0;
};

void PoseMixer::Add(PoseSum& sum, uint32_t node, float weight, bool additive)
{
    const Node& n = graph.At(node);
    if (n.kind == Node::Kind::Clip) {
        AddClip(sum, n, weight, additive);
        return;
    }
    if (n.kind == Node::Kind::Layers) {
        // Layers need a sum of their own: laid straight into the shared one, they would cover what
        // sibling inputs have already added there.
        const Lent<PoseSum> layers;
        layers->Clear(layout->slots().size());
        AddLayers(*layers, n);
        sum.Grow(layers->values.size());
        for (size_t i = 0; i < layers->values.size(); ++i) {
            if (layers->weights[i] <= 0) continue;
            const Float4 value = layers->values[i] * weight;
            // Rotations go through `Near` first, since q and -q are the same turn but would cancel
            // out in a plain sum.
            sum.values[i] += layout->slots()[i].property->IsRotation() ? Near(value, sum.values[i]) : value;
            sum.weights[i] += layers->weights[i] * weight;
        }
        return;
    }
    // Divides by the total of the positive weights: inputs at 0.5 and 1.5 under a weight of 1
    // count as 0.25 and 0.75. With a total of 0 there is nothing to divide, and the loop below
    // adds nothing.
    if (n.normalizes) {
        float total = 0;
        for (const GraphNodes::Input& input : n.inputs)
            total += input.node != GraphNodes::None ? std::max(0.0f, input.weight) : 0;
        if (total > 0) weight /= total;
    }
    for (const GraphNodes::Input& input : n.inputs) {
        if (input.node != GraphNodes::None && input.weight > 0) Add(sum, input.node, weight * input.weight, additive);
    }
}

void PoseMixer::AddClip(PoseSum& sum, const Node& node, float weight, bool additive)
{
    const AnimationClip* const clip = node.clip.Get();
    if (!clip) return;
    RootPlace root;
    if (clip->tracks().hasRootMotion && placesRoot) root = node.rootOffset * clip->RootAt(node.time);
    if (clip->tracks().hasRootMotion && movesRoot) {
        // The way from the previous root to the present one, seen from the previous one. `Move`
        // can therefore apply it to whatever position and rotation the transform has by then.
        const RootPlace step = clip->RootAt(node.previousTime).Inverse() * clip->RootAt(node.time);
        move += step.position * weight;
        turn += Near(ToFloat4(step.rotation), NoTurn) * weight;
        moveWeight += weight;
    }
    layout->AddClip(sum, *clip, node.time, weight, root, additive);
}

/// The sum is empty.
void PoseMixer::AddLayers(PoseSum& sum, const Node& node)
{
    bool isLowest = true;
    for (const GraphNodes::Input& input : node.inputs) {
        if (input.node == GraphNodes::None || input.weight <= 0) continue;
        // Only the first layer with a node and weight can take this short way; the exchange rules
        // it out for those above, even if the first one didn't qualify.
        if (std::exchange(isLowest, false) && input.weight >= 1 && !input.isAdditive && !input.mask) {
            Add(sum, input.node, 1, false);  // there is nothing to lay it over
            sum.LimitWeights();
            continue;
        }
        // Each layer is summed by itself, because how far it covers a value depends on the total
        // weight of its clips there, known only once all are added.
        const Lent<PoseSum> layer;
        layer->Clear(layout->slots().size());
        Add(*layer, input.node, 1, input.isAdditive);
        sum.Grow(layer->values.size());
        Lay(sum, *layer, input);
    }
}

/// Each value of the layer covers what lies below as far as the layer and its clips have weight.
void PoseMixer::Lay(PoseSum& below, const PoseSum& layer, const GraphNodes::Input& input)
{
    const AvatarMask* const mask = input.mask.Get();
    const std::vector<bool>* const allowed = mask ? &layout->ObjectsOf(*mask) : nullptr;
    const float strength = std::min(1.0f, input.weight);
    for (size_t i = 0; i < layer.weights.size(); ++i) {
        const auto [object, property] = layout->slots()[i];
        if (layer.weights[i] <= 0 || (allowed && !(*allowed)[object])) continue;
        // A layer at weight 0.5 whose clips reach 0.6 for this value covers 0.3 of it, and 0.7 of
        // what lies below remains.
        const float cover = strength * std::min(1.0f, layer.weights[i]);
        // The sum holds values times weights; this brings back their average.
        const Float4 value = layer.values[i] * (1 / layer.weights[i]);
        Float4& under = below.values[i];
        float& weight = below.weights[i];

        if (!input.isAdditive) {
            // Value and weight are blended alike, so the slot stays a weighted sum: over an empty
            // one, a cover of 0.3 leaves 0.3 of the value with weight 0.3.
            under = under * (1 - cover) + (property->IsRotation() ? Near(value, under) : value) * cover;
            weight = weight * (1 - cover) + cover;
            continue;
        }
        // An additive layer needs something to add to. Where nothing lies below, that is the
        // pose's initial value at full weight.
        if (weight <= 0) under = pose.Initial(i), weight = 1;
        if (property->IsRotation()) {
            // Shortens the turn by blending from no turn towards it, then applies it on the right,
            // in the rotated object's own axes.
            const Float4 part = NoTurn * (1 - cover) + Near(value, NoTurn) * cover;
            under = ToFloat4(ToQuaternion(under) * ToQuaternion(part).Normalized());
        } else {
            // `under` is already multiplied by `weight`, so the addition must be too: at weight
            // 0.5 half is added, and dividing by the weight later yields the full amount.
            under += value * (cover * weight);
        }
    }
}

void PoseMixer::Move(Transform& transform) const
{
    if (moveWeight <= 0) return;
    // Above a total of 1 the step is averaged: two clips at full weight give 2 and a share of 0.5.
    // Below 1 it stays partial: at 0.4 the transform makes 0.4 of the move, and the turn is filled
    // up with 0.6 of no turn.
    const float share = 1 / std::max(1.0f, moveWeight);
    const Float4 rest = NoTurn * std::max(0.0f, 1 - moveWeight);
    // The position comes first, as the step is meant in the rotation from before this turn.
    transform.SetLocalPosition(transform.localPosition() + transform.localRotation() * (move * share));
    transform.SetLocalRotation(transform.localRotation() * ToQuaternion(turn * share + rest).Normalized());
}

}

void GraphNodes::WritePose(const Output& output)
{
    Animator* const animator = output.animator.Get();
    const uint32_t source = Place(output.source);
    if (source == None || !animator || !animator->enabled()) return;
    // A timeline leads its object on also where no camera sees it. A hidden one may lie in a pool, and is led only by a timeline
    // that is disabled or hidden itself: it runs only if a caller needs a pose.
    if (output.placesRoot ? director->IsActiveAndEnabled() && !animator->IsActiveAndEnabled() : !animator->ShowsPoses()) return;
    AnimatedPose& pose = animator->BoundPose();
    if (!pose) return;

    PoseMixer mixer(*this, pose, output.placesRoot, animator->applyRootMotion && !output.placesRoot);
    const Lent<PoseSum> sum;
    sum->Clear(pose.sharedLayout()->slots().size());
    if (nodes[source].kind == Node::Kind::Layers)
        mixer.AddLayers(*sum, nodes[source]);  // without a sum of its own
    else
        mixer.Add(*sum, source, 1, false);
    pose.Write(*sum, static_cast<uint32_t>(output.id), output.placesRoot);
    mixer.Move(animator->transform());
}

}
