// Verification and runs of graphs.
#include "framework/data/array.h"
#include "platform/log.h"
#include "tests/support/graphs.h"
#include <latch>

using namespace tvk::openvx;

namespace {

struct GraphRuns : GraphTest {
    GraphRuns() { initialized = 0; }

    Graph& graph = make<Graph>(context.get());
    /// Writes the first pixel of its input, plus one.
    Kernel& addOne = kernel("io", [](Objects objects) {
        firstPixel(objects[1]) = firstPixel(objects[0]) + 1;
        return VX_SUCCESS;
    });
};
INSTANTIATE_WITH_RUNNERS(GraphRuns);

vx_status release(Reference& object)
{
    return statusOf([&] {
        releaseObject(object);
        return VX_SUCCESS;
    });
}

} // namespace

TEST_P(GraphRuns, VirtualImagesLiveThroughAllVerifications)
{
    Image &from = image(64, 64), &to = image(64, 64);
    Image& open = makeVirtual<Image>(graph, 0u, 0u, u32(VX_DF_IMAGE_VIRT));
    Image& sized = makeVirtual<Image>(graph, 64u, 64u, u32(VX_DF_IMAGE_U8));
    node(graph, addOne, {&sized, &to});
    node(graph, addOne, {&open, &sized});
    node(graph, addOne, {&from, &open});
    EXPECT_EQ(graph.wait(), VX_FAILURE);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(graph.verify(), VX_SUCCESS);
    EXPECT_EQ(open.width, 64u);
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    EXPECT_EQ(firstPixel(&to), 3);

    Image& end = image(64, 64);
    node(graph, addOne, {&to, &end});
    EXPECT_EQ(graph.state(), VX_GRAPH_STATE_UNVERIFIED);
    for (int i = 0; i < 3; ++i) {
        firstPixel(&from) = i;
        EXPECT_EQ(graph.schedule(), VX_SUCCESS);
        EXPECT_EQ(graph.wait(), VX_SUCCESS);
        EXPECT_EQ(graph.wait(), VX_SUCCESS);
        EXPECT_EQ(firstPixel(&end), i + 4);
    }
    EXPECT_EQ(graph.state(), VX_GRAPH_STATE_COMPLETED);
    EXPECT_EQ(graph.performance().num, 4u);
    EXPECT_EQ(initialized, 4);
}

static constinit const StockKernelNative doubling{
    .name = "org.example.double",
    .enumeration = 1,
    .parameters = {{0, VX_INPUT, VX_TYPE_IMAGE, VX_DF_IMAGE_U8}, {1, VX_OUTPUT, VX_TYPE_IMAGE, VX_DF_IMAGE_U8}},
    .run = [](contextMode, const Arguments& arguments) -> vx_status {
        firstPixel(arguments.find<Image>(1)) = 2 * firstPixel(arguments.find<Image>(0));
        return VX_SUCCESS;
    },
    .describeOutput = [](const Arguments& arguments, u32, MetaFormat& output) { arguments.get<Image>(0).describe(output); },
};

TEST_P(GraphRuns, JoinKernelsOfAllKinds)
{
    Image &from = image(), &to = image();
    const auto open = [&]() -> Image& { return makeVirtual<Image>(graph, 0u, 0u, u32(VX_DF_IMAGE_VIRT)); };
    Image &first = open(), &second = open();
    node(graph, addOne, {&from, &first});
    node(graph, addOne, {&second, &to});
    Node& middle = node(graph, make<Kernel>(context.get(), doubling), {&first, &second});
    firstPixel(&from) = 4;
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    EXPECT_EQ(firstPixel(&to), 11);

    const bool hasAllRunners = GetParam() > 1;
    const std::pair<u64, bool> cases[] = {{TargetMask::cpu, true},
                                          {TargetMask::gpu, hasAllRunners},
                                          {TargetMask::dsp, hasAllRunners},
                                          {TargetMask::reference, false}};
    for (const auto& [target, isPossible] : cases) {
        middle.target = target;
        EXPECT_EQ(graph.schedule(), isPossible ? VX_SUCCESS : VX_ERROR_INVALID_GRAPH) << target;
        EXPECT_EQ(graph.wait(), isPossible ? VX_SUCCESS : VX_FAILURE) << target;
    }
}

