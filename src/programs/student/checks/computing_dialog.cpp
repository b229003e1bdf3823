/*
 * Runs a computation over the main window's list and writes the results into STUDIUM. The batch
 * calls Begin once, Step for each study and End at the close; Step gets its columns from
 * ComputeFor, which calls the Compute of the derived window. ComputeFor also leaves in replaced_
 * how the new numbers differ from the old, and the Stored callback picks this up before the next
 * study overwrites it. Notes gathered on the way are shown together by End.
 */
#include "programs/student/checks/computing_dialog.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/checks/error_lines_window.h"
#include "domain/filters/filters_in_force_window.h"
#include "programs/student/window/list_refresh.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

ComputingDialog::ComputingDialog(const QString& name) : BatchDialog(name, "Výpočty") {
  Verb = "S&počítat";
  RGKam.SetText("Kam ukládat");
  BZobrazFT.SetSymbol(Symbol::Filter);
  BZobrazFT.SetHint("Zobrazit filtry a třídění");
  BZobrazFT.OnClick = [](TComponent*) { ShowFiltersInForce(); };
}

// A run always takes the whole list.
void ComputingDialog::LayOut(Items more) {
  // Up to 16 choices are shown in full, which takes 352 in height; a longer list scrolls.
  constexpr int kMostShown = 16, kLineHeight = 22;
  RGCo.SetMinHeight(std::min(RGCo.Count(), kMostShown) * kLineHeight);
  more.insert(more.begin(), Fill(Row({ Fill(Col({ Label("&Co počítat"), Fill(RGCo) })), Col({ RGKam, Spring }) })));
  more.insert(more.end(), { RGod, RGzmena, Progress(), BatchButtons({ BZobrazFT }) });
  Body(std::move(more), 560);
  SetVisible({ RGod, RGzmena }, false);
  AsksAtEscape = false;
  Prepare();
}

// Returns false in each case, so that a check of entries can show the text and refuse in one
// expression.
bool ComputingDialog::RefuseChoice(const QString& text) { return !ShowMsgAndFocus(RGCo, text); }

bool ComputingDialog::CheckPointsMode() {
  return GetFacultyParams().pmBody != 0 || RefuseChoice("Nelze počítat body. Nastavte parametr pro výpočet bodů");
}

// The clerk may have put a number right, as for credits that are still to come from abroad.
static std::optional<QString> DescribeReplaced(Dataset& study, const QVariantMap& values) {
  // Three outcomes are told apart: none when no SREZC column held a number, an empty text when the
  // old numbers stay the same, and a description when at least one changes.
  std::optional<QString> changes;
  for (const auto& [column, value] : values.asKeyValueRange()) {
    if (!column.startsWith("SREZC") || study[column].IsNull()) continue;
    if (!changes) changes.emplace();
    if (!value.isNull() && value.toDouble() == study[column].AsNumber()) continue;
    const QString now = value.isNull() ? "prázdné" : value.toString().replace('.', ',');
    *changes += QString("%1 %2 bylo %3, nově je %4")
                    .arg(changes->isEmpty() ? ": Číslo" : ", Číslo", column.right(1), study[column].Text(), now);
  }
  return changes;
}

QVariantMap ComputingDialog::ComputeFor(const QVariant& study) {
  // The count of failed statements is taken before the computation and compared after it, so a
  // failure that did not throw still keeps a wrong value from being stored.
  const int failures = MainSession().Failures();
  // The row is read anew by its key, as the list may be older than the database.
  QueryRows row = Rows("select * from STUD where SIDENT = :STUDY", { { "STUDY", study } });
  if (row.Empty()) throw Error("Studium mezitím někdo smazal.");
  const QVariantMap values = Compute(row);
  RequireNoFailureSince(failures);
  replaced_ = DescribeReplaced(row, values);
  return values;
}

// Whether a fulfilment was computed for a list or entered for one student is told by the time between the stamp of the
// row and its change. The first students of a run must have some, too.
constexpr int kBeforeFirstChange = 2;  // seconds

void ComputingDialog::Begin(ListWalk& walk) {
  started_ = GetServerDateTime().addSecs(-kBeforeFirstChange);
  startedOn_ = List()["SIDENT"].Text();
  // The catalogue reader lives from here until End and is given the list of notices to write to.
  catalogue_.emplace(&notices_);
  walk.Key = "SIDENT";
  walk.Name = [](Dataset& study) { return "Student: " + study["SPRIJMENI"].Text(); };
  allReplaced_.clear();
  compared_ = 0;
  walk.Stored = [this](Dataset& study) {
    // Only studies that had numbers before enter compared_. End lists the changes if they concern
    // fewer than half of these: 49 of 100 are shown, 50 are not.
    compared_ += replaced_.has_value();
    if (replaced_ && !replaced_->isEmpty()) allReplaced_ << NameOfListedStudent(study) + *replaced_;
  };
}

void ComputingDialog::Step(Dataset& row) {
  QVariantMap values = ComputeFor(row["SIDENT"].Value());
  values.insert({ { "SDT", started_ }, { "SKDO", CurrentLogin } });
  QStringList columns;
  for (const QString& column : values.keys()) columns << column + " = :" + column;
  // The key is added after the list of columns has been built, otherwise STUDY would be set as a
  // column.
  values["STUDY"] = row["SIDENT"].Value();
  Change("update STUDIUM set " + columns.join(", ") + " where SIDENT = :STUDY", values,
         "Nepodařil se zápis do databáze");
}

void ComputingDialog::End(const WalkEnd& end) {
  catalogue_.reset();
  // In a new year, or with another quantity, nearly all change.
  if (2 * allReplaced_.size() < compared_) notices_ += allReplaced_;
  RGod.SetItemIndex(0);
  // After a complete run the list returns to the study where it began. After a broken one this
  // step is left out.
  if (end.Why == WalkEnd::Finished) List().Locate({ "SIDENT" }, { startedOn_ });
  ShowWalkFaults(end);
  // The exchange empties notices_, so a second run from the same window starts without the old
  // lines.
  ShowErrorLines({ .Lines = std::exchange(notices_, {}), .Caption = "Zjištěné chyby" });
}
