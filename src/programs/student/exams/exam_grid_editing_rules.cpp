// What the user may type where in the grid of results, how the cursor and the keys help him, and the colours of cells.
#include <QScopedValueRollback>

#include "common/forms/grid_columns_and_drawing.h"
#include "common/forms/grid_layout_store.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/rules/study_codes.h"
#include "domain/subjects/subject_names.h"
#include "programs/student/exams/exam_recognition.h"
#include "programs/student/exams/exam_result_saving.h"
#include "programs/student/exams/exam_results_window.h"
#include "programs/student/exams/teacher_choice.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// The columns of attempts are named ZZ (credit) or ZK (examination), what they hold, and the number of the attempt.
static bool IsDate(const Field& field) { return field.Name.mid(2, 5) == "DATUM"; }
static bool IsExaminer(const Field& field) { return field.Name.mid(2, 4) == "UCIT"; }
// The last character decides: ZKDATUM3 gives 3, while ZVYSLB ends in a letter, which toInt turns
// into 0.
static int AttemptOf(const Field& field) { return field.Name.right(1).toInt(); }  // 0 for other columns
// Leads from the date of an attempt to its result: ZKDATUM2 gives ZKVYSL2.
static QString ResultOfAttempt(const Field& date) { return date.Name.left(2) + "VYSL" + date.Name.right(1); }
static QChar KindOf(Dataset& row) { return GetCharAt(row["ZTYP"].Text(), std::max(1, row["ZNSEM"].AsInt())); }

// ---- what may be edited

bool TFHromZk2::IsRowLocked() {
  if (setup_.ReadOnly || qZk.Empty()) return true;
  if (CurrentRights.akRef2 && qZk["XFAK"].Text() != CurrentFaculty) return true;
  // The locks above hold for everybody. Whoever has this role is not bound by the terms below.
  if (!RoleReferent.isEmpty()) return false;
  // Year and semester are joined and compared as text: year 2024 and semester 1 give "20241",
  // which an SZAMSKRSEM of "20242" locks. This works only while both sides are written with the
  // same number of characters.
  const QString term = qZk["ZSKR2"].Text() + qZk["ZSEM"].Text();
  return qZk["SZAMSKRSEM"].Text() >= term || qZk["ZSPLSEM"].Text() == "U" || !IsInStarList(term, openTerms_);
}

// Looks at the column alone; whether the row may be changed at all is the matter of IsRowLocked.
// The order of the tests counts: ZVYSLECTS is let through before the points and the number of
// attempts are considered.
bool TFHromZk2::IsAttemptCellLocked(const Field& field) {
  if (field.ReadOnly) return true;
  if (field.Name == "ZVYSLECTS") return false;
  if (byPoints_) {
    const bool doctoral = qZk["SDRUH"].Text() == "D";
    // In grading by points, the doctoral studies lose the columns of points for three kinds of
    // examination, and the other studies lose the plain ZKVYSL instead.
    if (doctoral ? field.Name.startsWith("ZKVYSLB") && IsOneOf(KindOf(qZk), "1IM") : field.Name == "ZKVYSL")
      return true;
  }
  // With POCZK 2, the cells of ZKDATUM2 are open and those of ZKDATUM3 locked. A column without a
  // number is treated as attempt 1, so it is locked only when the count is 0.
  return std::max(1, AttemptOf(field)) > qZk[field.Name.startsWith("ZZ") ? "POCZZ" : "POCZK"].AsInt();
}

// The general parameter of the faculty must allow it in every case. At the university, an
// examination that ends the study also needs the parameter for the kind of study; a kind that is
// not listed gets no permission.
bool TFHromZk2::MayForfeitExam() {
  const TParamsF& faculty = GetFacultyParams(qZk["XFAK"].Text());
  if (!faculty.pmSmiPropad) return false;
  if (!AtUniversity() || !IsStudyEndExam(KindOf(qZk))) return true;
  const QChar kind = qZk["SDRUH"].AsLetter();
  return (kind == 'B' && faculty.pmSZNeomluvTerm) || (IsOneOf(kind, "MN") && faculty.pmSZNeomluvTermMgr) ||
         (kind == 'D' && faculty.pmSZNeomluvTermPhd) || (kind == 'R' && faculty.pmSZNeomluvTermRig);
}

