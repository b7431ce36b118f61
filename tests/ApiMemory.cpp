// Creators when memory runs out.
#include "tests/api.h"
#include <cstdlib>
#include <functional>
#include <new>

/// The allocation of this thread that fails, counted from 0. Negative: none.
static thread_local int failing = -1;

void* operator new(std::size_t size)
{
    if (failing >= 0 && failing-- == 0) throw std::bad_alloc();
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

struct ApiMemory : ApiTest {
    vx_uint32 objectCount() { return attributeOf<vx_uint32>(context, VX_CONTEXT_REFERENCES); }

    /// Lets one allocation after the other fail, until the object can be made.
    void expectFailures(const char* name, const std::function<vx_reference()>& create, vx_status status = VX_ERROR_NO_MEMORY)
    {
        SCOPED_TRACE(name);
        const vx_uint32 before = objectCount();
        for (int allocation = 0;; ++allocation) {
            failing = allocation;
            vx_reference made = create();
            const bool isMade = std::exchange(failing, -1) >= 0;
            if (isMade) {
                EXPECT_EQ(errorOf(made), VX_SUCCESS);
                EXPECT_GT(allocation, 0);
                return;
            }
            EXPECT_EQ(errorOf(made), status);
            EXPECT_EQ(objectCount(), before);
        }
    }
};

} // namespace

#define CREATE(...) expectFailures(#__VA_ARGS__, [&] { return reference(__VA_ARGS__); })

TEST_F(ApiMemory, EveryCreatorFailsCleanly)
{
    const vx_graph graph = newGraph();
    const vx_size sizes[] = {2, 2};
    const vx_reference exemplar = reference(vxCreateArray(context, VX_TYPE_INT8, 5));
    CREATE(vxCreateScalar(context, VX_TYPE_INT8, nullptr));
    CREATE(vxCreateArray(context, VX_TYPE_INT8, 5));
    CREATE(vxCreateVirtualArray(graph, VX_TYPE_INT8, 5));
    CREATE(vxCreateTensor(context, 2, sizes, VX_TYPE_INT8, 0));
    CREATE(vxCreateObjectArray(context, exemplar, 3));
    CREATE(vxCreateVirtualObjectArray(graph, exemplar, 3));
    CREATE(vxCreateMatrix(context, VX_TYPE_INT8, 2, 2));
    CREATE(vxCreateVirtualMatrix(graph, VX_TYPE_INT8, 2, 2));
    CREATE(vxCreateMatrixFromPattern(context, VX_PATTERN_BOX, 2, 2));
    CREATE(vxCreateMatrixFromPatternAndOrigin(context, VX_PATTERN_BOX, 2, 2, 0, 0));
    CREATE(vxCreateConvolution(context, 2, 2));
    CREATE(vxCreateVirtualConvolution(graph, 2, 2));
    CREATE(vxCreateLUT(context, VX_TYPE_UINT8, 2));
    CREATE(vxCreateVirtualLUT(graph, VX_TYPE_UINT8, 2));
    CREATE(vxCreateDistribution(context, 2, 0, 2));
    CREATE(vxCreateVirtualDistribution(graph, 2, 0, 2));
    CREATE(vxCreateThreshold(context, VX_THRESHOLD_TYPE_BINARY, VX_TYPE_UINT8));
    CREATE(vxCreateThresholdForImage(context, VX_THRESHOLD_TYPE_BINARY, VX_DF_IMAGE_U8, VX_DF_IMAGE_U8));
    CREATE(vxCreateVirtualThresholdForImage(graph, VX_THRESHOLD_TYPE_BINARY, VX_DF_IMAGE_U8, VX_DF_IMAGE_U8));
    CREATE(vxCreateRemap(context, 2, 2, 2, 2));
    CREATE(vxCreateVirtualRemap(graph, 2, 2, 2, 2));
}

TEST_F(ApiMemory, ContextsAreNullWithoutMemory)
{
    vx_context made = nullptr;
    for (int allocation = 0; !made; ++allocation) {
        failing = allocation;
        made = vxCreateContext();
        EXPECT_EQ(bool(made), std::exchange(failing, -1) >= 0);
    }
    EXPECT_EQ(vxReleaseContext(&made), VX_SUCCESS);
}
