// A graph of kernels and the objects between them.
#pragma once
#include "framework/graph/performance.h"
#include "framework/object/reference.h"
#include <condition_variable>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace tvk::graph {
class TaskGraph;
}

namespace tvk::openvx {

struct Delay;
struct Kernel;
struct Node;
struct Parameter;

/// Calls may come from any thread, and from the validators, initializers, kernels and callbacks of the graph itself. Three
/// rules hold for all of them:
///  - A call keeps its graph alive, and the graph's context, until it returns (`Call`).
///  - A run's result goes to the thread that started it, or to one that waits in its place (`Run`). One call at a time has the
///    graph (`Turn`); the one that comes second gets VX_FAILURE.
///  - A run starts only from what is bound now (`Change`). What is bound later waits for the next run.
///
/// One frame that differs doesn't decide about the next ones, so what a graph computes is judged by the run that computes it:
///  - A scalar is *computed* if a node writes it, or another slot of its delay. All others are the program's.
///  - A verification asks built-in kernels about all values as they are. One that refuses them is asked again, and its check
///    ends at the first computed value. How many items an array has is left to the run.
///  - An output whose size or type follows from a computed value is checked again before its node runs. If it doesn't suit,
///    the node fails, and the next verification gives virtual outputs the new size. An ordinary one stays as it is. A refusal
///    that may come from such a size is left to the run as well, which has to compute the value first.
///  - A program's validator judges the values as they are. Once its graph has been accepted, a refusal of computed ones is left
///    to the run, too.
///  - process() verifies the graph again when its structure has changed, when an object with other attributes is bound, or
///    when the program has changed a value or colours from which outputs follow. It also does so after a run that has refused
///    an output, and when a program's kernel has failed twice in a row and its validators may describe another virtual output
///    for the values that the graph has computed. schedule() always does.
///  - A node of a program's kernel stays initialized while its objects are described as before, and its border and local data
///    are the same. Only verify() starts over.
///  - After a failure all nodes still run that don't need the failed one's results.
///
/// A delay *lacks the frame* of a run in which a node that writes into it has failed or didn't run:
///  - After a run in which no delay of the graph lacks the frame, all age, even if something else has failed.
///  - Otherwise none ages, as if that frame had not been. The next one meets the last whole one.
///  - When the run before was like that as well, or none has been whole yet, the earlier frames may be the reason. Then only
///    those delays stay that lack the frame.
struct Graph : Reference {
    static constexpr u32 vxType = VX_TYPE_GRAPH;

    /// What has happened since the nodes were last made ready to run. Each includes those before it.
    enum class Change {
        none,
        objects,   // others of the same kind are bound: the order of the nodes is found anew
        structure, // anything else: the graph is verified anew
    };

    explicit Graph(Context* context);
    ~Graph() override; // waits for the run

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    bool mayEnd() const override;
    void finish() override;
    void unlink() override;

    /// Adds a node and binds the objects to its parameters, in their order; null leaves one unbound. Null for a kernel that
    /// isn't finalized, and when an object does not suit its parameter.
    Node* createNode(Kernel& kernel, std::span<Reference* const> objects = {});
    /// Takes a node out of its graph, which another thread may be ending, and ends it, or lets it go when a program holds it.
    /// Its graph parameters become empty.
    static vx_status removeNode(Node& node);
    /// Takes a count of a new virtual object.
    void addVirtual(Reference& object);

    vx_status verify();
    vx_status process();
    vx_status schedule();
    /// Waits for a run and returns its result. That is the newest run that the thread has scheduled. When somebody has waited
    /// for that one already, and nobody for the newest of all, or when the thread has scheduled none, it is the newest of all.
    vx_status wait();

    bool isVerified() const;
    bool isAtWork() const; // from the start of a run until its last node has ended
    /// Notes a change for the next run. True when the nodes are at work meanwhile, with the objects that they have taken.
    bool note(Change change) noexcept;

    vx_status addParameter(Parameter* parameter);
    Held<Parameter> getParameter(u32 index) const; // null also for one whose node is gone

