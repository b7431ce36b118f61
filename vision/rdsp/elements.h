// How a row of functions.def becomes code. Take this one:
//
//     OFFLOAD(47, Row<ZEL_API_BitwiseNotu8>, zelBitwiseNotu8, IMAGE(u8, src), TO(u8, dst), returns(zelStatus))
//
// It says that method 47 of the DSP module does the work of a row of the function tables (vision/core/rows.def). The words in
// capitals are short for several elements (shapes.h). Written out, there is an element for each argument:
//
//     in(u8, src, image<u8>(srcStride, width, height))       the DSP reads so many bytes (counts.h)
//     value(u32, width), value(u32, height)
//     stride(srcStride, width)                               a stride of 0 stands for `width`
//     inOut(u8, dst, image<u8>(dstStride, width, height))    it writes so many, and the gaps between the rows have to survive
//     stride(dstStride, width)
//     returns(zelStatus)
//
// An element is not code yet. functions.cpp puts one of five prefixes before it, which makes it one of the macros below:
// in(u8, src, n) becomes TAKE_in(u8, src, n), and that is `, const u8* src`. So the row gives three layers of functions:
//
// 1. The entries, which the function tables hold. zelBitwiseNotu8Q takes the channel of the default domain;
//    zelBitwiseNotu8Qa, ...Qc and ...Qm take those of the ADSP, CDSP and MDSP.
//
//        zelStatus zelBitwiseNotu8Q(const u8* src, u32 width, u32 height, u32 srcStride, u8* dst, u32 dstStride)      TAKE_
//
// 2. The wrapper zelBitwiseNotu8Q_abstractionLayer has the channel's handle and the same parameters. It counts the elements of
//    the arrays and calls the client function, again after a restart of the DSP. If that fails, the CPU works (offload.h).
//
//        zelvidsp_zelBitwiseNotu8Q(handle, src, countOf(src, ...), width, height, srcStride ? srcStride : width, ...) PASS_
//        onCpu<Row<ZEL_API_BitwiseNotu8>>()(src, width, height, srcStride ? srcStride : width, dst, ...)              NAME_
//
// 3. The client function makes one remote call (remote_call.h).
//
//        s32 zelvidsp_zelBitwiseNotu8Q(u64 handle, const u8* src, s32 srcCount, u32 width, ..., zelStatus* returned)  STUB_
//        call(handle, 47, {pass<elements, in>(src, srcCount), pass<value, in>(&width), ...})                          SEND_
//
// Three buffers travel to the DSP: the words {47, srcCount, width, height, srcStride, dstCount, dstCount, dstStride}, src and
// dst. Two come back: the status and dst. The order of the elements is thus the module's, and cannot be changed.
//
// These are all the elements. A new one needs the five macros here, and READ_ in tests/support/fake_dsp_rows.cpp.
//
//   value(T, x)          a scalar                        in(T, x, n)         n elements that the DSP reads
//   stride(x, packed)    a row pitch in bytes;           out(T, x, n)        ... writes
//                        0 stands for packed rows        inOut(T, x, n)      ... gets as they are, but only writes
//   record(T, x)         a value that the client         changed(T, x, n)    ... reads, and then writes
//                        function takes by address       work(T, x, n)       as in, but the CPU may write
//   result(T, x)         a value that comes back         own(T, x, n)        memory of the wrapper's for the DSP, x for the CPU
//   update(T, x)         ... and is also read            again(T, x, of, n)  n elements of an output, sent once more
//   returns(T)           the function's own result       back(T, x, of, n)   n elements of an input, which the DSP writes anew
//   extra(T, x, e)       e, for the DSP only             inAs(T, U, x, n)    a U that the DSP reads as n T
//   kept(T, x)           for the CPU only                inOutAs(T, U, x, n) ... gets and writes
//   object(x)            an object that both sides have  masked(T, x, n)     inOut, but changed if there is a `mask`
//   found(T, x, most)    a result that is at most `most` holds(condition)    what has to be true of the answer (answers.h)
//
//   corrs(x)                    a set of point pairs     levels(L, x, n)          n levels, L records, that the DSP reads
//   vectors(T, x, length, n)    n vectors anywhere       levelsOf(i, s, L, x, n)  ... the image i of stride s is the first
//   starts(x, points, n, size)  where n contours begin   newLevels(T, L, x, n)    ... that the DSP writes
//
// When a call fails, the DSP may have written already, and the next attempt has to start from the caller's input. So the
// element for memory that a function writes depends on what it reads there:
//
//   inOut      nothing: the result is the same whatever was there
//   changed    what it changes; call() keeps a copy until the DSP has succeeded (remote_call.h)
//   masked     the pixels that the mask leaves out; so it is the one or the other of these two
//   work       what it changes on the CPU; the DSP has a copy of its own, and writes nothing back
//
// No compiler notices a wrong one. So each family of functions that change memory has a line in a test where calls fail:
// EveryAttemptStartsFromTheCallersInput, in tests/vision/rdsp/dsp_offload_test.cpp.
//
// A row of methods.def gives only a client function, and leaves the counts to its callers: in(T, x), and listIn(T, x) and
// listOut(T, x) for records. listAgain(T, x) sends the records of an output once more.
#pragma once

