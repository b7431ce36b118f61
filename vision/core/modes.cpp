#include "vision/core/modes.h"
#include "platform/lasting.h"
#include "vision/core/companion.h"
#include "vision/core/hardware.h"
#include "vision/core/log.h"
#include "vision/core/special_modes.h"
#include "vision/core/word.h"
#include "zel/zel_rows.h"
#include <mutex>
#include <utility>

using namespace zel::core;

/// Held while the tables change. The companion library may change the mode itself when it is asked for its functions.
static Lasting<std::recursive_mutex> building;

static ZEL_FUNC_MANAGER manager = {zelImplTable,         rowCount, zelFuncTable, zelInternalImplTable, internalRowCount,
                                   zelInternalFuncTable, slotCount};

/// Puts the library's own implementations into the slots. They stay there, except in the slot for remote functions.
static void fillSlots()
{
    static bool filled = false;
    if (std::exchange(filled, true)) return uVTable(zelFuncTable, zelInternalFuncTable, ZEL_IMPL_RDSP);
    for (u32 slot = ZEL_IMPL_CPU; slot <= ZEL_IMPL_GPU; ++slot) uCTable(zelFuncTable, zelInternalFuncTable, slot);
    for (u32 slot = ZEL_IMPL_SIMDU; slot <= ZEL_IMPL_GPU; ++slot) uVTable(zelFuncTable, zelInternalFuncTable, slot);
}

void zelSetHWFlag(u32 check)
{
    store(HW_constraint_checks_enable, check);
    store(Dsx_constraint_checks_enable, check);
}

s32 zelSetOperationMode_internal(zelOperationMode mode)
{
    const std::lock_guard lock(building.value);
    zelSetHWFlag(1);
    store(nZelAvailableProc, zelAvailableProcessors());
    fillSlots();
    zelTableHWInitRemote(manager, mode);

    uCHelper();
    for (u32& slot : zelImplTable) store(slot, ZEL_IMPL_CPU);
    for (u32& slot : zelInternalImplTable) store(slot, ZEL_IMPL_CPU);
    if (mode == portableMode || (mode > ZELVI_OP_CPU_PERFORMANCE && !(mode & specialModeBit))) return 0;

    uVHelper();
    uVIndex(zelImplTable, zelInternalImplTable);
    switch (u32{mode}) {
    case uncheckedDspMode:
    case otherUncheckedDspMode:
        zelSetHWFlag(0); // every call goes to the DSP
        [[fallthrough]];
    case ZELVI_OP_LOW_POWER:
    case ZELVI_OP_PERFORMANCE:
    case ZELVI_OP_CPU_OFFLOAD: uR(mode, ZEL_IMPL_RDSP); return 0;
    case gpuMode: uR(mode, ZEL_IMPL_GPU); return 0;
    case ZELVI_OP_CPU_PERFORMANCE:
    case simdMode:
    case otherSimdMode: return 0;
    default: return -1;
    }
}

s32 zelSetOperationMode(zelOperationMode mode)
{
    const std::lock_guard lock(building.value);
    for (u32& kinds : zelIsPresentImpl) store(kinds, kinds | 1 << ZEL_IMPL_EXT_CPU);
    if (mode != portableMode && zel_check_only_cpu()) {
        ZEL_LOG(ERROR, "%s\n", "DSP and GPU not present. Setting ZELVI mode to ZELVI_OP_CPU_PERFORMANCE.");
        mode = ZELVI_OP_CPU_PERFORMANCE;
    }
    store(mode_globalVar, mode);
    return zelSetOperationMode_internal(mode);
}

void zel::core::restoreOperationMode()
{
    const std::lock_guard lock(building.value);
    zelSetOperationMode_internal(zelOperationMode(mode_globalVar));
}

// ---- The choice for one function -------------------------------------------------------------

static bool exists(ZEL_IMPL_ext kind)
{
    if (kind <= ZEL_IMPL_EXT_GPU) return true;
    ZEL_LOG(DEBUG, "%s\n", "implementation does not exist\n");
    return false;
}

s32 GetApiToCore(ZEL_API_enum function, ZEL_IMPL_ext kind)
{
    return exists(kind) && function < rowCount && word(zelIsPresentImpl[function]) >> kind & 1;
}

void zelSetFunctionApiToCore(ZEL_API_enum function, ZEL_IMPL_ext kind)
{
    ZEL_LOG(DEBUG, "%s\n", "indise zelSetFunctionApiToCore\n");
    if (GetApiToCore(function, kind)) store(zelImplTable[function], kind);
    else ZEL_LOG(DEBUG, "%s\n", "IMPLEMENTATION UNSUPPORTED\n");
}

s32 SetPreferredApiToCore(ZEL_API_enum function, ZEL_FUNC_MANAGER* manager, ZEL_IMPL_ext kind)
{
    if (exists(kind) && manager && function < manager->numFunctions) store(manager->implTable[function], kind);
    return 0;
}
