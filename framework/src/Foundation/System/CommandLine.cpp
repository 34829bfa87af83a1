#include "Foundation/System/CommandLine.h"

#include <algorithm>
#include <optional>

namespace Vyk
{

std::vector<std::string> SplitCommandLine(std::string_view text)
{
    std::vector<std::string> arguments;
    std::optional<std::string> current;
    bool quoted = false;
    for (std::size_t i = 0; i < text.size();)
    {
        if (!quoted && (text[i] == ' ' || text[i] == '\t'))
        {
            if (current) arguments.push_back(*current);
            current.reset();
            ++i;
            continue;
        }
        if (!current) current.emplace();
        if (text[i] == '\\')
        {
            // Before a quote two backslashes stand for one, elsewhere each for itself.
            const std::size_t end = std::min(text.find_first_not_of('\\', i), text.size());
            const std::size_t count = end - i;
            const bool beforeQuote = end < text.size() && text[end] == '"';
            const bool quoteIsText = beforeQuote && count % 2 == 1;
            current->append(beforeQuote ? count / 2 : count, '\\').append(quoteIsText ? "\"" : "");
            i = end + (quoteIsText ? 1 : 0);
        }
        else if (text[i] != '"')
            *current += text[i++];
        else if (quoted && text.substr(i).starts_with("\"\""))
        {
            *current += '"';
            i += 2;
        }
        else
        {
            quoted = !quoted;
            ++i;
        }
    }
    if (current) arguments.push_back(*current);
    return arguments;
}

}  // namespace Vyk