// ---- the cursor and what stands under the grid

Field* TFHromZk2::CurrentField() { return GZk.CurrentColumn() ? GZk.CurrentColumn()->Data() : nullptr; }

// From the current cell on in one direction, and failing that in the other.
void TFHromZk2::SelectEditable(int step) {
  const std::vector<GridColumn*> columns = GZk.Columns();
  const int current = GZk.CurrentColumn() ? GZk.CurrentColumn()->Index() : 0;
  // From column 4 with step 1 the search tries 4, 5 and on to the last, then 4, 3 and down to 0.
  // An open current cell therefore keeps the cursor, and when everything is locked the cursor does
  // not move.
  for (const int direction : { step, -step }) {
    for (int index = current; index >= 0 && index < int(columns.size()); index += direction) {
      GridColumn& column = *columns[size_t(index)];
      if (!IsAttemptCellLocked(*column.Data())) return GZk.SetCurrentColumn(column);
    }
  }
}

// Whoever goes along a row passes the locked cells. Whoever goes down a column stays in it.
void TFHromZk2::GZkColumnEnter() {
  const Field* field = CurrentField();
  // After this line formerColumn_ holds the new column and former the one that was left.
  const int former = std::exchange(formerColumn_, GZk.CurrentColumn()->Index());
  // Going from column 7 to 6 makes the search go left, otherwise it goes right, so the cursor
  // keeps the user's direction. Read-only columns do not push the cursor away, and in a locked row
  // it moves freely.
  if (!IsRowLocked() && !field->ReadOnly && IsAttemptCellLocked(*field))
    SelectEditable(formerColumn_ < former ? -1 : 1);
  UpdateRowControls();
}

void TFHromZk2::UpdateRowControls() {
  // Setting a check box here may call its handler, which would write a result into the row. While
  // showing_ is set, Forfeit returns at once, and a nested call of this method does the same.
  if (showing_) return;
  const QScopedValueRollback guard(showing_, true);
  for (int attempt = 1; attempt <= kMostAttempts; ++attempt) {
    const QString n = QString::number(attempt);
    LUciZ[attempt].SetText(GetCodeName("ZAM", qZk["ZZUCIT" + n].Text()));
    LUciZk[attempt].SetText(GetCodeName("ZAM", qZk["ZKUCIT" + n].Text()));
    ChBTZ[attempt].SetChecked(IsFailedResult(qZk["ZZVYSL" + n].Text()));
    ChBT[attempt].SetChecked(IsFailedResult(qZk["ZKVYSL" + n].Text()));
    SetEnabled({ ChBTZ[attempt], ChBT[attempt] }, !IsRowLocked());
  }
  bUznat.SetEnabled(!IsRowLocked() && qZk["ZSPLSEM"].Text() != "U");
  // Comes after the row has been read, since the boxes in view depend on its faculty, kind and
  // number of attempts.
  SyncColumns();
}

