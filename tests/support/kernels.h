// For tests that run kernels as a program does: at once on every target, and as nodes.
#pragma once
#include "framework/data/array.h"
#include "framework/data/image.h"
#include "framework/graph/node.h"
#include "tests/support/api.h"
#include "tests/support/lack_of_memory.h"
#include "tests/support/on_dsp.h"
#include <gtest/gtest.h>

namespace tvk::openvx {

struct KernelTest : ApiTest {
    template <class T> vx_image image(u32 width, u32 height, vx_df_image format, T value)
    {
        vx_pixel_value_t pixel = {};
        std::memcpy(&pixel, &value, sizeof value);
        return vxCreateUniformImage(context, width, height, format, &pixel);
    }
    template <class T> static T& at(vx_image image, u32 x, u32 y)
    {
        return *reinterpret_cast<T*>(object(image)->planes[0].at(x, y));
    }
    template <class T> vx_scalar scalar(vx_enum type, T value) { return vxCreateScalar(context, type, &value); }
    vx_array array(u32 type, vx_size capacity)
    {
        return handleOf<vx_array>(&object(context)->enrol(std::make_unique<Array>(object(context), type, capacity)));
    }
    template <class T> vx_array filled(u32 type, const std::vector<T>& values, vx_size capacity = 0)
    {
        vx_array result = array(type, std::max(capacity, values.size()));
        EXPECT_EQ(vxAddArrayItems(result, values.size(), values.data(), sizeof(T)), VX_SUCCESS);
        return result;
    }
    template <class T> static std::vector<T> itemsOf(vx_array handle)
    {
        const Array& array = *object(handle);
        const T* const first = reinterpret_cast<const T*>(array.storage.data());
        return {first, first + array.itemCount};
    }
    /// Runs it on every target, also with a DSP that answers, at once and as a node; then `check` looks at the results.
    template <class Now, class MakeNode, class Check> void everywhere(Now now, MakeNode makeNode, Check check)
    {
        LackOfMemory::check(context, makeNode, now);
        for (const char* target : {"cpu", "dsp", "gpu", "ref"}) {
            SCOPED_TRACE(target);
            vxSetImmediateModeTarget(context, VX_TARGET_STRING, target);
            EXPECT_EQ(now(), VX_SUCCESS);
            check();
            for (const bool spoiling : {false, true})
                if (const auto answering = serveDsp && target[0] == 'd' ? serveDsp(spoiling) : nullptr) {
                    SCOPED_TRACE(spoiling ? "spoiling" : "answering");
                    EXPECT_EQ(now(), VX_SUCCESS);
                    check();
                }
        }
        constexpr struct {
            u64 runner;
            bool answers;
        } nodes[] = {{graph::runnerCpu, false}, {graph::runnerDsp, false}, {graph::runnerGpu, false}, {graph::runnerDsp, true}};
        for (const auto [runner, answers] : nodes) {
            const auto answering = serveDsp && answers ? serveDsp() : nullptr;
            SCOPED_TRACE(testing::Message() << "node on runner " << runner << (answers ? ", answering" : ""));
            vx_graph graph = vxCreateGraph(context);
            vx_node node = makeNode(graph);
            ASSERT_NE(node, nullptr);
            object(node)->target = runner;
            EXPECT_EQ(vxProcessGraph(graph), VX_SUCCESS);
            check();
            vxReleaseNode(&node);
            vxReleaseGraph(&graph);
        }
    }
};

} // namespace tvk::openvx
