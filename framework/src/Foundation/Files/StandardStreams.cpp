#include "Foundation/Files/StandardStreams.h"

#include <fcntl.h>
#include <unistd.h>

namespace Vyk
{

void OccupyStandardStreams()
{
    // A file takes the lowest free number. This one cannot be written either.
    for (int stream = STDIN_FILENO; stream <= STDERR_FILENO; ++stream)
        if (fcntl(stream, F_GETFD) < 0) open("/", O_PATH | O_CLOEXEC);
}

}  // namespace Vyk
