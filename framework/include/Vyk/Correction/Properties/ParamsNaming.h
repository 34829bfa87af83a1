/*
 * Links the parameter numbers that functions use to a named property source and a text key in it.
 * A table is filled through its constructors, its setters or deserialization. GlobalParamEvaluator
 * takes it together with the sources and offers the values by number, which is how a Model gets
 * them for its functions. Entries and source descriptors are tied together only by the name of the
 * source.
 */
#pragma once

#include <Vyk/Correction/Serialization/Serializable.h>

#include <string>
#include <vector>

/// Functions know the parameters of an image by number only. This table tells where each value comes from.
class VYK_API CParamsNaming : public Serializable
{
public:
    /// A parameter: the property source that has it, and its key there.
    class VYK_API CParamName : public Serializable
    {
    public:
        CParamName() = default;
        CParamName(unsigned int id, const std::string& sourceName, const std::string& idFromSource,
                   const std::string& comment);

        bool operator==(const CParamName& other) const;

        // Unsigned here, while Model and GlobalParamEvaluator ask by int, so an id above
        // 2147483647 has no equal there.
        unsigned int GetVKParamId() const { return id_; }
        const std::string& GetSourceName() const { return sourceName_; }
        const std::string& GetParamIdFromSource() const { return idFromSource_; }
        const std::string& GetParamComment() const { return comment_; }
        void SetVKParamId(unsigned int id) { id_ = id; }
        void SetSourceName(const std::string& name) { sourceName_ = name; }
        void SetParamIdFromSource(const std::string& id) { idFromSource_ = id; }
        void SetParamComment(const std::string& comment) { comment_ = comment; }

    protected:
        void Write(OutputStream& out) const override;
        void Read(InputStream& in) override;
        unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
        unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

    private:
        unsigned int id_ = 0;
        std::string sourceName_;
        // Text even where the source numbers its properties: key "1" of source "Image" is the
        // height, while "EXIFMakerNote" takes a path.
        std::string idFromSource_;
        std::string comment_;
    };

    /// A property source. The name decides its kind; the numbers are only carried along.
    class VYK_API CSourceDescriptor : public Serializable
    {
    public:
        CSourceDescriptor() = default;
        CSourceDescriptor(const std::string& name, int param1, int param2, int param3);

        bool operator==(const CSourceDescriptor& other) const;

        const std::string& GetName() const { return name_; }
        int GetParam1() const { return param1_; }
        int GetParam2() const { return param2_; }
        int GetParam3() const { return param3_; }

    protected:
        void Write(OutputStream& out) const override;
        void Read(InputStream& in) override;
        unsigned short GetSeVersion() const override { return MakeSeVersion(1, 0); }
        unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

    private:
        std::string name_;
        int param1_ = 0;
        int param2_ = 0;
        int param3_ = 0;
    };

    CParamsNaming() = default;
    CParamsNaming(const std::string& version, const std::string& comment);
    // Explicit, so that a bare list of names does not silently become a table where a const
    // CParamsNaming& is expected.
    explicit CParamsNaming(const std::vector<CParamName>& names);
    CParamsNaming(const std::string& version, const std::vector<CParamName>& names,
                  const std::vector<CSourceDescriptor>& sources, const std::string& comment);

    /// The table's own comment does not count.
    bool operator==(const CParamsNaming& other) const;

    const std::string& GetVersion() const { return version_; }
    const std::string& GetComment() const { return comment_; }
    // Refers into the table, so iterators and element references may not survive a change to the
    // list. To edit an entry, change a copy of the list and pass it to SetParamsNamingVect.
    const std::vector<CParamName>& GetParamsNamingVect() const { return names_; }
    const std::vector<CSourceDescriptor>& GetSourceDescVect() const { return sources_; }
    void SetVersion(const std::string& version) { version_ = version; }
    void SetComment(const std::string& comment) { comment_ = comment; }
    void SetParamsNamingVect(const std::vector<CParamName>& names) { names_ = names; }
    // Replaces the descriptors alone; names_ is not checked against them and may still mention a
    // source that is gone.
    void SetSourceDescVect(const std::vector<CSourceDescriptor>& sources) { sources_ = sources; }
    void SetAll(const std::string& version, const std::vector<CParamName>& names,
                const std::vector<CSourceDescriptor>& sources, const std::string& comment);

    void AddParamName(unsigned int id, const std::string& sourceName, const std::string& idFromSource,
                      const std::string& comment);
    void AddSourceDescriptor(const std::string& name, int param1, int param2, int param3);

    /// The first entry of that id, or an empty one.
    CParamName GetParamsNamingDataForParam(unsigned int id) const;

protected:
    void Write(OutputStream& out) const override;
    void Read(InputStream& in) override;
    // Versions the layout of the table itself, apart from the 1.0 of its entries and descriptors
    // and from the text in version_.
    unsigned short GetSeVersion() const override { return MakeSeVersion(2, 0); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(2, 0); }

private:
    std::string version_;
    std::string comment_;
    // Order matters when an id occurs twice, as the lookup takes the earlier entry. A miss gives
    // an entry with id 0, so after asking for 0 only the other fields can tell a hit from a miss.
    std::vector<CParamName> names_;
    std::vector<CSourceDescriptor> sources_;
};
