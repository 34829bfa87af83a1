#include <Vyk/Color/IccTransformCache.h>

ICCTransformCache::ICCTransformCache() = default;

ICCTransformCache::~ICCTransformCache() = default;
