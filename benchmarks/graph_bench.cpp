// What a node costs on top of the work of its kernel, in microseconds: the median of 201 runs of 1,000 empty nodes.
#include "framework/context/context.h"
#include "framework/data/scalar.h"
#include "framework/graph/graph.h"
#include "framework/graph/node.h"
#include "framework/runtime/task_graph.h"
#include <algorithm>
#include <chrono>
#include <cstdio>

using namespace tvk::openvx;
using tvk::graph::Action, tvk::graph::JumboRunner, tvk::graph::NodeTask, tvk::graph::RunnerType;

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
    Action run(RunnerType) override { return tvk::graph::actionContinue; }
};

static vx_status emptyKernel(vx_node, const vx_reference*, vx_uint32) { return VX_SUCCESS; }

static f64 taskCost(JumboRunner& runners, bool chained)
{
    std::vector<Empty> tasks(nodes);
    std::vector<NodeTask*> all;
    for (Empty& task : tasks) {
        if (chained && !all.empty()) all.back()->next = {&task};
        all.push_back(&task);
    }
    tvk::graph::TaskGraph graph(runners, all);
    return medianCost([&] {
        graph.start();
        graph.wait();
    });
}

/// The same for nodes of a program's kernel, each with a scalar that it reads and one that it writes.
static f64 nodeCost(Context& context, bool chained)
{
    const auto make = [&](auto object) -> auto& { return static_cast<decltype(*object)>(context.enrol(std::move(object))); };
    const KernelParameterSpec specs[] = {{0, VX_INPUT, VX_TYPE_SCALAR}, {1, VX_OUTPUT, VX_TYPE_SCALAR}};
    Kernel& kernel = make(std::make_unique<Kernel>(&context, KernelStem{.name = "empty"}, specs, emptyKernel));
    auto& graph = make(std::make_unique<tvk::openvx::Graph>(&context));
    Scalar* last = nullptr;
    for (u32 i = 0; i <= nodes; ++i) {
        Scalar* scalar = &make(std::make_unique<Scalar>(&context, VX_TYPE_INT32, nullptr));
        if (last) {
            Node& node = *graph.createNode(kernel);
            node.parameters[0]->bind(last);
            node.parameters[1]->bind(scalar);
        }
        if (!last || chained) last = scalar;
    }
    if (graph.process() != VX_SUCCESS) std::abort();
    return medianCost([&] { graph.process(); });
}

static f64 loopCost()
{
    const vx_kernel_f volatile kernel = emptyKernel;
    return medianCost([&] {
        for (u32 i = 0; i < nodes; ++i) kernel(nullptr, nullptr, 0);
    });
}

int main()
{
    Context context(4, false, false);
    std::printf("%-12s %12s %12s\n", "us a node", "independent", "chained");
    std::printf("%-12s %12.3f %12.3f\n", "tasks", taskCost(context.runners, false), taskCost(context.runners, true));
    std::printf("%-12s %12.3f %12.3f\n", "nodes", nodeCost(context, false), nodeCost(context, true));
    std::printf("%-12s %12.3f\n", "plain loop", loopCost());
}