// Every expansion begins with a comma, so that an element may also expand to nothing.

// A parameter of the client function zelvidsp_<function>Q, which takes counts ...
#define STUB_value(T, x) , T x
#define STUB_stride(x, packed) , u32 x
#define STUB_in(T, x, ...) , const T *x, s32 x##Count
#define STUB_out(T, x, ...) , T *x, s32 x##Count
#define STUB_inOut STUB_out
#define STUB_changed STUB_out
#define STUB_masked STUB_out
#define STUB_work STUB_in
#define STUB_own STUB_out
#define STUB_again(T, x, of, n) , const T *x, s32 x##Count
#define STUB_back(T, x, of, n) , T *x, s32 x##Count
#define STUB_inAs(T, U, x, n) , const T *x, s32 x##Count
#define STUB_inOutAs(T, U, x, n) , T *x, s32 x##Count
#define STUB_record(T, x) , const T* x
#define STUB_result(T, x) , T* x
#define STUB_update STUB_result
#define STUB_returns(T) , T* returned
#define STUB_extra(T, x, e) , T x
#define STUB_kept(T, x)
#define STUB_found(T, x, most) STUB_result(T, x)
#define STUB_holds(...)
#define STUB_object(x) , u32 x
#define STUB_listIn(T, x) , const T *x, s32 x##Count
#define STUB_listAgain STUB_listIn
#define STUB_listOut(T, x) , T *x, s32 x##Count
#define STUB_corrs(x) STUB_listIn(CorrespondenceSet, x)
#define STUB_vectors(T, x, length, n) STUB_listIn(Vector<T>, x)
#define STUB_starts(x, points, n, size) STUB_in(u32, x)
#define STUB_levels(L, x, n) STUB_listIn(PyramidLevel, x)
#define STUB_levelsOf(i, s, L, x, n) STUB_listIn(PyramidLevel, x)
#define STUB_newLevels(T, L, x, n) STUB_listOut(PyramidLevel, x)

