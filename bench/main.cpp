/*
 * Runs the registered benchmarks and prints, after the usual table, how each measured one compares
 * with its baseline. The reporter gathers the best time for each name while runs come in, and
 * looks up the pairs of Ratio::all when everything has finished. The exit code tells of benchmarks
 * that reported an error, not of ratios above their aim.
 */
#include "programs/client/faults.h"
#include "ratio.h"

#include <benchmark/benchmark.h>
#include <algorithm>
#include <cstdio>
#include <map>

namespace
{

/// The usual table, followed by the ratios.
class RatioReporter : public benchmark::ConsoleReporter
{
public:
    RatioReporter() : ConsoleReporter(OO_Tabular) {}

    bool hasFailed() const { return failed; }

    void ReportRuns(const std::vector<Run>& runs) override
    {
        ConsoleReporter::ReportRuns(runs);
        for (const Run& run : runs) {
            failed |= run.error_occurred;
            // Aggregates such as means would mix with the single runs. A failed run leaves no time
            // either, so its pair may later appear as half run.
            if (run.run_type != Run::RT_Iteration || run.error_occurred) continue;
            // Processor time, which other programs disturb least, unless the benchmark asks for the clock's.
            const double total = run.run_name.time_type.empty() ? run.cpu_accumulated_time : run.real_accumulated_time;
            // The accumulated time covers all iterations: 6 seconds over 3 iterations make 2.
            const double each = total / static_cast<double>(run.iterations);
            const std::string& arguments = run.run_name.args;
            // try_emplace stores the time only if the name is new and otherwise hands back the
            // earlier one. Repetitions of 2.1 and then 1.9 thus leave 1.9.
            double& best =
                seconds.try_emplace(run.run_name.function_name + (arguments.empty() ? "" : "/" + arguments), each).first->second;
            best = std::min(best, each);
        }
    }

    void Finalize() override
    {
        std::printf("\n%7s %7s\n", "ratio", "aim");
        for (const Ratio* ratio : Ratio::all) Print(*ratio);
    }

private:
    void Print(const Ratio& ratio) const
    {
        const auto measured = seconds.find(ratio.measured), baseline = seconds.find(ratio.baseline);
        // Neither ran, for example because a filter on the command line left both out, so the pair
        // isn't mentioned.
        if (measured == seconds.end() && baseline == seconds.end()) return;
        if (measured == seconds.end() || baseline == seconds.end()) {
            std::printf("%15s  %s / %s: only one of them ran\n", "", ratio.measured.c_str(), ratio.baseline.c_str());
            return;
        }
        const double times = measured->second / baseline->second;
        std::printf("%7.2f ", times);
        if (ratio.aim)
            std::printf("%7.2f", *ratio.aim);
        else
            std::printf("%7s", "-");
        const bool isMissed = ratio.aim && times > *ratio.aim;
        std::printf("  %s / %s", ratio.measured.c_str(), ratio.baseline.c_str());
        // Times are kept in seconds, hence the factor: 0.00002 is printed as 20.0 us.
        if (isMissed && measured->second < ratio.free)
            std::printf("  above its aim, but nobody notices %.1f us", 1e6 * measured->second);
        else if (isMissed)
            std::printf("  MISSED");
        std::printf("\n");
    }

    bool failed = false;
    std::map<std::string, double> seconds;  // of one iteration, the best of all repetitions
};

/// Messages and warnings would tear the table apart.
void WriteFaults(const host::Log::Line& line)
{
    if (IsFault(line.type, line.text)) host::Log::ToStderr(line);
}

}

int main(int argc, char** argv)
{
    // Takes the library's own options out of argv, so whatever is left is unknown and ends the
    // program with 2.
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 2;
    host::Log::SetOutput(&WriteFaults);
    RatioReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    benchmark::Shutdown();
    // True becomes exit code 1.
    return reporter.hasFailed();
}
