#pragma once

#include <Vyk/Foundation/Values/ValueArray.h>

#include <memory>
#include <set>
#include <string>

namespace Vyk
{

class ValueConstraintVisitor;

/// What a schema asks of a Value beyond its kind.
class VYK_API ValueConstraint
{
public:
    virtual ~ValueConstraint() = default;

    /// Appends the reason, each line after the indentation, when the Value is refused.
    virtual bool Validate(const Value& value, const std::string& indent, std::string& error) const = 0;
    virtual void Accept(ValueConstraintVisitor& visitor) const = 0;

    static std::shared_ptr<const ValueConstraint> None();
    static std::shared_ptr<const ValueConstraint> Among(const ValueArray& values);
    static std::shared_ptr<const ValueConstraint> Among(const std::set<std::string>& values);
    static std::shared_ptr<const ValueConstraint> InRange(const Value& start, const Value& end,
                                                          bool inclusive);
    static std::shared_ptr<const ValueConstraint> LocalParameters(const std::string& key);
};

/// Accepts the Values of a list.
class VYK_API ValueConstraintAmong : public ValueConstraint
{
public:
    explicit ValueConstraintAmong(const ValueArray& values);

    const ValueArray& GetValues() const { return values_; }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(ValueConstraintVisitor& visitor) const override;

private:
    ValueArray values_;
};

/// Accepts the numbers of a range, and arrays by their number of elements.
class VYK_API ValueConstraintInRange : public ValueConstraint
{
public:
    ValueConstraintInRange(const Value& start, const Value& end, bool inclusive);

    const Value& Start() const { return start_; }
    const Value& End() const { return end_; }
    bool Inclusive() const { return inclusive_; }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(ValueConstraintVisitor& visitor) const override;

private:
    Value start_;
    Value end_;
    bool inclusive_;
};

/// Accepts lists of local adjustments: dictionaries with an id, a geometry, corrections and options.
class VYK_API ValueConstraintLocalParameters : public ValueConstraint
{
public:
    explicit ValueConstraintLocalParameters(const std::string& key);

    const std::string& GetLocalUserParameterKey() const { return key_; }
    bool Validate(const Value& value, const std::string& indent, std::string& error) const override;
    void Accept(ValueConstraintVisitor& visitor) const override;

private:
    std::string key_;
};

class ValueConstraintNone;

class VYK_API ValueConstraintVisitor
{
public:
    virtual ~ValueConstraintVisitor() = default;
    virtual void Visit(const ValueConstraintLocalParameters& constraint) = 0;
    virtual void Visit(const ValueConstraintInRange& constraint) = 0;
    virtual void Visit(const ValueConstraintAmong& constraint) = 0;
    virtual void Visit(const ValueConstraintNone& constraint) = 0;
};

}  // namespace Vyk
