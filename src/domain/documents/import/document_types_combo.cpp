/*
 * Offers the document types valid today in groups and keeps the selection off the headings. A
 * heading is an item without data, and the drawing, Code and the change handler all recognise it
 * by that. chosen_ holds the last selected index, from which the handler tells the direction of a
 * move.
 */
#include "domain/documents/import/document_types_combo.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/offered_document_types.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/organisation_settings.h"

DocumentTypesCombo::DocumentTypesCombo(const QString& name) : TComboBox(name) {
  SetDropDownCount(20);
  OnDrawItem = [this](Canvas& canvas, const DrawnItem& item) {
    const bool heading = Data(item.Index).toString().isEmpty();
    TextFont font = canvas.Font();
    font.Italic = heading;
    canvas.SetFont(font);
    canvas.Fill(item.Area, item.Selected ? clHighlight : clWindow);
    canvas.SetInk(item.Selected ? clHighlightText : heading ? clRed : clWindowText);
    canvas.DrawText(item.Area.adjusted(4, 0, 0, 0), Items().value(item.Index));
  };
  OnChange = [this](TComponent*) {
    // The arrow keys pass over a heading in both directions.
    const int index = ItemIndex();
    // With headings at 0 and 3, going up from 4 reaches 3 and moves on to 2, while going down from
    // 2 ends at 4. At 0 the only way is down to 1.
    if (Code().isEmpty()) SetItemIndex(index > 0 && index == chosen_ - 1 ? index - 1 : index + 1);
    chosen_ = ItemIndex();
    if (OnType) OnType();
  };
}

void DocumentTypesCombo::FillDocumentTypes(ImportMode mode) {
  const bool folder = mode == ImportMode::Folder || mode == ImportMode::Cancellation;
  const bool withCalls = (folder || mode == ImportMode::OneFileForAll) &&
                         !(RunningProgram == 'S' && AtUniversity() && IsSpslActiveStudent());
  const QString valid =
      "%1.NEPLATNOST is null and trunc(sysdate) between nvl(%1.DOD, date '2000-01-01') and nvl(%1.DDO, date '9999-01-01')";
  const QString offered = "(t.PROGRAM in (:PROGRAM, '*')" + ProgramFilterExtra({}, "t") + ") and " + valid.arg("n") +
                          " and " + valid.arg("t") + (RunningProgram == 'O' ? " and t.REKTORATNI = 'A'" : "");
  std::optional<QString> group;
  // The validity conditions do not apply to STORNO, which stands behind the "or" and depends only
  // on the folder modes.
  for (Dataset& type : Rows(R"(
         select t.KOD, t.MULTIKOD, t.NAZEV, t.NADSK, nvl(n.NAZEV, 'Ostatní dokumenty') SKUPINA
           from TPISEMNOSTI t left join TPISEMNOSTI_NADSK n on t.NADSK = n.KOD
          where t.KOD <> 'STORNO' and )" +
                                offered + R"( or t.KOD = 'STORNO' and :STORNO = 1
          order by decode(t.KOD, 'STORNO', 1, 0), t.NADSK, t.KOD)",
                            { { "PROGRAM", QString(AgendaLetter()) }, { "STORNO", int(folder) } })) {
    const QString code = type["KOD"].Text();
    // Skipped before the heading is added, so a group of nothing but calls leaves no empty
    // heading.
    if (!withCalls && IsCallDocument(code)) continue;
    if (group != type["NADSK"].Text()) {
      group = type["NADSK"].Text();
      Add("--- " + type["SKUPINA"].Text() + " (" + *group + ") ---");
    }
    Add(code + " - " + type["NAZEV"].Text(), code);
    if (type["MULTIKOD"].AsFlag()) multi_ << code;
  }
  // Index 0 is a heading.
  if (Count() > 0) SetItemIndex(chosen_ = 1);
}

bool DocumentTypesCombo::Choose(const QString& code) {
  // An empty code would match a heading, so it finds nothing.
  for (int index = 0; index < Count() && !code.isEmpty(); ++index) {
    if (Data(index).toString().compare(code, Qt::CaseInsensitive) != 0) continue;
    SetItemIndex(chosen_ = index);
    if (OnType) OnType();
    return true;
  }
  return false;
}
