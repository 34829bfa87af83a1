/*
 * Wraps a VYKPatch as the region type that the image classes work with. Most operations go
 * straight to the patch; construction and assignment go through CreatePatch, which turns a failed
 * allocation into the library's own exception. The text output writes the rectangles in the order
 * in which the patch holds them.
 */
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Foundation/Errors/Exceptions.h>

#include <iostream>
#include <new>
#include <sstream>

namespace Vyk
{

namespace
{

template <class Source>
VYKPatch CreatePatch(const Source& source)
{
    try
    {
        return VYKPatch(source);
    }
    catch (const std::bad_alloc&)
    {
        throw InternalInconsistencyException("Region creation failed", "Vyk::Region::Init", __FILE__,
                                             __LINE__);
    }
}

}  // namespace

Region::Region(const Region& other) : Region(other.patch_) {}

Region::Region(const std::vector<Rect>& rects)
{
    for (const Rect& rect : rects)
        Add(rect);
}

Region::Region(const VYKPatch& patch) : patch_(CreatePatch(patch)) {}

Region::Region(const FxRect& rect) : patch_(CreatePatch(rect)) {}

Region::Region(const Rect& rect) : patch_(CreatePatch(rect)) {}

Region::Region(int x, int y, int width, int height) : Region(Rect(x, y, width, height)) {}

// The new patch is complete before patch_ is assigned, so an exception from CreatePatch leaves the
// region as it was.
Region& Region::operator=(const Region& other)
{
    patch_ = CreatePatch(other.patch_);
    return *this;
}

// Serves as a marker for the whole image, whatever the real size. PrettyROI recognises it by
// comparison.
Region Region::FullImageROISize() { return {0, 0, 100000, 100000}; }

Region& Region::operator>>=(unsigned int bits)
{
    patch_ >>= bits;
    return *this;
}

Region& Region::operator<<=(unsigned int bits)
{
    patch_ <<= bits;
    return *this;
}

bool Region::Contains(const Point2D_T<int>& point) const
{
    for (unsigned int i = 0; i < Size(); ++i)
        if (patch_.GetRect(i).Contains(point)) return true;
    return false;
}

Rect Region::GetBoundingBox() const { return patch_.GetBounds().ToRect(); }

bool Region::IntersectsWith(const Region& other) const { return patch_.TestIntersection(other.patch_); }

bool Region::IntersectsWith(const Rect& rect) const { return patch_.TestIntersection(VYKPatch(rect)); }

// Compares rectangle by rectangle in stored order. The same area split differently is unequal
// here, although the patches themselves would compare equal.
bool Region::operator==(const Region& other) const
{
    if (Size() != other.Size()) return false;
    for (unsigned int i = 0; i < Size(); ++i)
        if (patch_.GetFxRect(i) != other.patch_.GetFxRect(i)) return false;
    return true;
}

void Region::Print(std::ostream& stream) const
{
    stream << '[';
    for (unsigned int i = 0; i < Size(); ++i)
        stream << ' ' << patch_.GetRect(i);
    stream << " ]";
}

std::string Region::StringRepr() const
{
    std::ostringstream text;
    // Keeps the global locale from grouping digits, which could turn 1000 into 1,000.
    text.imbue(std::locale::classic());
    Print(text);
    return text.str();
}

void Region::Log() const { Print(std::cerr); }

std::string Region::PrettyROI(const Region* region)
{
    // The null test has to come first, as the comparison dereferences the pointer.
    return !region || *region == FullImageROISize() ? "[full image]" : region->StringRepr();
}

std::ostream& operator<<(std::ostream& stream, const Region& region)
{
    region.Print(stream);
    return stream;
}

}  // namespace Vyk
