// Which nodes wait for others.
#include "framework/graph/dependencies.h"
#include "tests/support/graphs.h"

using namespace tvk::openvx;

namespace {

struct GraphOrder : GraphTest {
    Image& part(Image& image, const tvk::rectangle<u32>& region) { return make<Image>(&image, region); }

    /// Whether a node that reads one image waits for a node, maybe a replicated one, that writes the other.
    bool waits(Image& reader, Image& writer, bool isReplicated = false)
    {
        Graph& graph = make<Graph>(context.get());
        node(graph, kernel("i", nullptr), {&reader});
        Node& last = node(graph, kernel("o", nullptr), {&writer});
        if (isReplicated) last.wantedReplication = 0b1;
        return orderOf(graph).front() == &last;
    }
    static std::vector<Node*> orderOf(Graph& graph)
    {
        for (Node* node : graph.nodes) {
            node->takeSettings();
            node->takeObjects();
        }
        return findDependencies(graph.nodes);
    }

    Graph& graph = make<Graph>(context.get());
};
INSTANTIATE_WITH_RUNNERS(GraphOrder);

} // namespace

TEST_P(GraphOrder, HoldsForPartsOfImages)
{
    Image &whole = image(64, 64), &sum = image();
    Image &left = part(whole, {0, 0, 32, 64}), &right = part(whole, {32, 0, 32, 64}), &corner = part(right, {16, 0, 16, 16});
    std::atomic<int> wrong = 0;
    u8 run = 0;
    const auto reader = [&](Objects objects) {
        const Image& part = *as<Image>(objects[0]);
        wrong += *part.planes[0].at(part.width - 1, part.height - 1) != run;
        return VX_SUCCESS;
    };
    for (Image* part : {&corner, &left, &right, &whole}) node(graph, kernel("i", reader), {part});
    Kernel& accumulate = kernel("ib", [&](Objects objects) {
        const u8 old = firstPixel(objects[1]);
        std::this_thread::yield();
        firstPixel(objects[1]) = old + 1;
        return VX_SUCCESS;
    });
    node(graph, accumulate, {&left, &sum});
    node(graph, accumulate, {&left, &sum});
    Kernel& fill = kernel("io", [&](Objects objects) {
        as<Image>(objects[1])->fill({.U8 = run});
        return VX_SUCCESS;
    });
    node(graph, fill, {&image(64, 64), &whole});
    for (int i = 1; i <= 1000; ++i) {
        run = i;
        ASSERT_EQ(graph.process(), VX_SUCCESS);
        ASSERT_EQ(firstPixel(&sum), u8(2 * i));
    }
    EXPECT_EQ(wrong, 0);
}

/// The pyramid p has the levels l and m. In l, the images a and b lie side by side.
TEST_P(GraphOrder, FollowsFromTheDirections)
{
    Pyramid& pyramid = make<Pyramid>(context.get(), vx_size(2), 0.5f, 64u, 64u, u32(VX_DF_IMAGE_U8));
    Image& level = *pyramid.levelImages[0];
    const std::map<char, Reference*> objects = {{'p', &pyramid},
                                                {'l', &level},
                                                {'m', pyramid.levelImages[1]},
                                                {'x', &image()},
                                                {'y', &image()},
                                                {'a', &part(level, {0, 0, 32, 64})},
                                                {'b', &part(level, {32, 0, 32, 64})}};
    const struct {
        std::initializer_list<const char*> nodes; // for each parameter a direction and an object
        const char* order;                        // null: none
    } cases[] = {
        {{"ix", "iy", "ix"}, "012"},
        {{"ixoy", "oxia"}, "10"},
        {{"iyox", "ixoy"}, nullptr}, // a loop
        {{"ixox"}, nullptr},
        {{"ox", "ox"}, nullptr}, // two writers
        {{"bx", "ix", "bx", "ox"}, "3012"},
        {{"iyix", "bxoy"}, "10"},
        {{"ip", "ob", "oa"}, "120"}, // separate parts of an image
        {{"ip", "ol", "oa"}, nullptr},
        {{"im", "ol"}, "01"},
        {{"il", "im", "op"}, "201"},
    };
    for (const auto& c : cases) {
        Graph& graph = make<Graph>(context.get());
        for (const std::string parameters : c.nodes) {
            std::string directions;
            for (std::size_t i = 0; i < parameters.size(); i += 2) directions += parameters[i];
            Node& node = *graph.createNode(kernel(directions.c_str(), nullptr, VX_TYPE_REFERENCE));
            for (std::size_t i = 0; i < directions.size(); ++i) node.parameters[i]->bind(objects.at(parameters[2 * i + 1]));
        }
        std::string order;
        const vx_status status = statusOf([&] {
            for (Node* node : orderOf(graph))
                order += char('0' + (std::find(graph.nodes.begin(), graph.nodes.end(), node) - graph.nodes.begin()));
            return VX_SUCCESS;
        });
        EXPECT_EQ(status, c.order ? VX_SUCCESS : VX_ERROR_INVALID_GRAPH) << *c.nodes.begin();
        EXPECT_EQ(order, c.order ? c.order : "") << *c.nodes.begin();
    }
}

TEST_P(GraphOrder, HoldsForChannels)
{
    Image& yuv = image(64, 64, fourCc("IYUV"));
    Image &y = make<Image>(&yuv, VX_CHANNEL_Y), &u = make<Image>(&yuv, VX_CHANNEL_U);
    Image &corner = part(yuv, {0, 0, 32, 32}), &farU = part(u, {16, 16, 16, 16});
    EXPECT_FALSE(waits(y, u));
    EXPECT_TRUE(waits(yuv, u));
    EXPECT_TRUE(waits(corner, u));
    EXPECT_FALSE(waits(corner, farU));
    EXPECT_FALSE(waits(y, farU));
}

TEST_P(GraphOrder, HoldsForAllObjectsOfAReplicatedNode)
{
    const auto& levels = make<Pyramid>(context.get(), vx_size(2), 0.5f, 64u, 64u, u32(VX_DF_IMAGE_U8)).levelImages;
    EXPECT_FALSE(waits(*levels[1], *levels[0]));
    EXPECT_TRUE(waits(*levels[1], *levels[0], true));
}
