// The request for a micro-credential that follows the graduation from a course of lifelong learning.
#pragma once
class Dataset;

enum class Microcredential {
  Revoke,
  Submit,
  Check
};  // before a graduation is cancelled: false = the user would rather not
bool ProcessMicrocredentialRequest(Microcredential action, Dataset& study);
