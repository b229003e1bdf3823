// The window "Co tisknout": the items of one section of a report, chosen from the fields of its agenda and from the
// specials. The definition dialog opens it.
#pragma once
#include "domain/reports/layout_text.h"

struct EditedSection {
  BandKind Kind = BandKind::Detail;
  int Level = -1;  // of a group
  bool Footer = false;
};
// The new lines of the section; none = the user gave up. His choice between graphics and text goes into the definition.
std::optional<QStringList> EditBandItems(const InformaceOSestavach& report, const EditedSection& section,
                                         ReportDefinition& definition);
