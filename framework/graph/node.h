// One use of a kernel in a graph.
#pragma once
#include "framework/base/rectangle.h"
#include "framework/graph/kernel.h"
#include "framework/graph/performance.h"
#include "framework/graph/target_mask.h"
#include "framework/runtime/jumbo_runner.h"
#include <algorithm>
#include <optional>

namespace tvk::openvx {

struct Graph;

/// The graph owns it. One that a program has taken lives on without its graph, but it runs no more and has given its objects
/// back: many programs never release their nodes.
struct Node : Reference, graph::NodeTask {
    static constexpr u32 vxType = VX_TYPE_NODE;

    Node(Graph& graph, Kernel& kernel);
    ~Node() override;

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    vx_status setAttribute(vx_enum attribute, const void* from, vx_size size) override; // not while verified or running
    void finish() override;
    void unlink() override;

    /// Makes the graph part of this node. The one before becomes an object of its own.
    vx_status setChildGraph(Graph* graph);

    // For the graph, which validates its nodes in their order. graph.h has the rules.

    /// With values that the graph computes as they are now, or without a look at them. Also initializes the node, unless it is
    /// initialized for such objects already.
    vx_status validate(bool looksAtComputed = true);
    /// Whether the size or the type of an output follows from values that the graph computes. Nobody knows what a program's
    /// validator reads, so there it follows from all of them.
    bool hasComputedOutputs() const;
    /// For a refusal that values may lift which the graph computes. The next run fails at this node, but makes them.
    void leaveToRun(vx_status refusal)
    {
        refusal_ = refusal;
        isOutdated_ = true;
    }
    /// Whether its outputs may have to be others than the last validation has made them, although the same objects are bound:
    /// the program has changed a value or colours from which they follow, or the last run has computed such a value.
    bool isOutdated() const;
    void deinitialize() noexcept; // if it is initialized
    void leaveGraph() noexcept;   // before the graph lets it go: gives back all objects and the child graph
    /// Takes the target and the replication, until the next verification. True when they are others than before.
    bool takeSettings() noexcept;
    bool takeObjects() noexcept;
    /// Lets nodes take the objects that are bound at this moment, all of them at once: no delay ages in between. True when they
    /// are others than before.
    static bool takeObjects(std::span<Node* const> nodes) noexcept;
    graph::Action run(graph::RunnerType runner) override;

    u32 parameterCount() const { return u32(parameters.size()); }
    vx_status lastStatus() const { return status; }
    /// Notes why a verification refuses the graph because of this node. The first reason stays.
    void blame(vx_status reason) noexcept;
    /// Whether a parameter stands for all objects in the container of its own.
    bool isReplicated(u32 index) const { return replication_ && index < replication_->size() && (*replication_)[index]; }

    /// A replicated node runs once for each object in some containers. By parameter: whether it moves on through its own.
    using Replication = ParameterSet;

    // Guarded by the lock of the bindings.
    Graph* graph; // null once it has gone
    std::optional<Replication> wantedReplication;
    bool isInitializing = false; // what is bound meanwhile is validated right afterwards
    /// What it works with, by parameter. Only the call that has the graph's turn changes them, so that call and the run read
    /// them without the lock.
    std::vector<Reference*> objects;
    std::vector<u32> computedScalars; // parameters whose values the graph itself writes; with the same guard
    /// The delays of the objects that it writes. Only to be compared: another thread may end one before the run is settled.
    std::vector<const Reference*> writtenDelays;
    bool sharesRows = false; // it writes a part of an image, and another node another part of the same rows

    Kernel* kernel;
    std::vector<Parameter*> parameters;
    Graph* child = nullptr; // changes under the lock of the bindings

    vx_border_t border{VX_BORDER_UNDEFINED, {}};
    vx_size localDataSize;
    void* localData;
    std::atomic<vx_nodecomplete_f> completed{nullptr}; // called after each run
    std::atomic<u64> target{TargetMask::all};          // where the program lets it run
    std::atomic<vx_status> status{VX_SUCCESS};         // of the last run, or of a verification since
    Performance performance;

private:
    enum class Stage { fresh, initialized, deinitialized };
    /// What an initialization is for: the objects as a meta format describes them, and the settings of the node.
    struct Surroundings {
        std::vector<MetaFormat> objects;
        vx_border_t border;
        vx_size localDataSize;
        void* localData;
        bool operator==(const Surroundings& other) const;
    };
    /// A scalar's value or an image's colours.
    struct Setting {
        u32 parameter;
        bool isComputed; // by the graph: then its value doesn't count
        u64 value;
    };
    struct OutputRegion {
        u32 parameter;
        rectangle<u32> region;
    };

    bool lacksObjects() const;
    bool isComputed(u32 index) const { return std::ranges::count(computedScalars, index); }
    bool writesVirtualObject() const;
    void noteSettings();
    bool hasChanged(const Setting& setting) const;

    vx_status validateBuiltIn(bool looksAtComputed);
    vx_status validateComputedOutput(u32 index, const MetaFormat* wanted);
    void checkComputedOutputs();

    vx_status validateOfProgram();
    vx_status initializeAndValidate(std::vector<MetaFormat>& seen);
    bool isInitializedForOutputs(const std::vector<MetaFormat>& seen) const;
    vx_status validateOneByOne(); // by a program's validators for one input and for one output
    vx_status validateAtOnce();   // by its validator for all parameters
    vx_status findValidRegion(const KernelParameterSpec& parameter, vx_kernel_image_valid_rectangle_f callback);

    vx_status initialize();
    std::vector<MetaFormat> describeObjects() const;
    Surroundings surroundings() const { return {describeObjects(), border, localDataSize, localData}; }
    void endInitialization() noexcept;
    void deinitializeForGood() noexcept;
    vx_status call(vx_kernel_initialize_f function);
    void provideLocalData();
    void runKernel(contextMode mode) const;
    void runKernelWithRegions(contextMode mode) const;
    void runReplicas(contextMode mode) const;
    bool mayNeedOtherOutput() const;

    // Guarded by the graph's turn.
    std::optional<Replication> replication_;
    std::vector<u8> ownData_; // local data of which the program has only given the size
    const bool isLocalDataFixed_;
    Stage stage_ = Stage::fresh;
    Surroundings surroundings_; // of an initialized node
    // From the last validation.
    std::vector<Setting> settings_;     // from which outputs follow
    std::vector<u32> computedOutputs_;  // parameters whose size or type follows from values that the graph computes
    vx_status refusal_ = VX_SUCCESS;    // that was left to the run
    bool hasFailed_ = false;            // in the last run
    bool isOutdated_ = false;           // the run computes values for which the node has to be validated again
    std::vector<OutputRegion> regions_; // as a program's kernel has described them
};

} // namespace tvk::openvx
