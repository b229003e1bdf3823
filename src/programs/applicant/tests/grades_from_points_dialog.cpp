/*
 * Computes the grades of the first two exams from their points for the listed applications, by
 * limits typed into a window. CheckEntries makes sure that the limits rise from grade 3 to grade
 * 1, and GradeOf relies on that order. Begin clears the labels of the last group and tells the
 * walk what to show, then Step handles a row: it reads the stored points again, computes both
 * grades and writes only where they differ. One window serves all openings, and
 * OpenGradesFromPoints renews the exam names in it.
 */
#include "programs/applicant/tests/grades_from_points_dialog.h"

#include "common/sql/statements.h"
#include "domain/filters/batch_dialog.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/window/applicant_window.h"

namespace {

// The upper limit is the largest number that fits the four characters allowed in the edits.
constexpr int kGrades = 3, kMostPoints = 9999;

struct TFUchZnam : BatchDialog {
  UI(TLabel, LZk1, LZk2, LUchOd, LUchDo)
  Numbered<TEdit, kGrades> EZk1{ "EZk1" }, EZk2{ "EZk2" };  // points needed for the grades 1 to 3

  TFUchZnam();
  static TFUchZnam& The() {
    static TFUchZnam* const window = new TFUchZnam;
    return *window;
  }

 private:
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& row) override;
};

TFUchZnam::TFUchZnam() : BatchDialog("FUchZnam", "Výpočet známek z bodů") {
  Verb = "&Přepočítat";
  // Three rows of four cells: the heading, then a row for each exam that begins with its name.
  Items cells{ Label("Známka"), Label("1"), Label("2"), Label("3"), LZk1 };
  for (TEdit& edit : EZk1) cells.emplace_back(edit);
  cells.emplace_back(LZk2);
  for (TEdit& edit : EZk2) cells.emplace_back(edit);
  Body({ Grid(kGrades + 1, cells), Row({ Fill(RGod(" Přijímání začít ")), Fill(RGzmena(" Přerušit při změně ")) }),
         Row({ Label("Poslední skupina spočítaných:"), LUchOd, LUchDo, Spring }), Spring, Progress(), BatchButtons() },
       460);
  for (Numbered<TEdit, kGrades>* exam : { &EZk1, &EZk2 }) {
    for (int grade = 1; grade <= kGrades; ++grade) {
      (*exam)[grade].SetMaxLength(4);
      (*exam)[grade].SetFieldLabel(QString("počet bodů pro známku %1").arg(grade));
    }
  }
}

bool TFUchZnam::CheckEntries() {
  for (Numbered<TEdit, kGrades>* exam : { &EZk1, &EZk2 }) {
    int least = 1;
    // Goes from the worst grade to the best, each limit having to be higher than the one before.
    // With 50 for grade 3, grade 2 takes 51 to 9999; with 70 there, grade 1 starts at 71. As the
    // lowest limit is 1, no points at all (0) always give grade 4.
    for (int grade = kGrades; grade >= 1; --grade) {
      TEdit& edit = (*exam)[grade];
      if (!CheckIntRange({ edit, QString("počet bodů pro známku %1").arg(grade), true }, least, kMostPoints))
        return false;
      least = edit.Text().toInt() + 1;
    }
  }
  return true;
}

void TFUchZnam::Begin(ListWalk& walk) {
  LUchOd.SetText({});
  LUchDo.SetText({});
  walk.Name = [](Dataset& row) { return "Uchazeč: " + row["UPRIJMENI"].Text(); };
  walk.Stored = [this](Dataset& row) {
    const QString surname = row["UPRIJMENI"].Text();
    // The first surname stays and the second label moves with each stored row, so together they
    // show the range done.
    if (LUchOd.Text().isEmpty()) LUchOd.SetText(surname + " -");
    LUchDo.SetText(surname);
  };
}

// The best grade whose points are reached, 4 when none is; nothing without points.
QVariant GradeOf(const Field& points, Numbered<TEdit, kGrades>& needed) {
  if (points.IsNull()) return {};
  // The first limit reached is the best grade. With 80, 60 and 40, 65 points give 2 and 39 give 4.
  for (int grade = 1; grade <= kGrades; ++grade) {
    if (points.AsNumber() >= needed[grade].Text().toInt()) return grade;
  }
  return kGrades + 1;
}

void TFUchZnam::Step(Dataset& row) {
  const int application = row["UIDENT"].AsInt();
  // The row comes from the list and may be older than the database, so the points and grades are
  // read afresh.
  QueryRows stored =
      Rows("select UBODY1, UBODY2, UZK1, UZK2 from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  if (stored.Empty()) throw LeftOut{ "přihlášku mezitím někdo smazal" };
  const QVariant first = GradeOf(stored["UBODY1"], EZk1), second = GradeOf(stored["UBODY2"], EZk2);
  const auto differs = [](const Field& grade, const QVariant& computed) {
    // Only the first character of the stored grade counts, so "2-" is left alone when 2 is
    // computed. A missing grade equals a missing result.
    return grade.Text().left(1) != computed.toString();
  };
  if (!differs(stored["UZK1"], first) && !differs(stored["UZK2"], second)) return;
  // One difference is enough to set both grades. An exam without points then loses the grade it
  // had.
  ChangeListedApplication(row, [&](Dataset& changed) {
    changed["UZK1"].Set(first);
    changed["UZK2"].Set(second);
  });
}

}  // namespace

void OpenGradesFromPoints(const QString& exam1, const QString& exam2) {
  TFUchZnam& window = TFUchZnam::The();
  window.Prepare();
  window.LZk1.SetText(exam1);
  window.LZk2.SetText(exam2);
  window.Show();
}

static const ApplicantPicture picture("FUchZnam", [](TFUchazec& f) {
  OpenGradesFromPoints(f.LUZk[1].Text(), f.LUZk[2].Text());
  return &TFUchZnam::The();
});
