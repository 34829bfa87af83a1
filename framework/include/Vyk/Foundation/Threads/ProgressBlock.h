#pragma once

#include <Vyk/Foundation/Errors/StatusTemplate.h>
#include <Vyk/Foundation/Threads/Progress.h>

#include <cstddef>
#include <functional>
#include <iosfwd>
#include <sstream>
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

namespace Vyk
{

class DebugBlock;

/// A named step that covers a share, its weight, of the progress above it and is cancelled with it.
class VYK_API ProgressBlock : public Progress
{
public:
    /// The parent may be null and outlives the block.
    ProgressBlock(Progress* parent, const std::string& name, double weight);
    ~ProgressBlock() override;

    void Cancel() override;
    const Testable* GetCancellationTest() const override;
    bool TestCancel() const override;
    void AddCurrentProgress(double delta) override;

    const std::string& Name() const { return name_; }
    const std::vector<DebugBlock*>& DebugBlocks() const { return debugBlocks_; }

    void Register(DebugBlock* block);
    void Unregister(DebugBlock* block);

    /// Calls the function for each enclosing block, the outermost first, and last for this one.
    void Visit(const std::function<void(const ProgressBlock&)>& function) const;

    /// A status with this code, the arguments written one after another, and the place where it happened.
    template <class Code, class... Arguments>
    StatusTemplate<Code> NewStatus(Code code, const Arguments&... arguments) const
    {
        std::ostringstream message;
        message.imbue(std::locale::classic());
        static_cast<void>((message << ... << arguments));

        StatusTemplate<Code> status;
        status.message = message.str();
        status.context = DescribeContext();
        status.fullMessage = status.context + status.message;
        status.code = code;
        return status;
    }

    /// The same, and logs it: as an error, or for debugging only when the operation was cancelled.
    template <class Code, class... Arguments>
    StatusTemplate<Code> NewStatusAndLog(Code code, const Arguments&... arguments) const
    {
        StatusTemplate<Code> status = NewStatus(code, arguments...);
        std::ostringstream text;
        text << status;
        LogStatus(text.str());
        return status;
    }

private:
    std::string DescribeContext() const;
    void LogStatus(const std::string& text) const;

    Progress* parent_;
    double weight_;
    std::string name_;
    std::vector<DebugBlock*> debugBlocks_;
};

/// Shows what a progress block works on, in the context of its statuses, while it lives.
class VYK_API DebugBlock
{
public:
    explicit DebugBlock(ProgressBlock& block);
    DebugBlock(const DebugBlock&) = delete;
    DebugBlock& operator=(const DebugBlock&) = delete;
    virtual ~DebugBlock();
    virtual void Print(std::ostream& stream) const = 0;

protected:
    /// The name at a position of a list separated by commas, without the blanks around it.
    static std::string NameInList(const char* names, std::size_t position);

private:
    ProgressBlock* block_;
};

VYK_API std::ostream& operator<<(std::ostream& stream, const DebugBlock& block);

/// Shows variables: DebugVarBlock_T variables(block, "path, format", path, format). They must outlive it.
template <class... Values>
class DebugVarBlock_T : public DebugBlock
{
public:
    DebugVarBlock_T(ProgressBlock& block, const char* names, Values&... values)
        : DebugBlock(block), names_(names), values_(values...)
    {
    }

    void Print(std::ostream& stream) const override
    {
        stream << ' ';
        std::size_t position = 0;
        std::apply(
            [&](const auto&... values) {
                ((stream << NameInList(names_, position++) << '=', PrintValue(stream, values), stream << ' '),
                 ...);
            },
            values_);
    }

private:
    template <class T>
    static void PrintValue(std::ostream& stream, const T& value)
    {
        if constexpr (std::is_enum_v<T>)
            stream << static_cast<std::int64_t>(value);
        else if constexpr (std::is_same_v<T, const char*> || std::is_same_v<T, char*>)
            stream << (value ? value : "(null)");
        else
            stream << value;
    }

    const char* names_;
    std::tuple<Values&...> values_;
};

}  // namespace Vyk