// ... and what becomes of it in the remote call.
#define SEND_AS(form, direction, ...) , zel::dsp::pass<zel::dsp::form, zel::dsp::direction>(__VA_ARGS__)
#define SEND_value(T, x) SEND_AS(value, in, &x)
#define SEND_stride(x, packed) SEND_AS(value, in, &x)
#define SEND_in(T, x, ...) SEND_AS(elements, in, x, x##Count)
#define SEND_out(T, x, ...) SEND_AS(elements, out, x, x##Count)
#define SEND_inOut(T, x, ...) SEND_AS(elements, overwritten, x, x##Count)
#define SEND_changed(T, x, n) SEND_AS(elements, inOut, x, x##Count)
#define SEND_masked(T, x, n) , (mask ? pass<elements, inOut, T> : pass<elements, overwritten, T>)(x, x##Count)
#define SEND_work SEND_in
#define SEND_own SEND_inOut
#define SEND_again(T, x, of, n) SEND_AS(elements, inUnread, x, x##Count)
#define SEND_back(T, x, of, n) SEND_AS(elements, out, x, x##Count)
#define SEND_inAs(T, U, x, n) SEND_AS(elements, in, x, x##Count)
#define SEND_inOutAs(T, U, x, n) SEND_AS(elements, overwritten, x, x##Count)
#define SEND_record(T, x) SEND_AS(value, in, x)
#define SEND_result(T, x) SEND_AS(value, out, x)
#define SEND_update(T, x) SEND_AS(value, inOut, x)
#define SEND_returns(T) SEND_AS(formOfResult<T>, out, returned)
#define SEND_extra(T, x, e) SEND_AS(value, in, &x)
#define SEND_kept(T, x)
#define SEND_found(T, x, most) SEND_result(T, x) SEND_holds(zel::dsp::isAtMost(x, most))
#define SEND_holds(...) , zel::dsp::require([&] { return __VA_ARGS__; })
#define SEND_object(x) SEND_AS(object, in, &x)
#define SEND_listIn(T, x) SEND_AS(records, in, x, x##Count)
#define SEND_listAgain(T, x) SEND_AS(records, inUnread, x, x##Count)
#define SEND_listOut(T, x) SEND_AS(records, out, x, x##Count)
#define SEND_corrs(x) SEND_listIn(CorrespondenceSet, x)
#define SEND_vectors(T, x, length, n) SEND_listIn(Vector<T>, x)
#define SEND_starts(x, points, n, size) SEND_in(u32, x)
#define SEND_levels(L, x, n) SEND_listIn(PyramidLevel, x)
#define SEND_levelsOf(i, s, L, x, n) SEND_listIn(PyramidLevel, x)
#define SEND_newLevels(T, L, x, n) SEND_listOut(PyramidLevel, x)

// A parameter of the vision function ...
#define TAKE_value(T, x) , T x
#define TAKE_stride(x, packed) , u32 x
#define TAKE_in(T, x, n) , const T* x
#define TAKE_out(T, x, n) , T* x
#define TAKE_inOut TAKE_out
#define TAKE_changed TAKE_out
#define TAKE_masked TAKE_out
#define TAKE_work TAKE_out
#define TAKE_own TAKE_out
#define TAKE_again(T, x, of, n)
#define TAKE_back(T, x, of, n)
#define TAKE_inAs(T, U, x, n) , const U* x
#define TAKE_inOutAs(T, U, x, n) , U* x
#define TAKE_record TAKE_value
#define TAKE_result(T, x) , T* x
#define TAKE_update TAKE_result
#define TAKE_returns(T)
#define TAKE_extra(T, x, e)
#define TAKE_kept(T, x) , T x
#define TAKE_found(T, x, most) , T* x
#define TAKE_holds(...)
#define TAKE_object(x) , void* x
#define TAKE_corrs(x) , const zelPointCorrespondenceSet* x
#define TAKE_vectors(T, x, length, n) , const T* const* x
#define TAKE_starts(x, points, n, size) , u32* const* x
#define TAKE_levels(L, x, n) , const L* x
#define TAKE_levelsOf(i, s, L, x, n) , const L* x
#define TAKE_newLevels(T, L, x, n) , L* x