TEST_P(GraphRuns, UseTheObjectsBoundAtTheirStart)
{
    Image &from = image(), &first = image(), &second = image(), &third = image(), &larger = image(16, 4);
    std::latch begun(1), bound(1);
    bool isSlow = false;
    Kernel& slow = kernel("io", [&](Objects objects) {
        if (isSlow) {
            begun.count_down();
            bound.wait();
        }
        firstPixel(objects[1]) = 7;
        return VX_SUCCESS;
    });
    Parameter& output = *node(graph, slow, {&from, &first}).parameters[1];
    EXPECT_EQ(graph.addParameter(&output), VX_SUCCESS);
    ASSERT_EQ(graph.verify(), VX_SUCCESS);

    EXPECT_EQ(graph.getParameter(0)->bind(&second), VX_SUCCESS);
    EXPECT_EQ(release(first), VX_SUCCESS);
    EXPECT_TRUE(graph.isVerified());
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    EXPECT_EQ(firstPixel(&second), 7);

    firstPixel(&second) = 0;
    isSlow = true;
    ASSERT_EQ(graph.schedule(), VX_SUCCESS);
    begun.wait();
    EXPECT_EQ(output.bind(&third), VX_SUCCESS);
    EXPECT_EQ(second.count, 2u);
    bound.count_down();
    EXPECT_EQ(graph.wait(), VX_SUCCESS);
    EXPECT_EQ(second.count, 1u);
    EXPECT_EQ(firstPixel(&second), 7);
    EXPECT_EQ(firstPixel(&third), 0);

    EXPECT_EQ(output.bind(&larger), VX_SUCCESS);
    EXPECT_EQ(graph.process(), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(graph.state(), VX_GRAPH_STATE_UNVERIFIED);
    EXPECT_EQ(graph.wait(), VX_FAILURE);
}

TEST_P(GraphRuns, ReportTheFirstFailureAndRunAgain)
{
    vx_status result;
    Kernel& fails = kernel("i", [&](Objects) { return result; });
    node(graph, fails, {&image()});
    Node& other = node(graph, addOne, {&image(), &image()});
    ASSERT_EQ(graph.verify(), VX_SUCCESS);
    testing::internal::CaptureStderr();
    for (result = 0; result > -3; --result) {
        EXPECT_EQ(graph.process(), result);
        EXPECT_EQ(graph.state(), result ? VX_GRAPH_STATE_ABANDONED : VX_GRAPH_STATE_COMPLETED);
    }
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_NE(errors.find("_Error_: graph: node/kernel throws openvx::Exception: "), std::string::npos);
    result = 0;
    other.completed = [](vx_node) -> vx_action { return VX_ACTION_ABANDON; };
    EXPECT_EQ(graph.process(), VX_ERROR_GRAPH_ABANDONED);
    other.completed = nullptr;
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    EXPECT_TRUE(graph.isVerified());
    EXPECT_EQ(graph.performance().num, 5u);
}

/// In the second run the second node doesn't get its turn, so its old failure says nothing any more.
TEST_P(GraphRuns, BlameOnlyWhatFailedInTheLastRun)
{
    Image &from = image(), &between = image(), &to = image();
    int run = 0;
    const auto failsIn = [&](int when) -> Kernel& {
        return kernel("io", [&run, when](Objects) { return run == when ? VX_ERROR_NOT_SUFFICIENT : VX_SUCCESS; });
    };
    Node &first = node(graph, failsIn(2), {&from, &between}), &second = node(graph, failsIn(1), {&between, &to});
    testing::internal::CaptureStderr();
    for (run = 1; run <= 2; ++run) {
        EXPECT_EQ(graph.process(), VX_ERROR_NOT_SUFFICIENT);
        EXPECT_EQ(first.status, run == 2 ? VX_ERROR_NOT_SUFFICIENT : VX_SUCCESS);
        EXPECT_EQ(second.status, run == 1 ? VX_ERROR_NOT_SUFFICIENT : VX_SUCCESS);
    }
    testing::internal::GetCapturedStderr();
}

/// A node that updates an object needs those that read it before.
TEST_P(GraphRuns, GoOnBesideAFailedNode)
{
    std::atomic<int> dependent = 0, others = 0;
    const auto counts = [&](const char* directions, std::atomic<int>& count) -> Kernel& {
        return kernel(directions, [&](Objects) {
            ++count;
            return VX_SUCCESS;
        });
    };
    Image &read = image(), &failed = image(), &between = image();
    node(graph, kernel("io", [](Objects) { return VX_ERROR_INVALID_VALUE; }), {&read, &failed});
    node(graph, counts("io", dependent), {&failed, &image()});
    node(graph, counts("b", dependent), {&read});
    node(graph, counts("io", others), {&image(), &between});
    node(graph, counts("io", others), {&between, &image()});
    testing::internal::CaptureStderr();
    for (int run = 1; run <= 3; ++run) {
        EXPECT_EQ(graph.process(), VX_ERROR_INVALID_VALUE);
        EXPECT_EQ(others, 2 * run);
    }
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(dependent, 0);
}

TEST_P(GraphRuns, TellTheDevicesLogWhatTheyPrint)
{
    static std::string log;
    log.clear();
    node(graph, kernel("i", [](Objects) { return VX_ERROR_INVALID_VALUE; }), {&image()});
    receiveLog([](int priority, const char*, const char* text) {
        EXPECT_GE(priority, ANDROID_LOG_WARN);
        log += std::string(text) + "\n";
    });
    testing::internal::CaptureStderr();
    EXPECT_EQ(graph.process(), VX_ERROR_INVALID_VALUE);
    release(*context->getErrorObject(VX_FAILURE));
    receiveLog(nullptr);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), log);
    EXPECT_EQ(std::count(log.begin(), log.end(), '\n'), 3);
}

