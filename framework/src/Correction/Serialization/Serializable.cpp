/*
 * Frames each stored object with a model id, its version, the oldest version that can read it, and
 * the size of its body. WriteFrame builds this frame. ReadFrame checks it and hands the body to
 * the object's own Read, confined to the stored size by ReadObjectWithin if the versions differ,
 * so that older and newer files can be read.
 */
#include <Vyk/Correction/Serialization/Serializable.h>
#include <Vyk/Correction/Serialization/Streams.h>

#include <new>
#include <utility>

Serializable::~Serializable() = default;
Serializer::~Serializer() = default;

short Serializer::GetStreamModelId(const InputStream& in) { return in.modelId_; }
short Serializer::GetStreamModelId(const OutputStream& out) { return out.modelId_; }

// The body is read in place: a copy for each level would cost a hostile file's size 200 times.
void Serializer::ReadObjectWithin(InputStream& in, Serializable& object, std::uint32_t size, bool mayEndEarly)
{
    struct Window
    {
        ~Window() { end = outerEnd; }
        std::uint64_t& end;
        std::uint64_t outerEnd;
    };

    // Checked before end_ moves, so an inner body cannot reach past the outer one.
    in.Require(size);
    const Window window{in.end_, std::exchange(in.end_, in.position_ + size)};
    try
    {
        object.Read(in);
    }
    catch (const StreamException& exception)
    {
        // An older body lacks the newer fields, so running out of bytes is expected there. In a
        // newer body it is an error.
        if (!mayEndEarly || exception.GetError() != StreamException::InputUnexpectedEof) throw;
    }
    // Throws again if it was the file that ended, and not the body.
    in.Skip(in.end_ - in.position_);
}

void Serializer_CompatAscDesc::WriteFrame(OutputStream& out, const Serializable& object)
{
    // The size stands before the body, so the body is first written to memory.
    OutputMemoryStream body;
    WriteObject(body, object);
    out << GetStreamModelId(out) << GetObjectVersion(object) << GetObjectBackwardCompatibleVersion(object)
        << body.GetMemoryDataObject();
}

void Serializer_CompatAscDesc::ReadFrame(InputStream& in, Serializable& object)
{
    short model = 0;
    in >> model;
    if (model != GetStreamModelId(in)) throw StreamException(StreamException::UnexpectedModel);

    unsigned short stored = 0, oldestReader = 0;
    in >> stored >> oldestReader;
    SetStreamVersion(object, stored);
    const unsigned short own = GetObjectVersion(object);
    // With own version 3, a file of version 5 whose oldest reader is 2 is read and its extra bytes
    // are skipped. If its oldest reader is 4, it is refused.
    if (own < oldestReader) throw StreamException(StreamException::VersionNotSupported);

    std::uint32_t size = 0;
    in >> size;
    if (stored == own)
        ReadObject(in, object);  // Files may rely on the size being ignored here.
    else
        ReadObjectWithin(in, object, size, stored < own);
}

Serializer* CreateSerializer(SerializationModelId id)
{
    return id == SerializationModelId::CompatAscDesc ? new (std::nothrow) Serializer_CompatAscDesc : nullptr;
}
