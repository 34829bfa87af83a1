/*
 * Cuts the qualified name out of a signature as __PRETTY_FUNCTION__ gives it. One scan finds the
 * parenthesis that opens the parameter list and the last blank before it; what lies between is the
 * name. The function calls itself for a member of a local class, and finally adjusts the spelling
 * of anonymous namespaces and operators.
 */
#include "Foundation/Log/FunctionName.h"

#include <Vyk/Foundation/Text/TextTools.h>

#include <cctype>

namespace Vyk
{

namespace
{

constexpr std::string_view kOperator = "operator";

/// Length of "operator" with its symbol at the front of the text, or 0 when it does not start there.
std::size_t OperatorLength(std::string_view text)
{
    if (!text.starts_with(kOperator)) return 0;
    const std::string_view rest = text.substr(kOperator.size());
    // The symbol is itself a pair of parentheses, so a search for the first one would find no
    // symbol at all.
    if (rest.starts_with("()")) return kOperator.size() + 2;
    const std::size_t symbol = rest.find('(');
    // Tells an identifier such as operators( from a symbol. For operator<<( the result is 8 + 2 =
    // 10, and for operator bool( it is 8 + 5 = 13.
    const bool named = !rest.empty() && (std::isalnum(static_cast<unsigned char>(rest[0])) || rest[0] == '_');
    return named || symbol == std::string_view::npos ? 0 : kOperator.size() + symbol;
}

}  // namespace

std::string FunctionNameFromSignature(std::string_view signature)
{
    // Inside {} and <> neither blanks nor parentheses end a name.
    std::size_t start = 0;
    std::size_t end = signature.size();
    int depth = 0;
    for (std::size_t i = 0; i < signature.size(); ++i)
    {
        const std::size_t operatorLength = depth == 0 ? OperatorLength(signature.substr(i)) : 0;
        if (operatorLength > 0)
        {
            // Steps over the whole operator, whose < or > would upset the depth; the loop adds the
            // last step.
            i += operatorLength - 1;
            continue;
        }
        const char c = signature[i];
        if (c == '<' || c == '{') ++depth;
        if (c == '>' || c == '}') --depth;
        if (depth > 0) continue;
        if (c == ' ') start = i + 1;
        if (c == '(')
        {
            end = i;
            break;
        }
    }
    // A result type may leave its mark on the name, as in "char *Name()".
    while (start < end && (signature[start] == '*' || signature[start] == '&'))
        ++start;
    std::string name(signature.substr(start, end - start));

    // A local class stands behind the parameter list of its function.
    const std::size_t listEnd = end < signature.size() ? signature.find(')', end) : std::string_view::npos;
    // "void F(int)::Local::Run()" gives F first, then Local::Run from the rest, joined as
    // F::Local::Run. A lambda adds nothing to its function's name.
    if (listEnd != std::string_view::npos)
    {
        const std::string_view rest = signature.substr(listEnd + 1);
        if (rest.starts_with("::") && !rest.starts_with("::<lambda"))
            name += "::" + FunctionNameFromSignature(rest.substr(2));
    }

    name = Replace(name, "{anonymous}", "`anonymous-namespace'");
    const std::size_t symbol = name.rfind(kOperator);
    // The added parenthesis stands for the one cut off, which OperatorLength needs to find the
    // symbol's end. So operator== becomes "operator ==", while operator bool has its blank
    // already.
    if (symbol != std::string::npos && symbol + kOperator.size() < name.size() &&
        OperatorLength(name.substr(symbol) + "(") > 0 && name[symbol + kOperator.size()] != ' ')
        name.insert(symbol + kOperator.size(), " ");
    return name;
}

}  // namespace Vyk
