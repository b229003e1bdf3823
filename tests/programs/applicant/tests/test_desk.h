// The applicant window with written tests: answer sheets, their files and the progress window, started at once.
#pragma once
#include <QTemporaryDir>

#include "../record/open_applications.h"
#include "platform/files/file_bytes.h"
#include "programs/applicant/tests/written_test.h"
#include "shell/progress_window.h"
#include "user_hand.h"
#include "window_hand.h"

// A number that passes its check, for tests of 2026. Serials of the kinds at variant 1: X 1, P 2000, B 3000, A 7000.
inline QString SheetNumber(int serial, int variant = 1) {
  const QString digits = QString::number(serial).rightJustified(4, '0');
  const int sum = 13 * variant + 11 * digits[0].digitValue() + 5 * digits[1].digitValue() + 3 * digits[2].digitValue() +
                  2 * digits[3].digitValue();
  return QString("26%1%2%3").arg(7 - sum % 7).arg(variant).arg(digits);
}

inline QString Assigned(const QString& answers) {  // "T01 = '1', T02 = '2', …"; a blank is an empty answer
  QStringList columns;
  for (int i = 0; i < answers.size(); ++i) columns << AnswerColumn(i + 1) + " = '" + answers[i] + "'";
  return columns.join(", ").replace("' '", "null");
}

// Presses "Pracuj" as soon as the progress window waits for it, which may be after a question. A command that does not
// ask for it leaves no press to the next one.
class StartWhenShown {
 public:
  StartWhenShown() { Look(life_); }

 private:
  static void Look(const std::weak_ptr<int>& life) {
    if (life.expired()) return;
    TFPokrok& progress = TFPokrok::The();
    progress.Visible() && progress.BPracuj.Enabled() ? progress.BPracuj.Click() : Later([life] { Look(life); });
  }
  const std::shared_ptr<int> life_ = std::make_shared<int>();
};

struct TestDesk {
  TestHouse House;
  ApplicantWindow Window;
  const QTemporaryDir Folder;

  explicit TestDesk(const QString& rows = {}, const QStringList& answers = {})
      : House(kOpenApplications + "update PARAMS set PAUCHSKR = '2027'; " + rows), Window(answers) {}

  void AddSheet(const QString& number, const QString& answers, const QString& choice = {}) {
    House.Run("insert into NUCHTEST (CTESTU, MATFYZ) values ('" + number + "', '" + choice + "')");
    House.Run("update NUCHTEST set " + Assigned(answers) + " where CTESTU = '" + number + "'");
  }
  QString Write(const QString& name, const QStringList& lines) {
    const QString path = Folder.filePath(name);
    SaveFile(path, lines.join("\r\n").toUtf8());
    return path;
  }
  std::string Run(TMenuItem& command) {  // one that waits for "Pracuj"
    const StartWhenShown start;
    command.OnClick(&command);
    return Window.Said.Take();
  }
};
