/*
 * Lets the user choose the person to whom an inbox document belongs, from the applications in
 * NUCHA or the studies in STUD, whichever the program works on. The constructor fills the search
 * fields from the sender and searches at once, by the record the document already names if there
 * is one. Each search replaces the rows of one query, on which the grid, the count and the OK
 * button depend. When the window closes with OK, the current row of that query and the type chosen
 * in the combo box become the answer.
 */
#include "domain/services/filing_office/person_picker.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/services/filing_office/inbox_agenda.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/program_pictures.h"
#include "shell/rights.h"

namespace {
struct TFSPSLPodatelnaFiltrUS : TVanteroForm {
  UI(TOraQuery, QOsoby)
  DataSource DSOsoby{ &QOsoby };
  UI(TLabel, lblTyp, lblPocet)
  UI(TMemo, mDokument)
  UI(TEdit, edtPrijmeni, edtJmeno, edtRC)
  UI(TDBGrid, gOsoby)
  UI(TComboBox, cbbTyp)
  UI(TButton, btnHledat, btnOK, btnNavrat)

  explicit TFSPSLPodatelnaFiltrUS(const InboxDocument& document);
  PickedPerson Picked();

 private:
  // Conditions need the table's own column, such as UPRIJMENI in NUCHA or SPRIJMENI in STUD,
  // because a where clause can't use the aliases of the select list.
  QString Named(const char* column) const { return AgendaLetter() + QString(column); }
  void AddColumns();
  void Search(int preferred = 0);
  // A set Modified flag means "typed since the last search". The OK button relies on it to tell
  // whether the list still answers the fields.
  void SetSearched() {
    for (TEdit* edit : { &edtPrijmeni, &edtJmeno, &edtRC }) edit->SetModified(false);
  }

  // A reference, so the document has to outlive the window.
  const InboxDocument& document_;
};
}  // namespace

void TFSPSLPodatelnaFiltrUS::AddColumns() {
  // The field names are aliases that both selects in Search share, so one grid serves applications
  // and studies alike.
  const std::tuple<const char*, const char*, int> columns[] = {
    { "IDENT", "ID", 56 },    { "PRIJMENI", "Příjmení", 110 }, { "JMENO", "Jméno", 84 }, { "RODC", "Rodné číslo", 84 },
    { "SKR", "Rok", 40 },     { "DRUH", "Druh", 40 },          { "OBOR", "Obor", 80 },   { "CJ", "Číslo jednací", 120 },
    { "MESTO", "Obec", 110 },
  };
  for (const auto& [field, title, width] : columns) gOsoby.AddColumn(field, title, width);
  gOsoby.SetDataSource(&DSOsoby);
  gOsoby.SetRowSelect(true);
  QOsoby.ReadOnly = true;
}

TFSPSLPodatelnaFiltrUS::TFSPSLPodatelnaFiltrUS(const InboxDocument& document)
    : TVanteroForm("FSPSLPodatelnaFiltrUS", WorksOnApplications() ? "Výběr uchazeče" : "Výběr studenta"),
      document_(document) {
  AddColumns();
  Body({ Row({ lblTyp, Spring, Label("Převzít jako"), cbbTyp }), mDokument,
         Row({ Label("&Příjmení"), edtPrijmeni, Label("&Jméno"), edtJmeno, Label("&RČ"), edtRC, btnHledat("&Hledat"), Spring,
               lblPocet }),
         Fill(gOsoby), Buttons({}, { btnOK("&OK"), btnNavrat("&Návrat") }) },
       860, 520);
  AsksAtEscape = false;
  const InboxType* type = InboxTypeOf(document.Type);
  lblTyp.SetText((type ? type->Name : document.Type).toUpper());
  lblTyp.SetBold();
  // Item 0 leaves the document's own type in force, so the offered types start at item 1. Picked()
  // takes that one off again.
  QStringList names{ "podle typu dokumentu" };
  for (const InboxType& offered : FilingOfficeAgenda.Types) names << offered.Name;
  cbbTyp.SetItems(names);
  cbbTyp.SetItemIndex(0);
  cbbTyp.SetFieldLabel("Převzít jako");
  QStringList files;
  for (const FilingOfficeFile& file : document.Files) files << file.Name;
  mDokument.SetLines({ document.ReferenceNumber + "  " + document.Name,
                       "Odesílatel: " + document.SenderName() + ", " + document.SenderAddress(),
                       "Přílohy: " + (files.isEmpty() ? "žádné" : files.join(", ")) });
  mDokument.SetReadOnly(true);
  mDokument.SetHeight(64);
  mDokument.SetFieldLabel("Dokument");
  edtPrijmeni.SetText(document.Sender.Surname);
  edtJmeno.SetText(document.Sender.FirstName);
  btnHledat.OnClick = [this](TComponent*) {
    Search();
    // Search enables OK when it has found somebody, so the focus does not move into an empty list.
    if (btnOK.Enabled()) gOsoby.SetFocus();
  };
  // Enter searches while the search is typed, and takes the person once the list has the focus.
  const auto enterPresses = [this](bool ok) {
    return [this, ok](TComponent*) {
      btnOK.SetDefault(ok);
      btnHledat.SetDefault(!ok);
    };
  };
  for (TEdit* edit : { &edtPrijmeni, &edtJmeno, &edtRC }) edit->OnEnter = enterPresses(false);
  gOsoby.OnEnter = [this, take = enterPresses(true)](TComponent* sender) {
    SetSearched();  // whoever goes into the list means somebody in it
    take(sender);
  };
  gOsoby.OnDblClick = [this](TComponent*) {
    if (QOsoby.Active() && !QOsoby.Empty()) ModalResult = mrOk;
  };
  // The double-click handler is copied here, so it has to be assigned before this line.
  btnOK.OnClick = [this, take = gOsoby.OnDblClick](TComponent* sender) {
    const bool searched = !edtPrijmeni.Modified() && !edtJmeno.Modified() && !edtRC.Modified();
    searched ? take(sender) : btnHledat.Click();  // the row that stands there is not whom he has typed
  };
  OnShow = [this] {  // a list of several is not the answer yet
    // Entering the list makes OK the default button, so with a single match Enter confirms it
    // straight away.
    QOsoby.Active() && QOsoby.Count() == 1 ? gOsoby.SetFocus() : edtPrijmeni.SetFocus();
  };
  // A zero here means that the document names no record, and the search goes by the sender's name.
  Search(WorksOnApplications() ? document.Application : document.Study);
}

