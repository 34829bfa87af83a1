/*
 * Moves 8-bit rows between one full image and two half-height fields, in both directions. Each
 * public function checks its arguments before it writes a row, so a false result leaves the
 * targets untouched. The work is then handed to CopyLines, which takes evenly spaced rows of one
 * image to evenly spaced rows of another, plane by plane. The even field is handled before the odd
 * one, and the overlap checks rest on that order.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/PixelProcessing/Buffers/Fields.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Overlap.h"

#include <cstring>

using namespace Vyk;

namespace
{

/// Whether the image has that many rows like those of the model, and so many planes.
bool HasRoom(const VYKImage* image, const VYKImage& model, std::int64_t height, int planeCount)
{
    return HasAllPixels(image) && HaveDepth(8, image) &&
           image->GetNbInterlacingChannels() == model.GetNbInterlacingChannels() &&
           image->GetWidth() >= model.GetWidth() && image->GetHeight() >= height &&
           image->GetNbChannels() >= planeCount;
}

/// Every so many rows of an image, from one on.
struct Lines
{
    int first;
    int step;
};

/// Clears the lines when there is no source.
void CopyLines(const VYKImage* source, Lines from, VYKImage& target, Lines to, int width, int count,
               int planeCount)
{
    // Depth is 8 bits, so the width in samples is also the byte count given to memmove and memset.
    // A row may be copied onto itself when a field shares memory with its source, which memmove
    // allows.
    for (int plane = 0; plane < planeCount; ++plane)
    {
        const auto output = WorkArea(target).Write<std::uint8_t>(target, plane);
        const auto input =
            source ? WorkArea(*source).Read<std::uint8_t>(*source, plane) : SamplePlane<const std::uint8_t>{};
        for (int line = 0; line < count; ++line)
        {
            std::uint8_t* const row = output.GetRow(to.first + line * to.step, width);
            if (source)
                std::memmove(row, input.GetRow(from.first + line * from.step, width), width);
            else
                std::memset(row, 0, width);
        }
    }
}

}  // namespace

bool DeInterlaceImage8u(const ImageTools* tools, const VYKImage* input, VYKImage* evenField,
                        VYKImage* oddField, bool lineDoubled)
{
    if (!tools || !input || (!evenField && !oddField) || !HasRoom(input, *input, 2, 1) ||
        input->GetHeight() % 2 != 0)
        return false;
    // With line doubling a field needs count * 2 rows. An input of 8 rows gives count 4, and the
    // odd field receives rows 1, 3, 5, 7 in its rows 0, 2, 4, 6, then again in 1, 3, 5, 7.
    const int planeCount = input->GetNbChannels(), count = input->GetHeight() / 2, step = lineDoubled ? 2 : 1;
    VYKImage* const fields[] = {evenField, oddField};
    for (const VYKImage* field : fields)
        if (field && (field == input || !HasRoom(field, *input, count * step, planeCount) ||
                      GetPlacement(*field, *input) > Placement::Same))
            return false;
    // The odd lines are read after the even ones were written.
    if (evenField && oddField && !(AreApart(*evenField, *input) && AreApart(*oddField, *evenField)))
        return false;

    for (int parity = 0; parity < 2; ++parity)
        for (int copy = 0; fields[parity] && copy < step; ++copy)
            CopyLines(input, {parity, 2}, *fields[parity], {copy, step}, WorkArea(*input).width, count,
                      planeCount);
    return true;
}

bool InterlaceImage8u(const ImageTools* tools, const VYKImage* evenField, const VYKImage* oddField,
                      VYKImage* output, bool lineDoubled)
{
    // One field may be absent: the other then sets the size, and CopyLines clears the absent
    // field's rows to zero.
    const VYKImage* const model = evenField ? evenField : oddField;
    if (!tools || !model || !output || (lineDoubled && model->GetHeight() % 2 != 0)) return false;
    // Doubled fields hold each line twice, so only rows 0, 2, 4 and so on are read. Fields of 8
    // rows then fill 8 output rows, while undoubled ones fill 16.
    const int planeCount = output->GetNbChannels(), step = lineDoubled ? 2 : 1,
              count = model->GetHeight() / step;
    const VYKImage* const fields[] = {evenField, oddField};
    for (const VYKImage* field : fields)
        if (field && (field == output || field->GetSize() != model->GetSize() ||
                      !HasRoom(field, *model, 1, planeCount)))
            return false;
    if (!HasRoom(output, *model, std::int64_t{2} * count, 1)) return false;
    for (const VYKImage* field : fields)
        if (field && GetPlacement(*output, *field) > Placement::Same) return false;
    // The odd field is read after the even rows of the output were written or cleared, so shared
    // memory would lose odd lines.
    if (oddField && !AreApart(*output, *oddField)) return false;

    for (int parity = 0; parity < 2; ++parity)
        CopyLines(fields[parity], {0, step}, *output, {parity, 2}, WorkArea(*model).width, count, planeCount);
    return true;
}
