/*
 * Returns empty codes for any programme; CheckSimsCodes says false and leaves the codes passed in
 * unchanged.
 */
#include "rules/state_register_codes.h"

SimsCodes DeriveSimsCodes(const QString&, int, const SimsOptions&) { return {}; }
SimsCodes DeriveSimsCodesByKeys(const ProgrammeKey&, int, const SimsOptions&) { return {}; }
bool CheckSimsCodes(const QString&, int, AccreditedFor, SimsCodes&, const SimsOptions&) { return false; }
