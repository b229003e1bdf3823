// What the header and the tabs tell of the current study beside its fields.
#pragma once

void SetFieldSpecialisationEditable(bool force);  // force: also when the field has no specialisations
