/*
 * Two modal windows over PXEPOV, where a definition is nothing more than its rows for one subject
 * and year, so a definition without stages does not exist. The first window lists the definitions
 * and passes the current one either to the stage editor or to a run over the filtered students,
 * which writes or deletes their rows in PXEST. The editor reports through Zmena whether a
 * definition appeared or vanished, and only then is the list read again.
 */
#include "domain/subjects/practice_stages.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_maintenance.h"
#include "domain/filters/filtered_list.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shell/window_lock.h"

namespace {

// The values of the condition ":ANYBODY = 1 or <guarantor> = :GUARANTOR". One installation shows each department only
// its own practices; it numbers the guarantors 83 above the departments.
QVariantMap Guarantor() {
  // A RoleDepartment that is not a number gives an empty guarantor, which Oracle takes as null.
  // The comparison then holds for no row, so where ANYBODY is 0 nothing is listed. Department 12
  // gives guarantor 95.
  bool number = false;
  const int department = RoleDepartment.toInt(&number);
  return { { "ANYBODY", AtInstallation(Settings().GuarantorInstallation) ? 0 : 1 },
           { "GUARANTOR", number ? QString::number(department + 83) : QString() } };
}

// The subject and year of the practice replace any SUBJECT or SKR already in the extra values.
QVariantMap ValuesOf(const Practice& practice, QVariantMap more = {}) {
  more.insert({ { "SUBJECT", practice.Subject }, { "SKR", QString::number(practice.Year) } });
  return more;
}

// ---- the stages of one definition

QStringList StagesOf(const Practice& practice) {
  // The fixed order matters: BOKClick compares two of these lists as wholes to find out whether
  // the definition has changed. A definition that does not exist gives an empty list.
  QStringList codes;
  for (Dataset& stage :
       Rows("select PPETAPA from PXEPOV where PPPOVINN = :SUBJECT and PPPLATIOD = :SKR order by PPETAPA",
            ValuesOf(practice)))
    codes << stage["PPETAPA"].Text();
  return codes;
}

// Each offered stage is in exactly one of the two lists: LBEtapy holds those still free, LBVyber
// those chosen. Nothing reaches the database before BOK.
struct TFStPxEta : TVanteroForm {
  UI(TListView, LBEtapy, LBVyber)
  UI(TSpeedButton, BPridat, BOdebrat)
  UI(TButton, BOK, BNavrat)
  bool Zmena = false;

  // The year in sourceYear is used only for a copy.
  TFStPxEta(const Practice& practice, PracticeEdit kind, int sourceYear);

 private:
  void LoadPracticeStageLists(int year);
  void Move(TListView& from);
  void BOKClick(TComponent*);

  const Practice practice_;
  // True only for PracticeEdit::Existing. It decides whether old rows are deleted on saving and
  // whether an empty choice means removal of the definition.
  const bool existed_;
  const QStringList before_;  // its stages when the window was opened
};

TFStPxEta::TFStPxEta(const Practice& practice, PracticeEdit kind, int sourceYear)
    : TVanteroForm("FStPxEta",
                   QString("Etapy praxe pro předmět: %1 platné od %2").arg(practice.Subject).arg(practice.Year)),
      practice_(practice),
      existed_(kind == PracticeEdit::Existing),
      before_(StagesOf(practice)) {
  Body({ Fill(Row({ Fill(Col({ Label("&Etapy praxe"), Fill(LBEtapy) })), Col({ Spring, BPridat, BOdebrat, Spring }),
                    Fill(Col({ Label("Etapy &vybrané k předmětu"), Fill(LBVyber) })) })),
         Buttons({}, { BOK("&OK"), BNavrat("&Návrat") }) },
       720, 360);
  BPridat.SetSymbol(Symbol::Next);
  BPridat.SetHint("Přidat etapu do vybraných");
  BOdebrat.SetSymbol(Symbol::Prior);
  BOdebrat.SetHint("Odebrat etapu z vybraných");
  for (TListView* list : { &LBEtapy, &LBVyber }) {
    list->AddColumn("Kód", 80);
    list->AddColumn("Název", 220);
    // One handler serves the button and the double click, and the list it captured is the one the
    // stage leaves.
    list->SetSorted(true);
    (list == &LBEtapy ? BPridat : BOdebrat).OnClick = list->OnDblClick = [this, list](TComponent*) { Move(*list); };
    list->OnKeyDown = [this, list](TComponent*, KeyStroke& key) {
      if (key.Code != keySpace) return;
      key.Code = 0;
      Move(*list);
    };
  }
  ON(BOK, Click);
  // A new practice looks for year 0, for which no stages are expected, and so starts with an empty
  // choice. A copy reads its own subject in sourceYear, while before_ still describes the target
  // year.
  LoadPracticeStageLists(kind == PracticeEdit::New ? 0 : existed_ ? practice.Year : sourceYear);
}

// Splits the offered stages by whether the definition has them. With A and C defined and A and B
// offered, A goes to LBVyber, B to LBEtapy, and C remains in the list and is reported.
void TFStPxEta::LoadPracticeStageLists(int year) {
  // Without nvl a stage with an empty PEVYUCOVAN would drop out, because comparing null with 'Z'
  // is never true.
  const QString offered = R"(
    select KOD, NAZEV from PXETAPA
     where nvl(PEVYUCOVAN, '-') <> 'Z' and (:ANYBODY = 1 or PEGARANT = :GUARANTOR))";
  QStringList defined = StagesOf({ practice_.Subject, year });
  for (Dataset& stage : Rows(offered, Guarantor())) {
    (defined.removeOne(stage["KOD"].Text()) ? LBVyber : LBEtapy).Add({ stage["KOD"].Text(), stage["NAZEV"].Text() });
  }
  // What is left here was not offered by the query: the code is not in PXETAPA, is marked 'Z'
  // there, or belongs to another guarantor.
  for (const QString& code : defined) ShowMsg("Neexistující etapa: " + code);
  for (TListView* list : { &LBEtapy, &LBVyber }) list->SetItemIndex(list->Count() > 0 ? 0 : -1);
}

