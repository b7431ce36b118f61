// A graph of kernels and the objects between them.
#pragma once
#include "framework/graph/performance.h"
#include "framework/object/reference.h"
#include <memory>
#include <vector>

namespace tvk::openvx {

struct Delay;
struct Kernel;
struct Node;
struct Parameter;
class Execution;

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
    void removeNode(Node& node);

    // All answer VX_FAILURE while the graph runs, but for `wait`.
    vx_status verify();
    vx_status process();
    vx_status schedule();
    vx_status wait();

    bool isVerified() const { return bool(execution_); }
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

    std::vector<Reference*> virtuals;             // the objects between its nodes; it has a count of each
    std::vector<Node*> nodes;
    std::vector<Parameter*> parameters;           // of the graph; null where the node is gone
    std::vector<Delay*> delays;                   // that it ages
    vx_enum state = VX_GRAPH_STATE_UNVERIFIED;
    Performance performance;

private:
    std::unique_ptr<Execution> execution_;        // while it is verified
};

} // namespace tvk::openvx
