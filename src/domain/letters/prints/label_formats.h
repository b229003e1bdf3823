// The sheets of sticky labels that the office has, and the one that labels are printed on.
#pragma once

struct LabelFormat {         // sizes are millimetres
  QString Description = {};  // empty: none is chosen yet
  int Columns = 0, Rows = 0;
  int Width = 0, Height = 0, ColumnGap = 0, RowGap = 0;
  int LeftMargin = 0, TopMargin = 0;
  bool IsUsable() const { return Columns > 0 && Rows > 0 && Width > 0 && Height > 0; }
};
inline LabelFormat CurrentLabelFormat;  // for the program's run

void ShowLabelFormats(bool allowEdit, bool showUseForPrint);
