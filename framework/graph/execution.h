// The runs of a verified graph.
#pragma once
#include "framework/graph/node.h"
#include "framework/runtime/graph.h"

namespace tvk::openvx {

/// One run at a time. Each works on the objects that are bound when it starts.
class Execution {
public:
    Execution(graph::JumboRunner& runners, const std::vector<Node*>& nodes);   // throws when no runner may run one of them
    ~Execution();                                                              // waits

    void start();
    vx_status wait();                      // the result of the last run
    bool isRunning() const;
    bool runsCaller() const;               // whether the caller is part of the run, so that it can't wait for its end

private:
    std::vector<Node*> nodes_;
    graph::Graph run_;
};

} // namespace tvk::openvx