// With a preferred record the typed fields are ignored. If that record is not found, the method
// calls itself without it, which can happen once because `preferred` is then 0.
void TFSPSLPodatelnaFiltrUS::Search(int preferred) {
  // The neutral condition keeps the statement valid when neither the rights nor the fields add
  // anything.
  Where where("1 = 1");
  AddCondition(where, CurrentRights.UFiltr[WorksOnApplications() ? tbNUCHA : tbSTUD]);
  if (preferred) {
    AddCondition(where, { Named("IDENT") + " = :RECORD", { { "RECORD", preferred } } });
  } else {
    const auto search = [&](const TEdit& edit, const char* column) {
      // A blank field adds no condition, so three blank fields list whatever the user's filter
      // lets through.
      if (const QString text = edit.Text().trimmed(); !text.isEmpty())
        AddSearchCondition(where, { .Column = Named(column), .Value = text, .Kind = Match::BeginsWith });
    };
    search(edtPrijmeni, "PRIJMENI");
    search(edtJmeno, "JMENO");
    search(edtRC, "RODC");
  }
  const QString sql =
      WorksOnApplications()
          ? "select UIDENT IDENT, UPRIJMENI PRIJMENI, UJMENO JMENO, URODC RODC, USKR SKR, UDRUH DRUH, UOBOR OBOR, UCJ CJ,"
            " UMESTO MESTO from NUCHA where "
          : "select SIDENT IDENT, SPRIJMENI PRIJMENI, SJMENO JMENO, SRODC RODC, SROC SKR, SDRUH DRUH, SOBOR OBOR, SSPIS CJ,"
            " SMESTO MESTO from STUD where ";
  QOsoby.Close();
  // Hardly anybody writes about last year's application or a study that has ended long ago. Whoever appeals against
  // last year's refusal may have applied again, and nothing has been decided about that yet.
  const QString decided = WorksOnApplications() && document_.Type == "TEVORODVOLANI" ? "nvl2(UDROZH, 0, 1), " : "";
  QOsoby.SetSql(sql + where.Sql() + " order by PRIJMENI, JMENO, " + decided + "IDENT desc fetch first 500 rows only",
                where.Values);
  OpenQuery(QOsoby);
  SetSearched();
  if (preferred && QOsoby.Active() && QOsoby.Empty()) return Search();
  // The statement stops at 500 rows, so 500 may stand for more matches.
  lblPocet.SetText("Počet: " + QString::number(QOsoby.Active() ? QOsoby.Count() : 0));
  btnOK.SetEnabled(QOsoby.Active() && !QOsoby.Empty());
}

// Meant for after mrOk, which the handlers set when the query has a row to read. Combo item 0
// gives -1 and an empty type, item 3 gives Types[2].
PickedPerson TFSPSLPodatelnaFiltrUS::Picked() {
  const int type = cbbTyp.ItemIndex() - 1;
  return { .Record = QOsoby["IDENT"].AsInt(),
           .Type = type < 0 ? QString() : FilingOfficeAgenda.Types[size_t(type)].Code };
}

std::optional<PickedPerson> PickInboxPerson(const InboxDocument& document) {
  TFSPSLPodatelnaFiltrUS window(document);
  if (window.ShowModal() != mrOk) return {};
  return window.Picked();
}

static const PictureIn picture('U', "FSPSLPodatelnaFiltrUS", [](const QString&) {
  // Static, because the window keeps a reference to it after this function has returned.
  static const InboxDocument sample{ .ReferenceNumber = "VQUZ/7/2026-1",
                                     .Type = "PR-ZADOST",
                                     .Name = "Žádost o náhradní termín",
                                     .Sender = { .Surname = "K", .Town = "Zkušebov" },
                                     .Files = { { {}, "zadost.pdf" } } };
  return new TFSPSLPodatelnaFiltrUS(sample);
});
