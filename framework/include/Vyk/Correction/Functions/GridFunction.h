#pragma once

#include <Vyk/Correction/Functions/FunctionData.h>

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

/// Looks a table up whose nodes lie on a rectilinear grid; places outside count as on its border. Made to be
/// called for each pixel: it allocates nothing.
class VYK_API Function_XMap : public Function
{
public:
    enum eInterpolationType : std::int32_t
    {
        kNearestNeighbour = 0,  ///< ties go to the lower node
        kMultilinear = 1,       ///< needs two nodes on every axis
        kReserved = 2,          ///< may be stored, but cannot be evaluated
    };

    /// The nodes of an axis ascend; in the outputs the last axis varies fastest. The fixed coordinates go on
    /// the first axes, the parameters on the rest.
    Function_XMap(eInterpolationType type, const std::vector<std::vector<float>>& axes,
                  const std::vector<float>& outputs, const std::vector<float>& fixedCoordinates);

    using Function::Eval;
    float Eval(float first, float second) const override;
    float Eval(float x) const override;
    float Eval(const std::vector<float>& parameters) const override;
    float Eval() const override;
    const Function* CreateReduced(int index, float value) const override;

private:
    friend class FunctionData_XMap;

    struct Grid
    {
        std::vector<std::vector<float>> axes;
        std::vector<float> outputs;
    };

    Function_XMap(std::shared_ptr<const Grid> grid, eInterpolationType type,
                  std::vector<float> fixedCoordinates);

    float LookUp(std::span<const float> parameters) const;

    std::shared_ptr<const Grid> grid_;
    eInterpolationType type_;
    std::vector<float> fixedCoordinates_;
};

class VYK_API FunctionData_XMap : public FunctionData
{
public:
    enum CheckType : std::int32_t
    {
        kExactOutputCount = 0,
        kWarnOfMissingOutputs = 1,
    };

    FunctionData_XMap();

    /// FunctionException 1 for an unknown type, here and in the setter.
    FunctionData_XMap(int dimensions, int nodeCount, Function_XMap::eInterpolationType type);

    // No moves, which would leave the source without a grid.
    FunctionData_XMap(const FunctionData_XMap&) = default;
    FunctionData_XMap& operator=(const FunctionData_XMap&) = default;

    static constexpr unsigned int _GetClassId() { return 308; }
    unsigned int GetClassId() const override { return _GetClassId(); }

    /// The evaluator may outlive the description.
    Function* CreateFunction(const InternalEvaluatorP* params, const EvaluatorF* functions,
                             const vykFoundation::Range* range) const override;

    /// Appends a node to that axis unless it has it already. False when there is no such axis.
    bool AddInput(float value, int index);
    void AddOutput(float value);
    const std::vector<std::vector<float>>& GetInput() const { return grid_->axes; }
    const std::vector<float>& GetOutput() const { return grid_->outputs; }

    /// Drops axes or adds empty ones.
    void SetDimensions(int dimensions);
    int GetDimensions() const { return dimensions_; }
    void SetInterpolationType(Function_XMap::eInterpolationType type);
    Function_XMap::eInterpolationType GetInterpolationType() const { return type_; }

    /// Only carried along.
    void SetNbNodes(int count) { nodeCount_ = count; }
    int GetNbNodes() const { return nodeCount_; }

    /// Logs what is wrong. The parameters and the range, which may be null, only serve the message.
    bool Validate(const InternalEvaluatorP* params, CheckType check, const vykFoundation::Range* range) const;

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;

private:
    /// Evaluators and copies share the grid, and must not see it change.
    Function_XMap::Grid& OwnGrid();

    int dimensions_ = 0;
    int nodeCount_ = 0;
    Function_XMap::eInterpolationType type_ = Function_XMap::kNearestNeighbour;
    std::shared_ptr<Function_XMap::Grid> grid_;
};
