// Runs kernels that make each pixel of an image from the same pixel of others: as nodes and at once, on all targets, in images
// of many sizes and kinds. Everything around an output has to stay as it is.
#pragma once
#include "api/frame.h"
#include "framework/context/stock_kernels.h"
#include "framework/data/image.h"
#include "framework/graph/node.h"
#include "framework/graph/target_mask.h"
#include "tests/support/lack_of_memory.h"
#include "tests/support/on_dsp.h"
#include <functional>
#include <gtest/gtest.h>
#include <random>

namespace tvk::openvx {

/// A line of a test's table: formats, how to make a node and how to call the kernel at once, and what becomes of a pixel.
///
///     {"and", {U008, U008}, U008, PIXEL_CALLS(And, in[0], in[1]), [](const s64* in) { return in[0] & in[1]; }},
struct PixelKernel {
    const char* name;
    std::vector<u32> inputs;
    u32 output;
    std::function<vx_node(vx_graph graph, const vx_image* in, vx_image out)> makeNode;
    std::function<vx_status(vx_context context, const vx_image* in, vx_image out)> runNow;
    std::function<s64(const s64* in)> formula; // the inputs' pixels, then the output's old one, for kernels that change it
};

// A makeNode and a runNow from a call, which sees their parameters.
#define PIXEL_NODE(...) [](vx_graph graph, [[maybe_unused]] const vx_image* in, vx_image out) -> vx_node { return __VA_ARGS__; }
#define PIXEL_AT_ONCE(...) \
    [](vx_context context, [[maybe_unused]] const vx_image* in, vx_image out) -> vx_status { return __VA_ARGS__; }
/// Both for a kernel whose functions take the same arguments: PIXEL_CALLS(Min, in[0], in[1]).
#define PIXEL_CALLS(kernel, ...) \
    PIXEL_NODE(vx##kernel##Node(graph, __VA_ARGS__, out)), PIXEL_AT_ONCE(vxu##kernel(context, __VA_ARGS__, out))

class PixelKernelTest : public testing::Test {
protected:
    PixelKernelTest() { addStockKernels(context); }

    void check(std::initializer_list<PixelKernel> kernels)
    {
        for (const PixelKernel& kernel : kernels) {
            SCOPED_TRACE(kernel.name);
            for (u32 width = 1; width <= 104 && !HasFailure(); width += width == 33 ? 64 : 1) // 1 to 33, and 97 to 104
                checkWidth(kernel, width, 1 + width % 3);
        }
    }

    struct Shape {
        u32 format, width, height;
    };
    using Images = std::vector<Image*>; // the last one is the output

    void checkWidth(const PixelKernel& kernel, u32 width, u32 height)
    {
        std::vector<Shape> shapes;
        for (u32 format : kernel.inputs) shapes.push_back({format, width, height});
        shapes.push_back({kernel.output, width, height});
        checkShapes(shapes, kernel.makeNode, kernel.runNow, [&](const Images& images, bool) {
            for (u32 y = 0; y < height; ++y)
                for (u32 x = 0; x < width; ++x) {
                    s64 values[8];
                    for (std::size_t i = 0; i < images.size(); ++i) values[i] = read(*images[i], x, y);
                    const s64 result = kernel.formula(values);
                    std::memcpy(images.back()->planes[0].at(x, y), &result, pixelSize(kernel.output));
                }
        });
    }

    /// Runs any kernel, with images of these shapes. `work` does what the kernel should do.
    void checkShapes(const std::vector<Shape>& shapes, const decltype(PixelKernel::makeNode)& makeNode,
                     const decltype(PixelKernel::runNow)& runNow,
                     const std::function<void(const Images&, bool isPortable)>& work)
    {
        for (u32 run = 0; run < runs && !HasFailure(); ++run) {
            std::vector<Picture> pictures(shapes.size());
            Images images;
            std::vector<vx_image> handles;
            for (std::size_t i = 0; i < shapes.size(); ++i) {
                make(pictures[i], Place((shapes[0].width + run + i) % places), shapes[i]);
                images.push_back(pictures[i].image);
                handles.push_back(handleOf<vx_image>(pictures[i].image));
            }
            const std::span<u8> around = pictures.back().around;
            const std::vector<u8> before(around.begin(), around.end());
            dspAnswers = roads[run].dsp != Dsp::missing && serveDsp;
            work(images, roads[run].target == TargetMask::reference);
            const std::vector<u8> expected(around.begin(), around.end());
            std::copy(before.begin(), before.end(), around.begin());

            const auto node = [&](vx_graph graph) { return makeNode(graph, handles.data(), handles.back()); };
            const auto now = [&](vx_context context) { return runNow(context, handles.data(), handles.back()); };
            if (run == 0) checkLackOfMemory(node, now);
            const vx_status status = runOnce(run, node, now);
            EXPECT_EQ(status, VX_SUCCESS) << "width " << shapes[0].width << ", run " << run;
            const auto wrong = std::mismatch(expected.begin(), expected.end(), around.begin());
            if (wrong.first != expected.end())
                ADD_FAILURE() << "width " << shapes[0].width << ", run " << run << ", byte " << wrong.first - expected.begin()
                              << " of " << expected.size() << ": " << +*wrong.second << " instead of " << +*wrong.first
                              << ", before " << +before[std::size_t(wrong.first - expected.begin())];
            for (Picture& picture : pictures)
                for (std::size_t i = picture.owners.size(); i--;) releaseObject(*picture.owners[i]);
        }
    }

    void checkLackOfMemory(const std::function<vx_node(vx_graph)>& makeNode, const std::function<vx_status(vx_context)>& runNow)
    {
        const vx_context handle = handleOf<vx_context>(&context);
        LackOfMemory::check(handle, makeNode, [&] { return runNow(handle); });
    }

    Context context{1, true, true};
    bool dspAnswers = false; // it runs the portable versions of vision functions

    enum Place { whole, region, regionOfRegion, programMemory, channel, places };

    /// An image, and all memory around it.
    struct Picture {
        Image* image = nullptr;
        std::vector<Image*> owners;
        std::vector<u8> memory; // of the program
        std::span<u8> around;
    };

    template <class... Arguments> Image* add(Picture& picture, Arguments... arguments)
    {
        picture.image = &static_cast<Image&>(context.enrol(std::make_unique<Image>(arguments...)));
        picture.owners.push_back(picture.image);
        return picture.image;
    }

    void make(Picture& picture, Place place, const Shape& shape)
    {
        const auto [format, width, height] = shape;
        const u32 grid = isOnGrid(imageFormat(format), {1, 1, 1, 1}) ? 1 : 2;
        if (place == channel && format == U008) {
            add(picture, add(picture, &context, width, height, YUV4), vx_enum(VX_CHANNEL_U));
        } else if (place == programMemory) {
            ImagePlane planes[4];
            layPlanes(imageFormat(format), width, height, nullptr, planes);
            std::vector<vx_imagepatch_addressing_t> layout;
            std::vector<std::size_t> starts;
            for (const ImagePlane& plane : planes) {
                const u32 bytes = u32(plane.strideX), stride = (plane.width + 3) * bytes;
                layout.push_back({width, height, s32(bytes), s32(stride), VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1});
                starts.push_back(picture.memory.size() + stride + bytes);
                picture.memory.resize(picture.memory.size() + stride * (plane.height + 2));
            }
            std::vector<void*> memory;
            for (std::size_t start : starts) memory.push_back(picture.memory.data() + start);
            add(picture, &context, format, layout.data(), memory.data(), vx_enum(VX_MEMORY_TYPE_HOST));
        } else if (place == region || place == regionOfRegion) {
            Image* parent = add(picture, &context, width + 20, height + 5 * grid, format);
            if (place == regionOfRegion)
                parent = add(picture, parent, rectangle<u32>{3 * grid, grid, width + 10, height + 3 * grid});
            add(picture, parent, rectangle<u32>{2 * grid, grid, width, height});
        } else {
            add(picture, &context, width, height, format);
        }
        Buffer& storage = picture.owners.front()->storage;
        picture.around = storage.data() ? std::span(storage.begin(), storage.end()) : std::span(picture.memory);
        for (u8& byte : picture.around) byte = random_() % 4 ? u8(random_()) : u8(-(random_() % 2));
    }

    static s64 read(const Image& image, u32 x, u32 y)
    {
        const u8* from = image.planes[0].at(x, y);
        const auto as = [from]<class T>(T value) {
            std::memcpy(&value, from, sizeof value);
            return s64(value);
        };
        switch (image.format) {
        case U008: return as(u8());
        case S016: return as(s16());
        case U016: return as(u16());
        case S032: return as(s32());
        default: return as(u32());
        }
    }

    enum class Way { node, atOnce };
    enum class Dsp { missing, answering, spoiling };
    struct Road {
        Way way;
        u64 target;
        Dsp dsp;
    };
    static constexpr Road roads[] = {
        {Way::node, graph::runnerCpu, Dsp::missing},        {Way::node, graph::runnerDsp, Dsp::missing},
        {Way::node, graph::runnerGpu, Dsp::missing},        {Way::atOnce, graph::runnerCpu, Dsp::missing},
        {Way::atOnce, graph::runnerDsp, Dsp::missing},      {Way::atOnce, graph::runnerGpu, Dsp::missing},
        {Way::atOnce, TargetMask::reference, Dsp::missing}, {Way::atOnce, graph::runnerDsp, Dsp::answering},
        {Way::node, graph::runnerDsp, Dsp::answering},      {Way::atOnce, graph::runnerDsp, Dsp::spoiling},
    };
    static constexpr u32 runs = std::size(roads);

    /// Runs a kernel on roads[run]. With `again` a node runs twice, and that is called in between.
    template <class MakeNode, class RunNow>
    vx_status runOnce(u32 run, const MakeNode& makeNode, const RunNow& runNow, const std::function<void()>& again = nullptr)
    {
        const Road& road = roads[run];
        const auto dsp = road.dsp != Dsp::missing && serveDsp ? serveDsp(road.dsp == Dsp::spoiling) : nullptr;
        if (road.way == Way::atOnce) {
            context.immediateTarget = road.target;
            return runNow(handleOf<vx_context>(&context));
        }
        auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
        vx_node node = makeNode(handleOf<vx_graph>(&graph));
        if (!node) {
            releaseObject(graph);
            return VX_ERROR_INVALID_NODE;
        }
        object(node)->target = road.target;
        vx_status status = graph.process();
        if (again && status == VX_SUCCESS) {
            again();
            status = graph.process();
        }
        release(&node);
        releaseObject(graph);
        return status;
    }

    std::mt19937 random_;
};

} // namespace tvk::openvx
