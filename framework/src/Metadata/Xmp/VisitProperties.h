#pragma once

#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include <string>

namespace Vyk
{

/// Calls visit(namespace, path, whether it has parts) for each property and its parts. The packet may change.
template <class Visit>
void VisitProperties(XmpMeta& packet, const Visit& visit)
{
    struct Visitor : XmpMeta::Visitor
    {
        explicit Visitor(const Visit& visit) : visit(visit) {}
        void VisitCompositeProperty(const URI& ns, const std::string& path, int) override
        {
            visit(ns, path, true);
        }
        void VisitSimpleProperty(const URI& ns, const std::string& path, const Value&) override
        {
            visit(ns, path, false);
        }
        const Visit& visit;
    } visitor(visit);
    packet.Visit(visitor);
}

}  // namespace Vyk
