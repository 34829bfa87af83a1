#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

namespace Vyk
{

/// Finds the file that describes the maker notes of a camera: "MakerNote/MN_<Make>_<Model>.json" in the data
/// folder.
class MakerNoteParserFromFileFactoryProvider : public IMakerNoteParserFactoryProvider
{
public:
    explicit MakerNoteParserFromFileFactoryProvider(std::string dataFolder)
        : dataFolder_(std::move(dataFolder))
    {
    }

    /// Null without a readable file. Throws for one that lacks something.
    std::shared_ptr<IMakerNoteParserFactory> GetFactory(const MakerNoteIdentifier& id) override;

private:
    const std::string dataFolder_;
};

}  // namespace Vyk
