// The functions and pseudo columns that Oracle itself brings: their names for the engine and the types they give.
// Stored functions of the house are found through stored_code.h.
#pragma once

struct FunctionRule {
  enum Kind { Plain, Aggregate, Analytic };
  const char* Name;
  const char* Engine;     // nullptr: the emitter writes it in a way of its own
  const char* Arguments;  // t text, n number, d date, * as it comes; the last letter counts for all that follow
  char Result;            // t n d m (CLOB); 1 the type of the first argument; c the type common to all arguments
  int Least, Most;        // arguments
  Kind What = Plain;
};

const FunctionRule* FindFunction(const QStringList& path);  // in upper case; null when Oracle has none of that name
QStringList FunctionNames();
