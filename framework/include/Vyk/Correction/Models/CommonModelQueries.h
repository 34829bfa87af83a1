#pragma once

#include <Vyk/Foundation/Export.h>

#include <vector>

class CalDataStore;
class GlobalParamEvaluator;
class VYKImageBase;

// What the common model of a store says of an image. The store does not change, so threads may share it. A
// function that cannot be created counts as missing; what a created one throws reaches the caller, unless
// said otherwise.

/// False after any failure.
VYK_API bool GetCommonModelConstant(int functionId, const CalDataStore* store,
                                    const GlobalParamEvaluator* evaluator, float& value);

/// Every failure throws.
VYK_API float GetCommonModelConstantValue(int functionId, const CalDataStore* store,
                                          const GlobalParamEvaluator* evaluator);

/// False for a missing function. True, and the value untouched, when its description builds nothing.
VYK_API bool EvaluateCommonModelFunction(int functionId, const CalDataStore* store,
                                         const GlobalParamEvaluator* evaluator, float& value);
VYK_API bool EvaluateCommonModelFunction(int functionId, const CalDataStore* store, const VYKImageBase* image,
                                         float& value);

/// 0 when the model has none.
VYK_API float GetCommonModelFocalLength(const CalDataStore* store, const GlobalParamEvaluator* evaluator);
VYK_API float GetCommonModelFocalLength(const CalDataStore* store, const VYKImageBase* image);

/// -1 when the model has none.
VYK_API float GetCommonModelFocusDistance(const CalDataStore* store, const GlobalParamEvaluator* evaluator);
VYK_API float GetCommonModelFocusDistance(const CalDataStore* store, const VYKImageBase* image);

/// Empty when the model has none.
VYK_API std::vector<float> GetCommonModelFocalLengthAmbiguities(const CalDataStore* store,
                                                                const GlobalParamEvaluator* evaluator);
VYK_API std::vector<float> GetCommonModelFocalLengthAmbiguities(const CalDataStore* store,
                                                                const VYKImageBase* image);

/// Empty when the model has none.
VYK_API std::vector<float> GetCommonModelFocusRange(const CalDataStore* store,
                                                    const GlobalParamEvaluator* evaluator);
VYK_API std::vector<float> GetCommonModelFocusRange(const CalDataStore* store, const VYKImageBase* image);

/// Not 0 when the focus distance is to be taken from EXIF; 0 after any failure.
VYK_API int GetCommonModelFocusFromExif(const CalDataStore* store, const GlobalParamEvaluator* evaluator);
VYK_API int GetCommonModelFocusFromExif(const CalDataStore* store, const VYKImageBase* image);

/// 0 after any failure.
VYK_API int GetCommonModelIntegerConstant(const CalDataStore* store, const GlobalParamEvaluator* evaluator);
VYK_API int GetCommonModelIntegerConstant(const CalDataStore* store, const VYKImageBase* image);

/// Function 3011 of the last distortion record that has it, without any parameter of the image; else 0.
VYK_API float GetDistortionRecordValue(const CalDataStore* store, const GlobalParamEvaluator* evaluator);
VYK_API float GetDistortionRecordValue(const CalDataStore* store, const VYKImageBase* image);
