#include "framework/graph/node.h"
#include "framework/base/clock.h"
#include "framework/context/context.h"
#include "framework/data/object_array.h"
#include "framework/data/pyramid.h"
#include "framework/graph/graph.h"
#include "vision/rdsp/domains.h"
#include <algorithm>
#include <utility>

namespace tvk::openvx {

static constexpr Attribute table[] = {
    attribute<&Node::lastStatus>(VX_NODE_STATUS),
    unaligned(attribute<&Node::performance>(VX_NODE_PERFORMANCE)),
    setting<&Node::border>(VX_NODE_BORDER),
    setting<&Node::localDataSize>(VX_NODE_LOCAL_DATA_SIZE),
    setting<&Node::localData>(VX_NODE_LOCAL_DATA_PTR),
    attribute<&Node::parameterCount>(VX_NODE_PARAMETERS),
};

// ---- The node as an object -------------------------------------------------------------------

Node::Node(Graph& graph, Kernel& kernel)
    : Reference(graph.context, vxType), graph(&graph), objects(kernel.specs.size()), kernel(&kernel),
      localDataSize(kernel.localDataSize), localData(kernel.localData),
      isLocalDataFixed_(kernel.isUserKernel && kernel.localDataSize)
{
    owner = &graph;
    parameters = makeParameters(*this, kernel.specs); // the last that can fail
    use(kernel);
}

Node::~Node()
{
    {
        const auto lock = lockBindings();
        for (Parameter* parameter : parameters) parameter->node = nullptr;
    }
    for (Parameter* parameter : parameters) letGo(*parameter);
    if (child) letGo(*child);
    if (kernel) unuse(*kernel);
}

void Node::leaveGraph() noexcept
{
    deinitializeForGood();
    std::unique_lock lock = lockBindings();
    graph = nullptr;
    Graph* const oldChild = std::exchange(child, nullptr);
    lock.unlock();
    for (Parameter* parameter : parameters) parameter->bind(nullptr);
    takeObjects();                  // gives back what was replaced
    if (oldChild) letGo(*oldChild); // frees its virtual objects, which this node may have used
}

void Node::finish()
{
    deinitializeForGood();
    if (child) child->finish();
}

void Node::unlink()
{
    for (Parameter* parameter : parameters) orphan(*parameter);
    if (child) orphan(*child);
    parameters.clear();
    child = nullptr;
    kernel = nullptr;
    const auto lock = lockBindings();
    graph = nullptr;
}

vx_status Node::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    return readAttribute(table, *this, attribute, to, size);
}

vx_status Node::setAttribute(vx_enum attribute, const void* from, vx_size size)
{
    const bool isLocalData = attribute == VX_NODE_LOCAL_DATA_SIZE || attribute == VX_NODE_LOCAL_DATA_PTR;
    if (isLocalData && isLocalDataFixed_) return VX_ERROR_NOT_SUPPORTED;
    const auto lock = lockBindings();
    if (graph && (graph->isVerified() || graph->isAtWork())) return VX_ERROR_NOT_SUPPORTED;
    return openvx::setAttribute(table, *this, attribute, from, size);
}

/// Whether a node is in the graph, or in a child graph at any depth below it. Call it under the lock of the bindings.
static bool isInside(const Node& node, const Graph* graph)
{
    for (const Node* inner = &node; inner && inner->graph; inner = as<Node>(inner->graph->owner))
        if (inner->graph == graph) return true;
    return false;
}

vx_status Node::setChildGraph(Graph* newChild)
{
    std::unique_lock lock = lockBindings();
    if (newChild == child) return VX_SUCCESS;
    if (newChild && (newChild->owner || newChild->context != context)) return VX_ERROR_INVALID_PARAMETERS; // another one's
    if (isInside(*this, newChild)) return VX_ERROR_INVALID_PARAMETERS;
    if (newChild) {
        retain(*newChild);
        newChild->owner = this;
        context->store.dismiss(*newChild);
    }
    Graph* const old = std::exchange(child, newChild);
    lock.unlock();
    if (old) letGo(*old);
    return VX_SUCCESS;
}

// ---- Verification ----------------------------------------------------------------------------

