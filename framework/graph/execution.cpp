// How a graph is verified and run.
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/graph/delay.h"
#include "framework/graph/dependencies.h"
#include "framework/graph/graph.h"
#include "framework/runtime/graph.h"
#include <algorithm>
#include <cstdio>
#include <utility>

namespace tvk::openvx {

/// The right to change what a run works with. There is none while the graph runs, or while another thread has it.
class Graph::Turn {
public:
    explicit Turn(Graph& graph) : graph_(graph)
    {
        {
            std::lock_guard lock(graph.mutex_);
            if (graph.isTaken_ || (graph.run_ && graph.run_->isRunning()))
                throw Exception(VX_FAILURE, "Graph::checkCanRun() : last frame not finished.");
            graph.isTaken_ = true;
        }
        graph.settle();   // a scheduled run for which nobody has waited
    }
    ~Turn()
    {
        std::lock_guard lock(graph_.mutex_);
        graph_.isTaken_ = false;
    }

private:
    Graph& graph_;
};

/// Does a step and tells the program's developer why it failed.
template <class Step> static vx_status reported(const char* name, Step step)
{
    return statusOf([&] {
        try {
            return step();
        } catch (const std::exception& failure) {
            std::fprintf(stderr, "_Error_: graph::%s() %s\n", name, failure.what());
            throw;
        } catch (...) {
            std::fprintf(stderr, "_Error_: graph::%s() : unknown exception\n", name);
            throw;
        }
    });
}

// ---- Verification ----------------------------------------------------------------------------

void Graph::unverify()
{
    isVerified_ = false;
    state = VX_GRAPH_STATE_UNVERIFIED;
}

vx_status Graph::verify()
{
    return statusOf([this] {
        const Turn turn(*this);
        return validate();
    });
}

/// Every failure is the same one to a program.
vx_status Graph::validate()
{
    unverify();
    const vx_status status = statusOf([this] {
        for (Node* node : nodes) {
            node->deinitialize();
            node->allowed = u32(node->target) & (node->kernel->record ? graph::anyRunner : graph::runnerCpu);
        }
        for (Reference* object : virtuals) static_cast<DataObject*>(object)->restore();
        vx_status first = VX_SUCCESS;
        for (Node* node : connect()) {
            const vx_status status = node->validate();
            if (first == VX_SUCCESS) first = status;
        }
        return first;
    });
    std::lock_guard lock(mutex_);
    result_ = VX_SUCCESS;
    if (status != VX_SUCCESS) {
        run_ = nullptr;
        return VX_ERROR_INVALID_GRAPH;
    }
    isVerified_ = true;
    state = VX_GRAPH_STATE_VERIFIED;
    return VX_SUCCESS;
}

/// Makes the nodes ready to run on the objects that are bound now, and returns them in their order.
std::vector<Node*> Graph::connect()
{
    isRebound_ = false;
    const std::vector<Node*> order = findDependencies(nodes);
    for (Node* node : order) node->takeObjects();
    auto run = std::make_shared<graph::Graph>(context->runners, std::vector<graph::NodeTask*>(order.begin(), order.end()));
    std::lock_guard lock(mutex_);
    run_ = std::move(run);
    return order;
}

vx_status Graph::removeNode(Node& node)
{
    return statusOf([&] {
        const Turn turn(*this);
        std::erase(nodes, &node);
        for (Parameter*& parameter : parameters)
            if (parameter && parameter->node == &node) parameter = nullptr;
        node.leaveGraph();
        letGo(node);
        unverify();
        return VX_SUCCESS;
    });
}

// ---- Runs ------------------------------------------------------------------------------------

void Graph::start(bool isProcess)
{
    performance.start();
    {
        std::lock_guard lock(mutex_);
        isSettled_ = false, isProcess_ = isProcess;
    }
    state = VX_GRAPH_STATE_RUNNING;
    try {
        run_->start();
    } catch (...) {
        std::lock_guard lock(mutex_);
        isSettled_ = true;
        unverify();
        throw;
    }
}

vx_status Graph::process()
{
    return reported("process", [this] {
        {
            const Turn turn(*this);
            if (isVerified_ && isRebound_ && statusOf([this] { return connect(), VX_SUCCESS; }) != VX_SUCCESS) unverify();
            if (const vx_status status = isVerified_ ? VX_SUCCESS : validate()) return status;
            start(true);
        }
        return wait();
    });
}

vx_status Graph::schedule()
{
    return reported("schedule", [this] {
        const Turn turn(*this);
        if (const vx_status status = validate()) return status;
        start(false);
        return vx_status(VX_SUCCESS);
    });
}

vx_status Graph::wait()
{
    return reported("wait", [this] {
        std::unique_lock lock(mutex_);
        const std::shared_ptr<graph::Graph> run = run_;
        lock.unlock();
        if (!run) return vx_status(VX_FAILURE);
        run->wait();
        return settle();
    });
}

static vx_status resultOf(const graph::Graph& run, graph::StopStatus stop)
{
    if (stop == graph::stopCompleted) return VX_SUCCESS;
    if (stop == graph::stopAbandoned) return VX_ERROR_GRAPH_ABANDONED;
    try {
        std::rethrow_exception(run.failure());
    } catch (const Exception& failure) {
        std::fprintf(stderr, "_Error_: graph: node/kernel throws openvx::Exception: %s\n", failure.what());
        return failure.status == VX_SUCCESS ? VX_FAILURE : failure.status;
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "_Error_: graph: node/kernel throws exception : %s\n", failure.what());
    } catch (...) {
        std::fputs("_Error_: graph: node/kernel throws unknown exception\n", stderr);
    }
    return VX_FAILURE;
}

/// Does what follows a run, once, and returns its result.
vx_status Graph::settle()
{
    std::unique_lock lock(mutex_);
    if (isSettled_ || run_->isRunning()) return result_;
    isSettled_ = true;
    const vx_status result = result_ = resultOf(*run_, run_->wait());
    state = result == VX_SUCCESS ? VX_GRAPH_STATE_COMPLETED : VX_GRAPH_STATE_ABANDONED;
    if (result == VX_SUCCESS || isProcess_) performance.stop();
    const std::vector<Replaced> replaced = std::exchange(replaced_, {});
    lock.unlock();

    for (const auto& [object, container] : replaced) {
        if (object) giveBack(*object);
        if (container) unuse(*container);
    }
    for (Delay* delay : delays) statusOf([&] { return delay->age(), VX_SUCCESS; });   // the run has its result already
    return result;
}

} // namespace tvk::openvx
