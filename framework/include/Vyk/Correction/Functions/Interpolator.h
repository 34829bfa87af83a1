#pragma once

#include <Vyk/Correction/Serialization/ClassRegistry.h>

#include <cstdint>
#include <vector>

/// Finds the value at a point from the values at given nodes.
class VYK_API Interpolator : public Serializable, public DynObject
{
public:
    enum Status : std::int32_t
    {
        kSuccess = 0,
        kFailed = 1,
        kBadParameter = 2,
    };

    /// Asked only for the nodes that matter, since a value may be costly.
    class VYK_API PointEvaluator
    {
    public:
        virtual ~PointEvaluator();
        virtual float GetPointValue(unsigned int nodeIndex) const = 0;
    };

    virtual Status Eval(const std::vector<float>& point, const std::vector<std::vector<float>>& nodes,
                        const PointEvaluator* values, float& result) const = 0;
};

/// Along the first coordinate, by which the nodes ascend. Outside the nodes the result is 0, with success.
class VYK_API Interpolator_Linear : public Interpolator
{
public:
    static constexpr unsigned int _GetClassId() { return 200; }
    unsigned int GetClassId() const override { return _GetClassId(); }

    Status Eval(const std::vector<float>& point, const std::vector<std::vector<float>>& nodes,
                const PointEvaluator* values, float& result) const override;

protected:
    void Write(OutputStream&) const override {}
    void Read(InputStream&) override {}
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }
};
