#include "programs/student/record/history_editor.h"

#include "common/text/text_functions.h"
#include "domain/codelists/history_change_texts.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/study_datasets.h"
#include "shell/not_built_yet.h"

THistEdit::THistEdit() : TVanteroForm("FHistEdit", "Průběh studia") {
  QHist.AddCalculated("POMTEXT", DataType::Text, 80);
  QHist.CalcFields = [this] {
    QHist["POMTEXT"].Set(
        DescribeHistoryChange(QHist["HTYP"].AsLetter(), QHist["HPODTYP"].AsLetter(), QHist["HINFO"].Text()));
  };
  QHist.BeforeInsert = QHist.BeforeDelete = [this] {
    if (!AllowHistoryInsert) throw Abort();
  };
  Body({ Label(NotBuiltYetText("Oprava průběhu studia")) });
}

THistEdit& HistoryEditor() {
  static THistEdit* const editor = new THistEdit;
  return *editor;
}

void ShowStudyHistoryAt(int hid) {
  Dataset& history = HistoryEditor().QHist;
  if (!history.Active()) return;
  const Dataset::Hold hold(history);
  history.Close();
  OpenHistoryQuery();
  if (hid > 0 && history.Active() && !history.Locate({ "HID" }, { QString::number(hid) })) history.Last();
}

static const Picture picture("FHistEdit", [](const QString&) { return &HistoryEditor(); });
