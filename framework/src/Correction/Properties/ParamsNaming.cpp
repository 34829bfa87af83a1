/*
 * Maps numeric parameter ids to a source and to the id that this source uses, and lists the
 * descriptors of the sources. The table is filled by its constructors, SetAll, the Add methods or
 * Read, and GetParamsNamingDataForParam looks a parameter up. Write and Read of the table and of
 * both entry types must keep the same order of fields, since the stored form does not name them.
 */
#include <Vyk/Correction/Properties/ParamsNaming.h>

#include "Correction/Serialization/StoredLists.h"

#include <algorithm>

CParamsNaming::CParamName::CParamName(unsigned int id, const std::string& sourceName,
                                      const std::string& idFromSource, const std::string& comment)
    : id_(id), sourceName_(sourceName), idFromSource_(idFromSource), comment_(comment)
{
}

bool CParamsNaming::CParamName::operator==(const CParamName& other) const
{
    return id_ == other.id_ && sourceName_ == other.sourceName_ && idFromSource_ == other.idFromSource_ &&
           comment_ == other.comment_;
}

void CParamsNaming::CParamName::Write(OutputStream& out) const
{
    out << id_ << sourceName_ << idFromSource_ << comment_;
}
void CParamsNaming::CParamName::Read(InputStream& in)
{
    in >> id_ >> sourceName_ >> idFromSource_ >> comment_;
}

CParamsNaming::CSourceDescriptor::CSourceDescriptor(const std::string& name, int param1, int param2,
                                                    int param3)
    : name_(name), param1_(param1), param2_(param2), param3_(param3)
{
}

bool CParamsNaming::CSourceDescriptor::operator==(const CSourceDescriptor& other) const
{
    return name_ == other.name_ && param1_ == other.param1_ && param2_ == other.param2_ &&
           param3_ == other.param3_;
}

void CParamsNaming::CSourceDescriptor::Write(OutputStream& out) const
{
    out << name_ << param1_ << param2_ << param3_;
}
void CParamsNaming::CSourceDescriptor::Read(InputStream& in) { in >> name_ >> param1_ >> param2_ >> param3_; }

CParamsNaming::CParamsNaming(const std::string& version, const std::string& comment)
    : version_(version), comment_(comment)
{
}

CParamsNaming::CParamsNaming(const std::vector<CParamName>& names) : names_(names) {}

CParamsNaming::CParamsNaming(const std::string& version, const std::vector<CParamName>& names,
                             const std::vector<CSourceDescriptor>& sources, const std::string& comment)
    : version_(version), comment_(comment), names_(names), sources_(sources)
{
}

// The comment of the table itself is not compared, while those of its entries are, through
// CParamName. The order of the entries counts too.
bool CParamsNaming::operator==(const CParamsNaming& other) const
{
    return version_ == other.version_ && names_ == other.names_ && sources_ == other.sources_;
}

void CParamsNaming::SetAll(const std::string& version, const std::vector<CParamName>& names,
                           const std::vector<CSourceDescriptor>& sources, const std::string& comment)
{
    version_ = version;
    comment_ = comment;
    names_ = names;
    sources_ = sources;
}

// Duplicate ids are not rejected. The lookup takes the first match, so a later entry with the same
// id stays hidden.
void CParamsNaming::AddParamName(unsigned int id, const std::string& sourceName,
                                 const std::string& idFromSource, const std::string& comment)
{
    names_.emplace_back(id, sourceName, idFromSource, comment);
}

void CParamsNaming::AddSourceDescriptor(const std::string& name, int param1, int param2, int param3)
{
    sources_.emplace_back(name, param1, param2, param3);
}

// Searches in the order of the list and returns a copy. An unknown id gives a default-constructed
// entry, which PropertySourceCollection compares against to tell that a parameter is not named.
CParamsNaming::CParamName CParamsNaming::GetParamsNamingDataForParam(unsigned int id) const
{
    const auto found = std::ranges::find(names_, id, &CParamName::GetVKParamId);
    return found == names_.end() ? CParamName() : *found;
}

void CParamsNaming::Write(OutputStream& out) const
{
    out << version_ << comment_;
    WriteList(out, names_);
    WriteList(out, sources_);
}

void CParamsNaming::Read(InputStream& in)
{
    in >> version_ >> comment_;
    // Both lists are replaced, not extended. If the stream ends within one, the fields before it
    // have already changed.
    ReadList(in, names_);
    ReadList(in, sources_);
}
