// A graph of kernels and the objects between them.
#pragma once
#include "framework/graph/performance.h"
#include "framework/object/reference.h"
#include <memory>
#include <mutex>
#include <vector>

namespace tvk::graph {
class Graph;
}

namespace tvk::openvx {

struct Delay;
struct Kernel;
struct Node;
struct Parameter;

struct Graph : Reference {
    static constexpr u32 vxType = VX_TYPE_GRAPH;

    explicit Graph(Context* context);
    ~Graph() override;                            // waits for the run

    vx_status getAttribute(vx_enum attribute, void* to, vx_size size) const override;
    bool mayEnd() const override;
    void finish() override;
    void unlink() override;

    /// Null for a kernel that isn't finalized.
    Node* createNode(Kernel& kernel);
    /// Ends the node, or lets it go when a program holds it. Its graph parameters become empty.
    vx_status removeNode(Node& node);

    // One run at a time. While there is one, all but `wait` answer VX_FAILURE, and so does `removeNode`.
    vx_status verify();
    vx_status process();
    vx_status schedule();
    vx_status wait();                             // for the result of the last run

    bool isVerified() const { return isVerified_; }
    /// The next process or schedule verifies again.
    void unverify();

    vx_status addParameter(Parameter* parameter);
    vx_status setParameter(u32 index, Parameter* parameter);
    Parameter* getParameter(u32 index) const;     // null also for one whose node is gone

    /// Ages the delay after each run.
    vx_status ageAutomatically(Delay& delay);

    /// For a parameter that was bound anew. The next run uses the new object. A run in progress still has the old one, so this
    /// gives it back, and then the use of its container. All may be null.
    void rebound(Reference* old, Reference* oldContainer, Reference* now);

    u32 nodeCount() const { return u32(nodes.size()); }
    u32 parameterCount() const { return u32(parameters.size()); }
    vx_enum currentState() const { return state; }
    vx_status status() const { return VX_SUCCESS; }

    std::vector<Reference*> virtuals;             // the objects between its nodes; it has a count of each
    std::vector<Node*> nodes;
    std::vector<Parameter*> parameters;           // of the graph; null where the node is gone
    std::vector<Delay*> delays;                   // that it ages
    std::atomic<vx_enum> state{VX_GRAPH_STATE_UNVERIFIED};
    Performance performance;

private:
    class Turn;
    struct Replaced { Reference *object, *container; };

    vx_status validate();
    std::vector<Node*> connect();
    void start(bool isProcess);
    vx_status settle();

    std::atomic<bool> isVerified_{false};
    std::atomic<bool> isRebound_{false};          // since the nodes were connected
    mutable std::mutex mutex_;                    // guards all below
    std::shared_ptr<graph::Graph> run_;           // of the nodes as they were connected; null before
    bool isTaken_ = false;                        // by a thread that verifies it, starts a run or removes a node
    bool isSettled_ = true;                       // false from the start of a run until its result is known
    bool isProcess_ = false;                      // what started the run
    vx_status result_ = VX_SUCCESS;               // of the last run
    std::vector<Replaced> replaced_;              // what the run may still use, though the parameters have others
};

} // namespace tvk::openvx
