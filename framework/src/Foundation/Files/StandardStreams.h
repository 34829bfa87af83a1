#pragma once

namespace Vyk
{

/// Comes before a file is opened for writing: where the host has closed standard error, the file would take
/// its number, and all messages.
void OccupyStandardStreams();

}  // namespace Vyk