/// For a node that may run anywhere. The thread of a device that isn't there, or that no kernel uses, would only be one more
/// thread, and the node would wait for it while processors are idle.
static u32 usefulRunners()
{
    const bool hasDsp = zel::dsp::isOpen(zel::dsp::visionModule) || zel::dsp::isOpen(zel::dsp::openvxModule);
    return hasDsp ? graph::runnerCpu | graph::runnerDsp : u32(graph::runnerCpu);
}

bool Node::takeSettings() noexcept
{
    const u32 wanted = u32(target) & graph::anyRunner;
    const u32 suited = !kernel->record ? wanted & graph::runnerCpu : wanted == graph::anyRunner ? usefulRunners() : wanted;
    const u32 allowedBefore = std::exchange(allowed, suited & context->runners.types());
    const auto lock = lockBindings();
    const bool isReplicatedAnew = replication_ != wantedReplication;
    replication_ = wantedReplication;
    return allowed != allowedBefore || isReplicatedAnew;
}

bool Node::takeObjects(std::span<Node* const> nodes) noexcept
{
    bool areOthers = false;
    {
        const auto lock = lockBindings();
        for (Node* node : nodes)
            for (std::size_t i = 0; i < node->parameters.size(); ++i) areOthers |= node->parameters[i]->take(node->objects[i]);
    }
    for (Node* node : nodes)
        for (Parameter* parameter : node->parameters) parameter->giveBackOutdated();
    return areOthers;
}

bool Node::takeObjects() noexcept
{
    Node* const only = this;
    return takeObjects({&only, 1});
}

void Node::blame(vx_status reason) noexcept
{
    vx_status none = VX_SUCCESS;
    status.compare_exchange_strong(none, reason);
}

bool Node::lacksObjects() const
{
    for (const KernelParameterSpec& spec : kernel->specs)
        if (!objects[spec.index] && spec.state == VX_PARAMETER_STATE_REQUIRED) return true;
    return false;
}

static vx_status validateObject(Reference* object, const MetaFormat& wanted)
{
    auto* data = dynamic_cast<DataObject*>(object);
    return data ? data->validate(wanted) : VX_SUCCESS;
}

/// For an output of which the validator says nothing.
static vx_status validateAsItIs(Reference* object)
{
    MetaFormat own;
    static_cast<DataObject*>(object)->describe(own);
    return validateObject(object, own);
}

/// For steps that are all done, even after one has failed.
static void keepFirstFailure(vx_status& first, vx_status status)
{
    if (first == VX_SUCCESS) first = status;
}

/// Virtual images get the colours of the first picture that their writer reads.
static void passColorsOn(std::span<const KernelParameterSpec> specs, std::span<Reference* const> objects)
{
    const Image* source = nullptr;
    for (const KernelParameterSpec& spec : specs) {
        const auto* input = spec.direction == VX_OUTPUT ? nullptr : as<Image>(objects[spec.index]);
        if (!source && input && input->colorSpace != VX_COLOR_SPACE_NONE) source = input;
    }
    for (const KernelParameterSpec& spec : specs)
        if (auto* output = spec.direction == VX_OUTPUT ? as<Image>(objects[spec.index]) : nullptr) output->takeColors(source);
}

/// What a program may change on a bound object without binding another one: a scalar's value, or an image's colours.
static u64 settingOf(const Reference* object)
{
    if (const auto* scalar = as<Scalar>(object)) return scalar->bits;
    const auto* image = as<Image>(object);
    return image ? u64(image->colorSpace) << 32 | image->channelRange : 0;
}

bool Node::hasComputedOutputs() const
{
    return kernel->record ? !computedOutputs_.empty() : kernel->hasValidator() && !computedScalars.empty();
}

bool Node::hasChanged(const Setting& setting) const { return settingOf(objects[setting.parameter]) != setting.value; }

bool Node::isOutdated() const
{
    const auto isNew = [&](const Setting& setting) {
        const bool isAnotherScalar = isComputed(setting.parameter) != setting.isComputed;
        return isAnotherScalar || (!setting.isComputed && hasChanged(setting));
    };
    return isOutdated_ || std::ranges::any_of(settings_, isNew);
}

bool Node::writesVirtualObject() const
{
    return std::ranges::any_of(kernel->specs, [&](const KernelParameterSpec& spec) {
        return spec.direction == VX_OUTPUT && isVirtual(objects[spec.index]);
    });
}