// Both directions share this method; the target is whichever list is not the source. With nothing
// selected it only beeps.
void TFStPxEta::Move(TListView& from) {
  TListView& to = &from == &LBEtapy ? LBVyber : LBEtapy;
  const int index = from.ItemIndex();
  if (index < 0) return Beep();
  to.Add({ from[index].Text(0), from[index].Text(1) });
  to.SetItemIndex(0);
  // The texts have to be copied before this, since the row goes away here. The selection then
  // stays at the same position: after deleting row 2 of rows 0 to 2 it moves to row 1, and an
  // emptied list gets -1.
  from.Delete(from[index]);
  from.SetItemIndex(std::min(index, from.Count() - 1));
}

// Saves the choice by replacing all rows of the definition. An existing practice with nothing
// chosen is thereby deleted, hence the question first; a refusal leaves the window open and the
// data untouched.
void TFStPxEta::BOKClick(TComponent*) {
  const bool removing = existed_ && LBVyber.Count() == 0;
  if (removing && !AskYesNo(QString("Opravdu chcete smazat celou praxi platnou od %1").arg(practice_.Year), true))
    return;
  DbTransaction together;
  // In this mode others may still read the table but cannot change it until the transaction ends.
  // The lock must come before the comparison below, or another user could save between the
  // comparison and the delete.
  Change("lock table PXEPOV in share row exclusive mode");
  if (StagesOf(practice_) != before_) throw Error("Praxi mezitím změnil jiný uživatel. Otevřete ji znovu.");
  // Deleting everything first means that a stage taken out of the choice needs no statement of its
  // own. When removing, the loop below has nothing to insert and the delete is all that happens.
  if (existed_) {
    Change("delete from PXEPOV where PPPOVINN = :SUBJECT and PPPLATIOD = :SKR", ValuesOf(practice_),
           "Nepodařilo se smazat staré etapy: ");
  }
  for (const auto& stage : LBVyber.ListItems()) {
    Change("insert into PXEPOV (PPPOVINN, PPETAPA, PPPLATIOD) values (:SUBJECT, :STAGE, :SKR)",
           ValuesOf(practice_, { { "STAGE", stage->Caption() } }), "Nepodařila se změna etap: ");
  }
  together.Commit();
  // New stages in an existing definition leave its subject and year as they were, so the caller
  // need not read its list again.
  Zmena = removing || !existed_;
  ModalResult = mrOk;
}

// ---- the definitions, and the students' stages

struct TFStPraxe : TVanteroForm {
  // One row for each definition. Its current row is what the buttons work with.
  UI(TOraQuery, QPraxe)
  DataSource SPraxe{ &QPraxe };
  UI(TDBGrid, GPraxe)
  UI(TButton, BNova, BOprava, BKopie, BEtapy, BVygenerovat, BOdgenerovat, BZmiz)
  FilterLines Filter{ { { tbSTUD, "Filtr na studenty:" } } };

