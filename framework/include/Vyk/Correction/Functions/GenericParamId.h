#pragma once

#include <Vyk/Correction/Serialization/Serializable.h>

#include <cstdint>
#include <memory>

class FunctionData;

/// Names something that a function depends on.
class VYK_API GenericParamId : public Serializable
{
public:
    /// Files may hold other types as well.
    enum : unsigned short
    {
        kNone = 0,
        kVKParam = 1,       ///< a global parameter of the image
        kFreeVariable = 2,  ///< stays a parameter of the evaluator
        kFunctionRef = 3,   ///< the constant value of another function of the model
        kFunctionCall = 4,  ///< the value of the attached description
    };

    GenericParamId() = default;
    GenericParamId(unsigned short type, int id) : type_(type), id_(id) {}

    /// Takes the call over; copies share it.
    GenericParamId(unsigned short type, int id, FunctionData* call);

    unsigned short GetType() const { return type_; }
    int GetId() const { return id_; }
    const FunctionData* GetFunctionCall() const { return call_.get(); }

    /// Ignores the calls.
    bool operator==(const GenericParamId& other) const { return type_ == other.type_ && id_ == other.id_; }

    /// By type, by id, then by when the call was attached; without a call first.
    bool operator<(const GenericParamId& other) const;

protected:
    void Write(OutputStream& stream) const override;
    void Read(InputStream& stream) override;
    unsigned short GetSeVersion() const override { return MakeSeVersion(1, 1); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    void Attach(std::shared_ptr<const FunctionData> call);

    unsigned short type_ = kNone;
    int id_ = 0;
    std::shared_ptr<const FunctionData> call_;
    std::uint64_t callNumber_ = 0;  ///< unlike the address, gives the same order in every run
};

class VYK_API GenericParamValue : public GenericParamId
{
public:
    GenericParamValue() = default;
    GenericParamValue(const GenericParamId& id, float value) : GenericParamId(id), value_(value) {}

    float GetValue() const { return value_; }

    /// Whether the value is known for the image, and no placeholder.
    bool IsBound() const { return GetType() == kVKParam || GetType() == kFunctionRef; }

private:
    float value_ = 0;
};
