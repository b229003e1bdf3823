/*
 * Joins the shared query QHist, which lists the history rows, to the window THistEdit, in which
 * one row is typed. EditStudyHistory opens the window and gives it a Store callback; on OK the
 * callback runs StoreRow, which posts through QHist while the window is still open. After mrOk,
 * FollowHistoryOfStates recomputes what depends on the stored row. QHist is a single object for
 * the whole program, so its current row and its AllowHistoryInsert flag are shared by all these
 * functions.
 */
#include "programs/student/record/history_editor.h"

#include <QScopedValueRollback>

#include "common/forms/form_entries.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/history_change_texts.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/state_exam_recomputation.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "programs/student/record/history_row_window.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/theses/supervisor_rewards.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

HistoryRows::HistoryRows() {
  QHist.AddCalculated("POMTEXT", DataType::Text, 80);
  QHist.CalcFields = [this] {
    QHist["POMTEXT"].Set(
        DescribeHistoryChange(QHist["HTYP"].AsLetter(), QHist["HPODTYP"].AsLetter(), QHist["HINFO"].Text()));
  };
  // Abort stops an insert or delete as long as AllowHistoryInsert is false; StoreRow raises the
  // flag just for its own insert.
  QHist.BeforeInsert = QHist.BeforeDelete = [this] {
    if (!AllowHistoryInsert) throw Abort();
  };
  QHist.AfterInsert = [this] { QHist["HSIMS"].Set("0"); };
  QHist.BeforePost = [this] {
    QHist["HKDO"].Set(CurrentLogin);
    QHist["HDT"].Set(GetServerDateTime());
    TrimDataSetFields(QHist);
  };
}

HistoryRows& HistoryEditor() {
  // The object is never deleted, so it stays usable until the program ends, whatever the order in
  // which other statics are destroyed.
  static HistoryRows* const rows = new HistoryRows;
  return *rows;
}

void ShowStudyHistoryAt(int hid) {
  Dataset& history = HistoryEditor().QHist;
  if (!history.Active()) return;
  const Dataset::Hold hold(history);
  history.Close();
  OpenHistoryQuery();
  // A row that is no longer in the list leaves the cursor on the last one. Active is asked again
  // because the query may not have been opened.
  if (hid > 0 && history.Active() && !history.Locate({ "HID" }, { QString::number(hid) })) history.Last();
}

bool IsAboveUsersHistoryClass(Dataset& row) {
  constexpr int kUsualClass = 6;
  // A right of 0 stands for class 6: a row of class 7 is then above the user, one of class 6 is
  // not.
  return row["HTRIDA"].Text().toInt() > (CurrentRights.akHTrida ? CurrentRights.akHTrida : kUsualClass);
}

QString FaultOfFormerState(Dataset& study, const QDate& since) {
  const QDate present = study[study["SSTAV"].IsNull() ? "SDNSTAV" : "SDSTAV"].AsDay(),
              enrolled = study["SDSTUPR"].AsDay();
  // The same day is already too late: with a present state from 1 March, 28 February passes and 1
  // March is refused. Without a present date this test is skipped.
  if (!present.isNull() && since >= present)
    return "Bývalý studijní stav musí začínat před aktuálním stavem (" + DateToText(present) + ").";
  if (since < enrolled)
    return "Bývalý studijní stav nesmí začínat před zápisem do studijního programu (" + DateToText(enrolled) + ").";
  // trunc drops the time of day, so any hour of that day matches. The count does not leave out a
  // row under correction, which is why CheckHeader asks only about a changed date.
  const int others = Value(R"(
    select count(*) from PLATNA_HISTORIE
     where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and trunc(HDATUM) = :SINCE)",
                           { { "STUDY", study["SIDENT"].Value() }, { "SINCE", since } })
                         .toInt();
  return others > 0 ? "Dne " + DateToText(since) + " už podle průběhu studia začal jiný studijní stav." : QString();
}

