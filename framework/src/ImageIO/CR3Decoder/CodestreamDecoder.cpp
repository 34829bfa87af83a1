/*
 * Fills a table with the functions that create and release a decoder object. What the create
 * function makes is owned by the caller until it is given to the release function.
 */
#include "ImageIO/CR3Decoder/StatusBarrier.h"
#include "ImageIO/CR3Decoder/XlaseDecoder.h"

namespace xlase
{

namespace
{

class Xlase : public IXlase
{
public:
    // The pointer refers to a member, so it ends with the object and must not be deleted
    // separately.
    IXlaseDecoderInternal* GetDecoder() override { return &decoder_; }

private:
    XlaseDecoder decoder_;
};

XlaseStatus CreateXlase(IXlase** object)
{
    return GetStatus([&] {
        Require(object, kXlaseInvalidArgument);
        *object = new Xlase;
    });
}

XlaseStatus ReleaseXlase(IXlase* object)
{
    if (!object) return kXlaseInvalidArgument;
    delete object;
    return kXlaseSuccess;
}

}  // namespace

}  // namespace xlase

XlaseStatus CreateObject(XlaseFunctionTable* table)
{
    if (!table) return kXlaseInvalidArgument;
    *table = {xlase::CreateXlase, xlase::ReleaseXlase};
    return kXlaseSuccess;
}
