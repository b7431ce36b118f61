// Calls on a graph that meet: from other threads, from the graph's own functions, and at its end or that of its context.
#include "VX/vx_nodes.h"
#include "VX/vxu.h"
#include "framework/data/image.h"
#include "framework/graph/create_node.h"
#include "framework/graph/node.h"
#include "tests/support/api.h"
#include "zel/zel_core.h"
#include <functional>
#include <future>
#include <latch>
#include <map>
#include <set>

using tvk::openvx::CallOnObject;
using tvk::openvx::object;

namespace {

using Objects = const vx_reference*;
using Function = std::function<vx_status(vx_node node, Objects objects)>;
/// The functions of a kernel. Any may be missing.
struct Functions {
    Function run = {}, validate = {}, initialize = {}, deinitialize = {};
};

vx_uint8& pixel(vx_image image) { return *object(image)->planes[0].data; }
vx_uint8& pixel(vx_reference image) { return pixel(reinterpret_cast<vx_image>(image)); }

vx_status passOn(vx_node, Objects objects)
{
    pixel(objects[1]) = pixel(objects[0]);
    return VX_SUCCESS;
}

/// A function that does some work and succeeds.
Function does(std::function<void()> work)
{
    return [work](vx_node, Objects) {
        work();
        return VX_SUCCESS;
    };
}

/// Gives another thread the time to get into a call that blocks. No result depends on whether it does.
void linger() { std::this_thread::sleep_for(std::chrono::milliseconds(20)); }

template <class Work> auto onOtherThread(Work work) { return std::async(std::launch::async, work); }

/// Repeats some work on another thread for as long as it lives.
class Meanwhile {
public:
    explicit Meanwhile(std::function<void()> work)
        : thread_([this, work] {
              while (!isDone_) work();
          })
    {
    }
    ~Meanwhile()
    {
        isDone_ = true;
        thread_.join();
    }

private:
    std::atomic<bool> isDone_ = false;
    std::thread thread_;
};

struct GraphCalls : ApiTest {
    GraphCalls() { kernels.clear(); }
    ~GraphCalls() override { renewContext(); } // while the members live on which deinitializers work

    void renewContext()
    {
        vxReleaseContext(&context);
        context = vxCreateContext();
        graph = newGraph();
    }
    vx_image image(vx_uint8 value = 0, vx_uint32 size = 8)
    {
        const vx_image made = vxCreateImage(context, size, size, VX_DF_IMAGE_U8);
        pixel(made) = value;
        return made;
    }
    /// A node of a new kernel, with an input and an output as far as there are images. Only the graph holds it.
    vx_node add(vx_graph to, Functions functions, std::vector<vx_image> images = {})
    {
        vx_enum id = 0;
        vxAllocateUserKernelId(context, &id);
        kernels[id] = functions;
        const auto validate = [](vx_node node, Objects objects, vx_uint32 count, vx_meta_format outputs[]) {
            if (count == 2) vxSetMetaFormatFromReference(outputs[1], objects[0]);
            return call<&Functions::validate>(node, objects, count);
        };
        const vx_kernel kernel =
            vxAddUserKernel(context, std::to_string(id).c_str(), id, call<&Functions::run>, vx_uint32(images.size()), validate,
                            functions.initialize ? call<&Functions::initialize> : nullptr, call<&Functions::deinitialize>);
        for (vx_uint32 i = 0; i < images.size(); ++i)
            vxAddParameterToKernel(kernel, i, i ? VX_OUTPUT : VX_INPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED);
        vxFinalizeKernel(kernel);
        vx_node node = vxCreateGenericNode(to, kernel);
        for (vx_uint32 i = 0; i < images.size(); ++i) bind(node, i, images[i]);
        const vx_node handle = node;
        EXPECT_EQ(vxReleaseNode(&node), VX_SUCCESS);
        return handle;
    }
    static void bind(vx_node node, vx_uint32 index, vx_image image)
    {
        EXPECT_EQ(vxSetParameterByIndex(node, index, reference(image)), VX_SUCCESS);
    }
    /// Binds an image that only the node holds.
    void bindNew(vx_node node, vx_uint8 value, vx_uint32 size = 8)
    {
        vx_image made = image(value, size);
        bind(node, 0, made);
        vxReleaseImage(&made);
    }

    vx_graph graph = newGraph();
    std::atomic<int> runs = 0, ends = 0;
    const Function countRun = does([this] { ++runs; }), countEnd = does([this] { ++ends; });

private:
    template <Function Functions::* which> static vx_status call(vx_node node, Objects objects, vx_uint32)
    {
        const Function& function = kernels.at(reinterpret_cast<tvk::openvx::Node*>(node)->kernel->enumeration()).*which;
        return function ? function(node, objects) : VX_SUCCESS;
    }

    static inline std::map<vx_enum, Functions> kernels;
};

} // namespace

// ---- A call keeps its graph and its context alive --------------------------------------------

TEST_F(GraphCalls, KeepAGraphThatAnotherThreadReleases)
{
    for (const auto where : {&Functions::validate, &Functions::initialize, &Functions::run}) {
        std::latch inside(1), released(1);
        Functions functions{.deinitialize = countEnd};
        functions.*where = does([&] {
            inside.count_down();
            released.wait();
        });
        ends = 0;
        graph = newGraph();
        add(graph, functions);
        auto process = onOtherThread([handle = graph] { return vxProcessGraph(handle); });
        inside.wait();
        EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
        EXPECT_EQ(ends, 0);
        released.count_down();
        EXPECT_EQ(process.get(), VX_SUCCESS);
        EXPECT_EQ(ends, 1);
    }
}

