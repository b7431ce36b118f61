/* Contexts, data objects, kernels and graphs. The functions that add ready nodes to a graph are in vx_nodes.h, those that run
   a kernel at once in vxu.h.

   Handles. A null handle or one of another type gives VX_ERROR_INVALID_REFERENCE. Functions that look up an object return null
   when they find none.

   Creators return an object that the caller releases. When they fail, the handle is an error object: vxGetStatus tells why.
   A null handle comes only from a bad context, graph or parent image and where a comment says so.

   Releasing gives one reference back and sets the caller's handle to null. What a node or a graph still uses lives on.

   Virtual objects belong to a graph, which gives them memory when it needs it. A program passes them from node to node. Their
   contents are for kernels, also the program's own. They end with the graph, or with the last call that still works on them
   then. They stay if another graph uses them, or a map or an access is open.

   Queries take the size that vx_types.h states for the attribute.

   Copies read the object with VX_READ_ONLY and write it with VX_WRITE_ONLY. Memory types and map flags are not looked at.

   Threads. Several threads may call any functions at once, also on the same context, graph or delay. A graph runs only once at
   a time, though: see vxVerifyGraph. The program has to see to this:
   - Each thread that uses an object has a reference of its own, or knows that another one stays. vxRemoveKernel and
     vxReleaseContext end the references of all threads. Handles without a reference are good as long as what they come from.
   - Nobody writes the contents or an attribute of an object while another thread uses it. A running graph reads the inputs of
     its nodes and writes their outputs; functions of vxu.h do so until they return.
   - No other thread looks at a virtual object while its graph is verified or runs: its memory may grow, and a node may be
     writing it.
   - One thread adds the parameters of a kernel and finalizes it, before others use it.
   - A child made by fork() makes a context of its own. It can neither use nor release those of its parent.
   Kernels, validators and callbacks of the program are called by any thread, the library's own among them, and those of
   different nodes at the same time. They may call the functions here, too. */
#ifndef VX_API_H
#define VX_API_H

#include <VX/vx_types.h>

/* ---- Contexts ----------------------------------------------------------------------------- */

/* Null when it fails. The threads that will run its graphs take over the priority and the processors of the calling thread. So
   a context that is made in a background thread has slow graphs for as long as it lives. */
VX_API vx_context vxCreateContext(void);
/* Releases everything that was made from the context, whoever still holds handles to it. First it waits for the graphs that
   run, or that other threads verify. A kernel or node callback gets VX_FAILURE. From a validator, initializer or deinitializer
   the release is made when the call returns that led there. */
