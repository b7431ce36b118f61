#include "framework/graph/parameter.h"
#include "framework/graph/delay.h"
#include "framework/graph/graph.h"
#include "framework/graph/node.h"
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

Parameter::Parameter(Reference& owner, const KernelParameterSpec& spec)
    : Reference(owner.context, vxType), spec(spec), node(as<Node>(&owner))
{
    this->owner = &owner;
}

Parameter::~Parameter()
{
    if (value) bind(nullptr);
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

void Parameter::unlink() { node = nullptr, value = container_ = nullptr; }

vx_reference Parameter::handOut() const
{
    if (value) ++value->count;
    return handleOf(value);
}

vx_status Parameter::bind(Reference* object)
{
    if (object && spec.dataType != VX_TYPE_REFERENCE && object->type != spec.dataType) return VX_ERROR_INVALID_TYPE;
    Reference* const container = object ? outermostContainer(*object) : nullptr;
    if (Delay* delay = as<Delay>(container)) delay->follow(*this, *object);   // may fail, so it comes first
    if (Delay* delay = as<Delay>(container_)) delay->unfollow(*this);
    if (object) hold(*object);
    if (container) use(*container);

    Reference* const oldObject = std::exchange(value, object);
    Reference* const oldContainer = std::exchange(container_, container);
    if (node && node->graph) node->graph->rebound(oldObject, oldContainer, object);
    else {
        if (oldObject) giveBack(*oldObject);
        if (oldContainer) unuse(*oldContainer);
    }
    return VX_SUCCESS;
}

} // namespace tvk::openvx
