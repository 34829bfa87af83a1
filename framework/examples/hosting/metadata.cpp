#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Example.h"

#include <string_view>

namespace
{

using namespace Vyk::Metadata;

/// Once in a process. A namespace is unknown until a packet that declares it was read.
void DeclareOwnNamespace()
{
    constexpr std::string_view kPacket =
        R"(<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#">
             <rdf:Description rdf:about="" xmlns:editor="http://ns.example.com/editor/1.0/"/>
           </rdf:RDF>)";
    REQUIRE(Vyk::XmpMeta().LoadFromBuffer(kPacket.data(), kPacket.size(), nullptr).code ==
            Vyk::XmpMeta::LoadStatusCode::Success);
}

void Host()
{
    REQUIRE(MakePhotograph()->SaveDeduceFormat("photo.jpg", {}, nullptr, nullptr));
    const auto before = Metadata::LoadMetadata("photo.jpg", nullptr);
    REQUIRE(before && before->GetTagItem(TagId::Model) == TagValue("NIKON D700"));

    // A tag goes to each of its places in EXIF, IPTC and XMP. Any other XMP property goes by its name.
    DeclareOwnNamespace();
    const Vyk::XmpTag label{"http://ns.example.com/editor/1.0/", "Nickname"};
    const GPSLatitudeAndLongitude position{{48, 51, 29.5, 'N'}, {2, 17, 40.2, 'E'}};
    REQUIRE(VYKMetadataUpdate()
                .UpdateTag(TagId::Rating, 4)
                .UpdateTag(TagId::GPSDegrees, position)
                .UpdateTag(TagId::StatusTitle, "Harbour at dawn")
                .UpdateXmpTag(label, "harbour")
                .Apply("photo.jpg") == MetadataUpdateStatus::Success);

    const auto after = Metadata::LoadMetadata("photo.jpg", nullptr);
    REQUIRE(after && after->GetTagItem(TagId::Rating) == TagValue(4));
    REQUIRE(after->GetTagItem(TagId::GPSDegrees) == TagValue(position));
    REQUIRE(after->GetTagItem(TagId::StatusTitle) == TagValue("Harbour at dawn"));
    REQUIRE(after->GetXmpTagValue(label.ns, label.name) == "harbour");
    REQUIRE(!before->GetTagItem(TagId::StatusTitle));

    // For an export: a changed copy, which the file does not see.
    const auto exported = Metadata::CreateUpdatedMetadata(*after, {}, {TagId::StatusTitle},
                                                          {{TagId::StatusCopyrightNotice, "Ann Example"}});
    REQUIRE(exported && MakePhotograph()->SaveAsJPEG("export.jpg", *exported, {}, nullptr, nullptr));
    const auto published = Metadata::LoadMetadata("export.jpg", nullptr);
    REQUIRE(published && !published->GetTagItem(TagId::StatusTitle));
    REQUIRE(published->GetTagItem(TagId::StatusCopyrightNotice) == TagValue("Ann Example"));
}

}  // namespace

int main() { return Run(Host); }
