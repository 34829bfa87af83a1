#include <Vyk/Correction/Functions/FunctionData.h>

#include "Correction/Serialization/StoredLists.h"

InternalEvaluatorP::~InternalEvaluatorP() = default;
EvaluatorF::~EvaluatorF() = default;

void FunctionData::Write(OutputStream& stream) const { WriteList(stream, paramIds_); }
void FunctionData::Read(InputStream& stream) { ReadList(stream, paramIds_); }
