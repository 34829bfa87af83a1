/*
 * A store that tests fill with functions that give a constant or a property of the image. Common
 * functions go into a list that the constructor passes to the common model together with the
 * parameter naming, while AddRecord gives a record a function list of its own.
 */
#pragma once

#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Serialization/Streams.h>

#include <map>
#include <memory>

namespace VykTest
{

/// A calibration store that applies to every image, with the default functions in its common model.
class ConstantStore : public CalDataStoreImpl
{
public:
    ConstantStore() { GetCommonModel().Set(naming_, common_); }

    void SetCommon(int functionId, float value)
    {
        Set(*common_, functionId, new FunctionData_Constant(value));
    }

    /// Makes a common function give a property of the image.
    void SetCommon(int functionId, const std::string& source, const std::string& propertyId)
    {
        // One more than the number of names so far, so each call takes a new id: with two names
        // present the next one is 3.
        const auto parameterId = static_cast<int>(naming_.GetParamsNamingVect().size()) + 1;
        naming_.AddSourceDescriptor(source, 0, 0, 0);
        naming_.AddParamName(parameterId, source, propertyId, "a comment");
        Set(*common_, functionId, new FunctionData_VKParamId(parameterId));
        // This overload has also extended the naming, so the model is given both again.
        GetCommonModel().Set(naming_, common_);
    }

    CalData& AddRecord(unsigned int defectType, unsigned int algoId,
                       const std::map<int, float>& constants = {})
    {
        const auto functions = std::make_shared<FunctionInfoList>();
        for (const auto& [id, value] : constants)
            Set(*functions, id, new FunctionData_Constant(value));
        CalAlgoData data;
        data.GetModel().Set({}, functions);
        OutputMemoryStream bytes;
        // The record receives its functions as serialised bytes, so the model must be complete
        // before this point.
        WriteDynObject(bytes, &data);
        auto* const record = new CalData(defectType, algoId);
        record->SetAlgoDataBytes(bytes.GetMemoryDataObject());
        AddCalData(record);
        return *record;
    }

private:
    static void Set(FunctionInfoList& functions, int id, FunctionData* data)
    {
        functions.Add(new FunctionInfo(id, data, "", true));
    }

    CParamsNaming naming_;
    std::shared_ptr<FunctionInfoList> common_{CreateDefaultFunctionInfoList(true)};
};

}  // namespace VykTest