/// Before the outputs are described: another thread may change a setting meanwhile.
void Node::noteSettings()
{
    const bool needsValues = kernel->record ? bool(kernel->record->describeOutput) : kernel->hasValidator();
    const bool passesColorsOn = writesVirtualObject(); // ordinary images keep their own
    settings_.clear();
    for (const KernelParameterSpec& spec : kernel->specs) {
        const Reference* const object = objects[spec.index];
        const bool givesValue = needsValues && spec.direction == VX_INPUT && as<Scalar>(object);
        const bool givesColors = passesColorsOn && spec.direction != VX_OUTPUT && as<Image>(object);
        if (givesValue || givesColors) settings_.push_back({spec.index, isComputed(spec.index), settingOf(object)});
    }
}

vx_status Node::validate(bool looksAtComputed)
{
    refusal_ = VX_SUCCESS;
    isOutdated_ = false;
    takeObjects();
    if (lacksObjects()) return VX_ERROR_INVALID_PARAMETERS;
    provideLocalData();
    noteSettings();
    const vx_status status = kernel->record ? validateBuiltIn(looksAtComputed) : validateOfProgram();
    if (status == VX_SUCCESS) passColorsOn(kernel->specs, objects);
    return status;
}

// ---- Verification: built-in kernels ----------------------------------------------------------

vx_status Node::validateBuiltIn(bool looksAtComputed)
{
    const StockKernelNative& record = *kernel->record;
    record.verifiedAt = now();
    computedOutputs_.clear();

    ParameterSet computed;
    for (const u32 scalar : computedScalars) computed.set(scalar);
    Arguments arguments(objects, border);
    if (!looksAtComputed) arguments.hide(computed);
    vx_status status = checkNodeInputs(record, arguments);
    if (status != VX_SUCCESS && looksAtComputed && computed.any()) { // maybe because of such a value
        arguments.hide(computed);
        status = checkNodeInputs(record, arguments);
    }
    if (status != VX_SUCCESS) return status;

    arguments.takeRead(); // only what descriptions of outputs read counts
    ParameterSet read;
    for (const KernelParameterSpec& spec : kernel->specs) {
        if (spec.direction != VX_OUTPUT || !objects[spec.index]) continue;
        MetaFormat wanted;
        status = describeNodeOutput(record, arguments, spec.index, wanted);
        const ParameterSet readForThis = arguments.takeRead();
        read |= readForThis;
        if ((readForThis & computed).any())
            status = validateComputedOutput(spec.index, status == VX_SUCCESS ? &wanted : nullptr);
        else if (status == VX_SUCCESS) status = validateObject(objects[spec.index], wanted);
        if (status != VX_SUCCESS) return status;
    }
    std::erase_if(settings_,
                  [&](const Setting& setting) { return as<Scalar>(objects[setting.parameter]) && !read[setting.parameter]; });
    return VX_SUCCESS;
}

/// For an output that follows from values which the graph computes. An ordinary one stays as it is. A virtual one becomes what
/// the values of now ask for; if they are refused, or not looked at, it keeps the size that it has.
vx_status Node::validateComputedOutput(u32 index, const MetaFormat* wanted)
{
    computedOutputs_.push_back(index);
    auto& output = static_cast<DataObject&>(*objects[index]);
    if (!output.isVirtual || (wanted && output.validate(*wanted) == VX_SUCCESS)) return VX_SUCCESS;
    return output.validateAsBefore();
}

/// For values that the graph has computed in this run. A kernel that gets a larger output than it needs would leave a part of
/// the picture before.
void Node::checkComputedOutputs()
{
    const Arguments arguments(objects, border);
    vx_status status = checkNodeInputs(*kernel->record, arguments);
    if (status != VX_SUCCESS) throw Exception(status, "the graph has computed a value that a kernel doesn't take");
    for (const u32 index : computedOutputs_) {
        MetaFormat wanted;
        status = describeNodeOutput(*kernel->record, arguments, index, wanted);
        if (status == VX_SUCCESS) status = static_cast<DataObject&>(*objects[index]).suits(wanted);
        if (status == VX_SUCCESS) continue;
        isOutdated_ = true;
        throw Exception(status, "the graph has computed a value that asks for another output");
    }
}

// ---- Verification: kernels of a program ------------------------------------------------------