// The check box and the name of an attempt stand under its date and examiner, while these are in view.
void TFHromZk2::SyncColumns() {
  // Only the left edge of the cell is used below, so any row in view will do. The one in the
  // middle of the grid is asked for, and the current row when there is none at that point.
  const int inView = GZk.RowAt({ GZk.Width() / 4, GZk.Height() / 2 });
  const auto place = [&](const QString& dateColumn, TCheckBox& box, TLabel& name, bool mayForfeit) {
    GridColumn* date = GZk.FindColumn(dateColumn);
    // A missing column and one scrolled out of view both give an empty area, which hides the name
    // and the box. The test for an empty area also protects the use of date further down.
    const QRect cell = date ? GZk.CellArea(*date, inView < 0 ? qZk.Row() : inView) : QRect();
    name.SetVisible(!cell.isEmpty());
    box.SetVisible(!cell.isEmpty() && mayForfeit && !IsAttemptCellLocked(*date->Data()));
    if (cell.isEmpty()) return;
    // The name and the box span the date and the column right after it. The examiner must
    // therefore follow the date directly, and a date may not be the last column, as at() would
    // throw.
    const int width = date->Width() + GZk.Columns().at(size_t(date->Index()) + 1)->Width() - 2;
    const int line = ScrollBox1.Height() / 2;
    name.SetBounds({ cell.left(), 0, width, line });
    box.SetBounds({ cell.left(), line, width, line });
  };
  // Forfeiting a credit has a parameter of its own, while the examination is decided by
  // MayForfeitExam for each row.
  const bool credit = GetFacultyParams(qZk["XFAK"].Text()).pmSmipropadZap;
  for (int n = 1; n <= kMostAttempts; ++n) {
    place("ZZDATUM" + QString::number(n), ChBTZ[n], LUciZ[n], credit);
    place("ZKDATUM" + QString::number(n), ChBT[n], LUciZk[n], MayForfeitExam());
  }
}

// ---- colours

Color TFHromZk2::ExtraTermColour() {
  // An empty column becomes -1, to be told apart from a 0, which is a granted term not yet used.
  const auto term = [&](const char* column) { return qZk[column].IsNull() ? -1 : qZk[column].AsInt(); };
  const int credit = term("ZREPAZ"), exam = term("ZREPAK");
  if (credit < 0 && exam < 0) return clWhite;
  // A term for the credit alone starts at shape 1, for the examination alone at 3 and for both at
  // 5. With credit 0 and exam empty the colour is that of shape 1, with credit 1 that of shape 2;
  // with both filled and one above 0 it is that of shape 6.
  const int granted = exam < 0 ? 1 : credit < 0 ? 3 : 5;  // the next shape is that of a term that is used up
  return shOpravny[granted + (credit > 0 || exam > 0)].Ground();
}

void TFHromZk2::PaintCell(Field& field, CellStyle& style) {
  Color ground = clWhite;
  // Columns that may be typed into come first. The colours below apply only to read-only columns
  // and to rows that are locked as a whole.
  if (!field.ReadOnly && !IsRowLocked()) {
    const bool forfeited = IsDate(field) && IsFailedResult(qZk[ResultOfAttempt(field)].Text());
    if (IsAttemptCellLocked(field)) {
      // A forfeited date is paler where the cell is locked than where it can still be changed.
      if (forfeited) ground = Color::Rgb(0xFF, 0xCB, 0xB3);
    } else {
      ground = forfeited ? Color::Rgb(0xFF, 0x80, 0x40) : Color(clYellow);
    }
  } else if (field.Name == "ZTTYP" && pOpravneTerminy.Visible()) {
    ground = ExtraTermColour();
  } else if (field.Name == "ZPOVINN" && qZk["ZSPLSEM"].Text() == "U") {
    ground = Color::Rgb(0x80, 0x80, 0x40);
  } else if (field.Name.startsWith("ZZ")) {
    ground = Color::Rgb(0xEE, 0xEE, 0xEE);
  }
  // White means that nothing special applies, and the cell is then left to the usual drawing of
  // the grid.
  if (ground != Color(clWhite)) DrawColoredCell(field, style, ground);
}

// ---- keys and buttons

QString TFHromZk2::GetTeacherFaculty() {
  if (!IsMultiFaculty) return {};
  const QString faculty = qZk["XFAK"].Text();
  // For a subject of group C kept under the code of the installation, the examiner is looked for
  // in the student's faculty. Otherwise the faculty of the row is used.
  const bool foreign = faculty == InstallationCode && GetSubjectColumn("PSKUPINA", qZk["ZPOVINN"].Text(), 9999) == "C";
  return foreign ? qZk["SFAK"].Text() : faculty;
}

