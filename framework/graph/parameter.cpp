#include "framework/graph/parameter.h"
#include "framework/context/context.h"
#include "framework/graph/delay.h"
#include "framework/graph/graph.h"
#include "framework/graph/node.h"
#include "platform/lasting.h"
#include <utility>

namespace tvk::openvx {

template <auto field> static constexpr Attribute specAttribute(vx_enum id)
{
    return {id, sizeof(u32), alignof(u32), [](const Reference& object, void* to) {
                std::memcpy(to, &(static_cast<const Parameter&>(object).spec.*field), sizeof(u32));
            }};
}

static constexpr Attribute table[] = {
    specAttribute<&KernelParameterSpec::index>(VX_PARAMETER_INDEX),
    specAttribute<&KernelParameterSpec::direction>(VX_PARAMETER_DIRECTION),
    specAttribute<&KernelParameterSpec::dataType>(VX_PARAMETER_TYPE),
    specAttribute<&KernelParameterSpec::state>(VX_PARAMETER_STATE),
    attribute<&Parameter::handOut>(VX_PARAMETER_REF),
};

std::unique_lock<std::mutex> lockBindings() noexcept
{
    static Lasting<std::mutex> mutex;
    return std::unique_lock(mutex.value);
}

Parameter::Parameter(Reference& owner, const KernelParameterSpec& spec)
    : Reference(owner.context, vxType), spec(spec), node(as<Node>(&owner))
{
    this->owner = &owner;
}

Parameter::~Parameter()
{
    bind(nullptr);
    replaced_.giveBack();
    outdated_.giveBack();
}

std::vector<Parameter*> makeParameters(Reference& owner, std::span<const KernelParameterSpec> specs)
{
    std::vector<std::unique_ptr<Parameter>> made;
    for (const KernelParameterSpec& spec : specs) made.push_back(std::make_unique<Parameter>(owner, spec));
    std::vector<Parameter*> parameters(made.size());
    for (std::size_t i = 0; i < made.size(); ++i) parameters[i] = made[i].release();
    return parameters;
}

vx_status Parameter::getAttribute(vx_enum attribute, void* to, vx_size size) const
{
    return readAttribute(table, *this, attribute, to, size);
}

/// What is of another context stays bound. The destructor gives it back, because that context lives on.
void Parameter::unlink()
{
    const auto lock = lockBindings();
    node = nullptr;
    if (!home_) value = container_ = nullptr; // a delay that is followed forgets this parameter, too
    if (!replaced_.home) replaced_ = {};
    if (!outdated_.home) outdated_ = {};
}

vx_reference Parameter::handOut() const
{
    const auto lock = lockBindings();
    if (value) retain(*value);
    return handleOf(value);
}

// ---- Binding ---------------------------------------------------------------------------------

bool Parameter::Binding::isAlive() const noexcept { return !home || Context::isAlive(home); }

void Parameter::Binding::giveBack() const noexcept
{
    if (!isAlive()) return;
    if (object) openvx::giveBack(*object);
    if (container) unuse(*container);
}

/// Whether a node that was validated with one object also works with the other.
static bool areAlike(const Reference* a, const Reference* b)
{
    if (!a || !b || a->type != b->type) return false;
    const auto *first = dynamic_cast<const DataObject*>(a), *second = dynamic_cast<const DataObject*>(b);
    if (!first || !second) return !first && !second;
    if (first->isVirtual || second->isVirtual) return false;
    MetaFormat firstMeta, secondMeta;
    first->describe(firstMeta);
    second->describe(secondMeta);
    return firstMeta == secondMeta;
}

/// Under the lock: sets the value, and tells the graph. Returns what the caller has to give back.
Parameter::Binding Parameter::replace(Reference* object, Reference* container) noexcept
{
    if (object) hold(*object);
    if (container) use(*container);
    const u64 home = object && object->context != context ? object->context->number() : 0;
    const Binding old{std::exchange(value, object), std::exchange(container_, container), std::exchange(home_, home)};
    if (!node || !node->graph || old.object == object) return old;

    const bool staysValid = node->isInitializing || (old.isAlive() && areAlike(old.object, object));
    const bool isAtWork = node->graph->note(staysValid ? Graph::Change::objects : Graph::Change::structure);
    // A node at work needs the object that it has taken. Others, which were bound and replaced since then, it has never seen.
    const bool isTaken = old.object == node->objects[spec.index];
    const bool isKeptAlready = replaced_.object; // and was bound again in the meantime
    if (!isAtWork || !isTaken || isKeptAlready) return old;
    replaced_ = old;
    return {};
}

struct Unuse {
    void operator()(Reference* object) const noexcept { unuse(*object); }
};
using Used = std::unique_ptr<Reference, Unuse>;

/// Under the lock: uses the outermost container of an object. Another thread may be ending one. That doesn't count any more,
/// and its memory stays until it gets the lock to let the object go.
static Used useContainer(const Reference& object) noexcept
{
    Reference* const container = containerOf(object);
    if (!container) return nullptr;
    if (Used outer = useContainer(*container)) return outer;
    return Used(tryUse(*container) ? container : nullptr);
}

vx_status Parameter::bind(Reference* object)
{
    if (object && spec.dataType != VX_TYPE_REFERENCE && object->type != spec.dataType) return VX_ERROR_INVALID_TYPE;
    // Made and given back without the lock.
    Used container;
    Delay::Parts parts, oldParts;

    auto lock = lockBindings();
    if (object) container = useContainer(*object);
    Delay* const delay = as<Delay>(container.get());
    if (delay) {
        lock.unlock();
        parts = delay->makeParts(*object);
        lock.lock();
        delay->follow(*this, *object, parts); // may fail, so it comes first
    }
    if (followed) oldParts = followed->unfollow(*this);
    followed = delay;
    const Binding old = replace(object, container.get());
    lock.unlock();
    oldParts.clear(); // before the delay, which may end with this parameter
    old.giveBack();
    return VX_SUCCESS;
}

void Parameter::moveOn(Reference& object) noexcept
{
    replace(&object, container_).giveBack(); // ends nothing: the delay has its objects, and this parameter the delay
}

bool Parameter::take(Reference*& taken) noexcept
{
    outdated_ = std::exchange(replaced_, {});
    return std::exchange(taken, value) != value;
}

void Parameter::giveBackOutdated() noexcept { std::exchange(outdated_, {}).giveBack(); }

} // namespace tvk::openvx
