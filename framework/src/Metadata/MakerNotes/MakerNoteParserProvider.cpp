/*
 * Hands out the codec or processor for a camera through a factory that is chosen once for each
 * make and model. GetProvider asks the providers in order and keeps the first factory in cache_;
 * the public methods then pass their arguments on to it. The mutex covers the choice but not the
 * creation, so one factory may be at work in several threads.
 */
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Threads/Forks.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/MakerNotes/MakerNoteFactory.h"
#include "Metadata/MakerNotes/MakerNoteParserFiles.h"

namespace Vyk
{

MakerNoteIdentifier::MakerNoteIdentifier(const VYKExif& exif)
    : make(exif.GetTagValue(Tags::kMake).AsCStr()), model(exif.GetTagValue(Tags::kModel).AsCStr())
{
}

MakerNoteParserProvider::MakerNoteParserProvider(const std::string& dataFolder)
{
    // The order counts: the built-in provider has a factory for every camera, so one behind it
    // would never be asked.
    if (!dataFolder.empty())
        factoryProviders_.push_back(std::make_unique<MakerNoteParserFromFileFactoryProvider>(dataFolder));
    factoryProviders_.push_back(std::make_unique<MakerNoteParserFromCppFactoryProvider>());
    LockOnFork(mutex_);
}

// Takes back what the constructor registered while mutex_ still exists; members are destroyed only
// after this body.
MakerNoteParserProvider::~MakerNoteParserProvider() { ForgetOnFork(&mutex_); }

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserProvider::GetCodec(const MakerNoteIdentifier& id,
                                                                     BodyType body, VYKExif& exif)
{
    // The shared pointer keeps the factory alive after the lock is gone.
    const auto factory = GetProvider(id);
    return factory ? factory->CreateCodec(body, exif) : nullptr;
}

std::unique_ptr<VYKMakerNoteCodec> MakerNoteParserProvider::GetCodec(const MakerNoteIdentifier& id,
                                                                     BodyType body, EMakerNoteCodecsID codec,
                                                                     VYKExif& exif)
{
    const auto factory = GetProvider(id);
    return factory ? factory->CreateCodec(body, codec, exif) : nullptr;
}

std::unique_ptr<VYKExifProcessor> MakerNoteParserProvider::GetProcessor(
    const MakerNoteIdentifier& id, BodyType body, const VYKExif& source, VYKExif& destination,
    const std::optional<PanasonicRawTags>& rawTags)
{
    const auto factory = GetProvider(id);
    return factory ? factory->CreateProcessor(body, source, destination, rawTags) : nullptr;
}

bool MakerNoteParserProvider::IsCustomDNGCropNeeded(const VYKExif& exif)
{
    const auto factory = GetProvider(MakerNoteIdentifier(exif));
    return factory && factory->IsCustomDNGCropNeeded(exif);
}

std::shared_ptr<IMakerNoteParserFactory> MakerNoteParserProvider::GetProvider(const MakerNoteIdentifier& id)
{
    // Held while the providers search, so that two threads with the same new camera do not both
    // make a factory.
    const std::lock_guard lock(mutex_);
    if (const auto cached = cache_.find(id); cached != cache_.end()) return cached->second;
    // Only a found factory is cached. After null or an exception, the next call searches again.
    for (const auto& provider : factoryProviders_)
        if (auto factory = provider->GetFactory(id)) return cache_[id] = std::move(factory);
    LogWarningFmt("{}::{} Couldn't find MakerNote for id {}:{}", VYK_FUNCTION, __LINE__, id.make, id.model);
    return nullptr;
}

}  // namespace Vyk