// Whoever comes down the results may stand in the one that this subject does not have: what he types is the other one.
void TFHromZk2::GoToOwnResult() {
  static const QMap<QString, QString> others{ { "ZZAPVYSL", "ZKVYSL" }, { "ZKVYSL", "ZZAPVYSL" } };
  const Field* field = CurrentField();
  GridColumn* other = field && !MayEdit(*field) ? GZk.FindColumn(others.value(field->Name)) : nullptr;
  if (other && MayEdit(*other->Data())) GZk.SetCurrentColumn(*other);
}

// The code of an examiner is typed in digits; a letter begins the search for his name.
void TFHromZk2::GZkKeyPress(QChar& character) {
  // May move the cursor to the other result, so the current field is read only after it.
  if (character.isPrint()) GoToOwnResult();
  Field* field = CurrentField();
  if (!field || !character.isPrint() || !MayEdit(*field)) return;
  if (!IsExaminer(*field) || character.isDigit()) {
    character = character.toUpper();
    return;
  }
  // The letter is taken out of the event, or it would also be typed into the cell. It goes on as
  // the beginning of the name to search for.
  const QString typed = std::exchange(character, {});
  GZk.StoreTypedText();
  field->Set(ChooseTeacher({ .Typed = typed, .Faculty = GetTeacherFaculty() }).value_or(""));
}

void TFHromZk2::FormKeyDown(KeyStroke& key) {
  const Field* field = CurrentField();
  if (key.Code == keySpace && key.Ctrl && field && IsDate(*field)) {
    TCheckBox& box = (field->Name.startsWith("ZZ") ? ChBTZ : ChBT)[AttemptOf(*field)];
    if (box.Visible() && box.Enabled()) box.SetChecked(!box.Checked());
    // The key is used up even when the box is hidden or disabled, so that no space gets into the
    // date.
    key.Code = 0;
  }
  for (const auto& [code, button] : { std::pair(keyF7, &TPocet), std::pair(keyF10, &TNum),
                                      std::pair(keyF11, &TPredvypln), std::pair(keyF12, &TCancel) }) {
    // A key of a hidden button is left to others. With a visible but disabled button it is used up
    // and answered by a beep.
    if (key.Code != code || !key.Plain() || !button->Visible()) continue;
    key.Code = 0;
    button->Enabled() ? button->Click() : Beep();
  }
}

void TFHromZk2::Forfeit(const QString& result, bool forfeited) {
  if (showing_) return;
  // Text being typed is stored first, so that it does not come back over the result set on the
  // next line.
  GZk.StoreTypedText();
  qZk[result].Set(forfeited ? "-" : "");
  GZk.Repaint();
  GZk.SetFocus();
}

void TFHromZk2::TNumClick(TComponent*) {
  Field* field = CurrentField();
  GZk.SetFocus();
  if (!field || !IsExaminer(*field) || !MayEdit(*field)) return Beep();
  GZk.StoreTypedText();
  CodeChoice choice{ .Table = "ZAM", .Faculty = GetTeacherFaculty(), .Code = field->Text() };
  if (PickCode(choice)) field->Set(choice.Code);
}

void TFHromZk2::TPredvyplnClick(TComponent*) {
  Field* field = CurrentField();
  GZk.SetFocus();
  if (!field || !MayEdit(*field)) return Beep();
  // Without a default date the code goes on to the beep at the end, as it does for columns that
  // are neither a date nor an examiner.
  if (IsDate(*field) && setup_.DefaultDate.isValid()) return field->Set(setup_.DefaultDate);
  if (IsExaminer(*field) && !setup_.DefaultTeacher.isEmpty()) return field->Set(setup_.DefaultTeacher);
  Beep();
}