    /// Ages the delay after each run, by the rules below.
    vx_status ageAutomatically(Delay& delay);

    u32 nodeCount() const;
    u32 parameterCount() const;
    vx_enum state() const;
    vx_perf_t performance() const;
    vx_status lastStatus() const; // of the last verification or run

    // Guarded by `mutex_`. Anyone may append; only the call that has the turn removes.
    std::vector<Reference*> virtuals; // the objects between its nodes; it has a count of each
    std::vector<Node*> nodes;
    std::vector<Parameter*> parameters; // of the graph; null where the node is gone
    struct Aged {
        Delay* delay;
        u64 home; // the number of its context, which may end before the graph
    };
    std::vector<Aged> delays; // after each run, by the rules above

private:
    // At rest, a graph is unverified, verified, completed or abandoned. Only then can a call take the turn.
    //
    //   at rest --> changing --> unverified, verified     verify and removeNode; process and schedule when they fail
    //      |          ^  |
    //      |          |  +-----> processing, scheduled --> settling --> completed, abandoned
    //      |          |             ^
    //      +------> starting -------+                     process, when the graph is verified; verified again if it fails
    //      |
    //      +------> ended                                 with the last user of the graph, or with its context
    //
    // A change of the structure makes a graph at rest unverified; any other graph becomes that when it comes to rest.
    enum class Phase {
        unverified,
        changing, // by the call that has the turn
        verified,
        starting,   // the call that has the turn finds the order of the nodes
        processing, // the call that has started the run will settle it
        scheduled,  // the first call that finds the run finished will settle it, be it only a query
        settling,   // delays age, and replaced objects are given back
        completed,
        abandoned,
        ended,
    };
    class Call;
    class Turn;
    struct Run;
    using Lock = std::unique_lock<std::mutex>;

    // For the call that has the turn, without the mutex.
    template <class Item, class Work> void forEach(const std::vector<Item>& list, Work work) const;
    vx_status validate(bool startsOver);
    vx_status validateNodes(bool looksAtComputed);
    vx_status validateInOrder(bool looksAtComputed);
    bool hasComputedOutputs() const;
    bool hasNewStructure() const;
    bool hasOutdatedNodes() const;
    void dropUnheldVirtuals();
    void prepareVirtuals();
    bool lacksFrame(const Aged& aged) const;
    void ageDelays() noexcept;
    Change takeChange();
    bool catchUp();
    void connect();
    void giveBackReplaced() noexcept;

    // Under the mutex. Those that get the lock open it meanwhile.
    bool isAtRest() const;
    bool isRunning() const;
    bool isUnsettled() const;
    void comeToRest(Phase phase);
    bool noteUnderMutex(Change change) noexcept; // as `note`
    void forgetRunOfCaller();
    std::shared_ptr<Run> runForCaller() const;
    void await(const std::shared_ptr<Run>& run, Lock& lock);
    void settle(Lock& lock);

    void settleIfOver();
    void end() noexcept;

    /// Guards the lists above and all below. It is taken after the lock of the bindings and before that of the runners, and
    /// no function of a program is called under it.
    mutable std::mutex mutex_;
    std::vector<Node*> order_;        // none before one that it waits for; for the call that has the turn, without the mutex
    std::condition_variable settled_; // a run has got its result
    Phase phase_ = Phase::unverified;
    Change change_ = Change::structure;
    bool isNewlyVerified_ = false; // and hasn't run since
    bool wasAccepted_ = false;     // since verify() last started over; for the call that has the turn, without the mutex
    bool wasFrameWhole_ = false;   // in the last run: no delay lacked it
    vx_status status_ = VX_SUCCESS;
    std::shared_ptr<graph::TaskGraph> tasks_;     // the nodes as they were connected; null before, and when verification fails
    std::shared_ptr<Run> run_;                    // the newest one, or null: none yet, or none since a verification failed
    std::vector<std::shared_ptr<Run>> scheduled_; // the newest one of each thread, in their order
    Performance performance_;
};

} // namespace tvk::openvx
