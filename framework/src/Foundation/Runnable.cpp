/*
 * Defines both destructors here, so the header need only declare them.
 */
#include <Vyk/Foundation/Runnable.h>

Runnable::~Runnable() = default;
RunnableFunction::~RunnableFunction() = default;