vx_status Node::validateOfProgram()
{
    if (stage_ == Stage::initialized) { // for earlier frames, of which the kernel may have something in memory
        vx_status status = validateOneByOne();
        if (kernel->stem.validate) keepFirstFailure(status, validateAtOnce());
        if (status != VX_SUCCESS || surroundings() == surroundings_) return status;
        endInitialization();
        provideLocalData();
    }
    std::vector<MetaFormat> seen;
    vx_status status = initializeAndValidate(seen);
    if (!lacksObjects() && !isInitializedForOutputs(seen)) { // the validator, which comes last, has described others
        endInitialization();
        provideLocalData();
        status = initializeAndValidate(seen);
    }
    const bool fits = status == VX_SUCCESS && isInitializedForOutputs(seen);
    if (status == VX_SUCCESS && !fits) { // something else was bound meanwhile
        const auto lock = lockBindings();
        graph->note(Graph::Change::structure);
    }
    provideLocalData(); // the validator may have asked for some, too
    surroundings_ = surroundings();
    if (!fits) surroundings_.objects = std::move(seen);
    return status;
}

/// An initializer takes memory for the outputs that it has seen.
bool Node::isInitializedForOutputs(const std::vector<MetaFormat>& seen) const
{
    if (!kernel->stem.initialize) return true;
    const std::vector<MetaFormat> now = describeObjects();
    return std::ranges::all_of(kernel->specs, [&](const KernelParameterSpec& spec) {
        const bool wasBound = seen[spec.index].type; // otherwise the initializer has bound the object itself
        return spec.direction == VX_INPUT || !wasBound || seen[spec.index] == now[spec.index];
    });
}

/// Asks the validators for single parameters, the initializer and the validator for all parameters, in this order: each may
/// read what those before it have made. `seen` becomes what the initializer has seen.
vx_status Node::initializeAndValidate(std::vector<MetaFormat>& seen)
{
    vx_status status = validateOneByOne();
    seen = describeObjects(); // before another thread binds others
    if (status == VX_SUCCESS) {
        status = initialize();
        if (takeObjects()) { // the initializer has bound others
            if (lacksObjects()) return VX_ERROR_INVALID_PARAMETERS;
            keepFirstFailure(status, validateOneByOne());
        }
    }
    if (kernel->stem.validate) keepFirstFailure(status, validateAtOnce());
    return status;
}

vx_status Node::validateOneByOne()
{
    const vx_node handle = handleOf<vx_node>(this);
    const KernelStem& stem = kernel->stem;
    vx_status first = VX_SUCCESS;
    for (const KernelParameterSpec& spec : kernel->specs)
        if (stem.inputValidator && spec.direction != VX_OUTPUT && objects[spec.index])
            keepFirstFailure(first, stem.inputValidator(handle, spec.index));

    MetaFormat wanted; // one for all outputs
    for (const KernelParameterSpec& spec : kernel->specs) {
        if (!stem.outputValidator || spec.direction != VX_OUTPUT || !objects[spec.index]) continue;
        wanted.describedKinds = 0;
        vx_status status = stem.outputValidator(handle, spec.index, reinterpret_cast<vx_meta_format>(&wanted));
        if (status == VX_SUCCESS) {
            status = validateObject(objects[spec.index], wanted);
            if (status != VX_SUCCESS && !wanted.describedKinds) status = validateAsItIs(objects[spec.index]);
        }
        keepFirstFailure(first, status);
    }
    return first;
}

vx_status Node::validateAtOnce()
{
    regions_.clear();
    std::vector<MetaFormat> wanted = describeObjects(); // attributes that the validator leaves out stay as they are
    std::vector<vx_meta_format> handles;
    for (MetaFormat& meta : wanted) handles.push_back(reinterpret_cast<vx_meta_format>(&meta));
    const vx_node handle = handleOf<vx_node>(this);
    vx_status first = kernel->stem.validate(handle, handlesOf(objects.data()), parameterCount(), handles.data());
    if (first != VX_SUCCESS) return first;
    for (const KernelParameterSpec& spec : kernel->specs) {
        auto* output = dynamic_cast<DataObject*>(objects[spec.index]);
        if (!output || spec.direction == VX_INPUT) continue;
        MetaFormat& meta = wanted[spec.index];
        if (!meta.describedKinds) output->describe(meta);            // the validator itself may have changed the object
        else if (!meta.describes(output->type)) meta = MetaFormat(); // it wants an object of another kind
        keepFirstFailure(first, output->validate(meta));
        if (first == VX_SUCCESS && meta.validRectangle) first = findValidRegion(spec, meta.validRectangle);
    }
    return first;
}

