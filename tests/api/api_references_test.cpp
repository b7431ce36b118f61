// Contexts, references of all kinds, and scalars, as a program uses them.
#include "framework/data/scalar.h"
#include "tests/support/api.h"

namespace {

struct ApiReferences : ApiTest {
    template <class T> vx_scalar scalar(vx_enum type, T value) { return vxCreateScalar(context, type, &value); }
};

} // namespace

TEST_F(ApiReferences, ContextsAreIndependent)
{
    vx_context other = vxCreateContext();
    EXPECT_NE(other, context);
    EXPECT_EQ(countOf(other), 1u);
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
    EXPECT_EQ(errorOf(failed), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(vxGetContext(reference(failed)), context);
    EXPECT_EQ(vxReleaseScalar(&failed), VX_ERROR_INVALID_REFERENCE);
    vx_reference error = reference(failed);
    EXPECT_EQ(vxReleaseReference(&error), VX_SUCCESS);
    EXPECT_EQ(errorOf(same), VX_ERROR_INVALID_TYPE);

    const vx_scalar damaged = scalar(VX_TYPE_INT32, 5);
    vx_uint32& magic = tvk::openvx::object(damaged)->magic;
    const vx_uint32 valid = std::exchange(magic, 0);
    EXPECT_EQ(errorOf(damaged), VX_FAILURE);
    EXPECT_EQ(vxQueryScalar(damaged, VX_SCALAR_TYPE, &magic, sizeof magic), VX_ERROR_INVALID_REFERENCE);
    magic = valid;
    EXPECT_EQ(errorOf(context), VX_SUCCESS);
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
        EXPECT_STREQ(attributeOf<const char*>(object, VX_REFERENCE_NAME), name ? name : "");
    }
    EXPECT_EQ(attributeOf<vx_enum>(object, VX_SCALAR_TYPE), VX_TYPE_INT32);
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

// ---- What a program sets up in a context -----------------------------------------------------

TEST_F(ApiReferences, ImmediateTargetsHaveNames)
{
    using tvk::openvx::TargetMask;
    const struct {
        vx_enum target;
        const char* name;
        vx_uint64 runners;
    } cases[] = {{VX_TARGET_STRING, "GPU", TargetMask::gpu},        {VX_TARGET_STRING, "Ref", TargetMask::reference},
                 {VX_TARGET_STRING, "cp", TargetMask::cpu},         {VX_TARGET_STRING, "", TargetMask::cpu},
                 {VX_TARGET_STRING, "cpus", TargetMask::anyRunner}, {VX_TARGET_STRING, nullptr, TargetMask::anyRunner},
                 {VX_TARGET_ANY, "dsp", TargetMask::anyRunner},     {VX_TARGET_STRING, "dsp", TargetMask::dsp}};
    for (auto [target, name, runners] : cases) {
        EXPECT_EQ(vxSetImmediateModeTarget(context, target, name), VX_SUCCESS);
        EXPECT_EQ(tvk::openvx::object(context)->immediateTarget, runners);
    }
}

TEST_F(ApiReferences, MessagesReachTheProgram)
{
    static std::string received;
    static vx_reference about;
    received = "";
    about = nullptr;
    const auto receive = [](vx_context, vx_reference object, vx_status status, const vx_char text[]) {
        received += std::to_string(status) + text;
        about = object;
        vxAddLogEntry(object, 1, "from inside"); // is dropped
    };
    const vx_reference object = reference(scalar(VX_TYPE_INT32, 5));
    vxRegisterLogCallback(context, receive, vx_false_e);
    vxAddLogEntry(object, VX_FAILURE, " %d of %s", 3, "five");
    EXPECT_EQ(received, "-1 3 of five");
    EXPECT_EQ(about, object);

    EXPECT_EQ(vxDirective(object, VX_DIRECTIVE_DISABLE_LOGGING), VX_SUCCESS);
    vxAddLogEntry(reference(context), VX_FAILURE, "nothing");
    EXPECT_EQ(received, "-1 3 of five");
    EXPECT_EQ(vxDirective(context, object, VX_DIRECTIVE_ENABLE_LOGGING), VX_SUCCESS);
    EXPECT_EQ(vxDirective(object, VX_DIRECTIVE_ENABLE_PERFORMANCE + 1), VX_ERROR_NOT_SUPPORTED);
    received = "";
    vxAddLogEntry(object, 0, "%s", std::string(2000, 'x').c_str());
    EXPECT_EQ(received.size(), 1 + 1023u);
}

TEST_F(ApiReferences, IdentifiersAreHandedOutOnce)
{
    vx_enum id = 0;
    EXPECT_EQ(vxAllocateUserKernelId(context, &id), VX_SUCCESS);
    EXPECT_EQ(id, vx_enum(0xFFE00FFF));
    for (vx_enum expected = 255; expected > 0; --expected) {
        EXPECT_EQ(vxAllocateUserKernelLibraryId(context, &id), VX_SUCCESS);
        EXPECT_EQ(id, expected);
    }
    EXPECT_EQ(vxAllocateUserKernelLibraryId(context, &id), VX_ERROR_NO_RESOURCES);
    EXPECT_EQ(vxAllocateUserKernelId(context, nullptr), VX_ERROR_NO_RESOURCES);
}
