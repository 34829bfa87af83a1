#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

class InputStream;
class OutputStream;

/// An object that streams store in a frame: with its version and the oldest version that can read it.
class VYK_API Serializable
{
public:
    Serializable() = default;
    Serializable(const Serializable&) = default;
    Serializable& operator=(const Serializable&) = default;
    virtual ~Serializable();

protected:
    virtual void Write(OutputStream& out) const = 0;

    /// An older body may end early without an error, so the object must be sound wherever this throws.
    virtual void Read(InputStream& in) = 0;
    virtual unsigned short GetSeVersion() const = 0;
    virtual unsigned short GetSeBackwardCompatibleVersion() const = 0;

    /// The version of the frame that was read last; 0 before.
    unsigned short GetStreamVersion() const { return streamVersion_; }

    static constexpr unsigned short MakeSeVersion(char major, char minor)
    {
        return static_cast<unsigned char>(major) << 8 | static_cast<unsigned char>(minor);
    }

private:
    friend class Serializer;

    void SetStreamVersion(unsigned short version) { streamVersion_ = version; }

    unsigned short streamVersion_ = 0;
};

/// A way to frame objects. Every stream owns one.
class VYK_API Serializer
{
public:
    virtual ~Serializer();

    virtual void WriteFrame(OutputStream& out, const Serializable& object) = 0;
    virtual void ReadFrame(InputStream& in, Serializable& object) = 0;

protected:
    static unsigned short GetObjectVersion(const Serializable& object) { return object.GetSeVersion(); }
    static unsigned short GetObjectBackwardCompatibleVersion(const Serializable& object)
    {
        return object.GetSeBackwardCompatibleVersion();
    }
    static void ReadObject(InputStream& in, Serializable& object) { object.Read(in); }
    static void WriteObject(OutputStream& out, const Serializable& object) { object.Write(out); }
    static void SetStreamVersion(Serializable& object, unsigned short version)
    {
        object.SetStreamVersion(version);
    }
    static short GetStreamModelId(const InputStream& in);
    static short GetStreamModelId(const OutputStream& out);

    /// Lets the object read from the next bytes only, and skips what it leaves of them.
    static void ReadObjectWithin(InputStream& in, Serializable& object, std::uint32_t size, bool mayEndEarly);
};

/// Reads older objects, and newer ones that declare themselves readable.
class VYK_API Serializer_CompatAscDesc : public Serializer
{
public:
    void WriteFrame(OutputStream& out, const Serializable& object) override;
    void ReadFrame(InputStream& in, Serializable& object) override;
};

enum class SerializationModelId : std::int32_t
{
    CompatAscDesc = 2,
};

/// Null for an unknown model. The caller owns the result.
VYK_API Serializer* CreateSerializer(SerializationModelId id);