VX_API vx_status vxReleaseContext(vx_context* context);
/* Without a reference for the caller. */
VX_API vx_context vxGetContext(vx_reference reference);
VX_API vx_status vxQueryContext(vx_context context, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxSetContextAttribute(vx_context context, vx_enum attribute, const void* ptr, vx_size size);

/* Where the functions of vxu.h run: with VX_TARGET_STRING "cpu", "dsp", "gpu" or "ref", the portable code. VX_TARGET_ANY and
   unknown names let the library choose. */
VX_API vx_status vxSetImmediateModeTarget(vx_context context, vx_enum target_enum, const char* target_string);
/* Switches the log callback of the reference's context on or off. Times are always measured. */
VX_API vx_status vxDirective(vx_reference reference, vx_enum directive);
/* A type for array items of this many bytes, or VX_TYPE_INVALID. */
VX_API vx_enum vxRegisterUserStruct(vx_context context, vx_size size);
VX_API vx_status vxAllocateUserKernelId(vx_context context, vx_enum* pKernelEnumId);
VX_API vx_status vxAllocateUserKernelLibraryId(vx_context context, vx_enum* pLibraryId);

/* One callback for each context; null removes it. It gets what vxAddLogEntry writes. The library's own errors go to the
   standard error stream and the device's log. One that is not reentrant is called by one thread at a time. */
VX_API void vxRegisterLogCallback(vx_context context, vx_log_callback_f callback, vx_bool reentrant);
/* The message is a format as of printf. The callback gets at most VX_MAX_LOG_MESSAGE_LEN - 1 characters. */
VX_API void vxAddLogEntry(vx_reference reference, vx_status status, const char* message, ...);

/* ---- References --------------------------------------------------------------------------- */

/* VX_SUCCESS for an object, the reason for an error object, VX_ERROR_NO_RESOURCES for null. */
VX_API vx_status vxGetStatus(vx_reference reference);
VX_API vx_status vxQueryReference(vx_reference reference, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxRetainReference(vx_reference reference);
VX_API vx_status vxReleaseReference(vx_reference* reference);
/* The name is copied. */
VX_API vx_status vxSetReferenceName(vx_reference reference, const vx_char* name);

/* ---- Scalars ------------------------------------------------------------------------------ */

/* Null instead of a value stands for zero. */
VX_API vx_scalar vxCreateScalar(vx_context context, vx_enum data_type, const void* ptr);
VX_API vx_status vxReleaseScalar(vx_scalar* scalar);
VX_API vx_status vxQueryScalar(vx_scalar scalar, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxCopyScalar(vx_scalar scalar, void* user_ptr, vx_enum usage, vx_enum user_mem_type);
VX_API vx_status vxReadScalarValue(vx_scalar scalar, void* ptr);
/* These two copy out of the scalar and into it. The memory has to be aligned for the type. */
VX_API vx_status vxAccessScalarValue(vx_scalar scalar, void* ptr);
VX_API vx_status vxCommitScalarValue(vx_scalar scalar, void* ptr);

/* ---- Images ------------------------------------------------------------------------------- */

VX_API vx_image vxCreateImage(vx_context context, vx_uint32 width, vx_uint32 height, vx_df_image color);
/* Sizes of 0 and VX_DF_IMAGE_VIRT leave the rest to the node that writes the image. */
VX_API vx_image vxCreateVirtualImage(vx_graph graph, vx_uint32 width, vx_uint32 height, vx_df_image color);
VX_API vx_image vxCreateUniformImage(vx_context context, vx_uint32 width, vx_uint32 height, vx_df_image color,
                                     const vx_pixel_value_t* value);
/* An image in the caller's memory: one addressing record and one pointer for each plane. Only the strides count, and dim_x and
   dim_y of the first record. The rest may be 0, but a scale_x or scale_y above VX_SCALE_UNITY is refused. Most kernels refuse
   rows that run upwards, and gaps between the pixels of a row; vxCopyNode takes both, vxColorConvertNode the gaps. The memory
   stays the caller's and has to outlive the image, or be taken back with vxSwapImageHandle. */
VX_API vx_image vxCreateImageFromHandle(vx_context context, vx_df_image color, const vx_imagepatch_addressing_t addrs[],
                                        void* const ptrs[], vx_enum memory_type);
/* These two show a part of another image and share its memory. Null when they fail. A region keeps the colour space that the
   image has now. The channel has to be a plane of its own: Y of NV12 and NV21, or any of IYUV and YUV4. vxChannelExtractNode
   copies the others. */
VX_API vx_image vxCreateImageFromROI(vx_image img, const vx_rectangle_t* rect);
VX_API vx_image vxCreateImageFromChannel(vx_image img, vx_enum channel);
VX_API vx_status vxReleaseImage(vx_image* image);
VX_API vx_status vxQueryImage(vx_image image, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxSetImageAttribute(vx_image image, vx_enum attribute, const void* ptr, vx_size size);
VX_API vx_status vxSetImagePixelValues(vx_image image, const vx_pixel_value_t* pixel_value);

/* Rectangles are in pixels of the image, also for planes with fewer samples; they have to lie on the samples' grid. */

/* Of user_addr only the strides count. They decide where the pixels lie in the caller's memory, and may be negative. */
VX_API vx_status vxCopyImagePatch(vx_image image, const vx_rectangle_t* image_rect, vx_uint32 image_plane_index,
                                  const vx_imagepatch_addressing_t* user_addr, void* user_ptr, vx_enum usage,
                                  vx_enum user_mem_type);
/* Gives the image's own memory, from the first pixel of the patch on. Rows lie addr->stride_y bytes apart, which may be more
   than they are long. Unmapping adds the patch to the valid region, unless it was mapped with VX_READ_ONLY. */
VX_API vx_status vxMapImagePatch(vx_image image, const vx_rectangle_t* rect, vx_uint32 plane_index, vx_map_id* map_id,
                                 vx_imagepatch_addressing_t* addr, void** ptr, vx_enum usage, vx_enum mem_type,
                                 vx_uint32 flags);
VX_API vx_status vxUnmapImagePatch(vx_image image, vx_map_id map_id);
/* The same without a number to keep. All accesses, also those of other objects, copy when *ptr names memory of the caller; here
   that is a packed copy of the first channel. It is for reading: committing stores nothing, vxCopyImagePatch does. A pointer
   that a map or an access has given counts as null while its object has that memory. */
VX_API vx_status vxAccessImagePatch(vx_image image, const vx_rectangle_t* rect, vx_uint32 plane_index,
                                    vx_imagepatch_addressing_t* addr, void** ptr, vx_enum usage);
VX_API vx_status vxCommitImagePatch(vx_image image, const vx_rectangle_t* rect, vx_uint32 plane_index,
                                    const vx_imagepatch_addressing_t* addr, const void* ptr);
/* The address of a pixel in a mapped patch; coordinates count from the patch's corner. The first takes the pixel's number,
   row by row. */
VX_API void* vxFormatImagePatchAddress1d(void* ptr, vx_uint32 index, const vx_imagepatch_addressing_t* addr);
VX_API void* vxFormatImagePatchAddress2d(void* ptr, vx_uint32 x, vx_uint32 y, const vx_imagepatch_addressing_t* addr);
/* In bytes, without gaps between the rows. */
VX_API vx_size vxComputeImagePatchSize(vx_image image, const vx_rectangle_t* rect, vx_uint32 plane_index);
/* Gives an image other memory, one pointer for each plane, and hands back the old pointers. Either array may be null; without
   new pointers the image has no memory until the next swap. The library frees nothing. Graphs stay verified. */
VX_API vx_status vxSwapImageHandle(vx_image image, void* const new_ptrs[], void* prev_ptrs[], vx_size num_planes);
/* The part of an image whose pixels mean something: at first the whole image. Histograms and vxMeanStdDevNode count only this
   part. The first rectangle that is set replaces it, unless vxCreateUniformImage or a map has written pixels before; later ones
   are added. */
VX_API vx_status vxGetValidRegionImage(vx_image image, vx_rectangle_t* rect);
VX_API vx_status vxSetImageValidRectangle(vx_image image, const vx_rectangle_t* rect);

/* ---- Pyramids ----------------------------------------------------------------------------- */

/* Level 0 has the size given. Each next one is smaller by the scale: VX_SCALE_PYRAMID_HALF or VX_SCALE_PYRAMID_ORB. Sizes
   are rounded up. The format is U8 or S16. */
VX_API vx_pyramid vxCreatePyramid(vx_context context, vx_size levels, vx_float32 scale, vx_uint32 width, vx_uint32 height,
                                  vx_df_image format);
VX_API vx_pyramid vxCreateVirtualPyramid(vx_graph graph, vx_size levels, vx_float32 scale, vx_uint32 width, vx_uint32 height,
                                         vx_df_image format);
VX_API vx_status vxReleasePyramid(vx_pyramid* pyr);
VX_API vx_status vxQueryPyramid(vx_pyramid pyr, vx_enum attribute, void* ptr, vx_size size);
/* The caller releases the level. A virtual pyramid has none until its graph has been verified. */
VX_API vx_image vxGetPyramidLevel(vx_pyramid pyr, vx_uint32 index);

/* ---- Arrays ------------------------------------------------------------------------------- */

/* Ranges begin with an item and end before one. They hold only items that the array has, whatever its capacity: a new one has
   none. An empty range gives VX_ERROR_INVALID_PARAMETERS, so ask for VX_ARRAY_NUMITEMS first. Strides are in bytes. */

VX_API vx_array vxCreateArray(vx_context context, vx_enum item_type, vx_size capacity);
VX_API vx_array vxCreateVirtualArray(vx_graph graph, vx_enum item_type, vx_size capacity);
VX_API vx_status vxReleaseArray(vx_array* arr);
VX_API vx_status vxQueryArray(vx_array arr, vx_enum attribute, void* ptr, vx_size size);
/* Adds all items, or none when there is no room for all. Here a stride of 0 stands for packed items. */
VX_API vx_status vxAddArrayItems(vx_array arr, vx_size count, const void* ptr, vx_size stride);
VX_API vx_status vxTruncateArray(vx_array arr, vx_size new_num_items);
VX_API vx_status vxCopyArrayRange(vx_array array, vx_size range_start, vx_size range_end, vx_size user_stride, void* user_ptr,
                                  vx_enum usage, vx_enum user_mem_type);
/* Gives the array's own memory. */
VX_API vx_status vxMapArrayRange(vx_array array, vx_size range_start, vx_size range_end, vx_map_id* map_id, vx_size* stride,
                                 void** ptr, vx_enum usage, vx_enum mem_type, vx_uint32 flags);
VX_API vx_status vxUnmapArrayRange(vx_array array, vx_map_id map_id);
/* With *ptr null the array's own memory; otherwise a copy at *ptr, with the items *stride bytes apart. */
VX_API vx_status vxAccessArrayRange(vx_array arr, vx_size start, vx_size end, vx_size* stride, void** ptr, vx_enum usage);

/* ---- Object arrays ------------------------------------------------------------------------ */

/* New objects of the exemplar's kind and size, without its contents. The exemplar stays the caller's. It is any data object but
   a convolution or an object array, and for virtual ones an image, an array or a pyramid. It may be of another context, which
   need not outlive the array: the items belong to the array's own. */
VX_API vx_object_array vxCreateObjectArray(vx_context context, vx_reference exemplar, vx_size count);
VX_API vx_object_array vxCreateVirtualObjectArray(vx_graph graph, vx_reference exemplar, vx_size count);
VX_API vx_status vxReleaseObjectArray(vx_object_array* arr);
VX_API vx_status vxQueryObjectArray(vx_object_array arr, vx_enum attribute, void* ptr, vx_size size);
/* The caller releases the item. */
VX_API vx_reference vxGetObjectArrayItem(vx_object_array arr, vx_uint32 index);

/* ---- Tensors ------------------------------------------------------------------------------ */

/* 1 to 6 dimensions, the one whose elements lie next to each other first. The fixed-point position is the number of bits that
   hold the fraction. */
VX_API vx_tensor vxCreateTensor(vx_context context, vx_size number_of_dims, const vx_size* dims, vx_enum data_type,
                                vx_int8 fixed_point_position);
VX_API vx_status vxReleaseTensor(vx_tensor* tensor);
VX_API vx_status vxQueryTensor(vx_tensor tensor, vx_enum attribute, void* ptr, vx_size size);
/* The view ends before view_end. user_stride gives the bytes between neighbours in each dimension of the caller's memory. */
VX_API vx_status vxCopyTensorPatch(vx_tensor tensor, vx_size number_of_dims, const vx_size* view_start, const vx_size* view_end,
                                   const vx_size* user_stride, void* user_ptr, vx_enum usage, vx_enum user_memory_type);

/* ---- Matrices and convolutions ------------------------------------------------------------ */

/* Contents are copied whole, row by row. */

/* Elements are integers of 8 to 32 bits or VX_TYPE_FLOAT32. */
VX_API vx_matrix vxCreateMatrix(vx_context c, vx_enum data_type, vx_size columns, vx_size rows);
VX_API vx_matrix vxCreateVirtualMatrix(vx_graph graph, vx_enum data_type, vx_size columns, vx_size rows);
/* A mask of VX_TYPE_UINT8: 255 inside the pattern, 0 outside. The origin is the middle, or the element given; null when that
   lies outside. */
VX_API vx_matrix vxCreateMatrixFromPattern(vx_context context, vx_enum pattern, vx_size columns, vx_size rows);
VX_API vx_matrix vxCreateMatrixFromPatternAndOrigin(vx_context context, vx_enum pattern, vx_size columns, vx_size rows,
                                                    vx_size origin_col, vx_size origin_row);
VX_API vx_status vxReleaseMatrix(vx_matrix* mat);
VX_API vx_status vxQueryMatrix(vx_matrix mat, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxCopyMatrix(vx_matrix matrix, void* user_ptr, vx_enum usage, vx_enum user_mem_type);

/* Coefficients are vx_int16. */
VX_API vx_convolution vxCreateConvolution(vx_context context, vx_size columns, vx_size rows);
VX_API vx_convolution vxCreateVirtualConvolution(vx_graph graph, vx_size columns, vx_size rows);
VX_API vx_status vxReleaseConvolution(vx_convolution* conv);
VX_API vx_status vxQueryConvolution(vx_convolution conv, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxSetConvolutionAttribute(vx_convolution conv, vx_enum attribute, const void* ptr, vx_size size);
VX_API vx_status vxCopyConvolutionCoefficients(vx_convolution conv, void* user_ptr, vx_enum usage, vx_enum user_mem_type);

/* ---- Lookup tables and distributions ------------------------------------------------------ */

/* Maps give the object's own memory, and accesses too when *ptr is null. Otherwise *ptr names memory of the caller, which
   receives a copy; changes there do not reach the object. */

/* Entries are VX_TYPE_UINT8 or VX_TYPE_INT16. Those of VX_TYPE_INT16 begin with the one for -count / 2. */
VX_API vx_lut vxCreateLUT(vx_context context, vx_enum data_type, vx_size count);
VX_API vx_lut vxCreateVirtualLUT(vx_graph graph, vx_enum data_type, vx_size count);
VX_API vx_status vxReleaseLUT(vx_lut* lut);
VX_API vx_status vxQueryLUT(vx_lut lut, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxCopyLUT(vx_lut lut, void* user_ptr, vx_enum usage, vx_enum user_mem_type);
VX_API vx_status vxMapLUT(vx_lut lut, vx_map_id* map_id, void** ptr, vx_enum usage, vx_enum mem_type, vx_bitfield flags);
VX_API vx_status vxUnmapLUT(vx_lut lut, vx_map_id map_id);
VX_API vx_status vxAccessLUT(vx_lut lut, void** ptr, vx_enum usage);

/* Counts values from the offset up to offset + range - 1. Each bin is a vx_uint32 for range / numBins values. */
VX_API vx_distribution vxCreateDistribution(vx_context context, vx_size numBins, vx_int32 offset, vx_uint32 range);
VX_API vx_distribution vxCreateVirtualDistribution(vx_graph graph, vx_size numBins, vx_int32 offset, vx_uint32 range);
VX_API vx_status vxReleaseDistribution(vx_distribution* distribution);
VX_API vx_status vxQueryDistribution(vx_distribution distribution, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxCopyDistribution(vx_distribution distribution, void* user_ptr, vx_enum usage, vx_enum user_mem_type);
VX_API vx_status vxMapDistribution(vx_distribution distribution, vx_map_id* map_id, void** ptr, vx_enum usage, vx_enum mem_type,
                                   vx_bitfield flags);
VX_API vx_status vxUnmapDistribution(vx_distribution distribution, vx_map_id map_id);
VX_API vx_status vxAccessDistribution(vx_distribution distribution, void** ptr, vx_enum usage);

/* ---- Thresholds --------------------------------------------------------------------------- */

/* New ones have the limit 0, and make 255 of what passes and 0 of the rest. */
VX_API vx_threshold vxCreateThreshold(vx_context c, vx_enum thresh_type, vx_enum data_type);
VX_API vx_threshold vxCreateThresholdForImage(vx_context context, vx_enum thresh_type, vx_df_image input_format,
                                              vx_df_image output_format);
VX_API vx_threshold vxCreateVirtualThresholdForImage(vx_graph graph, vx_enum thresh_type, vx_df_image input_format,
                                                     vx_df_image output_format);
VX_API vx_status vxReleaseThreshold(vx_threshold* thresh);
VX_API vx_status vxQueryThreshold(vx_threshold thresh, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxSetThresholdAttribute(vx_threshold thresh, vx_enum attribute, const void* ptr, vx_size size);
/* Set limits through the pixel value's member S32, from -2^24 to 2^24. The member of the input's format will do as well, but
   only in a variable that was cleared before: otherwise what it held counts, too, and 77 may become 589. INT32_MIN and
   INT32_MAX lie beyond all pixels. For S16, 32768 to 65535 are negative numbers; in vxSetThresholdAttribute an upper limit is
   one only if the lower limit is, too. All values are read as S32. */
VX_API vx_status vxCopyThresholdValue(vx_threshold thresh, vx_pixel_value_t* value_ptr, vx_enum usage, vx_enum user_mem_type);
VX_API vx_status vxCopyThresholdRange(vx_threshold thresh, vx_pixel_value_t* lower_value_ptr, vx_pixel_value_t* upper_value_ptr,
                                      vx_enum usage, vx_enum user_mem_type);
VX_API vx_status vxCopyThresholdOutput(vx_threshold thresh, vx_pixel_value_t* true_value_ptr, vx_pixel_value_t* false_value_ptr,
                                       vx_enum usage, vx_enum user_mem_type);

/* ---- Remaps ------------------------------------------------------------------------------- */

/* A remap holds, for each pixel of the destination, the point of the source from which it comes. Whole numbers are the middles
   of pixels. Patches are rectangles of the destination, in rows of vx_coordinates2df_t; their coordinate type is
   VX_TYPE_COORDINATES2DF. */

VX_API vx_remap vxCreateRemap(vx_context context, vx_uint32 src_width, vx_uint32 src_height, vx_uint32 dst_width,
                              vx_uint32 dst_height);
VX_API vx_remap vxCreateVirtualRemap(vx_graph graph, vx_uint32 src_width, vx_uint32 src_height, vx_uint32 dst_width,
                                     vx_uint32 dst_height);
VX_API vx_status vxReleaseRemap(vx_remap* r);
VX_API vx_status vxQueryRemap(vx_remap r, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxSetRemapPoint(vx_remap table, vx_uint32 dst_x, vx_uint32 dst_y, vx_float32 src_x, vx_float32 src_y);
VX_API vx_status vxGetRemapPoint(vx_remap table, vx_uint32 dst_x, vx_uint32 dst_y, vx_float32* src_x, vx_float32* src_y);
/* The stride is in bytes. */
VX_API vx_status vxCopyRemapPatch(vx_remap remap, const vx_rectangle_t* rect, vx_size user_stride_y, void* user_ptr,
                                  vx_enum user_coordinate_type, vx_enum usage, vx_enum user_mem_type);
/* Lends a copy, for reading or for writing but not for both. Unmapping stores what was written. */
VX_API vx_status vxMapRemapPatch(vx_remap remap, const vx_rectangle_t* rect, vx_map_id* map_id, vx_size* stride_y, void** ptr,
                                 vx_enum coordinate_type, vx_enum usage);
VX_API vx_status vxUnmapRemapPatch(vx_remap remap, vx_map_id map_id);

/* ---- Delays ------------------------------------------------------------------------------- */

/* A row of objects like the exemplar, which stays the caller's. Slot 0 is the newest, slot -1 the one before. Contents are
   copied, but for images and pyramids. The exemplar is no tensor, object array or virtual object. It may be of another context,
   which need not outlive the delay: the objects belong to the delay's own. */
VX_API vx_delay vxCreateDelay(vx_context context, vx_reference exemplar, vx_size num_slots);
VX_API vx_status vxReleaseDelay(vx_delay* delay);
VX_API vx_status vxQueryDelay(vx_delay delay, vx_enum attribute, void* ptr, vx_size size);
/* Without a reference for the caller. Nodes that take the object, or a part of it, follow its slot. */
VX_API vx_reference vxGetReferenceFromDelay(vx_delay delay, vx_int32 index);
/* Moves each object one slot back and the oldest to slot 0. */
VX_API vx_status vxAgeDelay(vx_delay delay);
/* From now on the delay ages after each run of the graph, so that every frame finds the one before it in slot -1. When a node
   that writes into a delay of the graph has failed or didn't run, no delay ages, as if that frame had not been. After several
   such frames in a row, slots may hold things of different ones, so a tracker should start anew. All delays of a graph age
   together, so cameras of different rates need a graph each. The delay may be of another context, which then has to outlive the
   graph. */
VX_API vx_status vxRegisterAutoAging(vx_graph graph, vx_delay delay);

/* ---- Kernels ------------------------------------------------------------------------------ */

/* The caller releases the kernel. */
VX_API vx_kernel vxGetKernelByName(vx_context context, const vx_char* name);
VX_API vx_kernel vxGetKernelByEnum(vx_context context, vx_enum kernel);
VX_API vx_status vxReleaseKernel(vx_kernel* kernel);
VX_API vx_status vxQueryKernel(vx_kernel kernel, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxSetKernelAttribute(vx_kernel kernel, vx_enum attribute, const void* ptr, vx_size size);

/* A kernel of the program's own, or null when its name or number is taken. Add all its parameters, then finalize it. init and
   deinitialize may be null. The caller releases the kernel; the context keeps it until vxRemoveKernel.

   init is called before validate, so it may see virtual outputs without a size. When validate then describes them differently,
   init is called a second time, after deinitialize if it had succeeded. */
VX_API vx_kernel vxAddUserKernel(vx_context context, const vx_char name[], vx_enum enumeration, vx_kernel_f func_ptr,
                                 vx_uint32 numParams, vx_kernel_validate_f validate, vx_kernel_initialize_f init,
                                 vx_kernel_deinitialize_f deinitialize);
/* The same with validators for one parameter at a time, which are called before init. Of an output they name all attributes or
   none. */
VX_API vx_kernel vxAddKernel(vx_context context, const vx_char name[], vx_enum enumeration, vx_kernel_f func_ptr,
                             vx_uint32 numParams, vx_kernel_input_validate_f input, vx_kernel_output_validate_f output,
                             vx_kernel_initialize_f init, vx_kernel_deinitialize_f deinit);
VX_API vx_status vxAddParameterToKernel(vx_kernel kernel, vx_uint32 index, vx_enum dir, vx_enum data_type, vx_enum state);
VX_API vx_status vxFinalizeKernel(vx_kernel kernel);
/* Ends all of the program's handles to the kernel. Nodes that use it still run. */
VX_API vx_status vxRemoveKernel(vx_kernel kernel);
/* Modules are part of the library; no file is loaded. */
VX_API vx_status vxLoadKernels(vx_context context, const vx_char* module);
VX_API vx_status vxUnloadKernels(vx_context context, const vx_char* module);

/* A validator describes an output by attributes, or says that it is like another object. What it leaves out stays as it is; a
   virtual output has to have that already. */
VX_API vx_status vxSetMetaFormatAttribute(vx_meta_format meta, vx_enum attribute, const void* ptr, vx_size size);
VX_API vx_status vxSetMetaFormatFromReference(vx_meta_format meta, vx_reference exemplar);

/* ---- Parameters --------------------------------------------------------------------------- */

/* The caller releases the parameter. */
VX_API vx_parameter vxGetKernelParameterByIndex(vx_kernel kernel, vx_uint32 index);
VX_API vx_parameter vxGetParameterByIndex(vx_node node, vx_uint32 index);
VX_API vx_status vxReleaseParameter(vx_parameter* param);
VX_API vx_status vxQueryParameter(vx_parameter param, vx_enum attribute, void* ptr, vx_size size);
/* The node keeps the object alive. Null unbinds an optional parameter. A run in progress goes on with the object before.
   The object may be of another context, which then has to outlive the node. */
VX_API vx_status vxSetParameterByIndex(vx_node node, vx_uint32 index, vx_reference value);
VX_API vx_status vxSetParameterByReference(vx_parameter parameter, vx_reference value);

/* ---- Nodes -------------------------------------------------------------------------------- */

/* A node without objects, or null when it fails. The graph keeps the node when the caller releases it. When the graph ends, or
   the node is removed, the node gives back its objects and its child graph, even if the caller never releases it. */
VX_API vx_node vxCreateGenericNode(vx_graph graph, vx_kernel kernel);
VX_API vx_status vxReleaseNode(vx_node* node);
/* Takes the node out of its graph and releases it. */
VX_API vx_status vxRemoveNode(vx_node* node);
VX_API vx_status vxQueryNode(vx_node node, vx_enum attribute, void* ptr, vx_size size);
/* VX_ERROR_NOT_SUPPORTED while the graph is verified: set borders and local data before. */
VX_API vx_status vxSetNodeAttribute(vx_node node, vx_enum attribute, const void* ptr, vx_size size);
/* Null removes the callback. */
VX_API vx_status vxAssignNodeCallback(vx_node node, vx_nodecomplete_f callback);
VX_API vx_nodecomplete_f vxRetrieveNodeCallback(vx_node node);
/* With VX_TARGET_STRING "cpu", "dsp" or "gpu". VX_TARGET_ANY and unknown names let the library choose. */
VX_API vx_status vxSetNodeTarget(vx_node node, vx_enum target_enum, const char* target_string);
/* Runs the node once for each item of the object arrays, or level of the pyramids, from which its marked objects come. Virtual
   ones are refused. Outputs have to be marked. This and the target take effect at the next verification. */
VX_API vx_status vxReplicateNode(vx_graph graph, vx_node first_node, vx_bool replicate[], vx_uint32 number_of_parameters);
/* Without a reference for the caller: the handle is good until the node gets another child graph, or ends. The child graph runs
   only when the node's kernel runs it. */
VX_API vx_graph vxGetChildGraphOfNode(vx_node node);
VX_API vx_status vxSetChildGraphOfNode(vx_node node, vx_graph graph);

/* ---- Graphs ------------------------------------------------------------------------------- */

VX_API vx_graph vxCreateGraph(vx_context context);
/* The last release waits for a scheduled run. A call that is in progress keeps the graph alive until it returns. The graph's
   own kernels and node callbacks get VX_FAILURE. */
VX_API vx_status vxReleaseGraph(vx_graph* graph);
VX_API vx_status vxQueryGraph(vx_graph graph, vx_enum attribute, void* ptr, vx_size size);
VX_API vx_status vxSetGraphAttribute(vx_graph graph, vx_enum attribute, const void* ptr, vx_size size);
/* Checks all nodes, initializes them anew and prepares the graph. Running a graph does this too when it has changed, but then a
   node stays initialized, and keeps its local data, if its objects have the same attributes as before. While a graph runs or is
   being verified, another call that would verify it, run it or remove a node gets VX_FAILURE.

   A graph that is refused gives VX_ERROR_INVALID_GRAPH. VX_NODE_STATUS of its nodes tells which are to blame, and why: it is
   what the node's kernel has against its objects, VX_ERROR_INVALID_PARAMETERS also for one that is missing,
   VX_ERROR_MULTIPLE_WRITERS for two nodes that write the same object, though there may be more, VX_ERROR_INVALID_GRAPH for
   those that wait for each other, and VX_ERROR_NOT_SUPPORTED for a target that can't run the kernel. All others have
   VX_SUCCESS.

   Scalars that a node of the graph writes, and the number of items in arrays, are left to the run, in which most kernels fail
   for a value that they don't take. So a graph may begin with a threshold of 0 that it computes anew for each frame. When such
   a value decides about the size of an output, the run fails, and a virtual one follows in the next.

   Validators of the program see the values as they are now, and have to take those with which the graph begins. If they refuse
   a computed value later, that costs one frame, but every later one if vxVerifyGraph is called then. A kernel of the program
   looks at the size of its output itself, and fails if it doesn't suit: a virtual one follows after two such runs. */
VX_API vx_status vxVerifyGraph(vx_graph graph);
VX_API vx_bool vxIsGraphVerified(vx_graph graph);
/* Runs the graph to its end. When a kernel fails, its status is the result, and VX_NODE_STATUS of its node. Nodes that
   need its results don't run, all others do.

   The graph is verified before when it isn't, when an object with other attributes has been bound, and when the program has
   changed a colour space or a scalar that decides about an output: for kernels with validators of the program, any scalar. */
VX_API vx_status vxProcessGraph(vx_graph graph);
/* Starts the graph, and asks the validators before. */
VX_API vx_status vxScheduleGraph(vx_graph graph);
/* Returns when the newest run that the calling thread has scheduled has ended, with its result, even if another thread has run
   the graph again since. When the thread has scheduled none, it is the newest run of all; also when somebody has waited for its
   own already, and nobody yet for the newest. */
VX_API vx_status vxWaitGraph(vx_graph graph);

/* Parameters of the graph's nodes, numbered as they were added. */
VX_API vx_status vxAddParameterToGraph(vx_graph graph, vx_parameter parameter);
VX_API vx_status vxSetGraphParameterByIndex(vx_graph graph, vx_uint32 index, vx_reference value);
/* The caller releases the parameter. */
VX_API vx_parameter vxGetGraphParameterByIndex(vx_graph graph, vx_uint32 index);

#endif
