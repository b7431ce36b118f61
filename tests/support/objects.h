// A context for tests of its objects.
#pragma once
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/data/meta_format.h"
#include <gtest/gtest.h>

struct ObjectsTest : testing::Test {
    /// An object that the context ends.
    template <class T, class... Arguments> T& make(Arguments... arguments)
    {
        return static_cast<T&>(context.enrol(std::make_unique<T>(arguments...)));
    }
    template <class Work> static vx_status failureOf(Work work)
    {
        return tvk::openvx::statusOf([&] {
            work();
            return VX_SUCCESS;
        });
    }

    tvk::openvx::Context context;
};

template <class T> T attributeOf(const tvk::openvx::Reference& object, vx_enum id)
{
    T value{};
    EXPECT_EQ(object.getAttribute(id, &value, sizeof value), VX_SUCCESS);
    return value;
}
