/*
 * Two modal windows that shape a list of subject codes, each run by one function near the end. The
 * first shows the codes as lines of a memo or, when there are problems to explain and the grid
 * feature is on, as rows with a tick; a trailing @ carries that tick in from the caller and back
 * out. The second reads the members of the small groups once, in its constructor, hangs them on
 * the list items, and gathers those of the ticked groups when it is confirmed.
 */
#include "programs/student/exams/subject_code_dialogs.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "platform/data/memory_table.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

namespace {

constexpr int kLongestLine = 27;  // a selection line without its mark

struct TFZkouskyMemo : TVanteroForm {
  MemoryTable VT;
  DataSource DataSource1{ &VT };
  UI(TMemo, Memo1)
  UI(DataGrid, dbgPredmety)
  UI(TMemo, MemoChyby)
  UI(TButton, Bok, BOKNeukazovat, Bnavrat)

  TFZkouskyMemo(const QStringList& codes, const QStringList& problems);
  QStringList Codes();

 private:
  void FillGrid(const QStringList& codes);
};

TFZkouskyMemo::TFZkouskyMemo(const QStringList& codes, const QStringList& problems)
    : TVanteroForm("FZkouskyMemo", "Kódy předmětů") {
  // Without problems the window is narrow and the memo fills it. With them the codes keep a fixed
  // width and the errors take the rest of the row.
  const bool explained = !problems.isEmpty();
  Body({ Fill(Row({ explained ? Item(Memo1) : Fill(Memo1), dbgPredmety, Fill(MemoChyby) })),
         Buttons({}, { Bok("&Předměty"), BOKNeukazovat("&OK"), Bnavrat("&Návrat") }) },
       explained ? 820 : 300, 420);
  // Both results accept the codes: EditSubjectCodes turns mrOk into Done and mrAll into PickMore,
  // and takes anything else as cancelled.
  Bok.ModalResult = mrAll;
  BOKNeukazovat.ModalResult = mrOk;
  Memo1.SetFieldLabel("Kódy předmětů");
  Memo1.SetWordWrap(false);
  Memo1.SetLines(codes);
  if (explained) Memo1.SetWidth(200);
  MemoChyby.SetFieldLabel("Chyby v zápisu");
  MemoChyby.SetReadOnly(true);
  MemoChyby.SetWordWrap(false);
  MemoChyby.SetLines(problems);
  MemoChyby.SetVisible(explained);
  // Exactly one of memo and grid is made visible, and Codes() goes by that to know where to read.
  // VT gets its fields and rows only for the grid.
  const bool inGrid = explained && IsFeatureOn(Feature::SubjectGrid);
  Memo1.SetVisible(!inGrid);
  dbgPredmety.SetVisible(inGrid);
  if (inGrid) FillGrid(codes);
}

void TFZkouskyMemo::FillGrid(const QStringList& codes) {
  VT.AddField("KOD", DataType::Text, kLongestLine);
  VT.AddField("REKVIZITY", DataType::Text, 1);
  for (const QString& line : codes) {
    const bool marked = line.endsWith('@');
    // chopped(marked) drops one character if the mark is there and none otherwise: "MAT101@"
    // becomes MAT101 with "A", "INF102" stays whole with "N". Longer codes are cut to the size of
    // the field.
    VT.Append({ line.chopped(marked).left(kLongestLine), marked ? "A" : "N" });
  }
  // The last row is always free for one more code.
  VT.AfterPost = [this] {
    // Posting a row further up, or a last row without a code, adds nothing; otherwise free rows
    // would pile up.
    if (VT.Row() != VT.Count() - 1 || VT["KOD"].IsNull()) return;
    VT.Append({ {}, "N" });
    if (dbgPredmety.CurrentColumn()->FieldName == "KOD") VT.Last();  // the next code must not replace this one
  };
  // The given codes went in before the handler was set, so the first free row has to be added
  // here.
  VT.Append({ {}, "N" });
  VT.First();
  dbgPredmety.AddColumn("KOD", "Kód předmětu", 130);
  dbgPredmety.AddColumn("REKVIZITY", "Ignorovat rekvizity", 120).SetTicks();
  dbgPredmety.SetDataSource(&DataSource1);
  dbgPredmety.SetEditing(true);
  dbgPredmety.SetWidth(310);
}

// Blank lines are skipped, and with them the free last row of the grid. A line of the memo is
// never split, so an @ typed there stays at its end: " mat101@ " gives MAT101@, just as a ticked
// row MAT101 does.
QStringList TFZkouskyMemo::Codes() {
  QStringList codes;
  const auto add = [&](const QString& text, bool marked) {
    if (const QString code = text.trimmed().toUpper(); !code.isEmpty()) codes << code + (marked ? "@" : "");
  };
  if (Memo1.Visible()) {
    for (const QString& line : Memo1.Lines()) add(line, false);
  } else {
    for (VT.First(); !VT.Eof(); VT.Next()) add(VT["KOD"].Text(), VT["REKVIZITY"].AsFlag());
  }
  return codes;
}

struct TDlgVyberSkupin : TVanteroForm {
  UI(TEdit, edRok, edPlan)
  UI(TListView, lv)
  UI(TButton, bOznac, bOdznac, btnOk, Bkonec)

