#pragma once

#include <Vyk/Correction/Serialization/Serializable.h>
#include <Vyk/Correction/Serialization/Streams.h>

#include <map>
#include <memory>
#include <new>

/// An object that is stored behind its class id, because the reader cannot know its class. Such classes
/// derive first from Serializable, and tell their id in a static constexpr _GetClassId too.
class VYK_API DynObject
{
public:
    DynObject() = default;
    DynObject(const DynObject&) = default;
    DynObject& operator=(const DynObject&) = default;
    virtual ~DynObject();

    virtual unsigned int GetClassId() const = 0;
};

/// Makes objects of one class, which the caller owns; null when memory is short.
class VYK_API DynObjectCF
{
public:
    virtual ~DynObjectCF();

    virtual unsigned int GetClassId() const = 0;
    virtual Serializable* CreateSerializable() const = 0;
    virtual DynObject* CreateDynObject() const = 0;
};

template <class T, unsigned int Id>
class DynObjectCFImpl : public DynObjectCF
{
public:
    unsigned int GetClassId() const override { return Id; }
    Serializable* CreateSerializable() const override { return new (std::nothrow) T; }
    DynObject* CreateDynObject() const override { return new (std::nothrow) T; }
};

/// The factories by class id; those of the engine are there from the start. Any thread may create objects,
/// but nothing may use the engine while the registry changes.
class VYK_API CFRegistry
{
public:
    virtual ~CFRegistry();

    /// Makes an empty registry if there is none.
    static void CreateInstance();
    static void DestroyInstance();

    /// Takes the factory over. The first one of an id stays.
    static void Register(DynObjectCF* factory);

    /// Null for an unknown id. The caller owns the result.
    static Serializable* CreateObject(unsigned int classId);

private:
    CFRegistry() = default;
    static std::unique_ptr<CFRegistry>& Instance();
    void Add(std::unique_ptr<DynObjectCF> factory);

    std::map<unsigned int, std::unique_ptr<DynObjectCF>> factories_;
};

/// Registers a class of the host while it is constructed.
template <class T, unsigned int Id>
struct DynObjectCFRegisterer
{
    DynObjectCFRegisterer() { CFRegistry::Register(new DynObjectCFImpl<T, Id>); }
};

/// Registers the engine's classes again after UninitializeAPI. Both always succeed.
VYK_API bool InitializeAPI();
VYK_API bool UninitializeAPI();

/// Reads a class id and makes an empty object of that class; null for id 0.
VYK_API std::unique_ptr<Serializable> CreateStoredObject(InputStream& in);

/// Reads an object that may be absent, and refuses one that is no T. The pointer is set before the object is
/// read, so the caller owns it even when this throws.
template <class T>
void ReadDynObject(InputStream& in, T*& pointer)
{
    std::unique_ptr<Serializable> object = CreateStoredObject(in);
    pointer = dynamic_cast<T*>(object.get());
    if (!object) return;
    if (!pointer) throw StreamException(StreamException::DynObjectMismatching);
    in >> *object.release();
}

/// The same for an owner, which changes only when the whole object was read.
template <class T>
void ReadDynObject(InputStream& in, std::unique_ptr<T>& owner)
{
    T* object = nullptr;
    try
    {
        ReadDynObject(in, object);
    }
    catch (...)
    {
        delete object;
        throw;
    }
    owner.reset(object);
}

template <class T>
void ReadDynObject(InputStream& in, std::shared_ptr<T>& owner)
{
    std::unique_ptr<T> object;
    ReadDynObject(in, object);
    owner = std::move(object);
}

/// Writes an object that may be null, behind its class id.
template <class T>
void WriteDynObject(OutputStream& out, const T* object)
{
    if (object)
        out << object->GetClassId() << *object;
    else
        out << 0u;
}
