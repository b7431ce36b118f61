// Kernels, their parameters, and nodes as far as they work without a run of the graph.
#include "framework/context/context.h"
#include "framework/data/lut.h"
#include "framework/data/pyramid.h"
#include "framework/graph/graph.h"
#include "framework/graph/node.h"
#include "tests/support/on_dsp.h"
#include <gtest/gtest.h>

using namespace tvk::openvx;

namespace {

/// What the functions of the program's kernel were called with, and what they are to answer.
struct Script {
    // One mark per call, in order: `i` or `o` with the parameter's index, `+` with the parameter
    // count for `initialize`, `-` for `deinitialize`, `v` for `validate`, `r` for `run`. So
    // "i0i2o1+4v-" reads: two input checks, one output description, initialize with four
    // parameters, validate, deinitialize.
    std::string calls;
    // Zero is VX_SUCCESS, so a test only sets the answers that are to fail.
    vx_status input = 0, output = 0, initialize = 0, validate = 0, run = 0;
    vx_size localData = 0; // that `initialize` asks for
    MetaFormat described;  // for outputs
    // Replaces the fixed answer `run` when set. Being a plain function pointer, it takes only
    // lambdas without captures.
    vx_kernel_f body = nullptr;
} script;

Node& nodeOf(vx_node handle) { return *as<Node>(reinterpret_cast<Reference*>(handle)); }
MetaFormat& metaOf(vx_meta_format handle) { return *reinterpret_cast<MetaFormat*>(handle); }

vx_status checkInput(vx_node, vx_uint32 index)
{
    script.calls += "i" + std::to_string(index);
    return script.input;
}
vx_status describeOutput(vx_node, vx_uint32 index, vx_meta_format meta)
{
    script.calls += "o" + std::to_string(index);
    // Overwrites the whole description, including `describedKinds`. With an untouched script the
    // output thus counts as not described.
    metaOf(meta) = script.described;
    return script.output;
}
vx_status initialize(vx_node handle, const vx_reference*, vx_uint32 count)
{
    script.calls += "+" + std::to_string(count);
    Node& node = nodeOf(handle);
    // Counts up the last byte of the block that existed before this call. The byte shows two
    // things later: whether the block was there in full length when `initialize` ran, and whether
    // it had been zeroed. It has to come before the request below, which only changes the size.
    if (node.localDataSize) static_cast<u8*>(node.localData)[node.localDataSize - 1]++;
    // The status is dropped on purpose of the check: a node whose kernel declares a size refuses
    // this, and ProvideLocalData looks at the size that remains.
    if (script.localData) node.setAttribute(VX_NODE_LOCAL_DATA_SIZE, &script.localData, sizeof script.localData);
    return script.initialize;
}
vx_status deinitialize(vx_node, const vx_reference*, vx_uint32)
{
    script.calls += "-";
    return VX_SUCCESS;
}
vx_status validate(vx_node, const vx_reference*, vx_uint32, vx_meta_format metas[])
{
    script.calls += "v";
    // Only index 1 is written, since that is the bound output in the kernels that use this
    // function.
    metaOf(metas[1]) = script.described;
    return script.validate;
}
vx_status run(vx_node node, const vx_reference* objects, vx_uint32 count)
{
    script.calls += "r";
    return script.body ? script.body(node, objects, count) : script.run;
}

// Index, direction and type. Used together they make the four-parameter kernel of the fixture, of
// which a node must bind only the first two, as the others are optional.
constexpr KernelParameterSpec input{0, VX_INPUT, VX_TYPE_LUT}, output{1, VX_OUTPUT, VX_TYPE_LUT},
    both{2, VX_BIDIRECTIONAL, VX_TYPE_LUT, 0, VX_PARAMETER_STATE_OPTIONAL},
    extra{3, VX_OUTPUT, VX_TYPE_REFERENCE, 0, VX_PARAMETER_STATE_OPTIONAL};

struct GraphNodes : testing::Test {
    // The script is a global that outlives a test, so calls and answers of the previous one have
    // to be cleared here.
    GraphNodes() { script = {}; }

