/*
 * Runs jobs on shared threads, one job after the other, each cut into batches that are taken under
 * one lock. Jobs finish in the order of their numbers, so a handle is done once the count of
 * finished jobs reaches its number. Whoever waits for a job takes batches in the same loop as the
 * threads do. The first exception is kept until a `Complete` passes it on.
 */
#include "host/jobs/jobs.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>
#include <utility>

namespace host
{

namespace
{

/// The threads and the jobs before them. Only the first job is worked on.
class JobQueue
{
public:
    ~JobQueue() { SetThreads(0); }

    void SetThreads(int count)
    {
        Wait(scheduled);
        {
            const std::lock_guard guard(lock);
            isEnding = true;
        }
        changed.notify_all();
        for (std::thread& thread : threads) thread.join();
        threads.clear();
        isEnding = false;
        for (int i = 0; i < count; ++i) threads.emplace_back([this] { Work([this] { return isEnding; }); });
    }

    int64_t Add(int count, int batch, std::function<void(int, int)> body)
    {
        const std::lock_guard guard(lock);
        // An empty job has no batch that could finish it, so it is left out and its handle gets
        // the number of the job before.
        if (count > 0) {
            jobs.push_back({std::move(body), count, std::max(batch, 1)});
            ++scheduled;
            changed.notify_all();
        }
        return scheduled;
    }

    bool IsDone(int64_t number)
    {
        const std::lock_guard guard(lock);
        return done >= number;
    }

    void Complete(int64_t number)
    {
        Wait(number);
        const std::lock_guard guard(lock);
        // It may come from another job than this one. The exchange makes sure that it is thrown
        // once.
        if (failure) std::rethrow_exception(std::exchange(failure, nullptr));
    }

private:
    struct Job {
        std::function<void(int, int)> body;
        int count, batch;
        int next = 0;     // the first number that nobody has taken
        int running = 0;  // batches
    };

    void Wait(int64_t number)
    {
        Work([&] { return done >= number; });
    }

    /// Takes batches until it is enough.
    template <class F>
    void Work(F&& isEnough)
    {
        std::unique_lock guard(lock);
        for (;;) {
            // While the last batches of the first job still run, the others wait, even if more
            // jobs are queued. This keeps jobs in order.
            const auto hasWork = [this] { return !jobs.empty() && jobs.front().next < jobs.front().count; };
            changed.wait(guard, [&] { return isEnough() || hasWork(); });
            if (isEnough()) return;

            // Stays valid without the lock: adding at the end of a deque moves no elements, and
            // `running` keeps the job from being removed.
            Job& job = jobs.front();
            // 10 numbers in batches of 4 are taken as 0 to 4, 4 to 8 and 8 to 10, each without its
            // end.
            const int from = job.next, to = job.next = std::min(from + job.batch, job.count);
            ++job.running;
            guard.unlock();
            std::exception_ptr thrown;
            try {
                job.body(from, to);
            } catch (const std::exception&) {
                thrown = std::current_exception();
            }
            guard.lock();
            if (thrown && !failure) failure = thrown;
            if (--job.running == 0 && job.next >= job.count) {
                // Destroys the body, and with it the `EntityWalk` of a job over blocks, before
                // anyone can see the job as done and make rows again.
                jobs.pop_front();
                ++done;
                changed.notify_all();
            }
        }
    }

    std::mutex lock;
    std::condition_variable changed;
    std::deque<Job> jobs;
    int64_t scheduled = 0, done = 0;
    std::exception_ptr failure;
    std::vector<std::thread> threads;
    bool isEnding = false;
};

JobQueue& Queue()
{
    static JobQueue queue;
    return queue;
}

}

void JobHandle::Complete() const
{
    if (number) Queue().Complete(number);
}

bool JobHandle::isDone() const
{
    return !number || Queue().IsDone(number);
}

void Jobs::SetThreads(int count)
{
    Queue().SetThreads(count);
    hasThreads = count > 0;
}

JobHandle Jobs::Share(int count, int batch, std::function<void(int, int)> body)
{
    return JobHandle(Queue().Add(count, batch, std::move(body)));
}

JobHandle Jobs::Combine(std::initializer_list<JobHandle> jobs)
{
    JobHandle last;
    // The highest number is done last, so it stands for all: 3, 7 and 5 give 7.
    for (const JobHandle& job : jobs) last.number = std::max(last.number, job.number);
    return last;
}

}
