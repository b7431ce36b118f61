// A context for tests that use the library as a program does.
#pragma once
#include "VX/vx.h"
#include "VX/vx_compatibility.h"
#include "api/frame.h"
#include <gtest/gtest.h>

struct ApiTest : testing::Test {
    ~ApiTest() override { EXPECT_EQ(vxReleaseContext(&context), VX_SUCCESS); }

    vx_graph newGraph() { return vxCreateGraph(context); }

    vx_context context = vxCreateContext();
};

template <class Handle> vx_reference reference(Handle handle) { return reinterpret_cast<vx_reference>(handle); }
template <class Handle> vx_status errorOf(Handle handle) { return vxGetStatus(reference(handle)); }

template <class T, class Handle> T attributeOf(Handle handle, vx_enum attribute)
{
    T value{};
    EXPECT_EQ(vxQueryReference(reference(handle), attribute, &value, sizeof value), VX_SUCCESS);
    return value;
}
template <class Handle> vx_uint32 countOf(Handle handle) { return attributeOf<vx_uint32>(handle, VX_REFERENCE_COUNT); }