    // The context takes ownership and the caller gets a plain reference. The object starts with a
    // count of 1, the program's own, which is what the count checks below build on.
    template <class T, class... Arguments> T& make(Arguments&&... arguments)
    {
        return static_cast<T&>(context.enrol(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
    }
    Lut& lut(vx_size count, u32 type = VX_TYPE_UINT8) { return make<Lut>(&context, type, count); }
    // Has no entries until a verification gives it the size, and if need be the type, that the
    // kernel describes for it.
    Lut& virtualLut()
    {
        Lut& lut = make<Lut>(&graph, VX_TYPE_UINT8, 0);
        graph.addVirtual(lut);
        return lut;
    }
    // Takes the stem by value to fill in the name, without which the constructor would throw. A
    // test passes just the functions it is interested in.
    Kernel& kernel(KernelStem stem)
    {
        stem.name = "org.example.kernel";
        Kernel& kernel = make<Kernel>(&context, stem, 4u, run);
        for (const KernelParameterSpec& spec : {input, output, both, extra}) EXPECT_EQ(kernel.addParameter(spec), VX_SUCCESS);
        EXPECT_EQ(kernel.finalize(), VX_SUCCESS);
        return kernel;
    }
    // The kernel must be finalized, because `createNode` answers null otherwise. Objects go to the
    // parameters in order, and those past the end of the list stay unbound.
    Node& node(Kernel& kernel, std::initializer_list<Reference*> objects)
    {
        Node& node = *graph.createNode(kernel);
        u32 index = 0;
        for (Reference* object : objects) EXPECT_EQ(node.parameters[index++]->bind(object), VX_SUCCESS);
        return node;
    }

    // Must stay ahead of `graph`, whose initializer already enrols the graph in this context.
    Context context;
    Graph& graph = make<Graph>(&context);
};

// `T` must have exactly the size of the attribute, or the query fails. For VX_PARAMETER_REF the
// result carries a count of its own, which the caller has to release.
template <class T> T get(const Reference& object, vx_enum attribute)
{
    T value = {};
    EXPECT_EQ(object.getAttribute(attribute, &value, sizeof value), VX_SUCCESS);
    return value;
}

} // namespace

TEST_F(GraphNodes, ProgramDefinesAKernel)
{
    // The longest name allowed has 255 characters, as the terminator has to fit into
    // VX_MAX_KERNEL_NAME too.
    for (const std::string& name : {std::string(), std::string(256, 'x')})
        EXPECT_THROW(Kernel(&context, KernelStem{.name = name}, 1u, run), std::runtime_error);
    EXPECT_THROW(Kernel(&context, KernelStem{.name = "x"}, 1u, nullptr), std::runtime_error);

    Kernel& kernel = make<Kernel>(&context, KernelStem{.name = "org.example", .enumeration = 7}, 3u, run);
    // Parameters may come in any order but each index only once and below the declared count of 3.
    // The second `input` repeats index 0, and `extra` has index 3. After `both`, index 1 is still
    // open, so the kernel can't be finalized or used for a node until `output` fills it.
    EXPECT_EQ(kernel.addParameter(input), VX_SUCCESS);
    EXPECT_EQ(kernel.addParameter(input), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(kernel.addParameter(extra), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(kernel.addParameter(both), VX_SUCCESS);
    EXPECT_EQ(kernel.finalize(), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(graph.createNode(kernel), nullptr);
    EXPECT_EQ(kernel.addParameter(output), VX_SUCCESS);
    // Finalizing again is harmless and succeeds as well.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(kernel.finalize(), VX_SUCCESS);

    EXPECT_EQ(get<u32>(kernel, VX_KERNEL_PARAMETERS), 3u);
    EXPECT_EQ(get<vx_enum>(kernel, VX_KERNEL_ENUM), 7);
    // "org.example" has 11 characters, so 12 bytes are the least that hold it with its terminator.
    char name[12];
    EXPECT_EQ(kernel.getAttribute(VX_KERNEL_NAME, name, 11), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(kernel.getAttribute(VX_KERNEL_NAME, name, 12), VX_SUCCESS);
    EXPECT_STREQ(name, "org.example");
}

TEST_F(GraphNodes, ParametersHoldWhatIsBound)
{
    Lut &first = lut(4), &second = lut(4);
    Node& user = node(kernel({}), {&first, &second});
    Parameter& slot = *user.parameters[0];
    // One count for the program and one for the node's parameter.
    EXPECT_EQ(first.count, 2u);
    // Binding what is bound already must leave the count alone.
    EXPECT_EQ(slot.bind(&first), VX_SUCCESS);
    EXPECT_EQ(first.count, 2u);
    EXPECT_EQ(slot.bind(&user), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(user.parameters[3]->bind(&user), VX_SUCCESS); // takes any object
    EXPECT_EQ(user.parameters[3]->bind(nullptr), VX_SUCCESS);

    EXPECT_EQ(get<u32>(*user.parameters[2], VX_PARAMETER_DIRECTION), u32(VX_BIDIRECTIONAL));
    EXPECT_EQ(get<vx_reference>(*user.parameters[2], VX_PARAMETER_REF), nullptr);
    EXPECT_EQ(get<vx_reference>(slot, VX_PARAMETER_REF), handleOf(&first));
    // The query just above handed out a reference that counts: 2 becomes 3. The one with the wrong
    // size below must fail before it adds another.
    EXPECT_EQ(first.count, 3u);
    u32 small;
    EXPECT_EQ(slot.getAttribute(VX_PARAMETER_REF, &small, 4), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(first.count, 3u);

    retain(slot); // a program keeps the parameter, but not what the node has bound
    graph.removeNode(user);
    // Of the 3, the node's count is gone; the program's and that of the query remain.
    EXPECT_EQ(first.count, 2u);
    EXPECT_EQ(second.count, 1u);
    EXPECT_EQ(slot.value, nullptr);
    // A parameter without its node can still be bound and then holds a count on the object.
    // Releasing the parameter gives that back, hence 1 again at the end.
    EXPECT_EQ(slot.bind(&second), VX_SUCCESS);
    releaseObject(slot);
    EXPECT_EQ(second.count, 1u);
}

TEST_F(GraphNodes, UseTheirKernelAfterItsRemoval)
{
    Kernel& removed = kernel({.deinitialize = deinitialize});
    Node& user = node(removed, {&lut(4), &lut(4)});
    // The node has to keep the kernel usable by itself from here on, as verification, run and
    // removal all follow.
    revoke(removed);
    EXPECT_EQ(user.validate(), VX_SUCCESS);
    EXPECT_EQ(user.run(tvk::graph::runnerCpu), tvk::graph::actionContinue);
    graph.removeNode(user);
    // No validator is set, so the verification leaves no mark. Removing the node calls
    // `deinitialize`, even though this kernel has no `initialize`.
    EXPECT_EQ(script.calls, "r-");
}

/// Who is asked, in which order, and whose failure counts.
TEST_F(GraphNodes, AskTheProgramsValidators)
{
    const KernelStem all{.inputValidator = checkInput,
                         .outputValidator = describeOutput,
                         .initialize = initialize,
                         .deinitialize = deinitialize,
                         .validate = validate};
    script.described.lutType = VX_TYPE_UINT8;
    script.described.lutCount = 4;
    script.described.describedKinds = MetaFormat::bitOf(VX_TYPE_LUT);
    // Index 2 is bidirectional and is checked as an input, so `describeOutput` is asked for index
    // 1 only. The optional index 3 is unbound and nobody is asked about it.
    Node& user = node(kernel(all), {&lut(4), &lut(4), &lut(4)});
    // A failure doesn't stop the questions: `validate` is called in each case, but the first
    // failure is the result. With -2, -3, -4 and -5 all set, -2 wins. `initialize` is left out
    // once a validator has failed or the description doesn't fit, as in the last case, where 5
    // entries are described for a table of 4.
    const struct {
        vx_status input, output, initialize, validate;
        vx_size count;
        const char* calls;
        vx_status result;
    } cases[] = {
        {0, 0, 0, 0, 4, "i0i2o1+4v-", VX_SUCCESS}, {-2, -3, -4, -5, 4, "i0i2o1v", -2},
        {0, -3, -4, -5, 4, "i0i2o1v", -3},         {0, 0, -4, -5, 4, "i0i2o1+4v", -4},
        {0, 0, 0, -5, 4, "i0i2o1+4v-", -5},        {0, 0, 0, 0, 5, "i0i2o1v", VX_ERROR_INVALID_DIMENSION},
    };
    for (const auto& c : cases) {
        script.calls = "";
        script.input = c.input;
        script.output = c.output;
        script.initialize = c.initialize;
        script.validate = c.validate;
        script.described.lutCount = c.count;
        EXPECT_EQ(user.validate(), c.result);
        // Called twice to show that only the first call reaches the program. After a failed or
        // omitted `initialize` there is nothing to undo, and neither call does.
        user.deinitialize();
        user.deinitialize();
        EXPECT_EQ(script.calls, c.calls);
    }
}

/// A kernel that describes all outputs at once.
TEST_F(GraphNodes, CompareOutputsWithTheirDescription)
{
    Lut &open = virtualLut(), &small = lut(3);
    Node& user = node(kernel({.validate = validate}), {&lut(4), &small});
    EXPECT_EQ(user.validate(), VX_SUCCESS); // not described: it may stay as it is
    script.described.lutType = VX_TYPE_INT16;
    script.described.lutCount = 4;
    script.described.describedKinds = MetaFormat::bitOf(VX_TYPE_LUT);
    // Both type and count differ from the description (3 entries of UINT8 against 4 of INT16); the
    // type is what gets reported.
    EXPECT_EQ(user.validate(), VX_ERROR_INVALID_TYPE);
    EXPECT_EQ(user.parameters[1]->bind(&open), VX_SUCCESS);
    EXPECT_EQ(user.validate(), VX_SUCCESS);
    // The virtual table takes over the description instead of being compared with it: 4 entries of
    // 2 bytes, although it was created as UINT8.
    EXPECT_EQ(open.storage.size(), 8u);
    // Index 0 is a required parameter, so a node without it can't be verified.
    EXPECT_EQ(user.parameters[0]->bind(nullptr), VX_SUCCESS);
    EXPECT_EQ(user.validate(), VX_ERROR_INVALID_PARAMETERS);
}

/// The kernel turns the valid regions of the inputs into that of its output.
TEST_F(GraphNodes, SetTheValidRegionOfOutputs)
{
    // Static, because the callback below is a plain function pointer and can't capture locals.
    static vx_rectangle_t seen[2], answer;
    script.described.imageWidth = 20;
    script.described.imageHeight = 10;
    script.described.imageFormat = VX_DF_IMAGE_U8;
    script.described.describedKinds = MetaFormat::bitOf(VX_TYPE_IMAGE);
    script.described.validRectangle = [](vx_node, vx_uint32 index, const vx_rectangle_t* const in[],
                                         vx_rectangle_t* const out[]) -> vx_status {
        seen[0] = *in[0];
        // `in` lists the inputs only. Its second entry is therefore parameter 2, while `index` is
        // the output's place among all parameters, here 1.
        seen[1] = *in[1];
        *out[0] = answer;
        return index == 1 ? VX_SUCCESS : VX_FAILURE;
    };
    const auto image = [&]() -> Image& { return make<Image>(&context, 20u, 10u, u32(VX_DF_IMAGE_U8)); };
    Image &first = image(), &target = image(), &second = image();
    first.setValidRegion({3, 2, 5, 4});
    const KernelParameterSpec specs[] = {
        {0, VX_INPUT, VX_TYPE_IMAGE}, {1, VX_OUTPUT, VX_TYPE_IMAGE}, {2, VX_INPUT, VX_TYPE_IMAGE}};
    Kernel& kernel = make<Kernel>(&context, KernelStem{.name = "x", .validate = validate}, specs, run);
    Node& user = node(kernel, {&first, &target, &second});

    answer = {4, 3, 7, 5};
    EXPECT_EQ(user.validate(), VX_SUCCESS);
    // Packs the four edges into one number, two decimal digits each. The region at (3, 2) of size
    // 5 x 4 ends at (8, 6): 3 + 200 + 80000 + 6000000.
    EXPECT_EQ(seen[0].start_x + seen[0].start_y * 100 + seen[0].end_x * 10000 + seen[0].end_y * 1000000, 6080203u);
    // No region was set for the second input, so it is valid over its full width.
    EXPECT_EQ(seen[1].end_x, 20u);
    // The callback answers with edges, the image keeps a size: from (4, 3) to (7, 5) is 3 wide and
    // 2 high.
    EXPECT_EQ(target.getValidRegion(), (tvk::rectangle<u32>{4, 3, 3, 2}));
    // Starts at x = 7 but ends at 4, which must be refused rather than become a width.
    answer = {7, 3, 4, 5};
    EXPECT_EQ(user.validate(), VX_ERROR_INVALID_PARAMETERS);
}

TEST_F(GraphNodes, ProvideLocalData)
{
    Kernel& plain = kernel({.initialize = initialize, .deinitialize = deinitialize});
    Node& asks = node(plain, {&lut(4), &lut(4)});
    script.localData = 100;
    for (int i = 0; i < 2; ++i) { // every verification begins with zeros
        ASSERT_EQ(asks.validate(), VX_SUCCESS);
        ASSERT_NE(asks.localData, nullptr);
        // In the first round the block is allocated only after `initialize` has asked for it, so
        // its last byte is 0. In the second the node still knows the size of 100, the block is
        // there beforehand, and `initialize` raises the byte to 1. An old block carried over would
        // not be told apart by size, only by this byte.
        EXPECT_EQ(static_cast<u8*>(asks.localData)[99], i);
        asks.deinitialize();
        EXPECT_EQ(asks.localData, nullptr);
    }

    const vx_size declared = 16;
    // Declared between the creation of the two nodes. `given`, made afterwards, refuses a size or
    // pointer from the program; `asks`, made before, still accepts them.
    EXPECT_EQ(plain.setAttribute(VX_KERNEL_LOCAL_DATA_SIZE, &declared, sizeof declared), VX_SUCCESS);
    Node& given = node(plain, {&lut(4), &lut(4)});
    ASSERT_EQ(given.validate(), VX_SUCCESS);
    EXPECT_EQ(given.localDataSize, 16u); // the program may not change what its kernel declares
    EXPECT_EQ(static_cast<u8*>(given.localData)[15], 1);

    void* own = &script;
    EXPECT_EQ(asks.setAttribute(VX_NODE_LOCAL_DATA_PTR, &own, sizeof own), VX_SUCCESS);
    EXPECT_EQ(given.setAttribute(VX_NODE_LOCAL_DATA_PTR, &own, sizeof own), VX_ERROR_NOT_SUPPORTED);
    asks.deinitialize();
    // A pointer set by the program stays the program's: the node neither clears nor frees it.
    EXPECT_EQ(asks.localData, own);
}

TEST_F(GraphNodes, ReportTheirRuns)
{
    Node& user = node(kernel({}), {&lut(4), &lut(4)});
    ASSERT_EQ(user.validate(), VX_SUCCESS);
    // Before the first run the minimum is the largest value, so that whatever is measured first
    // replaces it.
    EXPECT_EQ(get<vx_perf_t>(user, VX_NODE_PERFORMANCE).min, UINT64_MAX);
    // A failed run throws, a successful one returns an action. `statusOf` brings both to one
    // number to compare.
    const auto status = [&] { return statusOf([&] { return vx_status(user.run(tvk::graph::runnerCpu)); }); };
    script.run = VX_ERROR_INVALID_VALUE;
    EXPECT_EQ(status(), VX_ERROR_INVALID_VALUE);
    EXPECT_EQ(get<vx_status>(user, VX_NODE_STATUS), VX_ERROR_INVALID_VALUE);
    script.run = VX_SUCCESS;
    EXPECT_EQ(status(), vx_status(tvk::graph::actionContinue));
    EXPECT_EQ(get<vx_status>(user, VX_NODE_STATUS), VX_SUCCESS);
    user.completed = [](vx_node) -> vx_action { return VX_ACTION_ABANDON; };
    EXPECT_EQ(status(), vx_status(tvk::graph::actionAbandon));

    const auto times = get<vx_perf_t>(user, VX_NODE_PERFORMANCE);
    EXPECT_EQ(times.num, 2u); // the failed one doesn't count
    // Even a run too short for the clock is reported as at least 1.
    EXPECT_GE(times.min, 1u);
    EXPECT_EQ(times.avg, times.sum / 2);
    // With exactly two runs counted, one is the minimum and the other the maximum. The abandoned
    // run is among them, since its kernel succeeded.
    EXPECT_EQ(times.sum, times.min + times.max);
}

/// Once for each level, also when the program has given the pyramids back.
TEST_F(GraphNodes, RunForEveryItemOfAContainer)
{
    const auto pyramid = [&](vx_size levels) -> Pyramid& {
        return make<Pyramid>(&context, levels, 0.5f, 64u, 32u, u32(VX_DF_IMAGE_U8));
    };
    Pyramid &from = pyramid(4), &to = pyramid(4), &shorter = pyramid(3);
    const KernelParameterSpec specs[] = {{0, VX_INPUT, VX_TYPE_IMAGE}, {1, VX_OUTPUT, VX_TYPE_IMAGE}};
    Node& user = node(make<Kernel>(&context, KernelStem{.name = "x"}, specs, run), {from.levelImages[0], to.levelImages[0]});
    releaseObject(from);
    releaseObject(to);
    // One bit for each parameter, so input and output both advance from level to level.
    user.wantedReplication = 0b11;
    user.takeSettings();
    script.body = [](vx_node, const vx_reference* images, vx_uint32) -> vx_status {
        // Logs the input's width and whether the output is at the same level. Halving from 64
        // gives 64, 32, 16 and 8, each after the `r` of its own call.
        const auto width = [=](int i) { return as<Image>(reinterpret_cast<Reference*>(images[i]))->width; };
        script.calls += std::to_string(width(0)) + (width(0) == width(1) ? "=" : "!");
        return VX_SUCCESS;
    };
    ASSERT_EQ(user.validate(), VX_SUCCESS);
    user.run(tvk::graph::runnerCpu);
    EXPECT_EQ(script.calls, "r64=r32=r16=r8=");

    // Now 4 levels face 3. There is no verification in between, so the run itself has to notice
    // it.
    EXPECT_EQ(user.parameters[1]->bind(shorter.levelImages[0]), VX_SUCCESS);
    user.takeObjects();
    EXPECT_THROW(user.run(tvk::graph::runnerCpu), Exception);
}

TEST_F(GraphNodes, HaveNoGraphAboveAsTheirChild)
{
    Graph &middle = make<Graph>(&context), &inner = make<Graph>(&context);
    Kernel& any = kernel({});
    Node &top = node(any, {}), &lower = *middle.createNode(any), &lowest = *inner.createNode(any);
    // Taken before the first call, to see the child leave the store's count once the node holds
    // it.
    const std::size_t objects = context.store.getCount();
    EXPECT_EQ(top.setChildGraph(&middle), VX_SUCCESS);
    EXPECT_EQ(top.setChildGraph(&middle), VX_SUCCESS);
    EXPECT_EQ(middle.count, 2u);
    EXPECT_EQ(context.store.getCount(), objects - 1); // the node has it
    EXPECT_EQ(lower.setChildGraph(&inner), VX_SUCCESS);
    // `inner` hangs below `middle`, and that below `graph`. Any of the three as a child of
    // `lowest` would close a ring, its own graph included.
    for (Graph* above : {&graph, &middle, &inner}) EXPECT_EQ(lowest.setChildGraph(above), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(top.setChildGraph(nullptr), VX_SUCCESS);
    EXPECT_EQ(middle.count, 1u);
    // A graph of another context is refused too.
    Context other(1, false, false);
    EXPECT_EQ(top.setChildGraph(&static_cast<Graph&>(other.enrol(std::make_unique<Graph>(&other)))),
              VX_ERROR_INVALID_PARAMETERS);
}

// ---- Built-in kernels ------------------------------------------------------------------------

TEST_F(GraphNodes, GiveKernelsTheirArguments)
{
    Scalar& size = make<Scalar>(&context, u32(VX_TYPE_SIZE), nullptr);
    Scalar& choice = make<Scalar>(&context, u32(VX_TYPE_ENUM), nullptr);
    // Index 1 stands for an optional parameter left unbound, and index 4 lies past the end.
    Reference* const objects[] = {&lut(4), nullptr, &size, &choice};
    const Arguments arguments(objects, {VX_BORDER_REPLICATE, {}});
    EXPECT_EQ(arguments.border.type, ZELVI_BORDER_REPLICATE);
    EXPECT_EQ(&arguments.get<Lut>(0), objects[0]);
    // `find` answers null in these cases, for arguments that may be absent. `get` throws, which
    // ends the kernel with a status.
    for (u32 index : {0, 1, 4}) { // of another type, not bound, not there
        EXPECT_EQ(arguments.find<Scalar>(index), nullptr);
        EXPECT_EQ(statusOf([&] {
                      arguments.get<Scalar>(index);
                      return VX_SUCCESS;
                  }),
                  VX_ERROR_INVALID_PARAMETERS);
    }

    size.set(7u);
    EXPECT_EQ(arguments.value<u32>(2), 7u);
    // The lower 32 bits of this value are all zero, so a plain cast to `u32` would pass unnoticed.
    size.set(u64(1) << 32);
    EXPECT_EQ(arguments.value<vx_size>(2), u64(1) << 32);
    EXPECT_THROW(arguments.value<u32>(2), std::runtime_error); // instead of 0
    EXPECT_EQ(arguments.value<vx_enum>(3), 0);
    EXPECT_THROW(choice.set(1), std::runtime_error);
}

// The summand is the border's value, which shows that the node's border reaches the kernel. CPU
// and GPU take the same path here.
static vx_status addOne(contextMode mode, const Arguments& arguments)
{
    if (mode == modeDsp) return 3; // a status of the vision library
    const Lut& from = arguments.get<Lut>(0);
    Lut& to = arguments.get<Lut>(1);
    for (vx_size i = 0; i < from.itemCount; ++i) to.storage[i] = u8(from.storage.data()[i] + arguments.border.value);
    return VX_SUCCESS;
}

// `describeOutput` gives only the count. The entry type comes from the fourth field of the
// parameter, which also makes the node refuse tables of another type.
static constinit const StockKernelNative record{
    .name = "org.example.add",
    .enumeration = 1,
    .parameters = {{0, VX_INPUT, VX_TYPE_LUT, VX_TYPE_UINT8}, {1, VX_OUTPUT, VX_TYPE_LUT, VX_TYPE_UINT8}},
    .run = addOne,
    .describeOutput = [](const Arguments& arguments, u32,
                         MetaFormat& output) { output.lutCount = arguments.get<Lut>(0).itemCount; },
};

TEST_F(GraphNodes, RunBuiltInKernels)
{
    Kernel& add = make<Kernel>(&context, record);
    Lut &from = lut(4), &to = virtualLut();
    Node& user = node(add, {&from, &to});
    user.border = {VX_BORDER_CONSTANT, {{5}}};
    user.localDataSize = 16;
    ASSERT_EQ(user.validate(), VX_SUCCESS);
    ASSERT_EQ(to.itemCount, 4u);
    ASSERT_NE(user.localData, nullptr);
    EXPECT_EQ(static_cast<u8*>(user.localData)[15], 0);
    from.storage[3] = 7;
    EXPECT_EQ(user.run(tvk::graph::runnerGpu), tvk::graph::actionContinue);
    // 7 from the input plus the border's 5.
    EXPECT_EQ(to.storage[3], 12);
    EXPECT_THROW(user.run(tvk::graph::runnerDsp), Exception);
    // The 3 returned for the DSP is no OpenVX status, so the node reports a general failure.
    EXPECT_EQ(user.status, VX_FAILURE);

    EXPECT_EQ(user.parameters[0]->bind(&lut(4, VX_TYPE_INT16)), VX_SUCCESS);
    EXPECT_EQ(user.validate(), VX_ERROR_INVALID_PARAMETERS);
    EXPECT_EQ(user.parameters[0]->bind(&from), VX_SUCCESS);
    // The description follows the input's 4 entries, and a table that isn't virtual must match it.
    EXPECT_EQ(user.parameters[1]->bind(&lut(5)), VX_SUCCESS);
    EXPECT_EQ(user.validate(), VX_ERROR_INVALID_DIMENSION);
}

/// The threads for devices that aren't there would only keep nodes waiting while processors are idle.
TEST_F(GraphNodes, RunOnlyWhereItIsOfUse)
{
    using namespace tvk::graph;
    Node& user = node(make<Kernel>(&context, record), {&lut(4), &virtualLut()});
    const auto runners = [&] {
        EXPECT_EQ(graph.verify(), VX_SUCCESS);
        return user.allowed;
    };
    EXPECT_EQ(runners(), runnerCpu);
    const auto device = serveDsp();
    EXPECT_EQ(runners(), runnerCpu | runnerDsp);
    // An explicit target replaces the node's own choice: the GPU alone is allowed, though it
    // wasn't among the runners before.
    user.target = TargetMask::gpu;
    EXPECT_EQ(runners(), runnerGpu);
}

// Leaves the mode it ran in as the first pixel of its output, so the picture itself tells where
// each writer ran.
static constinit const StockKernelNative noting{
    .name = "org.example.note",
    .enumeration = 3,
    .parameters = {{0, VX_OUTPUT, VX_TYPE_IMAGE, VX_DF_IMAGE_U8}},
    .run = [](contextMode mode, const Arguments& arguments) -> vx_status {
        *arguments.get<Image>(0).planes[0].data = u8(mode);
        return VX_SUCCESS;
    },
};

/// The DSP sends whole rows back, and with them old pixels of what others write there.
TEST_F(GraphNodes, LeaveRowsWithOtherWritersToTheCpu)
{
    // The regions never overlap in columns, only in rows. In the second case the first covers rows
    // 0 to 4 and the other 4 to 7, so they share row 4. In the third they meet without sharing
    // one.
    const struct {
        tvk::rectangle<u32> first, second;
        contextMode mode;
    } cases[] = {
        {{0, 0, 4, 8}, {4, 0, 4, 8}, modeCpu},
        {{0, 0, 4, 5}, {4, 4, 4, 4}, modeCpu}, // one row is enough
        {{0, 0, 4, 4}, {4, 4, 4, 4}, modeDsp},
    };
    Kernel& note = make<Kernel>(&context, noting);
    for (const auto& c : cases) {
        Image& picture = make<Image>(&context, 8u, 8u, u32(VX_DF_IMAGE_U8));
        Graph& own = make<Graph>(&context);
        for (const auto& region : {c.first, c.second}) {
            Node& writer = *own.createNode(note);
            // Each writer has an image of its own, cut from the same picture. The shared rows only
            // show when both are traced back to it.
            EXPECT_EQ(writer.parameters[0]->bind(&make<Image>(&picture, region)), VX_SUCCESS);
            writer.target = TargetMask::dsp;
        }
        ASSERT_EQ(own.process(), VX_SUCCESS);
        for (const auto& region : {c.first, c.second}) EXPECT_EQ(*picture.planes[0].at(region.x, region.y), c.mode);
    }
}

// The size of the output depends on a scalar's value, not just on the shape of an input.
static constinit const StockKernelNative counting{
    .name = "org.example.count",
    .enumeration = 2,
    .parameters = {{0, VX_INPUT, VX_TYPE_SCALAR, VX_TYPE_SIZE}, {1, VX_OUTPUT, VX_TYPE_LUT, VX_TYPE_UINT8}},
    .run = [](contextMode, const Arguments&) -> vx_status { return VX_SUCCESS; },
    .describeOutput = [](const Arguments& arguments, u32,
                         MetaFormat& output) { output.lutCount = arguments.value<vx_size>(0); },
};

/// Another node may write the scalar in the same run, after the verification. Only a value that is refused asks for another
/// one.
TEST_F(GraphNodes, RefuseAValueForWhichTheirOutputIsTooSmall)
{
    Scalar& size = make<Scalar>(&context, u32(VX_TYPE_SIZE), nullptr);
    size.set(vx_size(4));
    Node& user = node(make<Kernel>(&context, counting), {&size, &lut(4)});
    // Marks parameter 0 as computed during the run, so its value has to be checked again then.
    user.computedScalars = {0};
    ASSERT_EQ(user.validate(), VX_SUCCESS);
    bool wasRefused = false;
    // 4 fits the table. 5 is refused by the run, and only then is the node outdated, not when the
    // value is set. The last 4 runs well again, yet the node stays outdated, because no
    // verification has taken place since.
    for (const vx_size count : {4, 5, 4}) {
        size.set(count);
        EXPECT_EQ(user.isOutdated(), wasRefused);
        wasRefused |= count != 4;
        EXPECT_EQ(statusOf([&] { return vx_status(user.run(tvk::graph::runnerCpu)); }),
                  count == 4 ? VX_SUCCESS : VX_ERROR_INVALID_DIMENSION);
    }
}
