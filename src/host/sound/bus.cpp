/*
 * Lets the game steer the mixer's nodes, and the DSPs in their chains, through handles. Calls hand
 * a lambda to Core::Change or Core::Read, which gives it the core and the state behind the handle.
 * Most lambdas just store values, which MixBlock and RunChain apply to the next block. A DSP sits
 * in at most one chain, and its node field and that chain have to agree.
 */
#include "host/sound/sound_core.h"

#include <algorithm>
#include <cmath>

namespace host
{

using Core = SoundCore;

SoundResult Bus::SetVolume(float gain) const
{
    if (!std::isfinite(gain)) return SoundResult::ERR_INVALID_PARAM;
    return Core::Change(*this, [&](Core&, MixNode& node) { node.volume = gain; });
}

// The volume is kept, and what plays goes on unheard; SetPaused instead holds the events and
// channels of this node and those below it where they are.
SoundResult Bus::SetMute(bool mute) const
{
    return Core::Change(*this, [&](Core&, MixNode& node) { node.mute = mute; });
}

SoundResult Bus::SetPaused(bool paused) const
{
    return Core::Change(*this, [&](Core&, MixNode& node) { node.paused = paused; });
}

SoundResult Bus::GetChannelGroup(ChannelGroup& group) const
{
    group = {};
    return Core::Read(*this, [&](Core& core, MixNode& node) {
        // The group is given out only while it is locked or an event runs in this bus or one below
        // it.
        if (node.locks == 0 && !core.HasLiveEvent(core.NodeIndex(node))) return SoundResult::ERR_STUDIO_NOT_LOADED;
        group.raw = node.group;
        return SoundResult::OK;
    });
}

SoundResult Bus::LockChannelGroup() const
{
    return Core::Read(*this, [](Core&, MixNode& node) { ++node.locks; });
}

SoundResult Bus::UnlockChannelGroup() const
{
    return Core::Read(*this, [](Core&, MixNode& node) {
        // Locks are counted, so two of them need two unlocks.
        if (node.locks == 0) return SoundResult::ERR_INVALID_PARAM;
        --node.locks;
        return SoundResult::OK;
    });
}

bool Bus::IsValid() const
{
    return Core::Exists(*this);
}

SoundResult ChannelGroup::GetDsp(int index, Dsp& dsp) const
{
    dsp = {};
    return Core::Read(*this, [&](Core&, MixNode& node) {
        // -1 and 0 both mean the first place. Any other negative index turns into a huge one and
        // fails the range check.
        const size_t place = index == -1 ? 0 : index;
        if (place >= node.chain.size()) return SoundResult::ERR_INVALID_PARAM;
        dsp.raw = node.chain[place];
        return SoundResult::OK;
    });
}

SoundResult ChannelGroup::AddDsp(int index, Dsp dsp) const
{
    return Core::Change(*this, [&](Core& core, MixNode& node) {
        DspState* const state = core.Find(dsp);
        if (!state) return SoundResult::ERR_INVALID_HANDLE;
        if (state->kind == DspState::Kind::Volume) return SoundResult::ERR_DSP_INUSE;
        if (index < -1) return SoundResult::ERR_INVALID_PARAM;
        // Every refusal comes before this, so a refused DSP stays where it was. Taking it out
        // first also makes the size right for a move within one chain: one of three, asked to go
        // to 9, lands at 2.
        core.Detach(dsp, *state);
        const size_t place = std::min<size_t>(index == -1 ? 0 : index, node.chain.size());
        node.chain.insert(node.chain.begin() + static_cast<std::ptrdiff_t>(place), dsp.raw);
        state->node = core.NodeIndex(node);
        state->active = true;
        return SoundResult::OK;
    });
}

SoundResult ChannelGroup::RemoveDsp(Dsp dsp) const
{
    return Core::Change(*this, [&](Core& core, MixNode& node) {
        DspState* const state = core.Find(dsp);
        if (!state) return SoundResult::ERR_INVALID_HANDLE;
        if (state->node != core.NodeIndex(node) || state->kind == DspState::Kind::Volume) return SoundResult::ERR_INVALID_PARAM;
        core.Detach(dsp, *state);
        return SoundResult::OK;
    });
}

SoundResult Dsp::SetActive(bool active) const
{
    return Core::Change(*this, [&](Core&, DspState& dsp) { dsp.active = active; });
}

SoundResult Dsp::SetMeteringEnabled(bool, bool) const
{
    return Core::Read(*this, [](Core&, DspState&) {});
}

SoundResult Dsp::SetParameterInt(int index, int value) const
{
    return Core::Change(*this, [&](Core&, DspState& dsp) {
        if (!dsp.spectrum) return SoundResult::ERR_INVALID_PARAM;
        // An odd or oversized window fails here, fits no other branch and is refused. An even one
        // can be halved for the length of the spectrum: 1024 gives 512.
        if (index == WindowSize && value >= 2 && value <= SpectrumAnalyzer::LongestWindow && value % 2 == 0)
            dsp.spectrum->SetWindow(value, dsp.spectrum->hanning());
        else if (index == WindowType)
            dsp.spectrum->SetWindow(dsp.spectrum->windowSize(), value == Hanning);
        else
            return SoundResult::ERR_INVALID_PARAM;
        return SoundResult::OK;
    });
}

SoundResult Dsp::GetParameterData(int index, Spectrum& spectrum) const
{
    spectrum = {};
    return Core::Read(*this, [&](Core&, DspState& dsp) {
        if (!dsp.spectrum || index != SpectrumData) return SoundResult::ERR_INVALID_PARAM;
        spectrum.length = dsp.spectrum->windowSize() / 2;
        if (!dsp.spectrum->HasSound()) return SoundResult::OK;
        spectrum.channels = SpectrumAnalyzer::Channels;
        for (int c = 0; c < spectrum.channels; ++c) spectrum.values[c] = dsp.spectrum->Transform(c);
        return SoundResult::OK;
    });
}

SoundResult Dsp::Release() const
{
    return Core::Change(*this, [&](Core& core, DspState& dsp) {
        // Node 0 is the master, hence >= 0. RunChain uses the DSPs of a chain without checking
        // that they exist, so one must leave its chain before it goes.
        if (dsp.node >= 0) return SoundResult::ERR_DSP_INUSE;
        core.dsps.Remove(raw);
        return SoundResult::OK;
    });
}

bool Dsp::IsValid() const
{
    return Core::Exists(*this);
}

}
