#include <Vyk/Correction/Functions/FunctionData.h>
#include <Vyk/Correction/Functions/GenericParamId.h>

#include <atomic>
#include <tuple>

GenericParamId::GenericParamId(unsigned short type, int id, FunctionData* call) : type_(type), id_(id)
{
    Attach(std::unique_ptr<FunctionData>(call));
}

void GenericParamId::Attach(std::shared_ptr<const FunctionData> call)
{
    static std::atomic<std::uint64_t> attachedCalls;
    callNumber_ = call ? ++attachedCalls : 0;
    call_ = std::move(call);
}

bool GenericParamId::operator<(const GenericParamId& other) const
{
    return std::tie(type_, id_, callNumber_) < std::tie(other.type_, other.id_, other.callNumber_);
}

void GenericParamId::Write(OutputStream& stream) const
{
    stream << type_ << id_;
    WriteDynObject(stream, call_.get());
}

void GenericParamId::Read(InputStream& stream)
{
    stream >> type_ >> id_;
    std::unique_ptr<FunctionData> call;
    if (GetStreamVersion() >= MakeSeVersion(1, 1)) ReadDynObject(stream, call);
    Attach(std::move(call));
}
