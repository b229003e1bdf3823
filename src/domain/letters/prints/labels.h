// Sticky labels: addresses for envelopes, and names for the covers of files. They go through the print window.
#pragma once

class Dataset;

// `ident`: one study or application; empty = all of the list, in its order.
void PrintAddressLabels(const QString& ident, bool permanentAddress);
void PrintIdentLabels(const QString& ident);

// The person to whom the letters on an appeal go, with his address, for a label: columns of PREZKUMY or ODVONUCHA.
QStringList AppealAddresseeColumns();

struct LabelPlace {  // on the sheet of CurrentLabelFormat, from 1
  int Row = 1, Column = 1;
};
struct AddressLabelOptions {
  QString Faculty = {};  // the university's own labels always carry the reference number and its bar code
  bool YearOfBirth = false, ReferenceNumber = false, Barcode = false;
};
// On the open page, for the current row. An address needs the columns JM, CJ, RODC, IDENT, ADR, BYT, PSC, MES, KOD and
// ZEM; the other label PRI, JM, TIT, RODC, DRU, FST, OBO and SPR. Applicants' rows also hold their names and titles.
void PrintAddressLabel(Dataset& row, const LabelPlace& place, const AddressLabelOptions& options);
void PrintIdentLabel(Dataset& row, const LabelPlace& place);
