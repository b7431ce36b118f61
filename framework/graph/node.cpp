#include "framework/graph/node.h"
#include "framework/context/context.h"
#include "framework/data/object_array.h"
#include "framework/data/pyramid.h"
#include "framework/graph/graph.h"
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
    {
        const auto lock = lockBindings();
        graph = nullptr;
    }
    takeObjects(); // gives back what was replaced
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

void Node::takeSettings() noexcept
{
    allowed = u32(target) & (kernel->record ? graph::anyRunner : graph::runnerCpu);
    const auto lock = lockBindings();
    replication_ = wantedReplication;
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

static u64 valueOf(const Reference* object)
{
    const auto* const scalar = as<Scalar>(object);
    return scalar ? scalar->bits : 0;
}

bool Node::hasNewValue(u32 index) const
{
    return kernel->specs[index].direction == VX_INPUT && index < values_.size() && valueOf(objects[index]) != values_[index];
}

bool Node::hasNewValues() const
{
    return std::any_of(kernel->specs.begin(), kernel->specs.end(), [&](auto& spec) { return hasNewValue(spec.index); });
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

vx_status Node::validate()
{
    takeObjects();
    if (lacksObjects()) return VX_ERROR_INVALID_PARAMETERS;
    provideLocalData();
    values_.resize(objects.size());
    std::transform(objects.begin(), objects.end(), values_.begin(), valueOf);
    if (kernel->record) return validateBuiltIn();

    if (keepsInitialization_) { // unless the validators find or describe something new
        vx_status status = validateOneByOne();
        if (kernel->stem.validate) keepFirstFailure(status, validateAtOnce());
        passColorsOn(kernel->specs, objects);
        if (status != VX_SUCCESS || isInitializedForThis()) return status;
        endInitialization();
        provideLocalData();
    }

    vx_status status = validateOneByOne();
    if (status == VX_SUCCESS) {
        status = initialize();
        if (takeObjects()) { // the initializer has bound others
            if (lacksObjects()) return VX_ERROR_INVALID_PARAMETERS;
            keepFirstFailure(status, validateOneByOne());
        }
    }
    if (kernel->stem.validate) keepFirstFailure(status, validateAtOnce());
    passColorsOn(kernel->specs, objects);
    provideLocalData(); // the validator may have asked for some, too
    initializedFor_ = {describeObjects(), border, localDataSize, localData};
    return status;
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

/// Whether an initialization that the node is to keep still fits.
bool Node::isInitializedForThis() const
{
    return keepsInitialization_ && areEqual(border, initializedFor_.border) && localDataSize == initializedFor_.localDataSize &&
           localData == initializedFor_.localData && describeObjects() == initializedFor_.objects;
}

void Node::keepInitialization(bool keeps) noexcept { keepsInitialization_ = keeps && stage_ == Stage::initialized; }

void Node::prepareForValidation() noexcept
{
    if (!keepsInitialization_) deinitialize();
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

vx_status Node::validateBuiltIn()
{
    const Arguments arguments(objects, border);
    if (const vx_status status = checkNodeInputs(*kernel->record, arguments)) return status;
    const bool takesScalars = std::any_of(kernel->specs.begin(), kernel->specs.end(), [](const KernelParameterSpec& spec) {
        return spec.direction == VX_INPUT && spec.dataType == VX_TYPE_SCALAR;
    });
    if (takesScalars && kernel->record->describeOutput) {
        openObjects_ = describeObjects();
        outputs_ = describeOutputs();
    }
    for (const KernelParameterSpec& spec : kernel->specs) {
        if (spec.direction != VX_OUTPUT || !objects[spec.index]) continue;
        MetaFormat wanted;
        if (const vx_status status = describeNodeOutput(*kernel->record, arguments, spec.index, wanted)) return status;
        if (const vx_status status = validateObject(objects[spec.index], wanted)) return status;
    }
    passColorsOn(kernel->specs, objects);
    return VX_SUCCESS;
}

/// What a built-in kernel says of its outputs as they were before the validation. Empty when it refuses them. Scalars are left
/// out: they have one type for good, and a run refuses another one by itself.
std::vector<MetaFormat> Node::describeOutputs() const
{
    std::vector<MetaFormat> outputs = openObjects_;
    const vx_status status = statusOf([&] {
        const Arguments arguments(objects, border);
        if (kernel->record->checkInputs) kernel->record->checkInputs(arguments);
        for (const KernelParameterSpec& spec : kernel->specs)
            if (spec.direction == VX_OUTPUT && objects[spec.index] && objects[spec.index]->type != VX_TYPE_SCALAR)
                kernel->record->describeOutput(arguments, spec.index, outputs[spec.index]);
        return VX_SUCCESS;
    });
    if (status != VX_SUCCESS) outputs.clear();
    return outputs;
}

bool Node::describesOtherOutputs() const
{
    if (!kernel->record || !kernel->record->describeOutput || !hasNewValues()) return false;
    const std::vector<MetaFormat> outputs = describeOutputs();
    return !outputs.empty() && outputs != outputs_; // a run says more about values that are refused
}

/// For scalars that another node has written in this run: refuses an output that doesn't suit them.
void Node::checkOutputs() const
{
    if (!kernel->record || !kernel->record->describeOutput || !hasNewValues()) return;
    const std::vector<MetaFormat> outputs = describeOutputs();
    for (u32 i = 0; i < std::min(outputs.size(), outputs_.size()); ++i) {
        auto* const output = kernel->specs[i].direction == VX_OUTPUT ? dynamic_cast<DataObject*>(objects[i]) : nullptr;
        if (!output || output->isVirtual || outputs[i] == outputs_[i]) continue;
        if (const vx_status status = output->validate(outputs[i]))
            throw Exception(status, "an input asks for another output than the one that was verified");
    }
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
        wanted.isDescribed = false;
        vx_status status = stem.outputValidator(handle, spec.index, reinterpret_cast<vx_meta_format>(&wanted));
        if (status == VX_SUCCESS) {
            status = validateObject(objects[spec.index], wanted);
            if (status != VX_SUCCESS && !wanted.isDescribed) status = validateAsItIs(objects[spec.index]);
        }
        keepFirstFailure(first, status);
    }
    return first;
}

vx_status Node::validateAtOnce()
{
    std::vector<MetaFormat> wanted(parameters.size());
    std::vector<vx_meta_format> handles;
    for (MetaFormat& meta : wanted) handles.push_back(reinterpret_cast<vx_meta_format>(&meta));
    const vx_node handle = handleOf<vx_node>(this);
    vx_status first = kernel->stem.validate(handle, handlesOf(objects.data()), parameterCount(), handles.data());
    if (first != VX_SUCCESS) return first;
    for (const KernelParameterSpec& spec : kernel->specs) {
        auto* output = dynamic_cast<DataObject*>(objects[spec.index]);
        if (!output || spec.direction == VX_INPUT) continue;
        MetaFormat& meta = wanted[spec.index];
        if (!meta.isDescribed) output->describe(meta); // it may stay as it is
        keepFirstFailure(first, output->validate(meta));
        if (first == VX_SUCCESS && meta.validRectangle) first = updateValidRegion(spec.index, meta.validRectangle);
    }
    return first;
}

/// Asks the kernel which part of an output image will have results, from those of all its input images.
vx_status Node::updateValidRegion(u32 index, vx_kernel_image_valid_rectangle_f callback)
{
    auto* const output = as<Image>(objects[index]);
    if (!output) return VX_SUCCESS;
    std::vector<vx_rectangle_t> regions;
    for (const KernelParameterSpec& spec : kernel->specs) {
        const auto* input = as<Image>(objects[spec.index]);
        if (!input || spec.direction == VX_OUTPUT) continue;
        const rectangle<u32> region = input->getValidRegion();
        regions.push_back({region.x, region.y, region.x + region.width, region.y + region.height});
    }
    std::vector<const vx_rectangle_t*> inputs;
    for (const vx_rectangle_t& region : regions) inputs.push_back(&region);
    vx_rectangle_t result = {};
    vx_rectangle_t* const outputs[] = {&result};
    if (callback(handleOf<vx_node>(this), index, inputs.data(), outputs) != VX_SUCCESS) return VX_SUCCESS; // stays as it is
    if (endsBeforeStart(result)) return VX_ERROR_INVALID_PARAMETERS;
    output->setValidRegion(regionOf(result));
    return VX_SUCCESS;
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
    keepsInitialization_ = false;
    initializedFor_.objects.clear();
    if (stage_ == Stage::initialized) {
        stage_ = Stage::deinitialized;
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
    performance.start();
    try {
        checkOutputs();
        if (replication_) runReplicas(modeOf(runner));
        else kernel->run(*this, modeOf(runner), objects);
    } catch (...) {
        status = statusOfCurrentException();
        throw; // on to the runner, which ends the graph's run
    }
    performance.stop();
    status = VX_SUCCESS;
    const vx_nodecomplete_f callback = completed;
    if (!callback) return graph::actionContinue;
    return callback(handleOf<vx_node>(this)) == VX_ACTION_CONTINUE ? graph::actionContinue : graph::actionAbandon;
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
