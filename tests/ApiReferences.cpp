// Contexts, references of all kinds, and scalars, as a program uses them.
#include "VX/vx.h"
#include "VX/vx_compatibility.h"
#include <string>

namespace {

struct ApiReferences : testing::Test {
    ~ApiReferences() override { EXPECT_EQ(vxReleaseContext(&context), VX_SUCCESS); }

    template <class T> vx_scalar scalar(vx_enum type, T value) { return vxCreateScalar(context, type, &value); }

    vx_context context = vxCreateContext();
};

template <class Handle> vx_reference reference(Handle handle) { return reinterpret_cast<vx_reference>(handle); }

vx_uint32 countOf(vx_reference object)
{
    vx_uint32 count = 0;
    EXPECT_EQ(vxQueryReference(object, VX_REFERENCE_COUNT, &count, sizeof count), VX_SUCCESS);
    return count;
}

} // namespace

TEST_F(ApiReferences, ContextsAreIndependent)
{
    vx_context other = vxCreateContext();
    EXPECT_NE(other, context);
    EXPECT_EQ(countOf(reference(other)), 1u);
    EXPECT_NE(vxCreateScalar(other, 0, nullptr), vxCreateScalar(context, 0, nullptr));
    EXPECT_EQ(vxGetContext(reference(other)), other);
    EXPECT_EQ(vxReleaseContext(&other), VX_SUCCESS);
    EXPECT_EQ(other, nullptr);
    EXPECT_EQ(vxReleaseContext(&other), VX_ERROR_INVALID_REFERENCE);
}

TEST_F(ApiReferences, FailuresAreObjects)
{
    vx_scalar failed = vxCreateScalar(context, VX_TYPE_FLOAT16, nullptr);
    const vx_scalar same = failed;
    EXPECT_EQ(vxGetStatus(reference(failed)), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(vxGetContext(reference(failed)), context);
    EXPECT_EQ(vxReleaseScalar(&failed), VX_ERROR_INVALID_REFERENCE);
    vx_reference error = reference(failed);
    EXPECT_EQ(vxReleaseReference(&error), VX_SUCCESS);
    EXPECT_EQ(vxGetStatus(reference(same)), VX_ERROR_INVALID_TYPE);

    vx_uint32 notAnObject[32] = {};
    EXPECT_EQ(vxGetStatus(reinterpret_cast<vx_reference>(notAnObject)), VX_FAILURE);
    EXPECT_EQ(vxGetStatus(reference(context)), VX_SUCCESS);
}

TEST_F(ApiReferences, AreCountedAndNamed)
{
    vx_reference object = reference(scalar(VX_TYPE_INT32, 5)), same = object;
    EXPECT_EQ(countOf(object), 1u);
    EXPECT_EQ(vxRetainReference(object), VX_SUCCESS);
    EXPECT_EQ(countOf(object), 2u);
    EXPECT_EQ(vxReleaseReference(&same), VX_SUCCESS);
    EXPECT_EQ(same, nullptr);
    EXPECT_EQ(countOf(object), 1u);

    for (const char* name : {"left", static_cast<const char*>(nullptr)}) {
        EXPECT_EQ(vxSetReferenceName(object, name), VX_SUCCESS);
        const char* read = nullptr;
        EXPECT_EQ(vxQueryReference(object, VX_REFERENCE_NAME, &read, sizeof read), VX_SUCCESS);
        EXPECT_STREQ(read, name ? name : "");
    }
    vx_enum type = 0;
    EXPECT_EQ(vxQueryReference(object, VX_SCALAR_TYPE, &type, sizeof type), VX_SUCCESS);
    EXPECT_EQ(type, VX_TYPE_INT32);
}

TEST_F(ApiReferences, ScalarsAreReadInThreeWays)
{
    const vx_size large = 0x100000000;
    vx_scalar size = scalar(VX_TYPE_SIZE, large);
    vx_size read[3] = {};
    EXPECT_EQ(vxCopyScalar(size, &read[0], VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(vxReadScalarValue(size, &read[1]), VX_SUCCESS);
    EXPECT_EQ(vxAccessScalarValue(size, &read[2]), VX_SUCCESS);
    for (const vx_size value : read) EXPECT_EQ(value, large);
    EXPECT_EQ(vxAccessScalarValue(size, reinterpret_cast<char*>(read) + 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxCommitScalarValue(size, reinterpret_cast<char*>(read) + 4), VX_ERROR_INVALID_PARAMETERS);
    read[0] = 7;
    EXPECT_EQ(vxCopyScalar(size, read, VX_READ_AND_WRITE, VX_MEMORY_TYPE_HOST), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(vxCommitScalarValue(size, read), VX_SUCCESS);
    EXPECT_EQ(vxReadScalarValue(size, &read[1]), VX_SUCCESS);
    EXPECT_EQ(read[1], 7u);

    vx_bool truth = 7;
    vx_scalar boolean = scalar(VX_TYPE_BOOL, vx_false_e);
    EXPECT_EQ(vxCopyScalar(boolean, &truth, VX_WRITE_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(vxCopyScalar(boolean, &truth, VX_READ_ONLY, VX_MEMORY_TYPE_HOST), VX_SUCCESS);
    EXPECT_EQ(truth, vx_true_e);
    EXPECT_EQ(vxReleaseScalar(&boolean), VX_SUCCESS);
}
