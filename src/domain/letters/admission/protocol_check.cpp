#include "domain/letters/admission/protocol_check.h"

#include "shell/not_built_yet.h"

ProtocolVerdict CheckProtocolPreconditions(Dataset&, int, bool) {
  NotBuiltYet("Kontrola protokolu o přijímací zkoušce");
}
