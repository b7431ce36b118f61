// What every kernel has to bear: an object without memory, and working memory that is refused. Then it fails, or has the
// same results as ever. The tables of all kernels come through here.
#pragma once
#include "api/frame.h"
#include "framework/data/array.h"
#include "framework/data/image.h"
#include "framework/data/object_array.h"
#include "framework/data/pyramid.h"
#include "framework/data/remap.h"
#include "framework/graph/kernel_record.h"
#include "framework/graph/node.h"
#include "framework/graph/parameter.h"
#include "tests/support/scarce_memory/scarce_memory.h"
#include <functional>
#include <gtest/gtest.h>
#include <utility>

namespace tvk::openvx {

class LackOfMemory {
public:
    using Run = std::function<vx_status()>;

    /// Tries the nodes that `makeNode` adds to a graph, and the function that runs at once on the same objects, if there is
    /// one. The objects stay as they are.
    static void check(vx_context context, const std::function<vx_node(vx_graph)>& makeNode, const Run& runNow = nullptr)
    {
        vx_graph graph = vxCreateGraph(context);
        vx_node made = makeNode(graph);
        EXPECT_EQ(vxVerifyGraph(graph), VX_SUCCESS);
        for (const Node* node : object(graph)->nodes) {
            std::vector<Reference*> bound;
            for (const Parameter* parameter : node->parameters) bound.push_back(parameter->value);
            const auto runAsNode = [&] {
                runNode(*node->kernel->record, modeCpu, Arguments(bound, node->border));
                return VX_SUCCESS;
            };
            const LackOfMemory lack(bound);
            lack.checkRuns("as a node", [&] { return statusOf(runAsNode); });
            if (runNow && object(graph)->nodes.size() == 1) lack.checkAtOnce(*object(context), runNow);
        }
        vxReleaseNode(&made);
        vxReleaseGraph(&graph);
    }

private:
    explicit LackOfMemory(const std::vector<Reference*>& bound)
    {
        for (Reference* object : bound) add(object);
        before_ = contents();
    }

    void checkAtOnce(Context& context, const Run& run) const
    {
        const u64 target = context.immediateTarget;
        context.immediateTarget = graph::runnerCpu;
        checkRuns("at once", run);
        context.immediateTarget = target;
    }

    void checkRuns(const char* road, const Run& run) const
    {
        SCOPED_TRACE(road);
        EXPECT_EQ(run(), VX_SUCCESS);
        const std::vector<u8> right = contents();
        restore();
        const auto isHonest = [&](vx_status status) {
            const bool honest = status != VX_SUCCESS || contents() == right;
            restore();
            return honest;
        };
        for (std::size_t i = 0; i < owners_.size(); ++i)
            EXPECT_TRUE(isHonest(runWithout(*owners_[i], run))) << "success without the memory of object " << i;

        constexpr long mostRequests = 40; // some kernels repeat theirs a thousand times
        bool hasRefused = true;
        for (long granted = 0; hasRefused && granted < mostRequests; ++granted) {
            vx_status status;
            {
                const ScarceMemory memory(granted);
                status = run();
                hasRefused = memory.hasRefused();
            }
            EXPECT_TRUE(isHonest(status)) << "success without request " << granted << " for memory";
        }
    }

    static vx_status runWithout(DataObject& object, const Run& run)
    {
        if (Image* const image = as<Image>(&object)) {
            void* memory[4];
            for (u32 i = 0; i < 4; ++i) memory[i] = image->planes[i].data;
            image->setMemory(nullptr);
            const vx_status status = run();
            image->setMemory(memory);
            return status;
        }
        Remap* const remap = as<Remap>(&object);
        f32* const xs = remap ? std::exchange(remap->xs, nullptr) : nullptr;
        f32* const ys = remap ? std::exchange(remap->ys, nullptr) : nullptr;
        const std::size_t size = object.storage.size();
        object.storage.park();
        const vx_status status = run();
        object.storage.allocate({size}); // the same memory again
        if (remap) {
            remap->xs = xs;
            remap->ys = ys;
        }
        return status;
    }

    // ---- Contents ----------------------------------------------------------------------------

    template <class T> void addValue(T& value) { pieces_.emplace_back(reinterpret_cast<u8*>(&value), sizeof value); }

    void add(Reference* object)
    {
        if (const auto* pyramid = as<Pyramid>(object)) {
            for (Image* level : pyramid->levelImages) add(level);
        } else if (const auto* objects = as<ObjectArray>(object)) {
            for (Reference* item : objects->items) add(item);
        } else if (auto* scalar = as<Scalar>(object)) {
            addValue(scalar->bits);
        } else if (auto* image = as<Image>(object)) {
            owners_.push_back(image);
            for (const ImagePlane& plane : image->planes)
                for (u32 y = 0; y < plane.height; ++y) pieces_.emplace_back(plane.at(0, y), plane.width * plane.strideX);
        } else if (auto* data = dynamic_cast<DataObject*>(object); data && data->storage.data()) {
            owners_.push_back(data);
            pieces_.emplace_back(data->storage.begin(), data->storage.end());
            if (auto* array = as<Array>(data)) addValue(array->itemCount);
        }
    }

    std::vector<u8> contents() const
    {
        std::vector<u8> all;
        for (const std::span<u8> piece : pieces_) all.insert(all.end(), piece.begin(), piece.end());
        return all;
    }

    void restore() const
    {
        const u8* from = before_.data();
        for (const std::span<u8> piece : pieces_) {
            std::copy_n(from, piece.size(), piece.begin());
            from += piece.size();
        }
    }

    std::vector<DataObject*> owners_;   // of memory
    std::vector<std::span<u8>> pieces_; // all that a kernel may change
    std::vector<u8> before_;
};

} // namespace tvk::openvx