static int StoreRow(Dataset& study, bool isNew, const QVariantMap& values) {
  Dataset& row = HistoryEditor().QHist;
  const QScopedValueRollback allowed(HistoryEditor().AllowHistoryInsert, isNew);
  const auto giveUp = qScopeGuard([&row] { row.Cancel(); });  // the window still holds what was typed
  for (const auto& [column, label] : { std::pair{ "HSKR", "Akad. rok" },
                                       { "HROC", "Ročník" },
                                       { "HDATUM", "Datum" },
                                       { "HINFO", "Údaj" },
                                       { "HPOZN", "Poznámka" } })
    row[column].Label = label;  // for the message about a colleague's change
  isNew ? row.Insert() : row.Edit();
  // The values go in first, because HIDENT and HTRIDA below are derived from the row's HTAB and
  // HTYP.
  for (const auto& [column, value] : values.asKeyValueRange()) row[column].Set(value);
  row["HIDENT"].Set(study[row["HTAB"].Text() == "O" ? "SOIDENT" : "SIDENT"].Value());
  if (row["HTRIDA"].Text().toInt() < kCancelledRow)  // a correction does not restore it
    row["HTRIDA"].Set(QString(HistoryClassOfType(row["HTYP"].AsLetter())));
  if (isNew) row["HID"].Set(0);
  QStringList errors{ " Nepodařil se zápis do databáze." };
  const int key = PostAndGetId(row, { .Table = "HIST", .IdField = "HID", .Errors = &errors });
  if (key < 0) throw Error(errors.join("\r\n"));
  return key;
}

static void RecomputeStateExamConditions(Dataset& study) {
  if (!Settings().StateExamConditionInstallations.Contains(InstallationCode) || !StudyFacultyParams.pmBrisaKontrSZ)
    return;
  bool recomputed = false;
  // The flag turns true only on an empty Message, so a recomputation that returns a text leads to
  // the warning.
  Attempt([&] { recomputed = RecalcStateExamConditions(study["SIDENT"].AsInt(), false).Message.isEmpty(); });
  if (!recomputed) ShowMsg("Neúspěšný pokus o přepočet splnění podmínek SZ!");
  FStudent->QTSZ.Close();  // its tab reads it again
}

void FollowHistoryOfStates(Dataset& study, QChar type) {
  if (!IsOneOf(type, "SI")) return;
  RecomputeStateExamConditions(study);
  QStringList notes;
  Attempt([&] {
    DbTransaction together;
    CorrectRewardedLength(study["SIDENT"].AsInt(), notes);
    together.Commit();
  });
  if (type == 'S') Attempt([&] { notes << NameScholarshipsWithoutStudy(study["SIDENT"].AsInt()); });
  // Empty notes compare equal to QString() and drop out, so no blank message appears when there is
  // nothing to tell.
  notes.removeAll(QString());
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
}

int EditStudyHistory(Dataset& study, bool isNew) {
  Dataset& row = HistoryEditor().QHist;
  const std::optional<HistoryKind> kind = isNew ? std::nullopt : KindOfHistoryRow(row);
  if (!isNew && !kind) {
    ShowMsg("Záznam nelze opravovat");
    return 0;
  }
  THistEdit window(study, isNew ? nullptr : &row);
  // The message about the class is kept for users who may write at all; the others get the window
  // for viewing without it.
  const bool tooHigh = !isNew && CurrentRights.MayWrite(tbHIST) && IsAboveUsersHistoryClass(row);
  if (tooHigh) ShowMsg("Nemáte právo opravovat tento záznam");
  if (!isNew && (tooHigh || !CurrentRights.MayWrite(tbHIST))) window.OnlyShow();
  int key = 0;
  window.Store = [&](const QVariantMap& values) { key = StoreRow(study, isNew, values); };
  // Store has run inside ShowModal, so the key is set by now and HTYP is read from the current row
  // of QHist.
  if (window.ShowModal() == mrOk) FollowHistoryOfStates(study, row["HTYP"].AsLetter());
  return key;
}

// The key of the picture is the number of a kind of row, from 0.
static const Picture picture("FHistEdit", [](const QString& kind) {
  // The main window's picture is made first, because the row window takes its study from
  // FStudent->QStud1.
  Picture::All().at("FStudent")("1");
  auto* window = new THistEdit(FStudent->QStud1, nullptr);
  window->RGvyber.SetItemIndex(kind.toInt());
  return window;
});
