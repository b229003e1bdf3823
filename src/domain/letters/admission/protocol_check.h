// Whether the protocol of an entrance examination may be made for an application.
#pragma once

class Dataset;

struct ProtocolVerdict {
  bool TakesPart = false, MayGenerate = false;
  QString Reason = {};  // why not, in a few words
  explicit operator bool() const { return TakesPart && MayGenerate; }
};
ProtocolVerdict CheckProtocolPreconditions(Dataset& application, int term, bool silent);  // terms count from 1 to 5
