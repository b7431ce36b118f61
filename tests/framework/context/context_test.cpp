// What a context tells of itself, its kernels and its messages, and what contexts share.
#include "framework/base/exception.h"
#include "framework/context/context.h"
#include "framework/context/stock_kernels.h"
#include "framework/graph/graph.h"
#include "framework/graph/node.h"
#include "platform/log.h"
#include "tests/support/fake_dsp.h"
#include <gtest/gtest.h>
#include <thread>

using namespace tvk::openvx;

namespace {

vx_status doNothing(vx_node, const vx_reference*, vx_uint32) { return VX_SUCCESS; }

struct ContextTest : testing::Test {
    Kernel& add(const char* name, vx_enum enumeration)
    {
        return context->kernels.add(std::make_unique<Kernel>(context.get(), KernelStem{name, enumeration}, 0u, doNothing));
    }
    template <class T> T get(vx_enum attribute) const
    {
        T value = {};
        EXPECT_EQ(context->getAttribute(attribute, &value, sizeof value), VX_SUCCESS) << attribute;
        return value;
    }

    std::unique_ptr<Context> context = Context::createContext(1, false, false);
};

} // namespace

TEST_F(ContextTest, TellsWhatItIs)
{
    EXPECT_EQ(get<u16>(VX_CONTEXT_VENDOR_ID), 2);
    EXPECT_EQ(get<u16>(VX_CONTEXT_VERSION), 0x0102);
    EXPECT_EQ(get<u32>(VX_CONTEXT_MODULES), context->kernels.size());
    EXPECT_EQ(get<u32>(VX_CONTEXT_REFERENCES), context->kernels.size());
    EXPECT_EQ(get<vx_size>(VX_CONTEXT_EXTENSIONS_SIZE), 0u);
    EXPECT_EQ(get<vx_size>(VX_CONTEXT_CONVOLUTION_MAX_DIMENSION), 9u);
    EXPECT_EQ(get<vx_size>(VX_CONTEXT_OPTICAL_FLOW_MAX_WINDOW_DIMENSION), 9u);
    EXPECT_EQ(get<vx_size>(VX_CONTEXT_MAX_TENSOR_DIMS), 6u);
    EXPECT_EQ(get<vx_enum>(VX_CONTEXT_IMMEDIATE_BORDER_POLICY), 0x14000);

    char text[VX_MAX_IMPLEMENTATION_NAME];
    EXPECT_EQ(context->getAttribute(VX_CONTEXT_IMPLEMENTATION, text, sizeof text), VX_SUCCESS);
    const vx_size length = std::strlen(text);
    EXPECT_EQ(context->getAttribute(VX_CONTEXT_IMPLEMENTATION, text, length), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(context->getAttribute(VX_CONTEXT_IMPLEMENTATION, text, length + 1), VX_SUCCESS);
    EXPECT_EQ(context->getAttribute(VX_CONTEXT_EXTENSIONS, text, 1), VX_SUCCESS);
    EXPECT_STREQ(text, "");
    EXPECT_EQ(context->getAttribute(VX_CONTEXT_NONLINEAR_MAX_DIMENSION, text, 8), VX_ERROR_NOT_SUPPORTED);
}

TEST_F(ContextTest, KeepsTheBorderForImmediateFunctions)
{
    vx_border_t border = {VX_BORDER_CONSTANT, {}};
    border.constant_value.U32 = 0x01020304;
    EXPECT_EQ(context->setAttribute(VX_CONTEXT_IMMEDIATE_BORDER, &border, sizeof border), VX_SUCCESS);
    for (const vx_enum mode : {VX_BORDER_UNDEFINED - 1, VX_BORDER_REPLICATE + 1}) {
        const vx_border_t unknown = {mode, {}};
        EXPECT_EQ(context->setAttribute(VX_CONTEXT_IMMEDIATE_BORDER, &unknown, sizeof unknown), VX_ERROR_INVALID_PARAMETERS);
    }
    EXPECT_EQ(context->setAttribute(VX_CONTEXT_VERSION, &border, 2), VX_ERROR_NOT_SUPPORTED);
    const auto kept = get<vx_border_t>(VX_CONTEXT_IMMEDIATE_BORDER);
    EXPECT_EQ(kept.mode, VX_BORDER_CONSTANT);
    EXPECT_EQ(kept.constant_value.U32, 0x01020304u);
}

TEST_F(ContextTest, FindsAndListsItsKernels)
{
    const u32 builtIn = context->kernels.size();
    Kernel& kernel = add("org.example.one", 0x7FFFFFF0);
    EXPECT_EQ(context->kernels.find("org.example.one").get(), &kernel);
    EXPECT_EQ(context->kernels.find(0x7FFFFFF0).get(), &kernel);
    EXPECT_EQ(context->kernels.find("org.example"), nullptr);
    EXPECT_THROW(add("org.example.one", 0x7FFFFFF1), std::runtime_error);
    EXPECT_THROW(add("org.example.two", 0x7FFFFFF0), std::runtime_error);

    std::vector<vx_kernel_info_t> list(builtIn + 2);
    for (const u32 count : {builtIn, builtIn + 2})
        EXPECT_EQ(context->getAttribute(VX_CONTEXT_UNIQUE_KERNEL_TABLE, list.data(), count * sizeof list[0]),
                  VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(context->getAttribute(VX_CONTEXT_UNIQUE_KERNEL_TABLE, list.data(), (builtIn + 1) * sizeof list[0]), VX_SUCCESS);
    EXPECT_EQ(list[builtIn].enumeration, 0x7FFFFFF0);
    EXPECT_STREQ(list[builtIn].name, "org.example.one");
}

TEST_F(ContextTest, RemovesOnlyKernelsOfTheProgram)
{
    const vx_param_description_t parameter = {VX_INPUT, VX_TYPE_IMAGE, VX_PARAMETER_STATE_REQUIRED};
    vx_kernel_description_t description = {0x7FFFFFF1, "org.example.stock", doNothing, &parameter, 1, {}, {}, {}, {}, {}};
    context->addStockKernel(description);
    const Held<Kernel> found = context->kernels.find("org.example.stock");
    Kernel& stock = *found;
    EXPECT_EQ(stock.parameterCount(), 1u);
    EXPECT_FALSE(context->kernels.remove(stock));

    Kernel& own = add("org.example.own", 0x7FFFFFF0);
    releaseObject(own); // the program's mistake: the registry's count stays
    EXPECT_EQ(own.finalize(), VX_SUCCESS);
    auto& graph = static_cast<Graph&>(context->enrol(std::make_unique<Graph>(context.get())));
    graph.createNode(own);
    retain(own);
    EXPECT_TRUE(context->kernels.remove(own));
    EXPECT_FALSE(context->kernels.remove(own));
    EXPECT_EQ(own.magic, 0u);
    EXPECT_EQ(context->kernels.find("org.example.own"), nullptr);
    EXPECT_EQ(graph.process(), VX_SUCCESS);
    add("org.example.own", 0x7FFFFFF0);
}

TEST_F(ContextTest, HandsOutNumbersForKernels)
{
    vx_enum id = 0;
    EXPECT_EQ(context->kernels.allocateKernelId(nullptr), VX_ERROR_INVALID_PARAMETERS);
    for (u32 expected = 0xFFE00FFF; expected >= 0xFFE00000; --expected) {
        ASSERT_EQ(context->kernels.allocateKernelId(&id), VX_SUCCESS);
        ASSERT_EQ(u32(id), expected);
    }
    EXPECT_EQ(context->kernels.allocateKernelId(&id), VX_ERROR_NO_RESOURCES);
    for (vx_enum expected = 255; expected > 0; --expected) {
        ASSERT_EQ(context->kernels.allocateLibraryId(&id), VX_SUCCESS);
        ASSERT_EQ(id, expected);
    }
    EXPECT_EQ(context->kernels.allocateLibraryId(&id), VX_ERROR_NO_RESOURCES);
}

namespace {

std::atomic<int> received, inside, most;

void receive(vx_context, vx_reference object, vx_status status, const char*)
{
    ++received;
    most = std::max(most.load(), ++inside);
    Reference& context = *reinterpret_cast<Reference*>(object);
    if (status == VX_FAILURE) context.context->log.write(context, VX_SUCCESS, "a message about a message");
    std::this_thread::yield();
    --inside;
}

} // namespace

TEST_F(ContextTest, HandsMessagesToItsReceiver)
{
    received = most = 0;
    Log& log = context->log;
    const auto write = [&](vx_status status) { log.write(*context, status, "text"); };
    write(VX_FAILURE); // nobody is there
    log.setReceiver(receive, true);
    write(VX_FAILURE);
    EXPECT_EQ(received, 2);
    log.setReceiver(receive, false);
    write(VX_FAILURE); // the nested one is dropped
    EXPECT_EQ(received, 3);
    log.enable(false);
    write(VX_FAILURE);
    log.enable(true);

    most = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int n = 0; n < 50; ++n) write(VX_SUCCESS);
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(received, 203);
    EXPECT_EQ(most, 1);
}

static std::string powerLines;

/// A context that got no power for the DSP takes none from others.
TEST(ContextPower, LastsAsLongAsContextsThatGotIt)
{
    receiveLog([](int, const char*, const char* text) {
        if (std::string_view(text).starts_with("dsp ")) powerLines += text;
    });
    FakeDsp device;
    const auto make = [&](int status) {
        device.results = {status};
        return std::make_unique<Context>(1, false, false);
    };
    auto without = make(-1), first = make(0), second = make(0);
    EXPECT_EQ(std::exchange(powerLines, {}), "dsp init fail\ndsp init success\n");
    without.reset();
    first.reset();
    EXPECT_EQ(powerLines, "");
    second.reset();
    EXPECT_EQ(powerLines, "dsp deinit success\n");
    receiveLog(nullptr);
}
