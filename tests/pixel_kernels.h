// Runs kernels that make each pixel of an image from the same pixel of others: as nodes and at once, on all targets, in images
// of many sizes and kinds. Everything around an output has to stay as it is.
#pragma once
#include "api/frame.h"
#include "framework/context/stock_kernels.h"
#include "framework/data/image.h"
#include "framework/graph/node.h"
#include <gtest/gtest.h>
#include <random>

namespace tvk::openvx {

/// A line of a test's table: formats, how to make a node and how to call the kernel at once, and what becomes of a pixel.
///
///     {"difference", {U008, U008}, U008, BOTH(AbsDiff, in[0], in[1]), [](const s64* in) { return std::abs(in[0] - in[1]); }},
struct PixelKernel {
    const char* name;
    std::vector<u32> inputs;
    u32 output;
    vx_node (*makeNode)(vx_graph graph, const vx_image* in, vx_image out);
    vx_status (*runNow)(vx_context context, const vx_image* in, vx_image out);
    s64 (*formula)(const s64* in);   // the inputs' pixels, then the output's old one, for kernels that change it
};
#define NODE(...) [](vx_graph graph, const vx_image* in, vx_image out) -> vx_node { return (void)in, __VA_ARGS__; }
#define NOW(...) [](vx_context context, const vx_image* in, vx_image out) -> vx_status { return (void)in, __VA_ARGS__; }
/// Both for a kernel whose functions take the same arguments: BOTH(Min, in[0], in[1]).
#define BOTH(kernel, ...) NODE(vx##kernel##Node(graph, __VA_ARGS__, out)), NOW(vxu##kernel(context, __VA_ARGS__, out))

class PixelKernelTest : public testing::Test {
protected:
    PixelKernelTest() { addStockKernels(context); }

    void check(std::initializer_list<PixelKernel> kernels)
    {
        for (const PixelKernel& kernel : kernels) {
            SCOPED_TRACE(kernel.name);
            for (u32 width = 1; width <= 104 && !HasFailure(); width += width == 33 ? 64 : 1)
                for (u32 run = 0; run < 7 && !HasFailure(); ++run) checkOnce(kernel, width, 1 + width % 3, run);
        }
    }

    Context context{1, true, true};

private:
    enum Place { whole, region, regionOfRegion, programMemory, channel, places };

    /// An image, and all memory around it.
    struct Picture {
        Image* image = nullptr;
        std::vector<Image*> owners;
        std::vector<u8> memory;   // of the program
        std::span<u8> around;
    };

    template <class... Arguments> Image* add(Picture& picture, Arguments... arguments)
    {
        picture.image = &static_cast<Image&>(context.enrol(std::make_unique<Image>(arguments...)));
        picture.owners.push_back(picture.image);
        return picture.image;
    }

    void make(Picture& picture, Place place, u32 width, u32 height, u32 format)
    {
        const u32 bytes = u32(pixelSize(format));
        if (place == channel && format == U008) {
            add(picture, add(picture, &context, width, height, YUV4), vx_enum(VX_CHANNEL_U));
        } else if (place == programMemory) {
            const u32 stride = (width + 3) * bytes;
            picture.memory.resize(stride * (height + 2));
            void* const start = &picture.memory[stride + bytes];
            const vx_imagepatch_addressing_t layout = {width,          height,         s32(bytes), s32(stride),
                                                       VX_SCALE_UNITY, VX_SCALE_UNITY, 1,          1};
            add(picture, &context, format, &layout, &start, vx_enum(VX_MEMORY_TYPE_HOST));
        } else if (place == region || place == regionOfRegion) {
            Image* parent = add(picture, &context, width + 20, height + 5, format);
            if (place == regionOfRegion) parent = add(picture, parent, rectangle<u32>{3, 1, width + 10, height + 3});
            add(picture, parent, rectangle<u32>{2, 1, width, height});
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
        const auto as = [from]<class T>(T value) { return std::memcpy(&value, from, sizeof value), s64(value); };
        switch (image.format) {
        case U008: return as(u8());
        case S016: return as(s16());
        case U016: return as(u16());
        case S032: return as(s32());
        default: return as(u32());
        }
    }

    /// Runs 0 to 2 are nodes on the CPU, the DSP and the GPU, the others go at once.
    vx_status run(const PixelKernel& kernel, const std::vector<vx_image>& in, vx_image out, u32 run)
    {
        static constexpr u64 targets[] = {1, 4, 2, 1, 4, 2, 0x200};
        if (run >= 3) {
            context.immediateTarget = targets[run];
            return kernel.runNow(handleOf<vx_context>(&context), in.data(), out);
        }
        auto& graph = static_cast<Graph&>(context.enrol(std::make_unique<Graph>(&context)));
        vx_node node = kernel.makeNode(handleOf<vx_graph>(&graph), in.data(), out);
        if (!node) return releaseObject(graph), VX_ERROR_INVALID_NODE;
        object(node)->target = targets[run];
        const vx_status status = graph.process();
        release(&node);
        releaseObject(graph);
        return status;
    }

    void checkOnce(const PixelKernel& kernel, u32 width, u32 height, u32 number)
    {
        std::vector<Picture> pictures(kernel.inputs.size() + 1);
        std::vector<vx_image> in;
        for (std::size_t i = 0; i < pictures.size(); ++i) {
            const bool isInput = i < kernel.inputs.size();
            make(pictures[i], Place((width + number + i) % places), width, height, isInput ? kernel.inputs[i] : kernel.output);
            if (isInput) in.push_back(handleOf<vx_image>(pictures[i].image));
        }
        Picture& output = pictures.back();
        Image& image = *output.image;
        const std::vector<u8> before(output.around.begin(), output.around.end());
        std::vector<u8> expected = before;
        for (u32 y = 0; y < height; ++y)
            for (u32 x = 0; x < width; ++x) {
                s64 values[8];
                for (std::size_t i = 0; i < pictures.size(); ++i) values[i] = read(*pictures[i].image, x, y);
                const s64 result = kernel.formula(values);
                std::memcpy(&expected[image.planes[0].at(x, y) - output.around.data()], &result, pixelSize(kernel.output));
            }
        EXPECT_EQ(run(kernel, in, handleOf<vx_image>(&image), number), VX_SUCCESS) << "width " << width << ", run " << number;
        const auto wrong = std::mismatch(expected.begin(), expected.end(), output.around.begin());
        if (wrong.first != expected.end())
            ADD_FAILURE() << "width " << width << ", run " << number << ", byte " << wrong.first - expected.begin() << " of "
                          << expected.size() << ": " << +*wrong.second << " instead of " << +*wrong.first << ", before "
                          << +before[std::size_t(wrong.first - expected.begin())];
        for (Picture& picture : pictures)
            for (std::size_t i = picture.owners.size(); i--;) releaseObject(*picture.owners[i]);
    }

    std::mt19937 random_;
};

} // namespace tvk::openvx
