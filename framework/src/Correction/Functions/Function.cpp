#include <Vyk/Correction/Functions/Function.h>

Function::~Function() = default;

float Function::Eval(float first, float second) const { return Eval(std::vector{first, second}); }
float Function::Eval(float x) const { return Eval(std::vector{x}); }

const CPolynome_nd* Function::GetPolynom() const { return nullptr; }
CPolynome_nd* Function::GetPolynom() { return nullptr; }
const ParameterNormalizationInfo* Function::GetParameterNormalizationInfo() const { return nullptr; }