  TFStPraxe();

 private:
  // Needs a current row. The buttons that lead here are disabled while the list is empty.
  Practice Current() { return { QPraxe["PPPOVINN"].Text(), QPraxe["PPPLATIOD"].AsInt() }; }
  void ReloadPracticeList(const Practice& near = {});
  void Edit(const std::optional<Practice>& practice, PracticeEdit kind);
  void Generate(bool removing);
  bool WalkStudents(bool removing);
};

TFStPraxe::TFStPraxe() : TVanteroForm("FStPraxe", "Generování praxe") {
  Body({ Fill(GPraxe), Flow({ BNova("&Nová praxe"), BOprava("&Oprava"), BKopie("&Kopie"), BEtapy("Číselník &etap") }),
         Filter.Layout(), Buttons({ BVygenerovat("&Vygenerovat"), BOdgenerovat("O&dgenerovat") }, { BZmiz("&Zmiz") }) },
       640, 400);
  GPraxe.SetDataSource(&SPraxe);
  GPraxe.SetRowSelect(true);
  GPraxe.AddColumn("PPPOVINN", "Kód předmětu", 100);
  GPraxe.AddColumn("POVNAZEV", "Název předmětu", 300);
  GPraxe.AddColumn("PPPLATIOD", "Od roku", 60);
  // When the dialog returns no practice, Edit does nothing.
  BNova.OnClick = [this](TComponent*) { Edit(AskNewPractice(), PracticeEdit::New); };
  BOprava.OnClick = [this](TComponent*) { Edit(Current(), PracticeEdit::Existing); };
  BKopie.OnClick = [this](TComponent*) { Edit(AskNewPractice(Current()), PracticeEdit::Copy); };
  BEtapy.OnClick = [](TComponent*) {
    OpenCodeListBrowser(
        { .Table = "PXETAPA", .Caption = "Etapy praxe", .Browse = false, .AllowEdit = true, .AllowNew = true });
  };
  // The two buttons share a handler, and the sender tells which way the run goes.
  BVygenerovat.OnClick = BOdgenerovat.OnClick = [this](TComponent* sender) { Generate(sender == &BOdgenerovat); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filter.TakeKey(key); };
  Filter.Show();
  ReloadPracticeList();
}

// Puts the cursor back on the given practice. If that one has just been deleted, the cursor goes
// to the first row after it: with 2018 and 2020 left of a subject and 2019 deleted, to 2020.
void TFStPraxe::ReloadPracticeList(const Practice& near) {
  QPraxe.Close();
  // The aggregate max returns a row even when no validity covers the year, so nvl can put the
  // question marks there. For the guarantor test a validity only has to have begun by the year of
  // the practice; it may have ended before it.
  QPraxe.SetSql(R"(
    select PPPOVINN, PPPLATIOD,
           nvl((select max(PNAZEV) from POVINN where POVINN = PPPOVINN and PPPLATIOD between VPLATIOD and VPLATIDO),
               '??? ' || PPPOVINN) POVNAZEV
      from (select distinct PPPOVINN, PPPLATIOD from PXEPOV)
     where :ANYBODY = 1
        or exists (select 1 from POVINN where POVINN = PPPOVINN and VPLATIOD <= PPPLATIOD and PGARANT = :GUARANTOR)
     order by PPPOVINN, PPPLATIOD)",
                Guarantor());
  const bool any = ExecQuery(QPraxe) && !QPraxe.Empty();
  // A failed query counts as an empty list. BNova is left out because the first definition is made
  // from an empty list.
  SetEnabled({ BOprava, BKopie, BVygenerovat, BOdgenerovat }, any);
  if (!any || QPraxe.Locate({ "PPPOVINN", "PPPLATIOD" }, { near.Subject, QString::number(near.Year) })) return;
  // Must follow the same columns as the query's order by, since the loop stops at the first row
  // that is not smaller.
  const auto order = [](const Practice& practice) { return std::pair(practice.Subject, practice.Year); };
  while (!QPraxe.Eof() && order(Current()) < order(near)) QPraxe.Next();
}

