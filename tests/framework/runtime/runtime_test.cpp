// Tasks on runners: their order, their failures, and which runner gets which.
#include "framework/runtime/task_graph.h"
#include "framework/runtime/thread_priority.h"
#include <atomic>
#include <functional>
#include <gtest/gtest.h>
#include <latch>
#include <list>
#include <sched.h>
#include <stdexcept>
#include <string>

using namespace tvk::graph;

namespace {

struct Call : NodeTask {
    explicit Call(std::function<Action(RunnerType)> body, u32 types = runnerCpu) : body(std::move(body)) { allowed = types; }
    Action run(RunnerType type) override { return body(type); }
    std::function<Action(RunnerType)> body;
};

/// Tasks in the order in which they were added.
struct Tasks {
    Call& add(std::function<void()> body, u32 types = runnerCpu)
    {
        return addCall(
            [body = std::move(body)](RunnerType) {
                body();
                return actionContinue;
            },
            types);
    }
    Call& addCall(std::function<Action(RunnerType)> body, u32 types = runnerCpu)
    {
        calls.emplace_back(std::move(body), types);
        all.push_back(&calls.back());
        return calls.back();
    }
    std::list<Call> calls;
    std::vector<NodeTask*> all;
};

StopStatus run(TaskGraph& graph)
{
    graph.start();
    return graph.wait();
}

/// With a number of CPU runners; from 2 on also with the others.
class Runtime : public testing::TestWithParam<u32> {
protected:
    JumboRunner runners{GetParam(), GetParam() > 1, GetParam() > 1};
};
INSTANTIATE_TEST_SUITE_P(Cpus, Runtime, testing::Values(1, 2, 4, 16), testing::PrintToStringParamName());

} // namespace

TEST_P(Runtime, RunsTasksAfterThoseTheyWaitFor)
{
    int value = 0, wrong = 0;
    std::atomic<int> sum = 0;
    Tasks tasks;
    Call& first = tasks.add([&] { value = 1; }, anyRunner);
    for (int i = 0; i < 10; ++i) first.next.push_back(&tasks.add([&] { sum += value; }, i % 2 ? anyRunner : runnerCpu));
    Call& last = tasks.add([&] {
        wrong += sum % 10;
        value = 0;
    });
    for (NodeTask* middle : first.next) middle->next.push_back(&last);
    TaskGraph graph(runners, tasks.all);
    for (int i = 0; i < 300; ++i) ASSERT_EQ(run(graph), stopCompleted);
    EXPECT_EQ(sum, 3000);
    EXPECT_EQ(wrong, 0);
}

TEST_P(Runtime, StopsEarlyAndRunsAgain)
{
    StopStatus expected;
    int successors;
    Tasks tasks;
    Call& stopper = tasks.addCall([&](RunnerType) {
        if (expected == stopFailed) throw std::runtime_error("expected by the test");
        return expected == stopAbandoned ? actionAbandon : actionContinue;
    });
    stopper.next.push_back(&tasks.add([&] { ++successors; }));
    for (int i = 0; i < 50; ++i) tasks.add([] {});
    TaskGraph graph(runners, tasks.all);
    testing::internal::CaptureStderr();
    for (int i = 0; i < 90; ++i) {
        expected = std::array{stopFailed, stopCompleted, stopAbandoned}[i % 3];
        successors = 0;
        ASSERT_EQ(run(graph), expected);
        ASSERT_EQ(successors, expected == stopCompleted);
        ASSERT_EQ(bool(graph.failure()), expected == stopFailed);
    }
    EXPECT_TRUE(testing::internal::GetCapturedStderr().starts_with(
        "_Error_: runner task throws runtime_error  exception: expected by the test\n"));
}

TEST_P(Runtime, RunsGraphsInsideTasks)
{
    std::atomic<int> leaves = 0;
    const std::function<void(int)> nest = [&](int depth) {
        if (!depth) return void(++leaves);
        Tasks tasks;
        for (const u32 types : {u32(runnerCpu), u32(runnerCpu), anyRunner}) tasks.add([&, depth] { nest(depth - 1); }, types);
        TaskGraph graph(runners, tasks.all);
        EXPECT_EQ(run(graph), stopCompleted);
    };
    for (int i = 0; i < 10; ++i) nest(5);
    EXPECT_EQ(leaves, 10 * 243);
}

TEST_P(Runtime, RefusesToWaitForItself)
{
    std::atomic<int> refused = 0;
    const auto waitFor = [&](TaskGraph* graph) {
        try {
            graph->wait();
        } catch (const std::runtime_error&) {
            ++refused;
        }
    };
    TaskGraph* outer = nullptr;
    Tasks own, nested;
    nested.add([&] { waitFor(outer); });
    TaskGraph inner(runners, nested.all);
    own.add([&] {
        inner.start();
        waitFor(&inner);
    });
    TaskGraph graph(runners, own.all);
    outer = &graph;
    EXPECT_EQ(run(graph), stopCompleted);
    EXPECT_EQ(inner.wait(), stopCompleted);
    EXPECT_EQ(refused, 1); // whichever would have closed the circle
}

TEST(RuntimeErrors, AreThrownBeforeARun)
{
    EXPECT_THROW(JumboRunner(0, false, false), std::runtime_error);
    JumboRunner runners(1, false, false);
    Tasks gpuOnly, slow;
    gpuOnly.add([] {}, runnerGpu);
    EXPECT_THROW(TaskGraph(runners, gpuOnly.all), std::runtime_error);

    std::latch begun(1), end(1);
    slow.add([&] {
        begun.count_down();
        end.wait();
    });
    TaskGraph graph(runners, slow.all);
    graph.start();
    begun.wait();
    EXPECT_TRUE(graph.isRunning());
    EXPECT_THROW(graph.start(), std::runtime_error);
    end.count_down();
    EXPECT_EQ(graph.wait(), stopCompleted);
    EXPECT_FALSE(graph.isRunning());
    TaskGraph empty(runners, {});
    EXPECT_EQ(run(empty), stopCompleted);
}

