// What a node costs on top of the work of its kernel, in microseconds: the median of 201 runs of 1,000 empty nodes.
#include "framework/runtime/graph.h"
#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace tvk::graph;

static constexpr u32 nodes = 1000;

static f64 medianCost(auto&& run)
{
    std::array<f64, 201> times;
    for (f64& time : times) {
        const auto start = std::chrono::steady_clock::now();
        run();
        time = std::chrono::duration<f64, std::micro>(std::chrono::steady_clock::now() - start).count() / nodes;
    }
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    return times[times.size() / 2];
}

struct Empty : NodeTask {
    Action run(RunnerType) override { return actionContinue; }
};

static f64 taskCost(JumboRunner& runners, bool chained)
{
    std::vector<Empty> tasks(nodes);
    std::vector<NodeTask*> all;
    for (Empty& task : tasks) {
        if (chained && !all.empty()) all.back()->next = {&task};
        all.push_back(&task);
    }
    Graph graph(runners, all);
    return medianCost([&] { graph.start(), graph.wait(); });
}

static f64 loopCost()
{
    std::vector<Empty> tasks(nodes);
    return medianCost([&] {
        for (NodeTask& task : tasks) task.run(runnerCpu);
    });
}

int main()
{
    JumboRunner runners(4, false, false);
    std::printf("%-12s %12s %12s\n", "us a node", "independent", "chained");
    std::printf("%-12s %12.3f %12.3f\n", "tasks", taskCost(runners, false), taskCost(runners, true));
    std::printf("%-12s %12.3f\n", "plain loop", loopCost());
}
