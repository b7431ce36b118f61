// Graphs for tests, with kernels whose work is a function of the test.
#pragma once
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/data/pyramid.h"
#include "framework/graph/delay.h"
#include "framework/graph/graph.h"
#include "framework/graph/node.h"
#include <functional>
#include <gtest/gtest.h>
#include <unordered_map>

namespace tvk::openvx {

using Objects = std::span<Reference* const>;
using Body = std::function<vx_status(Objects objects)>;

/// Runs with several numbers of CPU runners; from 2 on also with the others.
#define INSTANTIATE_WITH_RUNNERS(suite) \
    INSTANTIATE_TEST_SUITE_P(Cpus, suite, testing::Values(1, 2, 4, 16), testing::PrintToStringParamName())

struct GraphTest : testing::TestWithParam<u32> {
    ~GraphTest() override
    {
        context.reset();
        bodies.clear();
    }

    template <class T, class... Arguments> T& make(Arguments&&... arguments)
    {
        return static_cast<T&>(context->enrol(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    Image& image(u32 width = 8, u32 height = 4, u32 format = VX_DF_IMAGE_U8)
    {
        return make<Image>(context.get(), width, height, format);
    }
    template <class T, class... Arguments> T& makeVirtual(Graph& graph, Arguments&&... arguments)
    {
        T& object = make<T>(&graph, std::forward<Arguments>(arguments)...);
        graph.addVirtual(object);
        return object;
    }
    /// A letter for each parameter: i for an input, o for an output, which has to be like the first object, b for both.
    Kernel& kernel(const char* directions, Body body, u32 type = VX_TYPE_IMAGE)
    {
        std::vector<KernelParameterSpec> specs;
        for (const char* letter = directions; *letter; ++letter)
            specs.push_back({u32(specs.size()), u32(std::string_view("iob").find(*letter)), type});
        const KernelStem stem{
            .name = "org.example.kernel", .initialize = initialize, .deinitialize = deinitialize, .validate = describeOutputs};
        Kernel& kernel = make<Kernel>(context.get(), stem, specs, run);
        bodies[&kernel] = std::move(body);
        return kernel;
    }
    Node& node(Graph& graph, Kernel& kernel, std::initializer_list<Reference*> objects)
    {
        Node& node = *graph.createNode(kernel);
        u32 index = 0;
        for (Reference* object : objects) EXPECT_EQ(node.parameters[index++]->bind(object), VX_SUCCESS);
        return node;
    }

    std::unique_ptr<Context> context = std::make_unique<Context>(GetParam(), GetParam() > 1, GetParam() > 1);
    static inline std::atomic<int> initialized; // nodes that are it now

private:
    static const Node& nodeOf(vx_node handle) { return *as<Node>(reinterpret_cast<Reference*>(handle)); }
    static vx_status run(vx_node handle, const vx_reference* objects, vx_uint32 count)
    {
        return bodies.at(nodeOf(handle).kernel)({reinterpret_cast<Reference* const*>(objects), count});
    }
    static vx_status initialize(vx_node, const vx_reference*, vx_uint32)
    {
        ++initialized;
        return VX_SUCCESS;
    }
    static vx_status deinitialize(vx_node, const vx_reference*, vx_uint32)
    {
        --initialized;
        return VX_SUCCESS;
    }
    static vx_status describeOutputs(vx_node node, const vx_reference* objects, vx_uint32, vx_meta_format metas[])
    {
        const auto* exemplar = reinterpret_cast<const Reference*>(objects[0]);
        for (const KernelParameterSpec& spec : nodeOf(node).kernel->specs)
            if (spec.direction == VX_OUTPUT) reinterpret_cast<MetaFormat*>(metas[spec.index])->setFormat(*exemplar);
        return VX_SUCCESS;
    }

    static inline std::unordered_map<const Kernel*, Body> bodies;
};

inline u8& firstPixel(Reference* image) { return *as<Image>(image)->planes[0].data; }

} // namespace tvk::openvx