void TFHromZk2::bUznatClick(TComponent*) {
  GZk.SetFocus();
  RecognitionRun single;
  if (IsRowLocked() || !CheckExamRowEditable(qZk, qZk["XFAK"].Text())) return;
  const std::optional<Recognition> recognition = ConfirmRecognitionTimetableRemoval(qZk, single);
  if (!recognition) return;
  // Post calls SaveRow through BeforePost, and SaveRow reads this field. It therefore has to be
  // set before Post, and returns to its former value afterwards even if saving fails.
  const QScopedValueRollback pending(leavesTimetable_, recognition->LeavesTimetable);
  // When SaveRow refuses the row it throws, and the marks already written must not stay in it.
  // After a successful Post there is no edit left to cancel.
  const auto undoIfRefused = qScopeGuard([this] { qZk.Cancel(); });
  MarkRecognised(qZk, *recognition);
  qZk.Post();
}

void TFHromZk2::SaveRow() {
  // A row opened for editing but not changed is let through without being checked or saved here.
  if (!qZk.Modified()) return;
  const ResultSaved saved = SaveExamResultRow(
      qZk, { .LeavesTimetable = leavesTimetable_, .RecomputesFulfilment = setup_.OfSubject && ParSplnDleReq });
  if (saved.Stored) return;
  if (GridColumn* faulty = GZk.FindColumn(saved.FaultyField)) GZk.SetCurrentColumn(*faulty);
  // Stops the Post from which this was called, with the cursor already on the faulty column if the
  // grid has it.
  throw Abort();
}

void TFHromZk2::ConnectGrid() {
  // Rows are neither added nor deleted in this grid, only their values change.
  qZk.BeforeInsert = qZk.BeforeDelete = [] { throw Abort(); };
  qZk.BeforeEdit = [this] {
    if (IsRowLocked()) throw Abort();
  };
  qZk.BeforePost = [this] { SaveRow(); };
  // The window can't be closed by its button while a row is being edited; it has to be stored or
  // cancelled first.
  dsZK.OnStateChange = [this] { BZmiz.SetEnabled(!qZk.Editing()); };
  dsZK.OnDataChange = [this](Field*) { UpdateRowControls(); };
  GZk.OnColumnEnter = [this](TComponent*) { GZkColumnEnter(); };
  GZk.OnLayout = [this](TComponent*) { SyncColumns(); };
  // The grid asks here before it lets the user type, so typing follows the same MayEdit as the
  // keys and the buttons.
  GZk.OnCellLocked = [this](Field& field) { return !MayEdit(field); };
  GZk.OnCellStyle = [this](Field& field, CellStyle& style) { PaintCell(field, style); };
  GZk.OnKeyPress = [this](TComponent*, QChar& character) { GZkKeyPress(character); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { FormKeyDown(key); };
}

void TFHromZk2::ConnectButtons() {
  for (int attempt = 1; attempt <= kMostAttempts; ++attempt) {
    for (const auto& [box, result] : { std::pair(&ChBTZ[attempt], "ZZVYSL"), std::pair(&ChBT[attempt], "ZKVYSL") }) {
      // Each box keeps its own result column, such as ZZVYSL2 for the second credit. The name is
      // captured by value, because the variables of the loop are gone when the click comes.
      box->OnClick = [this, box = box, column = result + QString::number(attempt)](TComponent*) {
        Forfeit(column, box->Checked());
      };
    }
  }
  TPocet.OnClick = [this](TComponent*) { ShowInformation("Počet vybraných záznamů: " + QString::number(qZk.Count())); };
  ON(TNum, Click);
  ON(TPredvypln, Click);
  TCancel.OnClick = [this](TComponent*) {
    qZk.Cancel();
    GZk.SetFocus();
  };
  btnDefaultGrid.OnClick = [this](TComponent*) { RestoreColumnWidthsFromTags(GZk); };
  ON(bUznat, Click);
  // TPocet is left out, since counting changes nothing and is useful in a grid that is only read.
  SetEnabled({ TNum, TPredvypln, TCancel }, !setup_.ReadOnly);
}