TEST(RuntimeDispatch, LearnsCosts)
{
    const auto learned = [](KernelCost cost, std::initializer_list<u64> durations) {
        std::vector<u64> costs;
        for (const u64 duration : durations) {
            cost.learn(duration);
            costs.push_back(cost.cost);
        }
        return costs;
    };
    EXPECT_EQ(learned({}, {100, 60, 20}), (std::vector<u64>{1, 60, 40}));
    EXPECT_EQ(learned({0, 0, 80}, {100, 60}), (std::vector<u64>{80, 70}));
    EXPECT_EQ(learned({2, 0, 1'000'000}, {60'000'000'000}), (std::vector<u64>{1'550'000})); // the process was frozen
}

TEST(RuntimeDispatch, TakesTheLongestWayFirst)
{
    JumboRunner runners(1, false, false);
    std::string order;
    Tasks tasks;
    const auto add = [&](char name, u64 cost) -> Call& {
        Call& task = tasks.add([&, name] { order += name; });
        task.costs[indexOf(runnerCpu)].cost = cost;
        return task;
    };
    Call &x = add('x', 5), &y = add('y', 7), &z = add('z', 11); // together 23, 18 and 11
    x.next = {&y};
    y.next = {&z};
    for (const auto& [name, cost] : {std::pair('a', 24), {'b', 22}, {'c', 19}, {'d', 17}, {'e', 12}}) add(name, cost);
    Call& last = add('f', 10);
    TaskGraph graph(runners, tasks.all);
    last.body = [&](RunnerType) {
        order += 'f';
        last.costs[indexOf(runnerCpu)].cost = 25; // counts from the next run on
        return actionContinue;
    };
    run(graph);
    EXPECT_EQ(order, "axbcydezf");
    order.clear();
    run(graph);
    EXPECT_EQ(order, "faxbcydez");
}

TEST(RuntimeDispatch, ChoosesTheRunner)
{
    JumboRunner runners(4, true, true);
    {
        std::latch all(3);
        std::array<RunnerType, 3> types;
        Tasks tasks;
        for (RunnerType& type : types)
            tasks.addCall(
                [&](RunnerType on) {
                    type = on;
                    all.arrive_and_wait();
                    return actionContinue;
                },
                anyRunner);
        TaskGraph graph(runners, tasks.all);
        run(graph);
        EXPECT_EQ(types, (std::array{runnerCpu, runnerGpu, runnerDsp})); // of equal tasks the last is the first to choose
    }
    {
        std::latch all(4);
        std::array<std::thread::id, 4> first, second;
        Tasks tasks;
        for (int i = 0; i < 4; ++i) {
            Call& task = tasks.add([&, i] {
                first[i] = std::this_thread::get_id();
                all.arrive_and_wait();
            });
            task.next = {&tasks.add([&, i] { second[i] = std::this_thread::get_id(); })};
        }
        TaskGraph graph(runners, tasks.all);
        run(graph);
        EXPECT_EQ(first, second);
    }
    {
        std::array<int, 5> runs = {}; // by type
        Tasks tasks;
        for (int i = 0; i < 5; ++i) {
            Call& task = tasks.addCall(
                [&](RunnerType on) {
                    ++runs[on];
                    return actionContinue;
                },
                runnerCpu | runnerGpu);
            task.costs[indexOf(runnerCpu)].cost = 1'000'000'000'000;
            task.costs[indexOf(runnerGpu)].cost = 1'000;
        }
        TaskGraph graph(runners, tasks.all);
        run(graph);
        EXPECT_EQ(runs[runnerGpu], 5); // they wait for the better one, though CPUs are idle
    }
    for (const auto& [gain, better] : {std::pair(5'000, runnerCpu), {50'000, runnerGpu}}) {
        RunnerType type = {};
        Tasks tasks;
        Call& first = tasks.add([] {});
        first.next = {&tasks.addCall(
            [&](RunnerType on) {
                type = on;
                return actionContinue;
            },
            runnerCpu | runnerGpu)};
        first.next[0]->costs[indexOf(runnerCpu)].cost = 1'000 + gain;
        first.next[0]->costs[indexOf(runnerGpu)].cost = 1'000;
        TaskGraph graph(runners, tasks.all);
        run(graph);
        EXPECT_EQ(type, better); // to wake another thread takes time, too
    }
}

TEST(RuntimePriority, ClimbsToTheTop)
{
    const int low = sched_get_priority_min(SCHED_RR), high = sched_get_priority_max(SCHED_FIFO);
    const auto next = [](int policy, int priority) { return tvk::ThreadPriority{policy, priority}.next(); };
    EXPECT_EQ(next(SCHED_OTHER, 0), (tvk::ThreadPriority{SCHED_RR, low}));
    EXPECT_EQ(next(SCHED_RR, low), (tvk::ThreadPriority{SCHED_RR, low + 1}));
    EXPECT_EQ(next(SCHED_RR, high), (tvk::ThreadPriority{SCHED_FIFO, low}));
    EXPECT_EQ(next(SCHED_FIFO, high), (tvk::ThreadPriority{SCHED_FIFO, high}));
    EXPECT_THROW(next(SCHED_IDLE, 0), std::runtime_error);
}
