#pragma once

#include <Vyk/Color/Math/Polynomial.h>
#include <Vyk/Correction/Functions/FunctionData.h>
#include <Vyk/Correction/Functions/Normalization.h>

#include <memory>
#include <vector>

/// A polynomial in its parameters. Made to be called for each pixel: it allocates nothing.
class VYK_API Function_Polynom : public Function
{
public:
    /// Takes both over. Without normalisation the parameters are used as they are.
    Function_Polynom(CPolynome_nd* polynomial, const ParameterNormalizationInfo* normalization);

    using Function::Eval;
    float Eval(float first, float second) const override;
    float Eval(float x) const override;
    float Eval(const std::vector<float>& parameters) const override;
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

    const CPolynome_nd* GetPolynom() const override { return polynomial_.get(); }
    CPolynome_nd* GetPolynom() override { return polynomial_.get(); }
    const ParameterNormalizationInfo* GetParameterNormalizationInfo() const override;

private:
    void CheckParameterCount(std::size_t count) const;
    float Normalized(std::size_t index, float value) const;

    std::unique_ptr<CPolynome_nd> polynomial_;
    std::unique_ptr<const ParameterNormalizationInfo> normalization_;
};

/// A sum of monomials in the description's parameters. Those that are known for the image are put in when the
/// evaluator is made, each for the first variable that is left.
class VYK_API FunctionData_Polynom : public FunctionData
{
public:
    class VYK_API Monom : public Serializable
    {
    public:
        Monom() = default;

        /// One exponent for each parameter of the description.
        Monom(float coefficient, std::vector<short> exponents)
            : coefficient_(coefficient), exponents_(std::move(exponents))
        {
        }

        float GetCoefficient() const { return coefficient_; }
        const std::vector<short>& GetExponents() const { return exponents_; }

    protected:
        void Write(OutputStream& stream) const override;
        void Read(InputStream& stream) override;
        unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
        unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

    private:
        float coefficient_ = 0;
        std::vector<short> exponents_;
    };

    static constexpr unsigned int _GetClassId() { return 300; }
    unsigned int GetClassId() const override { return _GetClassId(); }

    /// Null when a value is missing or cannot be normalised, or the monomials do not fit the parameters.
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    void AddMonom(float coefficient, const std::vector<short>& exponents);
    void AddMonom(Monom monom);
    std::vector<Monom> GetMonomList() const { return monoms_; }

    /// Only carried along.
    const std::vector<std::vector<float>>& GetFittingError() const { return fittingError_; }
    void SetFittingError(const std::vector<std::vector<float>>& rows) { fittingError_ = rows; }

protected:
    /// The caller deletes it. Null when the monomials differ in their number of exponents.
    CPolynome_nd* CreatePolynom() const;

    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    std::vector<Monom> monoms_;
    std::vector<std::vector<float>> fittingError_;
};
