// Creators when memory runs out.
#include "VX/vx_nodes.h"
#include "platform/properties.h"
#include "tests/support/api.h"
#include "vision/gpgpu/gpu.h"
#include <cstdlib>
#include <functional>
#include <new>

/// The allocation of this thread that fails, counted from 0. Negative: none.
static thread_local int failing = -1;

extern "C" void* __real_malloc(std::size_t bytes); // out of the reach of ScarceMemory, which is for working memory

void* operator new(std::size_t size)
{
    if (failing >= 0 && failing-- == 0) throw std::bad_alloc();
    if (void* memory = __real_malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept
{
    return failing >= 0 && failing-- == 0 ? nullptr : __real_malloc(size ? size : 1);
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

struct ApiMemory : ApiTest {
    vx_uint32 objectCount() { return attributeOf<vx_uint32>(context, VX_CONTEXT_REFERENCES); }

    /// Lets one allocation after the other fail, until the object can be made. Some creators also answer with another status.
    void expectFailures(const char* name, const std::function<vx_reference()>& create, vx_status other = VX_ERROR_NO_MEMORY)
    {
        SCOPED_TRACE(name);
        const vx_uint32 before = objectCount();
        for (int allocation = 0;; ++allocation) {
            failing = allocation;
            const vx_reference made = create();
            const bool isMade = std::exchange(failing, -1) >= 0;
            if (isMade) {
                EXPECT_EQ(errorOf(made), VX_SUCCESS);
                EXPECT_GT(allocation, 0);
                return;
            }
            EXPECT_TRUE(errorOf(made) == VX_ERROR_NO_MEMORY || errorOf(made) == other) << errorOf(made);
            EXPECT_EQ(objectCount(), before);
        }
    }
};

} // namespace

#define EXPECT_ERROR_WITHOUT_MEMORY(...) expectFailures(#__VA_ARGS__, [&] { return reference(__VA_ARGS__); })
#define EXPECT_IMAGE_ERROR_WITHOUT_MEMORY(...) \
    expectFailures(#__VA_ARGS__, [&] { return reference(__VA_ARGS__); }, VX_ERROR_INVALID_PARAMETERS)
#define EXPECT_NULL_WITHOUT_MEMORY(...) \
    expectFailures(#__VA_ARGS__, [&] { return reference(__VA_ARGS__); }, VX_ERROR_NO_RESOURCES)

/// The first test, because the processor is looked at only once.
TEST(ApiMemoryAtFirst, TheVisionLibraryStartsWithoutAny)
{
    setProperty("ro.board.platform", "a board with a long name");
    failing = 0;
    zelAvailableHardware(ZELVI_OP_PERFORMANCE);
    const int status = zelSetOperationMode(ZELVI_OP_PERFORMANCE);
    const int isGpuStarted = _isGpuInitialized();
    const int optionsLength = _gpuGetBuildOptionLen(~0u);
    EXPECT_EQ(std::exchange(failing, -1), 0); // nothing was asked for
    EXPECT_EQ(status, 0);
    EXPECT_FALSE(isGpuStarted);
    EXPECT_GT(optionsLength, 0);
    setProperty("ro.board.platform", nullptr);
}

TEST_F(ApiMemory, GpuProgramsFailCleanly)
{
    ClBundle bundle;
    _gpuInitKernelNameAndBuildOpt();
    failing = 0;
    EXPECT_EQ(_gpuCreatProgram(&bundle, nullptr, false), CL_OUT_OF_HOST_MEMORY);
    failing = 0;
    EXPECT_EQ(_gpuLoadKernelFile(false, "any").bytes, nullptr);
    failing = -1;
}

TEST_F(ApiMemory, EveryCreatorFailsCleanly)
{
    const vx_graph graph = vxCreateGraph(context);
    const vx_size sizes[] = {2, 2};
    const vx_reference exemplar = reference(vxCreateArray(context, VX_TYPE_INT8, 5));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateScalar(context, VX_TYPE_INT8, nullptr));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateArray(context, VX_TYPE_INT8, 5));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualArray(graph, VX_TYPE_INT8, 5));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateTensor(context, 2, sizes, VX_TYPE_INT8, 0));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateObjectArray(context, exemplar, 3));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualObjectArray(graph, exemplar, 3));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateMatrix(context, VX_TYPE_INT8, 2, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualMatrix(graph, VX_TYPE_INT8, 2, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateMatrixFromPattern(context, VX_PATTERN_BOX, 2, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateMatrixFromPatternAndOrigin(context, VX_PATTERN_BOX, 2, 2, 0, 0));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateConvolution(context, 2, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualConvolution(graph, 2, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateLUT(context, VX_TYPE_UINT8, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualLUT(graph, VX_TYPE_UINT8, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateDistribution(context, 2, 0, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualDistribution(graph, 2, 0, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateThreshold(context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateThresholdForImage(context, VX_THRESHOLD_TYPE_BINARY, VX_DF_IMAGE_U8, VX_DF_IMAGE_U8));
    EXPECT_ERROR_WITHOUT_MEMORY(
        vxCreateVirtualThresholdForImage(graph, VX_THRESHOLD_TYPE_BINARY, VX_DF_IMAGE_U8, VX_DF_IMAGE_U8));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateRemap(context, 2, 2, 2, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualRemap(graph, 2, 2, 2, 2));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreatePyramid(context, 3, VX_SCALE_PYRAMID_HALF, 8, 8, VX_DF_IMAGE_U8));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateVirtualPyramid(graph, 3, VX_SCALE_PYRAMID_HALF, 8, 8, VX_DF_IMAGE_U8));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateDelay(context, exemplar, 3));
    EXPECT_ERROR_WITHOUT_MEMORY(vxCreateGraph(context));
}

TEST_F(ApiMemory, ImagesFailCleanly)
{
    const vx_pixel_value_t value = {};
    const vx_rectangle_t part = {0, 0, 2, 2};
    const vx_imagepatch_addressing_t layout = {2, 2, 1, 2, VX_SCALE_UNITY, VX_SCALE_UNITY, 1, 1};
    vx_uint8 pixels[4];
    void* const memory = pixels;
    const vx_graph graph = vxCreateGraph(context);
    const vx_image image = vxCreateImage(context, 4, 4, VX_DF_IMAGE_IYUV);
    EXPECT_IMAGE_ERROR_WITHOUT_MEMORY(vxCreateImage(context, 4, 4, VX_DF_IMAGE_U8));
    EXPECT_IMAGE_ERROR_WITHOUT_MEMORY(vxCreateVirtualImage(graph, 4, 4, VX_DF_IMAGE_U8));
    EXPECT_IMAGE_ERROR_WITHOUT_MEMORY(vxCreateUniformImage(context, 4, 4, VX_DF_IMAGE_U8, &value));
    EXPECT_IMAGE_ERROR_WITHOUT_MEMORY(vxCreateImageFromHandle(context, VX_DF_IMAGE_U8, &layout, &memory, VX_MEMORY_TYPE_HOST));
    EXPECT_NULL_WITHOUT_MEMORY(vxCreateImageFromROI(image, &part));
    EXPECT_NULL_WITHOUT_MEMORY(vxCreateImageFromChannel(image, VX_CHANNEL_U));
}

TEST_F(ApiMemory, KernelsAndNodesFailCleanly)
{
    const auto work = [](vx_node, const vx_reference*, vx_uint32) -> vx_status { return VX_SUCCESS; };
    const vx_graph graph = vxCreateGraph(context);
    const vx_kernel difference = vxGetKernelByName(context, "org.khronos.openvx.absdiff");
    vx_enum id = 0;
    EXPECT_EQ(vxAllocateUserKernelId(context, &id), VX_SUCCESS);
    EXPECT_NULL_WITHOUT_MEMORY(vxAddUserKernel(context, "org.example.kernel", id, work, 2, nullptr, nullptr, nullptr));
    EXPECT_NULL_WITHOUT_MEMORY(vxAddKernel(context, "org.example.older", id - 1, work, 2, nullptr, nullptr, nullptr, nullptr));
    EXPECT_NULL_WITHOUT_MEMORY(vxCreateGenericNode(graph, difference));
}

/// Also while a graph runs on the objects that move.
TEST_F(ApiMemory, DelaysAgeWithoutMemory)
{
    const auto image = [&] { return vxCreateImage(context, 4, 4, VX_DF_IMAGE_U8); };
    const vx_graph graph = vxCreateGraph(context);
    const vx_delay delay = vxCreateDelay(context, reference(image()), 3);
    const vx_reference first = vxGetReferenceFromDelay(delay, 0);
    vxNotNode(graph, image(), reinterpret_cast<vx_image>(first));
    vxRegisterAutoAging(graph, delay);
    ASSERT_EQ(vxScheduleGraph(graph), VX_SUCCESS);
    failing = 0;
    const vx_status aged = vxAgeDelay(delay), waited = vxWaitGraph(graph);
    EXPECT_EQ(std::exchange(failing, -1), 0);
    EXPECT_EQ(aged, VX_SUCCESS);
    EXPECT_EQ(waited, VX_SUCCESS);
    EXPECT_EQ(vxGetReferenceFromDelay(delay, -2), first);
    EXPECT_EQ(countOf(first), 1u);
    EXPECT_EQ(countOf(vxGetReferenceFromDelay(delay, 0)), 2u);
}

TEST_F(ApiMemory, ContextsAreNullWithoutMemory)
{
    vx_context made = nullptr;
    for (int allocation = 0; !made; allocation += 1 + allocation / 10) { // there are thousands, most of them for kernels
        failing = allocation;
        made = vxCreateContext();
        EXPECT_EQ(bool(made), std::exchange(failing, -1) >= 0);
    }
    EXPECT_EQ(vxReleaseContext(&made), VX_SUCCESS);
}
