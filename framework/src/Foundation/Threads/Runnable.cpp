/*
 * Defines both destructors out of line, with their default behaviour.
 */
#include <Vyk/Foundation/Threads/Runnable.h>

Runnable::~Runnable() = default;
RunnableFunction::~RunnableFunction() = default;