/// Asks the kernel which part of an output image will have results, from those of all its input images.
vx_status Node::findValidRegion(const KernelParameterSpec& parameter, vx_kernel_image_valid_rectangle_f callback)
{
    auto* const output = as<Image>(objects[parameter.index]);
    if (!output) return VX_SUCCESS;
    std::vector<vx_rectangle_t> regions;
    for (const KernelParameterSpec& spec : kernel->specs) {
        const auto* input = as<Image>(objects[spec.index]);
        if (!input || spec.direction == VX_OUTPUT) continue;
        const rectangle<u32> region = input->getValidRegion();
        regions.push_back({region.x, region.y, region.x + region.width, region.y + region.height});
    }
    if (regions.empty()) regions.push_back({0, 0, output->width, output->height}); // callbacks read the first one in any case
    std::vector<const vx_rectangle_t*> inputs;
    for (const vx_rectangle_t& region : regions) inputs.push_back(&region);
    vx_rectangle_t result = {};
    vx_rectangle_t* const outputs[] = {&result};
    const vx_status status = callback(handleOf<vx_node>(this), parameter.index, inputs.data(), outputs);
    if (status != VX_SUCCESS) return VX_SUCCESS; // stays as it is
    if (endsBeforeStart(result)) return VX_ERROR_INVALID_PARAMETERS;
    if (parameter.direction == VX_OUTPUT) output->replaceValidRegion(regionOf(result));
    else output->setValidRegion(regionOf(result)); // the part that others have written counts as well
    regions_.push_back({parameter.index, regionOf(result)});
    return VX_SUCCESS;
}

// ---- Initialization --------------------------------------------------------------------------

std::vector<MetaFormat> Node::describeObjects() const
{
    std::vector<MetaFormat> descriptions(objects.size());
    for (std::size_t i = 0; i < objects.size(); ++i) {
        if (!objects[i]) continue;
        descriptions[i].type = objects[i]->type;
        if (const auto* data = dynamic_cast<const DataObject*>(objects[i])) data->describe(descriptions[i]);
    }
    return descriptions;
}

static bool areEqual(const vx_border_t& a, const vx_border_t& b)
{
    return a.mode == b.mode && std::memcmp(&a.constant_value, &b.constant_value, sizeof a.constant_value) == 0;
}

bool Node::Surroundings::operator==(const Surroundings& other) const
{
    return areEqual(border, other.border) && localDataSize == other.localDataSize && localData == other.localData &&
           objects == other.objects;
}

/// A kernel without an initializer counts as initialized all the same: it may have a deinitializer.
vx_status Node::initialize()
{
    const auto setInitializing = [this](bool value) {
        const auto lock = lockBindings();
        isInitializing = value;
    };
    vx_status status = VX_SUCCESS;
    if (kernel->stem.initialize) {
        setInitializing(true);
        status = statusOf([this] { return call(kernel->stem.initialize); });
        setInitializing(false);
    }
    if (status == VX_SUCCESS) stage_ = Stage::initialized;
    provideLocalData(); // it may have asked for some
    return status;
}

vx_status Node::call(vx_kernel_initialize_f function)
{
    return function(handleOf<vx_node>(this), handlesOf(objects.data()), parameterCount());
}

/// Gives the kernel zero-filled memory when there is only a size for it.
void Node::provideLocalData()
{
    if (localData && localData != ownData_.data()) return; // the program's own
    if (localDataSize > ownData_.size()) ownData_.resize(localDataSize);
    localData = localDataSize ? ownData_.data() : nullptr;
}

void Node::deinitialize() noexcept
{
    if (stage_ == Stage::initialized) takeObjects();
    endInitialization();
}

void Node::endInitialization() noexcept
{
    if (stage_ == Stage::initialized) {
        stage_ = Stage::deinitialized;
        surroundings_ = {}; // a validator may throw before the next ones are noted
        if (kernel->stem.deinitialize) statusOf([&] { return call(kernel->stem.deinitialize); });
    }
    if (localData == ownData_.data()) localData = nullptr;
    ownData_ = {};
}

