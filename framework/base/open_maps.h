// The parts of an object that a program has mapped.
#pragma once
#include "VX/vx_types.h"
#include <map>
#include <mutex>
#include <optional>

namespace tvk::openvx {

/// Keeps what an open map needs, by the map's number. Nodes that run side by side may map the same object.
template <class Map> class OpenMaps {
public:
    void open(vx_map_id id, Map map)
    {
        std::lock_guard lock(mutex_);
        maps_.insert_or_assign(id, std::move(map));
    }
    /// Nothing for a number that names no open map.
    std::optional<Map> close(vx_map_id id)
    {
        std::lock_guard lock(mutex_);
        auto found = maps_.extract(id);
        return found ? std::optional(std::move(found.mapped())) : std::nullopt;
    }

    /// Works on what is kept for a number, which begins empty, and forgets it when the work returns 0.
    template <class Work> void change(vx_map_id id, Work work)
    {
        std::lock_guard lock(mutex_);
        const auto kept = maps_.try_emplace(id).first;
        if (!work(kept->second)) maps_.erase(kept);
    }

private:
    std::mutex mutex_;
    std::map<vx_map_id, Map> maps_;
};

} // namespace tvk::openvx
