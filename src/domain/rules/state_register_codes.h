// The codes by which the ministry's register of students knows a study. Saves of studies, the transfer of applicants,
// bulk changes and the exports to the register derive them here.
#pragma once
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/accreditation.h"

struct SimsCodes {
  QString Programme = {}, Programme2 = {}, Field1 = {}, Field2 = {};
  QString Course = {};  // of lifelong learning
  bool ProgrammeOk = true, Field1Ok = true, Field2Ok = true;
  QString Error = {};
  bool Ok() const { return ProgrammeOk && Field1Ok && Field2Ok; }
};
struct SimsOptions {
  bool ShowErrors = true;
  bool EmptyFieldFails = false;
};
SimsCodes DeriveSimsCodes(const QString& fid, int year, const SimsOptions& options = {});
SimsCodes DeriveSimsCodesByKeys(const ProgrammeKey& study, int year, const SimsOptions& options = {});
// Also accredited today? Fills the codes.
bool CheckSimsCodes(const QString& fid, int year, AccreditedFor purpose, SimsCodes& codes,
                    const SimsOptions& options = {});
