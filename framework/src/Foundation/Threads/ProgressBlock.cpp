/*
 * Passes the progress of one step on to a parent, scaled by a weight, and leaves cancellation
 * entirely to that parent. Blocks nest through their parents, and the chain can describe itself as
 * text, outermost block first, with the debug variables registered at each.
 */
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Threads/CallerDuty.h"

#include <string_view>

namespace Vyk
{

ProgressBlock::ProgressBlock(Progress* parent, const std::string& name, double weight)
    : Progress(nullptr), parent_(parent), weight_(weight), name_(name)
{
}

ProgressBlock::~ProgressBlock() = default;

void ProgressBlock::Cancel()
{
    // Without a parent the request is dropped, and TestCancel answers false.
    if (parent_) parent_->Cancel();
}

const Testable* ProgressBlock::GetCancellationTest() const
{
    return parent_ ? parent_->GetCancellationTest() : nullptr;
}

bool ProgressBlock::TestCancel() const
{
    const CallerDuty::Pause pause;
    return parent_ && parent_->TestCancel();
}

void ProgressBlock::AddCurrentProgress(double delta)
{
    // The block itself counts the unscaled delta and the parent only its share: with a weight of
    // 0.25, a delta of 0.4 adds 0.1 to the parent, which scales again if it is a block too.
    Progress::AddCurrentProgress(delta);
    const CallerDuty::Pause pause;
    if (parent_) parent_->AddCurrentProgress(delta * weight_);
}

void ProgressBlock::Register(DebugBlock* block) { debugBlocks_.push_back(block); }

void ProgressBlock::Unregister(DebugBlock* block) { std::erase(debugBlocks_, block); }

void ProgressBlock::Visit(const std::function<void(const ProgressBlock&)>& function) const
{
    // Parents come first, so the outermost block is visited first. The walk ends at a null parent
    // or one that is no ProgressBlock.
    if (const auto* block = dynamic_cast<const ProgressBlock*>(parent_)) block->Visit(function);
    function(*this);
}

std::string ProgressBlock::DescribeContext() const
{
    std::ostringstream context;
    context.imbue(std::locale::classic());
    context << std::boolalpha;
    Visit([&context](const ProgressBlock& block) {
        context << "In Block " << block.name_;
        if (const std::string step = block.CurrentStep(); !step.empty()) context << ", step=" << step;
        for (const DebugBlock* variables : block.debugBlocks_)
            context << " [" << *variables << ']';
        context << '\n';
    });
    return context.str();
}

void ProgressBlock::LogStatus(const std::string& text) const
{
    // After a cancellation the text is no error: it goes to the debug log, and the file log scope
    // is not concluded.
    if (TestCancel())
    {
        LogDebugFmt("{}", text);
        return;
    }
    FileLogScope::Conclude();
    LogErrorFmt("{}", text);
}

DebugBlock::DebugBlock(ProgressBlock& block) : block_(&block) { block.Register(this); }

// The ProgressBlock must outlive its DebugBlocks, as this still reaches it through the pointer.
DebugBlock::~DebugBlock() { block_->Unregister(this); }

// Skips as many commas as the position says: from "width, height", position 1 gives "height", and
// position 2 an empty string.
std::string DebugBlock::NameInList(const char* names, std::size_t position)
{
    std::string_view rest = names;
    for (; position > 0; --position)
    {
        const std::size_t comma = rest.find(',');
        if (comma == std::string_view::npos) return {};
        rest.remove_prefix(comma + 1);
    }
    return Trim(std::string(rest.substr(0, rest.find(','))), " \t\r\n");
}

std::ostream& operator<<(std::ostream& stream, const DebugBlock& block)
{
    block.Print(stream);
    return stream;
}

}  // namespace Vyk