/// The graph ends on the other thread, while this one goes on with a node that it holds.
TEST_F(GraphCalls, RemoveANodeFromAGraphThatEnds)
{
    for (int round = 0; round < 100; ++round) {
        std::latch inside(1);
        graph = newGraph();
        vx_node node = add(graph, {.run = does([&] { inside.count_down(); })});
        vxRetainReference(reference(node));
        auto process = onOtherThread([handle = graph] { return vxProcessGraph(handle); });
        inside.wait();
        EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
        vx_status status;
        while ((status = vxRemoveNode(&node)) == VX_FAILURE) std::this_thread::yield();
        if (status != VX_SUCCESS) {
            EXPECT_EQ(vxReleaseNode(&node), VX_SUCCESS);
        }
        EXPECT_EQ(process.get(), VX_SUCCESS);
    }
}

TEST_F(GraphCalls, EndBeforeAContextThatAnotherThreadReleases)
{
    for (const auto where : {&Functions::validate, &Functions::initialize, &Functions::run}) {
        std::latch inside(1);
        Functions functions{.deinitialize = countEnd};
        functions.*where = [&](vx_node node, Objects) {
            inside.count_down();
            linger();
            return errorOf(vxGetContext(reference(node)));
        };
        ends = 0;
        add(graph, functions);
        auto process = onOtherThread([handle = graph] { return vxProcessGraph(handle); });
        inside.wait();
        EXPECT_EQ(vxReleaseContext(&context), VX_SUCCESS);
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(process.get(), VX_SUCCESS);
        renewContext();
    }
}

TEST_F(GraphCalls, KeepWhatTheGraphsOwnFunctionsRelease)
{
    const std::function<vx_status()> releases[] = {[&] { return vxReleaseGraph(&graph); },
                                                   [&] { return vxReleaseContext(&context); }};
    for (const auto& release : releases)
        for (const auto where : {&Functions::validate, &Functions::initialize})
            for (const auto call : {vxVerifyGraph, vxProcessGraph, vxScheduleGraph}) {
                Functions functions{.run = countRun, .deinitialize = countEnd};
                functions.*where = [&](vx_node, Objects) { return release(); };
                runs = ends = 0;
                add(graph, functions);
                EXPECT_EQ(call(graph), VX_SUCCESS);
                EXPECT_EQ(runs, call != vxVerifyGraph);
                EXPECT_EQ(ends, 1);
                renewContext();
            }
}

TEST_F(GraphCalls, KeepAContextThatADeinitializerReleases)
{
    vx_node node;
    const std::function<vx_status()> calls[] = {[&] { return vxReleaseGraph(&graph); }, [&] { return vxRemoveNode(&node); }};
    for (const auto& call : calls) {
        ends = 0;
        node = add(graph, {.deinitialize = does([&] { EXPECT_EQ(vxReleaseContext(&context), VX_SUCCESS); })}, {image()});
        add(graph, {.deinitialize = countEnd}, {image()});
        EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        EXPECT_EQ(call(), VX_SUCCESS);
        EXPECT_EQ(ends, 1);
        renewContext();
    }
}

TEST_F(GraphCalls, AreRefusedFromTheGraphsOwnFunctions)
{
    for (const auto where : {&Functions::validate, &Functions::initialize, &Functions::run, &Functions::deinitialize}) {
        const vx_graph own = graph = newGraph();
        Functions functions;
        functions.*where = [&](vx_node node, Objects) {
            ++runs;
            EXPECT_EQ(vxRemoveNode(&node), VX_FAILURE);
            for (const auto call : {vxVerifyGraph, vxProcessGraph, vxScheduleGraph}) EXPECT_NE(call(own), VX_SUCCESS);
            if (where == &Functions::run) {
                EXPECT_EQ(vxReleaseContext(&context), VX_FAILURE);
            }
            return VX_SUCCESS;
        };
        add(graph, functions);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
    }
    EXPECT_EQ(runs, 4);
}

// ---- A run's result goes to the call that started it -----------------------------------------

/// Each thread has a failure of its own, which the validator takes to the run.
TEST_F(GraphCalls, GetTheResultsOfTheirOwnRuns)
{
    static thread_local vx_status own;
    vx_status next = VX_SUCCESS;
    const auto run = [&](vx_node, Objects) {
        ++runs;
        return next;
    };
    add(graph, {.run = run, .validate = does([&] { next = own; })});
    const auto schedules = [&](vx_status failure) {
        own = failure;
        int wrong = 0;
        while (runs < 2000)
            if (vxScheduleGraph(graph) == VX_SUCCESS) wrong += vxWaitGraph(graph) != failure;
        return wrong;
    };
    testing::internal::CaptureStderr();
    auto other = onOtherThread([&] { return schedules(VX_ERROR_INVALID_VALUE); });
    const int wrong = schedules(VX_ERROR_INVALID_FORMAT) + other.get();
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(wrong, 0);
}

TEST_F(GraphCalls, ReportEveryFailureOnce)
{
    add(graph, {.run = [&](vx_node, Objects) { return ++runs % 2 ? VX_ERROR_INVALID_VALUE : VX_SUCCESS; }});
    std::atomic<int> failures = 0, successes = 0;
    const auto processes = [&] {
        while (runs < 2000) {
            const vx_status status = vxProcessGraph(graph);
            failures += status == VX_ERROR_INVALID_VALUE;
            successes += status == VX_SUCCESS;
        }
    };
    testing::internal::CaptureStderr();
    auto other = onOtherThread(processes);
    auto waiter = onOtherThread([&] {
        while (runs < 2000) vxWaitGraph(graph);
    });
    processes();
    other.get();
    waiter.get();
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(failures, (runs + 1) / 2);
    EXPECT_EQ(successes, runs / 2);
    EXPECT_EQ(attributeOf<vx_perf_t>(graph, VX_GRAPH_PERFORMANCE).num, vx_uint64(runs));
}