/// Each case makes a graph that can't run. The numbers are the statuses of its nodes.
TEST_P(GraphRuns, BlameTheNodesForWhichTheyAreRefused)
{
    Image &from = image(), &to = image(), &other = image(), &third = image(), &larger = image(16, 4);
    Kernel& doubles = make<Kernel>(context.get(), doubling);
    const auto failing = [&](KernelStem stem) -> Kernel& {
        stem.name = "org.example.failing";
        const KernelParameterSpec input{0, VX_INPUT, VX_TYPE_IMAGE};
        return make<Kernel>(context.get(), stem, std::span(&input, 1),
                            [](vx_node, const vx_reference*, vx_uint32) -> vx_status { return VX_SUCCESS; });
    };
    Kernel& invalid = failing({.validate = [](vx_node, const vx_reference*, vx_uint32, vx_meta_format*) -> vx_status {
        return VX_ERROR_INVALID_FORMAT;
    }});
    Kernel& uninitialized =
        failing({.initialize = [](vx_node, const vx_reference*, vx_uint32) -> vx_status { return VX_ERROR_NOT_SUFFICIENT; }});
    Kernel& restless = failing({.validate = [](vx_node node, const vx_reference*, vx_uint32, vx_meta_format*) -> vx_status {
        auto& self = *as<Node>(reinterpret_cast<Reference*>(node));
        self.graph->createNode(*self.kernel, self.objects);
        return VX_SUCCESS;
    }});

    using Use = std::pair<Kernel*, std::vector<Reference*>>;
    Graph& refused = graph;
    Image& open = makeVirtual<Image>(refused, 0u, 0u, u32(VX_DF_IMAGE_VIRT));
    const struct {
        std::vector<Use> nodes;
        std::vector<vx_status> statuses;
    } cases[] = {
        {{{&addOne, {&from, &to}}, {&addOne, {&from, &larger}}}, {0, VX_ERROR_INVALID_DIMENSION}},
        {{{&doubles, {&from, &to}}, {&doubles, {&image(8, 4, VX_DF_IMAGE_S16), &other}}}, {0, VX_ERROR_INVALID_PARAMETERS}},
        {{{&addOne, {&from, &to}}, {&addOne, {&from}}}, {0, VX_ERROR_INVALID_PARAMETERS}},
        {{{&addOne, {&from, &other}}, {&addOne, {&from, &to}}, {&addOne, {&from, &to}}},
         {0, VX_ERROR_MULTIPLE_WRITERS, VX_ERROR_MULTIPLE_WRITERS}},
        {{{&addOne, {&to, &other}}, {&addOne, {&other, &to}}, {&addOne, {&to, &third}}},
         {VX_ERROR_INVALID_GRAPH, VX_ERROR_INVALID_GRAPH, 0}},
        {{{&invalid, {&from}}, {&uninitialized, {&from}}}, {VX_ERROR_INVALID_FORMAT, VX_ERROR_NOT_SUFFICIENT}},
        {{{&doubles, {&open, &to}}}, {VX_ERROR_INVALID_PARAMETERS}}, // nobody writes it
        {{{&doubles, {nullptr, &open}}, {&doubles, {&open, &to}}}, {VX_ERROR_INVALID_PARAMETERS, 0}},
        {{{&addOne, {&from, &to}}, {&restless, {&from}}}, {0, VX_ERROR_INVALID_GRAPH}},
    };
    for (const auto& c : cases) {
        std::vector<Node*> nodes;
        for (const auto& [kernel, objects] : c.nodes) {
            nodes.push_back(refused.createNode(*kernel, objects));
            ASSERT_NE(nodes.back(), nullptr);
        }
        EXPECT_EQ(refused.verify(), VX_ERROR_INVALID_GRAPH);
        std::vector<vx_status> statuses;
        for (const Node* node : nodes) statuses.push_back(node->status);
        EXPECT_EQ(statuses, c.statuses);
        while (!refused.nodes.empty()) ASSERT_EQ(refused.removeNode(*refused.nodes.back()), VX_SUCCESS);
    }

    Node& node = *refused.createNode(addOne, std::array<Reference*, 2>{&from, &larger});
    node.target = TargetMask::gpu;
    EXPECT_EQ(refused.process(), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(node.status, VX_ERROR_NOT_SUPPORTED);
    node.target = TargetMask::cpu;
    EXPECT_EQ(refused.process(), VX_ERROR_INVALID_GRAPH);
    EXPECT_EQ(node.status, VX_ERROR_INVALID_DIMENSION);
    EXPECT_EQ(node.parameters[1]->bind(&to), VX_SUCCESS);
    EXPECT_EQ(refused.verify(), VX_SUCCESS);
    EXPECT_EQ(node.status, VX_SUCCESS);
}

TEST_P(GraphRuns, RefuseChangesWhileTheyLast)
{
    std::latch begun(1), end(1);
    std::vector<vx_status> inside;
    Kernel& kernel = this->kernel("i", [&](Objects) {
        begun.count_down();
        end.wait();
        inside = {graph.wait(), graph.process(), release(graph)};
        return VX_SUCCESS;
    });
    Node& only = node(graph, kernel, {&image()});
    EXPECT_EQ(graph.addParameter(only.parameters[0]), VX_SUCCESS);
    ASSERT_EQ(graph.schedule(), VX_SUCCESS);
    begun.wait();
    testing::internal::CaptureStderr();
    for (const vx_status status : {graph.verify(), graph.process(), graph.schedule(), graph.removeNode(only)})
        EXPECT_EQ(status, VX_FAILURE);
    end.count_down();
    EXPECT_EQ(graph.wait(), VX_SUCCESS);
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(inside, std::vector<vx_status>(3, VX_FAILURE));
    EXPECT_EQ(graph.removeNode(only), VX_SUCCESS);
    EXPECT_EQ(graph.getParameter(0), nullptr);
    EXPECT_EQ(graph.parameterCount(), 1u);
    EXPECT_EQ(initialized, 0);
    EXPECT_EQ(graph.process(), VX_SUCCESS);
}

TEST_P(GraphRuns, RunGraphsInsideKernels)
{
    Graph &middle = make<Graph>(context.get()), &inner = make<Graph>(context.get());
    Image &from = image(), &to = image();
    for (int i = 0; i < 3; ++i) node(inner, addOne, {&from, &image()});
    node(inner, addOne, {&from, &to});
    node(middle, kernel("i", [&](Objects) { return inner.process(); }), {&from});
    node(graph, kernel("i", [&](Objects) { return middle.process(); }), {&from});
    for (int i = 0; i < 20; ++i) ASSERT_EQ(graph.process(), VX_SUCCESS);
    EXPECT_EQ(firstPixel(&to), 1);
}

TEST_P(GraphRuns, EndWithTheirContext)
{
    std::latch begun(1);
    std::atomic<int> runs = 0;
    Kernel& slow = kernel("io", [&](Objects objects) {
        if (!runs++) begun.count_down();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        firstPixel(objects[1]) = 1;
        return VX_SUCCESS;
    });
    Delay& delay = make<Delay>(context.get(), &image(), vx_size(2));
    Image& open = makeVirtual<Image>(graph, 0u, 0u, u32(VX_DF_IMAGE_VIRT));
    makeVirtual<Array>(graph, u32(VX_TYPE_INVALID), vx_size(0));
    Node& first = node(graph, slow, {delay.getTap(-1), &open});
    node(graph, slow, {&open, delay.getTap(0)});
    graph.ageAutomatically(delay);
    Graph& child = make<Graph>(context.get());
    node(child, addOne, {&image(), &image()});
    ASSERT_EQ(child.verify(), VX_SUCCESS);
    ASSERT_EQ(first.setChildGraph(&child), VX_SUCCESS);
    ASSERT_EQ(graph.schedule(), VX_SUCCESS);
    EXPECT_EQ(initialized, 3);
    begun.wait();
    context.reset();
    EXPECT_EQ(runs, 2);
    EXPECT_EQ(initialized, 0);
}

TEST_P(GraphRuns, LeaveWhatAProgramHolds)
{
    Pyramid& pyramid = make<Pyramid>(context.get(), vx_size(3), 0.5f, 32u, 32u, u32(VX_DF_IMAGE_U8));
    Image &level = *pyramid.levelImages[1], &between = makeVirtual<Image>(graph, 16u, 16u, u32(VX_DF_IMAGE_U8));
    Delay& delay = make<Delay>(context.get(), &level, vx_size(2));
    auto& tap = static_cast<Image&>(*delay.getTap(0));
    Node &first = node(graph, addOne, {&level, &between}), &second = node(graph, addOne, {&between, &tap});
    using List = std::initializer_list<Reference*>;
    for (Reference* child : List{&level, &tap, &first, &second}) retain(*child);
    firstPixel(&level) = 5;
    ASSERT_EQ(graph.process(), VX_SUCCESS);
    testing::internal::CaptureStderr();
    for (Reference* owner : List{&graph, &pyramid, &delay}) EXPECT_EQ(release(*owner), VX_SUCCESS);
    EXPECT_EQ(initialized, 0);
    EXPECT_EQ(between.planes[0].data, nullptr);
    for (Reference* node : List{&first, &second, &between}) EXPECT_EQ(release(*node), VX_SUCCESS);
    EXPECT_EQ(testing::internal::GetCapturedStderr().find("Error"), std::string::npos);
    EXPECT_EQ(firstPixel(&level), 5);
    EXPECT_EQ(firstPixel(&tap), 7);
    EXPECT_EQ(release(level), VX_SUCCESS);
    EXPECT_EQ(release(tap), VX_SUCCESS);
}
