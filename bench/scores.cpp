/*
 * Times the measuring of a generated score of three tracks against a simple scan that stores one
 * record for each note. Both read the same text, which is built before the clock starts.
 */
#include "audio/music/musician_manager.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

using namespace Draxen;

namespace
{

constexpr int Tracks = 3, NotesPerTrack = 2000;

std::string Score()
{
    constexpr const char* notes[] = {"c8", "d#8", "e4.", "f16", "g", ">a8", "<b-4", "c:", "e:", "g2", "a4&", "a8"};
    std::string score;
    for (int track = 0; track < Tracks; ++track) {
        score += track == 0 ? "t132l8o4" : ",t132l8o3";
        // Each track starts one fragment later in the list, so the tracks differ: the first begins
        // with c8 and the second with d#8.
        for (int i = 0; i < NotesPerTrack; ++i) score += notes[(i + track) % std::size(notes)];
    }
    return score;
}

void GetMMLInfo(benchmark::State& state)
{
    const auto musicians = Make<Manager::MusicianManager>();
    const std::string score = Score();
    for (auto _ : state) {
        benchmark::DoNotOptimize(musicians->GetMMLInfo(score)->duration);
        FreeEnded();
    }
}

void ReadOneRecordPerNote(benchmark::State& state)
{
    struct Record {
        int letter, mark, value, dots;
    };
    const std::string score = Score();
    for (auto _ : state) {
        std::vector<Record> notes;
        // Each fragment holds one letter from a to g and the track headers none, so 6000 records
        // fit exactly and the vector never grows.
        notes.reserve(Tracks * NotesPerTrack);
        for (const char* at = score.c_str(); *at;) {
            const char letter = *at++;
            if (letter < 'a' || letter > 'g') continue;
            // The fields not given start at zero. "d#8" gives mark '#' and value 8, and "e4."
            // gives value 4 and one dot.
            Record note{letter};
            if (*at == '#' || *at == '+' || *at == '-') note.mark = *at++;
            while (*at >= '0' && *at <= '9') note.value = note.value * 10 + (*at++ - '0');
            for (; *at == '.'; ++at) ++note.dots;
            notes.push_back(note);
        }
        benchmark::DoNotOptimize(notes.data());
    }
}

}

BENCHMARK(GetMMLInfo)->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadOneRecordPerNote)->Unit(benchmark::kMicrosecond);
static const Ratio measuring("GetMMLInfo", "ReadOneRecordPerNote", 5, Ratio::Unnoticed);
