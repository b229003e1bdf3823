/*
 * Maintains the visas of one person and sums up their validity in a line of text. The window
 * leaves loading, editing and posting to a query and a RecordEditor, and adds its own Check, which
 * also stamps the record. ValidityText works apart from the window: it reads the table itself and
 * joins visas that follow one another into a single period, which ShowVisaValidity puts into a
 * label of the caller.
 */
#include "domain/persons/visas.h"

#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/persons/person_window_state.h"
#include "domain/persons/typed_characters.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

struct TFVizum : TVanteroForm {
  UI(TOraQuery, QVizum)
  UI(TDBGrid, GVizum)
  UI(TPanel, pEdit, pTechnicke)
  UI(TDBEdit, EditOVCPAS, EditOVTYP, EditOVDPLATNOST, EditOVDOPLATNOST, EditOVPOZNAMKA)
  UI(TDBText, EditOVKDO, EditOVDT, EditOVOIDENT, EditOVID)
  UI(TComboBox, cbTyp)
  UI(TButton, bNove, bOprava, bZrusit, bUlozit, bNavrat, bZmiz)

  TFVizum(int person, const QString& name, bool mayEdit);

 private:
  bool Check();

  const int person_;
  RecordEditor editor_{ { .Rows = QVizum,
                          .Key = "OVID",
                          .Ok = bUlozit,
                          .Cancel = bNavrat,
                          .New = &bNove,
                          .Edit = &bOprava,
                          .Delete = &bZrusit,
                          .Grid = &GVizum,
                          .Fields = &pEdit,
                          .FirstField = &EditOVCPAS,
                          .Added = [this] { QVizum["OVOIDENT"].Set(person_); },
                          .Save = { .Check = [this] { return Check(); }, .Failure = "Záznam se nepodařilo uložit" } } };
};

TFVizum::TFVizum(int person, const QString& name, bool mayEdit)
    : TVanteroForm("FVizum", "Víza - " + name), person_(person) {
  const Item fields =
      Lines({
      { Label("Číslo pasu"), EditOVCPAS },
      { Label("Typ víza"), Coded(EditOVTYP, cbTyp) },
      { Label("Platnost od"), EditOVDPLATNOST, Label("Platnost do"), EditOVDOPLATNOST },
      { Label("Poznámka:"), EditOVPOZNAMKA },
  });
  Body({ Fill(GVizum), In(pEdit, { fields }),
         In(pTechnicke, { Row({ EditOVKDO, EditOVDT, EditOVOIDENT, EditOVID, Spring }) }),
         Buttons({ bNove("No&vé"), bOprava("Opr&ava"), bZrusit("Z&rušit") },
                 { bUlozit("&Uložit"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       580, 360);
  AsksAtEscape = false;  // the editor asks
  // The panel with the author, time and keys of the row appears only if both conditions hold.
  pTechnicke.SetVisible(IsRestrictedMode && IsTestDbHost);
  for (TDBEdit* date : { &EditOVDPLATNOST, &EditOVDOPLATNOST }) {
    date->SetWidth(86);
    date->OnKeyPress = AcceptsDigitsAnd(".S");
  }
  GVizum.AddColumn("OVCPAS", "Číslo pasu", 160);
  GVizum.AddColumn("OVTYP", "Typ víza", 80);
  GVizum.AddColumn("OVDPLATNOST", "Platnost od", 86, Align::Center);
  GVizum.AddColumn("OVDOPLATNOST", "Platnost do", 86, Align::Center);
  QVizum.SetSql("select * from OSOBAVIZA where OVOIDENT = :ID order by OVDPLATNOST, OVID", { { "ID", person } });
  RunQuery(QVizum, "Chyba při načítání víz: ");
  BindFields(*this, editor_.Source);
  BindCodeListEdit({ .Table = "VIZUM", .CodeEdit = &EditOVTYP, .Picker = &cbTyp });
  // Started last, when the rows are loaded and the fields are bound to the editor's source.
  editor_.Start(mayEdit);
}

bool TFVizum::Check() {
  if (!CheckCodeListBinding(cbTyp, "Typ víza") || !CheckDateEdit({ EditOVDPLATNOST, "platnost OD" }) ||
      !CheckDateEdit({ EditOVDOPLATNOST, "platnost DO" }, { .After = Future::Allowed }))
    return false;
  const QDate to = QVizum["OVDOPLATNOST"].AsDay();
  // A visa without an end is not compared. One without a start passes, because a null QDate sorts
  // before every valid one; equal dates pass too.
  if (!to.isNull() && QVizum["OVDPLATNOST"].AsDay() > to)
    return Refuse({ EditOVDPLATNOST }, "Platnost OD nemůže být větší než Platnost DO.");
  TrimDataSetFields(QVizum);
  // There is no separate Store step in this editor, so the login and time are written here, after
  // the last test that can refuse the record.
  QVizum["OVKDO"].Set(CurrentLogin);
  QVizum["OVDT"].Set(GetServerDateTime());
  return true;
}

// Joins the first visa that has not run out with those that follow or precede it without a gap.
QString ValidityText(int person) {
  struct Visa {
    QDate From, To;
    bool Over;
  };
  const char sql[] = R"(
    select OVDPLATNOST, OVDOPLATNOST, case when OVDOPLATNOST < trunc(sysdate) then 'A' end PROSLE
      from OSOBAVIZA
     where OVOIDENT = :ID and OVDOPLATNOST is not null
     order by OVDOPLATNOST, OVDPLATNOST, OVID)";
  std::vector<Visa> visas;
  for (Dataset& row : Rows(sql, { { "ID", person } }, "Chyba (OSOBAVIZA): "))
    visas.push_back({ row["OVDPLATNOST"].AsDay(), row["OVDOPLATNOST"].AsDay(), row["PROSLE"].AsFlag() });
  // The rows are sorted by end, so this is the visa that runs out soonest among those not over. It
  // need not have begun yet.
  const auto first = std::ranges::find(visas, false, &Visa::Over);
  if (first == visas.end()) return "nemá vízum";
  QDate from = first->From, to = first->To;
  for (auto next = first + 1; next != visas.end() && next->From == to.addDays(1); ++next) to = next->To;
  while (!from.isNull()) {
    // The whole list is searched, including visas that are over. If several end on that day, the
    // sorting by start offers the earliest one first.
    const auto earlier = std::ranges::find(visas, from.addDays(-1), &Visa::To);
    // Each step must move the start back. A visa whose start is not before the present one would
    // otherwise keep the loop going forever.
    if (earlier == visas.end() || earlier->From >= from) break;
    from = earlier->From;
  }
  return DateToText(from) + " - " + DateToText(to);
}

}  // namespace

void ShowVisas(const QString& person, const QString& name, bool mayEdit) {
  TFVizum(person.toInt(), name, mayEdit).ShowModal();
}

void ShowVisaValidity(const QString& person, TLabel& label) {
  if (!PersonState.VisaTracking) return;
  // Emptied before the reading, so that a failed query does not leave the validity of the previous
  // person on display.
  label.SetText({});
  Attempt([&] { label.SetText(ValidityText(person.toInt())); });
}

// The key of the picture is that of a person.
static const Picture picture("FVizum", [](const QString& key) {
  // Without a key it takes the lowest person number that has a visa.
  return new TFVizum(key.isEmpty() ? Value("select min(OVOIDENT) from OSOBAVIZA").toInt() : key.toInt(), "Vzor", true);
});
