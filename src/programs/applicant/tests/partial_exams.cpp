/*
 * Shows the partial exams of one part of an application's entrance examination, and collects the
 * list of applications for the exam reports. TFDilciZk runs its query in the constructor, so
 * ShowPartialExams can see an empty result before the window appears. The commands of the main
 * window load the admission parameters of the current application first, as the heading takes the
 * exam's name from them. TFGenZS walks the list from its first row and only adds lines to a memo.
 */
#include "programs/applicant/tests/partial_exams.h"

#include "common/sql/sql_execution.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/filters/batch_dialog.h"
#include "domain/rules/admission_parameters.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"

namespace {

struct TFDilciZk : TVanteroForm {
  UI(TOraQuery, QDilciZk)
  DataSource DSDilciZk{ &QDilciZk };
  UI(TDBGrid, gDilciZk)
  UI(TButton, BZmiz)

  explicit TFDilciZk(const ExamPartOfApplication& exam);
};

}  // namespace

TFDilciZk::TFDilciZk(const ExamPartOfApplication& exam) : TVanteroForm("FDilciZk", "Dílčí zkoušky pro " + exam.Name) {
  Body({ Fill(gDilciZk), Buttons({}, { BZmiz("&Zmiz") }) }, 960, 320);
  gDilciZk.AddColumn("TEXT", "Dílčí zkouška", 220);
  gDilciZk.AddColumn("BODY", "Body", 60);
  gDilciZk.AddColumn("HODNOCENI", "Hodnocení", 160);
  gDilciZk.AddColumn("DATUM", "Den a hodina", 120);
  gDilciZk.AddColumn("KOMISE", "Komise", 60);
  gDilciZk.AddColumn("TISKZK", "Tisk zkoušky", 120);
  gDilciZk.AddColumn("TISKPROT", "Tisk protokolu", 120);
  gDilciZk.AddColumn("ZAMEK", "Zámek", 50);
  gDilciZk.SetDataSource(&DSDilciZk);
  // A row's own TEXT goes before the name from the code list, and a part unknown to that list
  // still appears, behind the ordered ones. Rows with ZKCAST 0 are left out, so an exam that has
  // nothing else counts as undivided.
  QDilciZk.SetSql(R"(
    select nvl(z.TEXT, d.NAZEV) TEXT, z.BODY, z.HODNOCENI, to_char(z.DATUM, 'DD.MM.YYYY hh24:mi') DATUM, z.KOMISE,
           to_char(z.TISKZK, 'DD.MM.YYYY hh24:mi') TISKZK, to_char(z.TISKPROT, 'DD.MM.YYYY hh24:mi') TISKPROT, z.ZAMEK
      from NUCHZKOUS z left join UZKCASTIDZK d on d.ID = z.ZKCAST
     where z.UIDENT = :ID and z.USKR = :YEAR and z.UZKCIS = :PART and z.ZKCAST <> 0
     order by d.PORADI, z.ZKCAST)",
                  { { "ID", exam.Application }, { "YEAR", exam.Year }, { "PART", QString::number(exam.Part) } });
  QDilciZk.ReadOnly = true;
  RunQuery(QDilciZk, "Nelze otevřít tabulku NUCHZKOUS");
}

void ShowPartialExams(const ExamPartOfApplication& exam) {
  TFDilciZk window(exam);
  // The window exists by now but has not been shown, so the user sees just the message.
  if (window.QDilciZk.Empty()) return void(ShowMsg("Tato zkouška nemá žádnou dílčí zkoušku"));
  window.ShowModal();
}

static void ShowPartialExamsOf(TFUchazec& f, int part) {
  // Has to come first: AdmissionParams is shared and may still hold the names of another field.
  LoadParamsOfApplication(f.QUcha1);
  ShowPartialExams({ .Application = f.QUcha1["UIDENT"].AsInt(),
                     .Year = f.QUcha1["USKR"].Text(),
                     .Part = part,
                     .Name = AdmissionParams.Names[part] });
}

// ---- the tables of exam reports

namespace {

struct TFGenZS : BatchDialog {  // lists whom the reports would be about; it writes nothing
  UI(TMemo, MUchazeci)

  TFGenZS() : BatchDialog("FGenZS", "Tabulky zkušebních zpráv") {
    Body({ Fill(MUchazeci), RGod, RGzmena, Progress(), BatchButtons() }, 420, 380);
    SetVisible({ RGod, RGzmena }, false);  // always the whole list
    MUchazeci.SetReadOnly(true);
    MUchazeci.SetFieldLabel("Uchazeči");
    // Done here because the dialog is made anew for each opening.
    Prepare();
  }

 private:
  // A new start empties the memo, so an interrupted walk leaves no rows to be listed twice. The
  // choice of where to begin is hidden, therefore the start is set here.
  void Begin(ListWalk& walk) override {
    MUchazeci.SetLines({});
    walk.FromFirst = true;
  }
  void Step(Dataset& row) override { MUchazeci.Append(row["UIDENT"].Text() + " " + row["USKR"].Text()); }
  void End(const WalkEnd& end) override {
    // After an interruption the start button stays usable. After a full pass it is disabled, as
    // the list is complete, and the focus moves to the closing button.
    if (end.Why != WalkEnd::Finished) return;
    BPracuj.SetEnabled(false);
    BZmiz.SetFocus();
  }
};

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  // The part is captured by value, since the loop has long ended when a button is clicked.
  for (int part = 1; part <= kExamParts; ++part)
    f.TDilciZk[part].OnClick = WithApplication([part](TFUchazec& main) { ShowPartialExamsOf(main, part); });
  f.MTabulkyZS.OnClick = WithApplication(
      [](TFUchazec& main) {
        main.ShowListTab();
        TFGenZS().ShowModal();
      },
      "Není co opravovat");
});

static const ApplicantPicture partial("FDilciZk", [](TFUchazec& main) {
  return new TFDilciZk({ main.CurrentKey().toInt(), main.Listed("USKR"), 1, "Písemná část" });
});
static const ApplicantPicture reports("FGenZS", [](TFUchazec&) { return new TFGenZS; });