  TDlgVyberSkupin(const QString& plan, int year);
  QStringList Vysledok() const;

 private:
  void TickAll(bool ticked);
  void btnOkClick(TComponent*);
};

TDlgVyberSkupin::TDlgVyberSkupin(const QString& plan, int year)
    : TVanteroForm("DlgVyberSkupin", "Výběr malých skupin povinných a povinně volitelných předmětů") {
  Body({ Row({ Label("Akademický rok:"), edRok(QString::number(year)), Label("Studijní plán:"), Fill(edPlan(plan)) }),
         Fill(lv), Buttons({ bOznac("O&znač vše"), bOdznac("O&dznač vše") }, { btnOk("&OK"), Bkonec("&Návrat") }) },
       560, 420);
  edRok.SetMaxLength(4);
  for (TEdit* given : { &edRok, &edPlan }) given->SetReadOnly(true);
  lv.AddColumn("Kód", 130);
  lv.AddColumn("Název", 370);
  lv.SetTicks(true);
  bOznac.OnClick = [this](TComponent*) { TickAll(true); };
  bOdznac.OnClick = [this](TComponent*) { TickAll(false); };
  ON(btnOk, Click);

  // The loop below depends on the order by B_POVINN: it opens a new item whenever that code
  // changes, so rows of one group that were not adjacent would give two items. Rows S1/X, S1/Y,
  // S2/Z give S1 with X and Y, and S2 with Z.
  const QString members = R"(
    select B_POVINN, B_PNAZEV, P_POVINN from table(pckg_stud_plan.stud_plan(:PLAN, :ROK))
     where B_TYP_BLOKU in ('A', 'B') and P_ZAMENNOST is null
     order by B_POVINN, P_POVINN)";
  ListItem* group = nullptr;
  for (Dataset& row : Rows(members, { { "PLAN", plan }, { "ROK", QString::number(year) } })) {
    if (!group || group->Caption() != row["B_POVINN"].Text()) {
      group = &lv.Add({ row["B_POVINN"].Text(), row["B_PNAZEV"].Text() });
      // The item owns the codes of its members, so Vysledok() needs no second query. The list must
      // be in place before the first code is appended to it.
      group->Data = QStringList();
    }
    group->As<QStringList>() << row["P_POVINN"].Text();
  }
  TickAll(true);
}

void TDlgVyberSkupin::TickAll(bool ticked) {
  for (const auto& group : lv.ListItems()) group->SetChecked(ticked);
}

// The members come in the order of the list, and a subject that stands in two ticked groups comes
// twice.
QStringList TDlgVyberSkupin::Vysledok() const {
  QStringList subjects;
  for (const auto& group : lv.ListItems()) {
    if (group->Checked()) subjects << group->As<QStringList>();
  }
  return subjects;
}

void TDlgVyberSkupin::btnOkClick(TComponent*) {
  // A plan without small groups can still be confirmed; the caller then gets an empty list, which
  // is not the same as the missing value after a cancel.
  if (lv.Count() > 0 && Vysledok().isEmpty()) {
    ShowMsgAndFocus(lv, "Vyberte alespoň jednu malou skupinu!");
  } else {
    ModalResult = mrOk;
  }
}

}  // namespace

// The list of the caller is overwritten only when the user accepts; after a cancel it is as it
// was.
CodesAnswer EditSubjectCodes(QStringList& codes, const QStringList& problems) {
  TFZkouskyMemo window(codes, problems);
  const int answer = window.ShowModal();
  if (answer != mrOk && answer != mrAll) {
    window.VT.Cancel();
    return CodesAnswer::Cancelled;
  }
  codes = window.Codes();
  return answer == mrOk ? CodesAnswer::Done : CodesAnswer::PickMore;
}

std::optional<QStringList> ChooseSubjectsOfSmallGroups(const QString& plan, int year) {
  TDlgVyberSkupin window(plan, year);
  if (window.ShowModal() != mrOk) return {};
  return window.Vysledok();
}

static const Picture codes("FZkouskyMemo", [](const QString&) {
  return new TFZkouskyMemo({ "INF102", "MAT101@" }, { "INF102 Algoritmy: není splněna prerekvizita INF101" });
});
static const Picture groups("DlgVyberSkupin", [](const QString& plan) {
  return new TDlgVyberSkupin(plan.isEmpty() ? "BINF2020" : plan, GetFacultyParams().pmAktSkr);
});