// ... what the wrapper makes of it for the client function ...
#define PASS_value(T, x) , x
#define PASS_stride(x, packed) , x ? x : packed
#define PASS_in(T, x, n) , x, countOf(x, n)
#define PASS_out PASS_in
#define PASS_inOut PASS_in
#define PASS_changed PASS_in
#define PASS_masked PASS_in
#define PASS_work PASS_in
#define PASS_own(T, x, n) , Scratch<T>(std::max(countOf(n), 0)).data(), countOf(n)
#define PASS_again(T, x, of, n) , of, countOf(of, n)
#define PASS_back PASS_again
#define PASS_inAs(T, U, x, n) , reinterpret_cast<const T*>(x), countOf(x, n)
#define PASS_inOutAs(T, U, x, n) , static_cast<T*>(x), countOf(x, n)
#define PASS_record(T, x) , &x
#define PASS_result(T, x) , x
#define PASS_update PASS_result
#define PASS_returns(T) , returned
#define PASS_extra(T, x, e) , e
#define PASS_kept(T, x)
#define PASS_found(T, x, most) , x
#define PASS_holds(...)
#define PASS_object(x) , objects.numberOf(x, handle)
#define PASS_corrs(x) , std::array{describe(*x)}.data(), 1
#define PASS_vectors(T, x, length, n) , Vectors<T>(x, length, n).records, Vectors<T>::count(n)
#define PASS_starts(x, points, n, size) , Starts(x, points, n).indexes.data(), Starts::count(x, points, n, size)
#define PASS_levels(L, x, n) , Levels(x, n, sizeof(u8)).records, Levels::count(n)
#define PASS_levelsOf(i, s, L, x, n) , Levels(x, n, {const_cast<u8*>(i), width, height, s}).records, Levels::count(n ? n : -1)
#define PASS_newLevels(T, L, x, n) , invalidated(handle, Levels(x, n, sizeof(T)), n), Levels::count(n)

// ... and what the CPU gets.
#define NAME_value(T, x) , x
#define NAME_stride(x, packed) , x ? x : packed
#define NAME_in(T, x, n) , x
#define NAME_out NAME_in
#define NAME_inOut NAME_in
#define NAME_changed NAME_in
#define NAME_masked NAME_in
#define NAME_work NAME_in
#define NAME_own NAME_in
#define NAME_again(T, x, of, n)
#define NAME_back(T, x, of, n)
#define NAME_inAs(T, U, x, n) , x
#define NAME_inOutAs NAME_inAs
#define NAME_record NAME_value
#define NAME_result(T, x) , x
#define NAME_update NAME_result
#define NAME_returns(T)
#define NAME_extra(T, x, e)
#define NAME_kept(T, x) , x
#define NAME_found(T, x, most) , x
#define NAME_holds(...)
#define NAME_object(x) , x
#define NAME_corrs(x) , x
#define NAME_vectors(T, x, length, n) , x
#define NAME_starts(x, points, n, size) , x
#define NAME_levels(L, x, n) , x
#define NAME_levelsOf(i, s, L, x, n) , x
#define NAME_newLevels(T, L, x, n) , x

// prefix##element for every element of a row. A macro cannot call itself, so each step leaves the next one unexpanded, and the
// text is scanned again and again: often enough for 27 elements.
#define EACH_ELEMENT(prefix, ...) __VA_OPT__(ELEMENTS_SCAN27(ELEMENTS_STEP(prefix, __VA_ARGS__)))
#define ELEMENTS_STEP(prefix, element, ...) prefix##element __VA_OPT__(ELEMENTS_NEXT ELEMENTS_LATER()()(prefix, __VA_ARGS__))
#define ELEMENTS_NEXT() ELEMENTS_STEP
#define ELEMENTS_LATER()
#define ELEMENTS_SCAN27(...) ELEMENTS_SCAN9(ELEMENTS_SCAN9(ELEMENTS_SCAN9(__VA_ARGS__)))
#define ELEMENTS_SCAN9(...) ELEMENTS_SCAN3(ELEMENTS_SCAN3(ELEMENTS_SCAN3(__VA_ARGS__)))
#define ELEMENTS_SCAN3(...) ELEMENTS_SCAN1(ELEMENTS_SCAN1(ELEMENTS_SCAN1(__VA_ARGS__)))
#define ELEMENTS_SCAN1(...) __VA_ARGS__

// The same as a list without the leading comma.
#define ELEMENT_LIST(...) ELEMENTS_EXPANDED(EACH_ELEMENT(__VA_ARGS__))
#define ELEMENTS_EXPANDED(...) ELEMENTS_AFTER_COMMA(__VA_ARGS__)
#define ELEMENTS_AFTER_COMMA(nothing, ...) __VA_ARGS__