void TFStPraxe::Edit(const std::optional<Practice>& practice, PracticeEdit kind) {
  // Only a copy reads the current row, so a new practice can be entered while the list is empty.
  const int source = kind == PracticeEdit::Copy ? Current().Year : 0;
  if (practice && EditPracticeStages(*practice, kind, source)) ReloadPracticeList(*practice);
}

// Asks twice before any work: once about the filter, once in the progress window, which waits for
// its start button.
void TFStPraxe::Generate(bool removing) {
  if (!QPraxe.Active() || QPraxe.Empty()) {
    ShowMsg("Není podle čeho generovat! Nadefinujte nějaké etapy praxe.");
    return Beep();
  }
  if (!AskYesNo("Máte správně nastavený filtr? Souhlasíte s výpočtem", true)) return Beep();
  // Held until the method returns, so the current definition cannot be changed under the run.
  const WindowLock busy(*this);
  if (!TFPokrok::The().WaitForStart(removing ? "Odgenerování etap praxí" : "Vygenerování etap praxí", {},
                                    removing ? "&Odgenerovat" : "&Vygenerovat"))
    return;
  // Closes the progress window on every way out from here on, an exception included.
  const auto close = qScopeGuard([] { TFPokrok::The().Close(); });
  TFPokrok::The().Step("Čekejte prosím, pracuji ...");
  if (!WalkStudents(removing)) ShowMsg("Výpočet přerušen. Generování není dokončeno");
}

// False when the run did not come to its end.
bool TFStPraxe::WalkStudents(bool removing) {
  // A stage with PSVYSL or PSTERMIN filled in stays with the student. PSKDO is not tested, so it
  // does not matter who entered the row.
  const QString remove = R"(
    delete from PXEST
     where PSIDENT = :STUDY and PSVYSL is null and PSTERMIN is null
       and PSETAPA in (select PPETAPA from PXEPOV where PPPOVINN = :SUBJECT and PPPLATIOD = :SKR))";
  // Stages that the student already has are passed over, so the run can be repeated. With three
  // stages defined and one present, two rows are written.
  const QString add = R"(
    insert into PXEST (PSIDENT, PSETAPA, PSKDO, PSDT)
    select :STUDY, PPETAPA, :LOGIN, :STARTED
      from PXEPOV
     where PPPOVINN = :SUBJECT and PPPLATIOD = :SKR
       and not exists (select 1 from PXEST where PSIDENT = :STUDY and PSETAPA = PPETAPA))";
  Query students;
  // The condition 1 = 1 gives the filter's conditions something to be joined to.
  students.SetSql("select SIDENT from STUD where 1 = 1" + AndListConditions(tbSTUD) + " order by SIDENT");
  if (!ExecQuery(students, { .Caption = "Nelze otevřít dotaz na studenty" })) return false;
  if (students.Empty()) return ShowMsg("Není komu! Zkuste změnit filtr na studenty ... ");

  QVariantMap values = ValuesOf(Current());
  // The time is read once, before the walk, so all rows of one run carry the same PSDT.
  if (!removing) values.insert({ { "LOGIN", CurrentLogin }, { "STARTED", GetServerDateTime() } });
  int done = 0, written = 0;
  const WalkEnd end = WalkInProgressWindow(students, {}, [&](Dataset& study) {
    // The other values hold for the whole run; only the study changes from step to step.
    values["STUDY"] = study["SIDENT"].Value();
    written += removing ? Change(remove, values, "Nelze zrušit studentovi etapu praxe")
                        : Change(add, values, "Nelze zapsat studentovi etapu praxe");
    const QString stages = removing ? QString() : QString(", zapsáno %1 etap praxe").arg(written);
    TFPokrok::The().LCoDelam.SetText(QString("Zpracováno %1 studentů").arg(++done) + stages);
  });
  ShowWalkFaults(end);
  // A walk that ended for any other reason makes Generate report the run as incomplete.
  return end.Why == WalkEnd::Finished;
}

}  // namespace

// Leaving the window without a successful BOK keeps Zmena false.
bool EditPracticeStages(const Practice& practice, PracticeEdit kind, int sourceYear) {
  TFStPxEta editor(practice, kind, sourceYear);
  editor.ShowModal();
  return editor.Zmena;
}

void ShowPracticeGeneration() { TFStPraxe().ShowModal(); }

static const Picture definitions("FStPraxe", [](const QString&) { return new TFStPraxe; });
static const Picture stages("FStPxEta", [](const QString&) {
  return new TFStPxEta({ "PRAXE1", 2020 }, PracticeEdit::Existing, 0);
});