/// A kernel without an initializer may have a deinitializer, for what the program itself has given the node. That has to run
/// once even if the node was never verified, so such a node counts as initialized from the beginning.
void Node::deinitializeForGood() noexcept
{
    if (stage_ == Stage::fresh && !kernel->stem.initialize) stage_ = Stage::initialized;
    deinitialize();
}

// ---- Runs ------------------------------------------------------------------------------------

static contextMode modeOf(graph::RunnerType runner)
{
    return runner == graph::runnerDsp ? modeDsp : runner == graph::runnerGpu ? modeGpu : modeCpu;
}

/// Call it while an exception is handled.
static vx_status statusOfCurrentException()
{
    return statusOf([]() -> vx_status { throw; });
}

graph::Action Node::run(graph::RunnerType runner)
{
    if (refusal_ != VX_SUCCESS) {
        status = refusal_;
        throw Exception(VX_ERROR_INVALID_GRAPH, "a node was refused for a value that the graph had to compute first");
    }
    performance.start();
    try {
        if (!computedOutputs_.empty()) checkComputedOutputs();
        // The DSP sends whole rows back, and so old pixels of what other nodes write beside this one.
        const contextMode mode = sharesRows && runner == graph::runnerDsp ? modeCpu : modeOf(runner);
        if (regions_.empty()) runKernel(mode);
        else runKernelWithRegions(mode);
    } catch (...) {
        status = statusOfCurrentException();
        const bool hasFailedBefore = std::exchange(hasFailed_, true); // or else it may have met a single odd frame
        if (hasFailedBefore && mayNeedOtherOutput()) isOutdated_ = true;
        throw; // on to the runner, which notes the failure of the run
    }
    performance.stop();
    status = VX_SUCCESS;
    hasFailed_ = false;
    const vx_nodecomplete_f callback = completed;
    if (!callback) return graph::actionContinue;
    return callback(handleOf<vx_node>(this)) == VX_ACTION_CONTINUE ? graph::actionContinue : graph::actionAbandon;
}

void Node::runKernel(contextMode mode) const
{
    if (replication_) runReplicas(mode);
    else kernel->run(*this, mode, objects);
}

/// A kernel that maps its output to write it makes all of it valid, whatever it has said of it. An image that the node updates
/// also keeps the region that it had before the run.
void Node::runKernelWithRegions(contextMode mode) const
{
    std::vector<OutputRegion> after = regions_;
    for (auto& [parameter, region] : after) {
        if (kernel->specs[parameter].direction == VX_OUTPUT) continue;
        auto* const updated = as<Image>(objects[parameter]);
        updated->setValidRegion(region);
        region = updated->getValidRegion();
    }
    runKernel(mode);
    for (const auto& [parameter, region] : after) as<Image>(objects[parameter])->replaceValidRegion(region);
}

/// Whether the graph has computed values that the validators of a program's kernel haven't seen. They may ask for a virtual
/// output of another size; ordinary ones stay as they are.
bool Node::mayNeedOtherOutput() const
{
    const auto isNew = [&](const Setting& setting) { return setting.isComputed && hasChanged(setting); };
    return !kernel->record && writesVirtualObject() && std::ranges::any_of(settings_, isNew);
}

/// The levels of a pyramid or the items of an array; empty for other objects.
static std::vector<Reference*> contentsOf(Reference* container)
{
    if (const auto* array = as<ObjectArray>(container)) return array->items;
    if (const auto* pyramid = as<Pyramid>(container)) return {pyramid->levelImages.begin(), pyramid->levelImages.end()};
    return {};
}

void Node::runReplicas(contextMode mode) const
{
    std::vector<std::pair<std::size_t, std::vector<Reference*>>> moving; // by parameter
    for (u32 i = 0; i < objects.size(); ++i)
        if (isReplicated(i) && objects[i]) moving.emplace_back(i, contentsOf(objects[i]->owner));

    const std::size_t count = moving.empty() ? 0 : moving.front().second.size();
    for (const auto& [index, contents] : moving)
        if (contents.empty() || contents.size() != count)
            throw Exception(VX_ERROR_INVALID_PARAMETERS, "containers of a replicated node differ in size");
    std::vector<Reference*> items = objects;
    for (std::size_t item = 0; item < count; ++item) {
        for (const auto& [index, contents] : moving) items[index] = contents[item];
        kernel->run(*this, mode, items);
    }
}

} // namespace tvk::openvx
