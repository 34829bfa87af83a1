#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// A polynomial in any number of variables. Each term has a coefficient and, for each variable, an exponent,
/// which may be negative. With one variable and no negative exponent, the terms are all powers from 0 on.
class VYK_API CPolynome_nd
{
public:
    /// Thrown by all operations that have no result.
    class VYK_API CPolynomeException
    {
    public:
        enum : unsigned int
        {
            kUnspecified = 0,
            kDifferentNumbersOfVariables = 1,
            kZeroToNegativePower = 2,
            kInvalidVariable = 3,
        };

        explicit CPolynomeException(unsigned int code) : code_(code) {}

        unsigned int GetCode() const { return code_; }
        std::string GetMessage() const;

    private:
        std::uint32_t code_;
    };

    /// Zero, without any term.
    CPolynome_nd();
    CPolynome_nd(const double& constant);

    /// In one variable, from the coefficient of the power 0 on.
    CPolynome_nd(const std::vector<double>& coefficients);

    /// Each row holds the exponents of one term.
    CPolynome_nd(const std::vector<std::vector<short>>& exponents, const std::vector<double>& coefficients);
    CPolynome_nd(int termCount, int variableCount, const int* const* exponents, const double* coefficients);

    CPolynome_nd(const CPolynome_nd& other);
    CPolynome_nd& operator=(const CPolynome_nd& other);
    virtual ~CPolynome_nd();

    virtual bool MultiplierPolynomeParScalaire(float factor, CPolynome_nd& result) const;

    /// Whether the difference is exactly zero; with different numbers of variables, whether both are null.
    virtual bool operator==(const CPolynome_nd& other) const;
    bool operator!=(const CPolynome_nd& other) const { return !(*this == other); }

    /// Whether all coefficients lie between -1 and 1.
    bool IsNull() const;

    /// Adds up the terms with equal exponents.
    virtual bool EliminerDoublons();
    virtual CPolynome_nd EliminerDoublons(const CPolynome_nd& polynomial) const;

    /// Variable j becomes what variable order[j] was. False when the order is no permutation.
    virtual bool PermuterVariables(const std::vector<int>& order);

    virtual int GetDegrePolynome() const;
    virtual int GetNbTermesPolynome() const;
    virtual int GetNbVariables() const;

    /// The exponents themselves, a row for each term.
    virtual int** GetTabExposants() const;
    virtual bool ComputeTabExposantsVec(std::vector<std::vector<short>>& exponents) const;

    /// The coefficients themselves.
    virtual double* GetCoefficientsPolynome() const;

    /// False without terms.
    virtual bool ComputeCoefficientsVec(std::vector<double>& coefficients) const;

    /// For at most one variable.
    virtual double GetValeur(double x) const;

    /// One value for each variable.
    virtual double GetValeur(const double* values) const;

    /// Of two variables x and y: the polynomial of x/zoom and y/zoom, plus offset + (1 - 1/zoom) * centre *
    /// x, or y when the axis is not 0. Other polynomials are copied.
    virtual void IncorporeZoomDansPoly(const float& zoom, const int& axis, const float& centre,
                                       const float& offset, CPolynome_nd& result) const;

    /// The same with (1 - 1/zoom) * x, or (1 - 1/zoom) / ratio * y when the axis is not 0.
    virtual void IncorporeZoomDansPoly(const float& zoom, const int& axis, const float& ratio,
                                       CPolynome_nd& result) const;

    /// The product with a polynomial in other variables, which come first in the result.
    virtual void MultiplicationExterne(const CPolynome_nd& other, CPolynome_nd& result) const;

    /// Puts factor * x + offset in the place of each variable x. False unless there is one of both for each.
    virtual bool ChangementVariableLineaire(const std::vector<float>& factors,
                                            const std::vector<float>& offsets, CPolynome_nd& result) const;
    virtual bool Derivate(int variable, CPolynome_nd& result) const;

    /// The polynomial in the remaining variables when one has the value. The caller deletes it.
    CPolynome_nd* GetPolynomeReduit(int variable, double value) const;

    CPolynome_nd operator+(const CPolynome_nd& other) const;
    CPolynome_nd operator-(const CPolynome_nd& other) const;
    CPolynome_nd& operator+=(const CPolynome_nd& other);
    CPolynome_nd& operator-=(const CPolynome_nd& other);
    CPolynome_nd operator*(double factor) const;
    CPolynome_nd& operator*=(double factor);

protected:
    double pow_int(double x, int exponent) const;

    /// n over k.
    int Combinaison(int n, int k) const;

    /// (factor * x + offset) to that power.
    bool DevelopperVariable(double factor, double offset, int exponent, CPolynome_nd& result) const;

    /// All powers from the lowest to the highest, with 0 among them. The caller frees each row and both
    /// arrays with delete[].
    virtual void GetCoeffPolyUneVariable(int** exponents, double* coefficients, int count,
                                         int*** denseExponents, double** denseCoefficients,
                                         int* denseCount) const;

private:
    struct Terms
    {
        std::size_t Count() const { return coefficients.size(); }
        std::span<const int> Exponents(std::size_t term) const;

        /// Variables without an exponent get 0.
        void Add(std::span<const int> termExponents, double coefficient);
        void AddUpEqualPowers();

        /// For one variable: gives each power from the lowest to the highest, and 0 among them, one term.
        void InsertMissingPowers();

        int variables = 0;
        std::vector<int> exponents{};  ///< of one term after the other
        std::vector<double> coefficients{};
    };

    /// Whether the terms must be all powers from 0 on.
    bool HasDenseForm() const { return terms_.variables == 1 && !hasNegativeExponents_; }

    void SetTerms(Terms terms);

    /// Brings them into the dense form where they must have it.
    void SetSimplifiedTerms(Terms terms);

    /// Adds to the polynomial of x/zoom and y/zoom.
    void AddToZoomed(float zoom, const CPolynome_nd& addition, CPolynome_nd& result) const;

    Terms terms_;
    std::vector<int*> rows_;  ///< into the exponents
    int degree_ = 0;
    bool hasNegativeExponents_ = false;
    bool hasConsecutivePowers_ = false;  ///< of one variable, in ascending order
    bool multipliesInSequence_;
};