TEST_F(GraphCalls, KeepAResultUntilItsThreadWaitsOrGoesOn)
{
    add(graph, {.run = [&](vx_node, Objects) { return ++runs % 2 ? VX_ERROR_INVALID_VALUE : VX_SUCCESS; }});
    const auto process = [&] {
        vx_status status;
        while ((status = vxProcessGraph(graph)) == VX_FAILURE) std::this_thread::yield();
        return status;
    };
    testing::internal::CaptureStderr();
    EXPECT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    EXPECT_EQ(onOtherThread(process).get(), VX_SUCCESS);
    EXPECT_EQ(vxWaitGraph(graph), VX_ERROR_INVALID_VALUE);

    EXPECT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    EXPECT_EQ(process(), VX_SUCCESS);
    EXPECT_EQ(vxWaitGraph(graph), VX_SUCCESS);

    const auto wait = [&] { return vxWaitGraph(graph); };
    EXPECT_EQ(vxScheduleGraph(graph), VX_SUCCESS); // any thread may wait, and takes nothing from this one
    EXPECT_EQ(onOtherThread(wait).get(), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(onOtherThread([&] { return vxVerifyGraph(graph); }).get(), VX_SUCCESS);
    EXPECT_EQ(wait(), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(wait(), VX_ERROR_INVALID_VALUE);

    runs = 0; // a new thread inherits nothing from one that has ended
    EXPECT_EQ(onOtherThread([&] { return vxScheduleGraph(graph); }).get(), VX_SUCCESS);
    EXPECT_EQ(wait(), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    EXPECT_EQ(onOtherThread(wait).get(), VX_SUCCESS);
    testing::internal::GetCapturedStderr();
}

/// Another thread runs the graph again, and that run ends only after the wait for the first one.
TEST_F(GraphCalls, WaitForOneRunOnly)
{
    std::latch second(1), waited(1);
    add(graph, {.run = does([&] {
                    if (++runs != 2) return;
                    second.count_down();
                    waited.wait();
                })});
    ASSERT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    while (runs == 0) std::this_thread::yield();
    auto other = onOtherThread([&] {
        while (vxProcessGraph(graph) != VX_SUCCESS) std::this_thread::yield();
    });
    second.wait();
    EXPECT_EQ(vxWaitGraph(graph), VX_SUCCESS);
    EXPECT_EQ(attributeOf<vx_enum>(graph, VX_GRAPH_STATE), VX_GRAPH_STATE_RUNNING);
    waited.count_down();
    other.get();
}

/// Threads of a pool schedule frames and wait for those of others, in turns. Some frames fail.
TEST_F(GraphCalls, WaitForTheFrameOfAnotherThread)
{
    int frame = 0, finished = 0;
    const auto run = [&](vx_node, Objects) {
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        finished = frame;
        return frame % 3 ? VX_SUCCESS : VX_ERROR_INVALID_VALUE;
    };
    add(graph, {.run = run});
    testing::internal::CaptureStderr();
    for (const int threads : {2, 3}) {
        std::atomic<int> turn = 0; // two for each frame
        int wrong = 0;
        const auto work = [&](int self) {
            for (int next; (next = turn) < 200; std::this_thread::yield()) {
                const bool schedules = next % 2 == 0;
                if ((next / 2 + !schedules) % threads != self) continue;
                if (schedules) {
                    ++frame;
                    wrong += vxScheduleGraph(graph) != VX_SUCCESS;
                } else {
                    wrong += vxWaitGraph(graph) != (frame % 3 ? VX_SUCCESS : VX_ERROR_INVALID_VALUE) || finished != frame;
                }
                ++turn;
            }
        };
        std::vector<std::future<void>> pool;
        for (int self = 0; self < threads; ++self) pool.push_back(onOtherThread([&work, self] { work(self); }));
        for (auto& thread : pool) thread.get();
        EXPECT_EQ(wrong, 0) << threads << " threads";
    }
    testing::internal::GetCapturedStderr();
}

/// The program never waits.
TEST_F(GraphCalls, TellAProgramThatOnlyAsks)
{
    using std::chrono::steady_clock;
    vx_status result;
    add(graph, {.run = [&](vx_node, Objects) { return result; }});
    const vx_delay delay = vxCreateDelay(context, reference(image()), 2);
    vxRegisterAutoAging(graph, delay);
    const auto status = [&] { return attributeOf<vx_status>(graph, VX_GRAPH_STATUS); };
    testing::internal::CaptureStderr();
    for (result = 0; result > -3; --result) {
        const vx_reference current = vxGetReferenceFromDelay(delay, 0);
        const auto start = steady_clock::now();
        ASSERT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
        while (attributeOf<vx_enum>(graph, VX_GRAPH_STATE) == VX_GRAPH_STATE_RUNNING) std::this_thread::yield();
        const std::chrono::nanoseconds most = steady_clock::now() - start;
        linger(); // doesn't count
        EXPECT_EQ(attributeOf<vx_enum>(graph, VX_GRAPH_STATE), result ? VX_GRAPH_STATE_ABANDONED : VX_GRAPH_STATE_COMPLETED);
        EXPECT_EQ(status(), result);
        if (result == VX_SUCCESS) {
            EXPECT_LE(attributeOf<vx_perf_t>(graph, VX_GRAPH_PERFORMANCE).tmp, vx_uint64(most.count()));
        }
        EXPECT_EQ(vxGetReferenceFromDelay(delay, -1), current);
        EXPECT_EQ(vxWaitGraph(graph), result);
        EXPECT_EQ(vxGetReferenceFromDelay(delay, -1), current); // has aged once
    }
    testing::internal::GetCapturedStderr();
    add(graph, {.validate = [](vx_node, Objects) { return VX_ERROR_INVALID_FORMAT; }});
    EXPECT_EQ(vxVerifyGraph(graph), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(status(), VX_ERROR_INVALID_GRAPH);
}

// ---- What a call has found stays until it returns --------------------------------------------

TEST_F(GraphCalls, BindToANodeThatAnotherThreadRemoves)
{
    const vx_image bound = image();
    {
        const Meanwhile binds([&] {
            const vx_uint32 newest = attributeOf<vx_uint32>(graph, VX_GRAPH_NUMPARAMETERS) - 1;
            vxSetGraphParameterByIndex(graph, newest, reference(bound));
            vx_parameter parameter = vxGetGraphParameterByIndex(graph, newest);
            if (parameter) {
                EXPECT_EQ(vxReleaseParameter(&parameter), VX_SUCCESS);
            }
        });
        const auto kernel = tvk::openvx::handleOf<vx_kernel>(object(add(newGraph(), {}, {image()}))->kernel);
        for (int i = 0; i < 3000; ++i) {
            vx_node node = vxCreateGenericNode(graph, kernel);
            vx_parameter parameter = vxGetParameterByIndex(node, 0);
            EXPECT_EQ(vxAddParameterToGraph(graph, parameter), VX_SUCCESS);
            EXPECT_EQ(vxReleaseParameter(&parameter), VX_SUCCESS);
            EXPECT_EQ(vxRemoveNode(&node), VX_SUCCESS);
        }
    }
    EXPECT_EQ(countOf(bound), 1u);
}

TEST_F(GraphCalls, FindAKernelThatAnotherThreadRemoves)
{
    constexpr vx_enum number = VX_KERNEL_BASE(VX_ID_USER, 0);
    const auto run = [](vx_node, Objects, vx_uint32) -> vx_status { return VX_SUCCESS; };
    {
        const Meanwhile finds([&] {
            vxGetKernelByName(context, "found"); // the handle may have ended already
            tvk::openvx::createNode(*object(graph), number, {});
        });
        for (int i = 0; i < 5000; ++i) {
            const vx_kernel kernel = vxAddUserKernel(context, "found", number, run, 0, nullptr, nullptr, nullptr);
            EXPECT_EQ(vxFinalizeKernel(kernel), VX_SUCCESS);
            EXPECT_EQ(vxRemoveKernel(kernel), VX_SUCCESS);
        }
    }
    const auto loadAndUnload = [&] { // whose status depends on the other thread
        vxLoadKernels(context, "test-testmodule");
        vxUnloadKernels(context, "test-testmodule");
    };
    const Meanwhile loads(loadAndUnload);
    for (int i = 0; i < 1000; ++i) loadAndUnload();
}

TEST_F(GraphCalls, BindPartsOfAPyramidThatAnotherThreadReleases)
{
    const vx_node reader = add(graph, {}, {image()}), partReader = add(graph, {}, {image()});
    testing::internal::CaptureStderr();
    for (int i = 0; i < 300; ++i) {
        vx_pyramid pyramid = vxCreatePyramid(context, 2, VX_SCALE_PYRAMID_HALF, 8, 8, VX_DF_IMAGE_U8);
        vx_image level = vxGetPyramidLevel(pyramid, 0);
        const vx_rectangle_t corner = {0, 0, 4, 4};
        vx_image part = vxCreateImageFromROI(level, &corner);
        auto release = onOtherThread([&] { return vxReleasePyramid(&pyramid); });
        bind(partReader, 0, part);
        bind(reader, 0, level);
        EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        EXPECT_EQ(release.get(), VX_SUCCESS);
        EXPECT_EQ(vxReleaseImage(&part), VX_SUCCESS);
        EXPECT_EQ(vxReleaseImage(&level), VX_SUCCESS);
    }
    testing::internal::GetCapturedStderr();
}

TEST_F(GraphCalls, AskForALevelDuringVerifications)
{
    const vx_pyramid pyramid = vxCreateVirtualPyramid(graph, 3, VX_SCALE_PYRAMID_HALF, 0, 0, VX_DF_IMAGE_VIRT);
    ASSERT_NE(vxGaussianPyramidNode(graph, image(0, 16), pyramid), nullptr);
    const Meanwhile asks([&] {
        vx_image level = vxGetPyramidLevel(pyramid, 2);
        if (level) {
            EXPECT_EQ(vxReleaseImage(&level), VX_SUCCESS);
        }
    });
    for (int i = 0; i < 500; ++i) EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
}

// ---- A run starts only from what is bound now ------------------------------------------------

TEST_F(GraphCalls, RunOnWhatAnInitializerBinds)
{
    for (const auto call : {vxProcessGraph, vxScheduleGraph}) {
        graph = newGraph();
        int initialized = 0;
        const auto initialize = [&](vx_node node, Objects objects) {
            ++initialized;
            bindNew(node, 2, 16);
            return pixel(objects[0]) == 1 ? VX_SUCCESS : VX_FAILURE; // what it was called with is still there
        };
        const vx_image out = image(0, 16);
        bindNew(add(graph, {.run = passOn, .initialize = initialize}, {image(), out}), 1);
        EXPECT_EQ(call(graph), VX_SUCCESS);
        EXPECT_EQ(vxWaitGraph(graph), VX_SUCCESS);
        EXPECT_EQ(pixel(out), 2);
        EXPECT_EQ(initialized, 1);
    }
}

/// A kernel that counts its frames in its own memory.
TEST_F(GraphCalls, KeepTheMemoryOfKernels)
{
    const auto memoryOf = [](vx_node node) { return static_cast<int*>(attributeOf<void*>(node, VX_NODE_LOCAL_DATA_PTR)); };
    int validations = 0, initializations = 0, frames = 0;
    const auto initialize = [&](vx_node node, Objects) {
        ++initializations;
        const vx_size size = sizeof(int);
        return vxSetNodeAttribute(node, VX_NODE_LOCAL_DATA_SIZE, &size, sizeof size);
    };
    const auto count = [&](vx_node node, Objects) {
        frames = ++*memoryOf(node);
        return VX_SUCCESS;
    };
    const Functions counter{
        .run = count, .validate = does([&] { ++validations; }), .initialize = initialize, .deinitialize = countEnd};
    const vx_node node = add(graph, counter, {image(), image()});
    const auto run = [&] {
        EXPECT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
        EXPECT_EQ(vxWaitGraph(graph), VX_SUCCESS);
        return frames;
    };
    for (int frame = 1; frame <= 3; ++frame) EXPECT_EQ(run(), frame);
    EXPECT_EQ(validations, 3);
    bindNew(node, 0); // another image like the one before
    EXPECT_EQ(run(), 4);
    vxNotNode(graph, image(), image()); // another node
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(frames, 5);
    EXPECT_EQ(initializations, 1);

    bindNew(node, 0, 16);
    bind(node, 1, image(0, 16));
    EXPECT_EQ(run(), 1);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS); // starts over
    EXPECT_EQ(run(), 1);
    EXPECT_EQ(ends, 2);
}

/// A scalar says how large the output is. Without a new verification the next kernel would see a part of the old picture.
TEST_F(GraphCalls, RunWithTheNewValueOfAScalar)
{
    vx_pixel_value_t color{};
    for (int i = 0; i < 3; ++i) color.YUV[i] = vx_uint8(10 * (i + 1));
    const vx_image frame = vxCreateUniformImage(context, 16, 16, VX_DF_IMAGE_IYUV, &color);
    const vx_distribution histogram = vxCreateDistribution(context, 256, 0, 256);
    for (const bool isVirtual : {true, false}) {
        graph = newGraph();
        const vx_image plane = isVirtual ? vxCreateVirtualImage(graph, 0, 0, VX_DF_IMAGE_U8) : image(0, 16);
        const vx_node node = vxChannelExtractNode(graph, frame, VX_CHANNEL_Y, plane);
        ASSERT_NE(vxHistogramNode(graph, plane, histogram), nullptr);
        const auto channel = attributeOf<vx_scalar>(vxGetParameterByIndex(node, 1), VX_PARAMETER_REF);
        for (const vx_enum value : {VX_CHANNEL_Y, VX_CHANNEL_U, VX_CHANNEL_V, VX_CHANNEL_Y}) {
            EXPECT_EQ(vxCopyScalar(channel, const_cast<vx_enum*>(&value), VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
            const bool isPossible = isVirtual || value == VX_CHANNEL_Y;
            ASSERT_EQ(vxProcessGraph(graph), isPossible ? VX_SUCCESS : VX_ERROR_INVALID_GRAPH);
            vx_uint32 counts[256];
            vxCopyDistribution(histogram, counts, VX_READ_ONLY, VX_MEMORY_TYPE_HOST);
            const vx_uint32 pixels = value == VX_CHANNEL_Y ? 256 : 64;
            if (isPossible) {
                EXPECT_EQ(counts[color.YUV[value - VX_CHANNEL_Y]], pixels);
            }
        }
    }
}

/// The second node gives the first one, which is validated by then, another input.
TEST_F(GraphCalls, ValidateWhatIsBoundDuringTheVerification)
{
    for (const auto where : {&Functions::validate, &Functions::initialize})
        for (const vx_uint32 size : {8, 4}) {
            graph = newGraph();
            const vx_image out = image();
            const vx_node first = add(graph, {.run = passOn}, {image(), out});
            bindNew(first, 1);
            Functions functions;
            functions.*where = does([&] { bindNew(first, 2, size); });
            add(graph, functions);
            EXPECT_EQ(vxProcessGraph(graph), size == 8 ? VX_SUCCESS : VX_ERROR_INVALID_GRAPH);
            EXPECT_EQ(pixel(out), size == 8 ? 2 : 0);
        }
}

TEST_F(GraphCalls, RunTheNodesThatAnInitializerAdds)
{
    const vx_image out = image();
    add(graph, {.initialize = does([&] { vxNotNode(graph, image(1), out); })});
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixel(out), 254);

    graph = newGraph(); // and there is an end to it
    add(graph, {.validate = does([&] { vxNotNode(graph, image(), image()); })});
    EXPECT_EQ(vxProcessGraph(graph), VX_ERROR_INVALID_GRAPH);
}

TEST_F(GraphCalls, NeverRunOnWhatAnotherThreadHasBoundUnchecked)
{
    const auto run = [&](vx_node, Objects objects) {
        EXPECT_EQ(attributeOf<vx_uint32>(objects[0], VX_IMAGE_WIDTH), 8u);
        EXPECT_EQ(pixel(objects[0]), 8);
        return VX_SUCCESS;
    };
    const vx_node node = add(graph, {.run = run}, {image(8), image()});
    std::atomic<bool> isDone = false;
    auto binder = onOtherThread([&] {
        for (vx_uint32 i = 0; !isDone; ++i) {
            const vx_uint8 size = i % 8 ? 8 : 4;
            bindNew(node, size, size);
        }
    });
    for (int successes = 0; successes < 500;) successes += vxProcessGraph(graph) == VX_SUCCESS;
    isDone = true;
}

TEST_F(GraphCalls, ReplicateFromTheNextVerificationOn)
{
    const vx_object_array from = vxCreateObjectArray(context, reference(image()), 2),
                          to = vxCreateObjectArray(context, reference(image()), 2);
    const auto item = [](vx_object_array array, vx_uint32 i) { return vx_image(vxGetObjectArrayItem(array, i)); };
    const vx_node reader = add(graph, {.run = passOn}, {item(from, 0), item(to, 0)});
    pixel(item(from, 1)) = 5;
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    vx_bool both[] = {vx_true_e, vx_true_e};
    EXPECT_EQ(vxReplicateNode(graph, reader, both, 2), VX_SUCCESS);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixel(item(to, 1)), 0);
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixel(item(to, 1)), 5);
}

TEST_F(GraphCalls, LeaveARunAsItWasStarted)
{
    std::latch changed(1);
    const vx_node node = add(graph, {.run = does([&] { changed.wait(); })});
    ASSERT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    const vx_image out = image();
    EXPECT_EQ(vxNotNode(graph, image(), reinterpret_cast<vx_image>(graph)), nullptr);
    EXPECT_NE(vxNotNode(graph, image(1), out), nullptr);
    const vx_size size = 16;
    EXPECT_EQ(vxSetNodeAttribute(node, VX_NODE_LOCAL_DATA_SIZE, &size, sizeof size), VX_ERROR_NOT_SUPPORTED);
    EXPECT_EQ(attributeOf<vx_enum>(graph, VX_GRAPH_STATE), VX_GRAPH_STATE_RUNNING);
    changed.count_down();
    EXPECT_EQ(vxWaitGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixel(out), 0);
    EXPECT_EQ(attributeOf<vx_enum>(graph, VX_GRAPH_STATE), VX_GRAPH_STATE_UNVERIFIED);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(pixel(out), 254);
}

// ---- Delays ----------------------------------------------------------------------------------

TEST_F(GraphCalls, BindTheObjectsOfADelaySideBySide)
{
    constexpr vx_uint32 siblings = 8;
    const vx_delay delay = vxCreateDelay(context, reference(image()), 2);
    const auto handDown = [](vx_node node, Objects objects) {
        const vx_graph child = vxGetChildGraphOfNode(node);
        vxSetGraphParameterByIndex(child, 0, objects[0]);
        return vxProcessGraph(child);
    };
    for (vx_uint32 i = 0; i < siblings; ++i) {
        const vx_graph child = newGraph();
        vxAddParameterToGraph(child, vxGetParameterByIndex(add(child, {}, {image()}), 0));
        vxSetChildGraphOfNode(add(graph, {.run = handDown}, {vx_image(vxGetReferenceFromDelay(delay, -1))}), child);
    }
    vxRegisterAutoAging(graph, delay);
    for (int frame = 0; frame < 300; ++frame) ASSERT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    EXPECT_EQ(countOf(vxGetReferenceFromDelay(delay, -1)), 1 + 2 * siblings);
    EXPECT_EQ(countOf(vxGetReferenceFromDelay(delay, 0)), 1u);
}

TEST_F(GraphCalls, StartFromADelayAsItIsAtOneMoment)
{
    constexpr std::size_t slots = 8;
    const vx_delay delay = vxCreateDelay(context, reference(image()), slots);
    std::vector<vx_reference> seen(slots);
    for (std::size_t i = 0; i < slots; ++i) {
        const auto look = [&seen, i](vx_node, Objects objects) {
            seen[i] = objects[0];
            return VX_SUCCESS;
        };
        add(graph, {.run = look}, {vx_image(vxGetReferenceFromDelay(delay, -vx_int32(i)))});
    }
    int halfAged = 0;
    const Meanwhile ages([&] { vxAgeDelay(delay); });
    for (int run = 0; run < 1000; ++run) {
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        halfAged += std::set(seen.begin(), seen.end()).size() < slots;
    }
    EXPECT_EQ(halfAged, 0);
}

/// A camera binds its next picture while a run ends and the delay ages. Only the node still has the last one.
TEST_F(GraphCalls, AgeADelayWhileTheNextFrameIsBound)
{
    const vx_delay delay = vxCreateDelay(context, reference(image()), 2);
    vxRegisterAutoAging(graph, delay);
    const vx_node reader = add(graph, {.run = passOn}, {image(), vx_image(vxGetReferenceFromDelay(delay, 0))});
    const Meanwhile binds([&] { bindNew(reader, 0); });
    for (int frame = 0; frame < 1000; ++frame) ASSERT_EQ(vxProcessGraph(graph), VX_SUCCESS);
}

/// Another thread adds nodes that have no objects yet, and removes them. A run that begins meanwhile either does without them
/// or is refused; the delay has every run connect all nodes anew.
TEST_F(GraphCalls, RunNoNodeThatWasAddedMeanwhile)
{
    const vx_delay delay = vxCreateDelay(context, reference(image()), 2);
    vxRegisterAutoAging(graph, delay);
    add(graph, {.run = passOn}, {image(), vx_image(vxGetReferenceFromDelay(delay, 0))});
    const auto kernel = tvk::openvx::handleOf<vx_kernel>(object(add(newGraph(), {.run = countRun}, {image()}))->kernel);
    testing::internal::CaptureStderr();
    {
        const Meanwhile adds([&] {
            vx_node node = vxCreateGenericNode(graph, kernel);
            while (vxRemoveNode(&node) != VX_SUCCESS) std::this_thread::yield();
            std::this_thread::yield();
        });
        for (int frame = 0; frame < 6000; ++frame) vxProcessGraph(graph);
    }
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(runs, 0);
}

TEST_F(GraphCalls, AgeADelayUnderGraphsThatComeAndGo)
{
    const vx_delay delay = vxCreateDelay(context, reference(image()), 3);
    const auto slot = [&] { return vx_image(vxGetReferenceFromDelay(delay, 0)); };
    std::atomic<bool> isDone = false;
    auto ager = onOtherThread([&] {
        while (!isDone) {
            vxAgeDelay(delay);
            std::this_thread::yield();
        }
    });
    for (int i = 0; i < 100; ++i) {
        graph = newGraph();
        add(graph, {.run = passOn}, {slot(), image()});
        for (int run = 0; run < 3; ++run) EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        vxReleaseGraph(&graph);
    }
    isDone = true;
    ager.get();
    for (int index = 0; index > -3; --index) EXPECT_EQ(countOf(vxGetReferenceFromDelay(delay, index)), 1u);
}

TEST_F(GraphCalls, GiveBackWhatIsOfAnotherContext)
{
    vx_context lasting = vxCreateContext();
    const vx_image exemplar = vxCreateImage(lasting, 8, 8, VX_DF_IMAGE_IYUV);
    const auto objects = [&] { return attributeOf<vx_uint32>(lasting, VX_CONTEXT_REFERENCES); };
    const vx_uint32 before = objects();
    vx_image frame = vxCreateImage(lasting, 8, 8, VX_DF_IMAGE_U8);
    vx_delay delay = vxCreateDelay(lasting, reference(exemplar), 2);
    vx_image part = vxCreateImageFromChannel(vx_image(vxGetReferenceFromDelay(delay, 0)), VX_CHANNEL_Y);
    add(graph, {}, {frame});
    add(graph, {}, {part});
    vxRegisterAutoAging(graph, delay);
    EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
    renewContext();
    EXPECT_EQ(vxReleaseImage(&frame), VX_SUCCESS);
    EXPECT_EQ(vxReleaseImage(&part), VX_SUCCESS);
    EXPECT_EQ(vxReleaseDelay(&delay), VX_SUCCESS);
    EXPECT_EQ(objects(), before);

    delay = vxCreateDelay(lasting, reference(exemplar), 2); // and nothing to one that has ended too early
    vxRegisterAutoAging(graph, delay);
    add(graph, {}, {vxCreateImage(lasting, 8, 8, VX_DF_IMAGE_U8)});
    EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
    EXPECT_EQ(vxReleaseContext(&lasting), VX_SUCCESS);
    renewContext();
}

TEST_F(GraphCalls, AgeADelayAfterTheContextOfItsFollowers)
{
    vx_context other = vxCreateContext();
    const vx_delay delay = vxCreateDelay(other, reference(vxCreateImage(other, 8, 8, VX_DF_IMAGE_U8)), 2);
    const vx_reference first = vxGetReferenceFromDelay(delay, 0);
    add(graph, {}, {vx_image(first)});
    renewContext();
    EXPECT_EQ(vxAgeDelay(delay), VX_SUCCESS);
    EXPECT_EQ(vxGetReferenceFromDelay(delay, -1), first);
    EXPECT_EQ(vxReleaseContext(&other), VX_SUCCESS);
}

// ---- The end of graphs and contexts ----------------------------------------------------------

TEST_F(GraphCalls, WorkDuringTheLastRunOfAGraph)
{
    vx_status status = VX_FAILURE;
    add(graph, {.run = does([&, handle = graph] {
                    linger();
                    status = errorOf(handle);
                })});
    EXPECT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
    EXPECT_EQ(status, VX_SUCCESS);
}

TEST_F(GraphCalls, WorkDuringTheLastRunOfAContext)
{
    const vx_graph older = graph, newer = newGraph();
    add(older, {.run = does([&] { EXPECT_EQ(ends, 0); }), .initialize = countRun, .deinitialize = countEnd});
    EXPECT_EQ(vxVerifyGraph(older), VX_SUCCESS);
    std::vector<vx_status> statuses;
    const auto run = [&](vx_node node, Objects objects) {
        linger();
        statuses = {vxProcessGraph(older), vxuNot(vxGetContext(reference(node)), vx_image(objects[0]), vx_image(objects[1]))};
        return VX_SUCCESS;
    };
    add(newer, {.run = run, .deinitialize = does([&] { statuses.push_back(vxProcessGraph(older)); })}, {image(), image()});
    EXPECT_EQ(vxScheduleGraph(newer), VX_SUCCESS);
    EXPECT_EQ(vxReleaseContext(&context), VX_SUCCESS);
    EXPECT_EQ(statuses, (std::vector<vx_status>{VX_SUCCESS, VX_SUCCESS, VX_FAILURE})); // no run after the deinitializer
    EXPECT_EQ(runs, 1);
    EXPECT_EQ(ends, 1);
}

/// A program holds a node, a parameter and a child graph's node, and never releases them.
TEST_F(GraphCalls, EndNodesWithoutTheirObjects)
{
    vx_node node;
    const std::function<vx_status()> calls[] = {[&] { return vxReleaseGraph(&graph); }, [&] { return vxRemoveNode(&node); }};
    for (const auto& call : calls) {
        graph = newGraph();
        ends = 0;
        const vx_image from = image(), to = image();
        const Function seesObjects = [&](vx_node, Objects objects) {
            ends += countOf(objects[0]) > 1 && countOf(objects[1]) > 1;
            return VX_SUCCESS;
        };
        vx_graph child = newGraph();
        vxRetainReference(reference(add(child, {.deinitialize = seesObjects}, {from, to})));
        node = add(graph, {.run = passOn, .deinitialize = seesObjects}, {from, to});
        vxRetainReference(reference(node));
        vxRetainReference(reference(node)); // removing it releases one
        const vx_node held = node;
        const vx_parameter parameter = vxGetParameterByIndex(node, 0);
        EXPECT_EQ(vxSetChildGraphOfNode(node, child), VX_SUCCESS);
        EXPECT_EQ(vxVerifyGraph(child), VX_SUCCESS);
        vxReleaseGraph(&child);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);

        EXPECT_EQ(call(), VX_SUCCESS);
        EXPECT_EQ(ends, 2);
        EXPECT_EQ(countOf(from), 1u);
        EXPECT_EQ(countOf(to), 1u);
        EXPECT_EQ(vxGetChildGraphOfNode(held), nullptr);
        EXPECT_EQ(attributeOf<vx_reference>(parameter, VX_PARAMETER_REF), nullptr);
    }
}

/// A program never releases its virtual objects, nor what it has got from them.
TEST_F(GraphCalls, EndVirtualObjectsThatNobodyUses)
{
    static std::atomic<int> pictures;
    zelSharedMemAlloc_ = [](vx_uint32 bytes, vx_uint32) {
        ++pictures;
        return std::malloc(bytes);
    };
    zelSharedMemFree_ = [](void* memory) {
        --pictures;
        std::free(memory);
        return 0;
    };
    constexpr vx_uint32 size = 128;
    constexpr vx_rectangle_t all{0, 0, size, size}, half{0, 0, size, size / 2};
    const vx_image source = image(9, size), result = image(0, size);
    const vx_graph other = newGraph();
    vx_map_id map;
    vx_imagepatch_addressing_t layout;
    void* pixels = nullptr;
    std::optional<CallOnObject> call;
    const struct {
        const char* what;
        std::function<void(vx_image)> use;
        int staying;
    } cases[] = {
        {"nothing", [](vx_image) {}, 0},
        {"a part", [&](vx_image between) { vxCreateImageFromROI(between, &half); }, 0},
        {"a map", [&](vx_image between) { vxMapImagePatch(between, &all, 0, &map, &layout, &pixels, VX_READ_ONLY, 0, 0); }, 1},
        {"a map that has ended",
         [&](vx_image between) {
             vxMapImagePatch(between, &all, 0, &map, &layout, &pixels, VX_READ_ONLY, 0, 0);
             vxUnmapImagePatch(between, map);
         },
         0},
        {"an access", [&](vx_image between) { vxAccessImagePatch(between, &all, 0, &layout, &pixels, VX_WRITE_ONLY); }, 1},
        {"a map of a part",
         [&](vx_image between) {
             vxMapImagePatch(vxCreateImageFromROI(between, &half), &half, 0, &map, &layout, &pixels, VX_READ_ONLY, 0, 0);
         },
         1},
        {"another graph", [&](vx_image between) { vxNotNode(other, between, result); }, 1},
        {"a call", [&](vx_image between) { call.emplace(object(between)); }, 1},
        {"a call for a part", [&](vx_image between) { call.emplace(object(vxCreateImageFromROI(between, &half))); }, 1},
        {"a kernel's call for what its node works on", // doesn't count: the node has kept the image during the run
         [&](vx_image between) {
             const auto run = [&](vx_node, Objects objects) {
                 call.emplace(object(objects[0]));
                 return VX_SUCCESS;
             };
             add(graph, {.run = run}, {between});
             EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
         },
         0},
    };
    for (const auto& [what, use, staying] : cases) {
        SCOPED_TRACE(what);
        const int before = pictures;
        graph = newGraph();
        const vx_image between = vxCreateVirtualImage(graph, size, size, VX_DF_IMAGE_U8);
        const vx_pyramid pyramid = vxCreateVirtualPyramid(graph, 2, VX_SCALE_PYRAMID_HALF, size, size, VX_DF_IMAGE_U8);
        const vx_object_array array = vxCreateVirtualObjectArray(graph, reference(between), 2);
        vxNotNode(graph, source, between);
        vxGaussianPyramidNode(graph, between, pyramid);
        vxNotNode(graph, source, vx_image(vxGetObjectArrayItem(array, 0)));
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        const vx_image level = vxGetPyramidLevel(pyramid, 0);
        EXPECT_GE(pictures, before + 4);
        pixels = nullptr;
        use(between);
        EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
        EXPECT_EQ(pictures, before + staying);
        EXPECT_EQ(vxuNot(context, level, result), ZELVI_ERROR_BAD_PARAMETER);
        if (call) {
            call.reset();
            EXPECT_EQ(pictures, before);
        }
    }
    EXPECT_EQ(vxProcessGraph(other), VX_SUCCESS);
    EXPECT_EQ(pixel(result), 9);
    renewContext();
    EXPECT_EQ(pictures, 0);
    zelDeInitSharedMem();
}

/// Another thread has references of its own.
TEST_F(GraphCalls, EndGraphsWhoseObjectsAnotherThreadReads)
{
    constexpr vx_uint32 size = 512;
    constexpr vx_rectangle_t all{0, 0, size, size};
    constexpr vx_imagepatch_addressing_t layout{size, size, 1, size, 1024, 1024, 1, 1};
    const vx_image source = image(9, size), result = image(0, size);
    std::vector<vx_uint8> copy(size * size);
    for (int round = 0; round < 60; ++round) {
        graph = newGraph();
        const vx_pyramid pyramid = vxCreateVirtualPyramid(graph, 2, VX_SCALE_PYRAMID_HALF, 0, 0, VX_DF_IMAGE_VIRT);
        vxGaussianPyramidNode(graph, source, pyramid);
        EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
        const vx_image level = vxGetPyramidLevel(pyramid, 0);
        std::atomic<int> reads = 0;
        const Meanwhile reading([&] {
            const bool copies = round % 2;
            const vx_status status = copies ? vxCopyImagePatch(level, &all, 0, &layout, copy.data(), VX_READ_ONLY, 0)
                                            : vxuNot(context, level, result);
            EXPECT_TRUE(status != VX_SUCCESS || (copies ? copy.front() == 9 : pixel(result) == 246));
            ++reads;
        });
        while (reads < 3) std::this_thread::yield();
        EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
    }
}

TEST_F(GraphCalls, DeinitializeKernelsWithoutAnInitializer)
{
    for (const int verifications : {0, 1, 3}) {
        ends = 0;
        graph = newGraph();
        add(graph, {.deinitialize = countEnd});
        for (int i = 0; i < verifications; ++i) EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        EXPECT_EQ(vxReleaseGraph(&graph), VX_SUCCESS);
        EXPECT_EQ(ends, std::max(verifications, 1));
    }
}
