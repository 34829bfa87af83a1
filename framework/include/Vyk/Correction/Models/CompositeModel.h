#pragma once

#include <Vyk/Correction/Models/Model.h>
#include <Vyk/Correction/Models/SensorUnits.h>

/// The common model of a store and the model of one algorithm as one: the functions of either may refer to
/// those of the other, and the algorithm's hide the common ones. One thread uses it at a time.
class VYK_API CompositeModel : public EvaluatorF
{
public:
    CompositeModel() = default;

    /// Either model may be null.
    CompositeModel(const Model* common, const Model* algo, Vyk::ImageOrientation orientation);
    CompositeModel(const CompositeModel&) = delete;
    CompositeModel& operator=(const CompositeModel&) = delete;
    ~CompositeModel() override;

    /// The parameter evaluator must be set again afterwards.
    void SetModels(const Model* common, const Model* algo);

    /// Borrows it, for the functions that are created from now on.
    void SetGlobalParamEvaluator(const GlobalParamEvaluator* evaluator);

    float GetConstantFunctionValue(int functionId) const override;

    /// Never null: whatever goes wrong is logged and becomes FunctionEvaluationException 3.
    Function* CreateFunction(int functionId) const override;

    /// Empty for an unknown id.
    virtual std::string GetFunctionComment(int functionId) const;
    virtual bool HasFunction(int functionId) const;

    /// Includes the orientation of the image. A width or height of 0 is taken from the models.
    CConversionPixelUniteCapteur GetConversionPixelUniteCapteur(int width, int height) const;

private:
    /// Resolves references between the models. One to a missing value is null, as not every function that
    /// refers to it needs it in the end.
    class References : public EvaluatorF
    {
    public:
        explicit References(const CompositeModel& model) : model_(model) {}
        float GetConstantFunctionValue(int id) const override { return model_.GetConstantFunctionValue(id); }
        Function* CreateFunction(int id) const override { return model_.Build(id); }

    private:
        const CompositeModel& model_;
    };

    void Adopt(const Model* model, Model& copy);
    const Model* OwnerOf(int functionId) const;

    /// Null when the image lacks a value that the function needs.
    Function* Build(int functionId) const;

    References references_{*this};

    // An absent model is one without functions.
    Model common_;
    Model algo_;
    Vyk::ImageOrientation orientation_;
};

/// Knows only the orientation that the models name, and not even that when told to ignore it.
VYK_API CConversionPixelUniteCapteur GetConversionPixelUniteCapteur(const CompositeModel* model, int width,
                                                                    int height, bool ignoreOrientation);
