// The memory of objects to which programs have got pointers, by maps and accesses. An access copies into the memory that the
// program's pointer names. But a pointer that another object has given is only used again, and its memory must not change.
#pragma once
#include "platform/types.h"

namespace tvk::openvx {

class Buffer;

/// Notes that a program has got a pointer into this memory of an object. The object's storage stands for the object; its memory
/// may also be the program's own.
void lend(const Buffer& object, const u8* begin, const u8* end);
/// Notes that the program has ended a map or an access. `isOfProgram` still knows the pointer.
void endLoan(const Buffer& object) noexcept;
/// Whether a map or an access is open.
bool hasOpenLoan(const Buffer& object) noexcept;
/// Forgets what an object has lent, because it ends or gets other memory.
void takeBack(const Buffer& object) noexcept;
/// Whether the pointer that comes with an access names memory of the program. Otherwise the program gets the object's own: the
/// pointer is null, or lies in memory that an object has lent and still has. That is mostly the object of the access, so its
/// loans are looked at first: there may be thousands of others.
bool isOfProgram(const void* pointer, const Buffer& object) noexcept;

} // namespace tvk::openvx
