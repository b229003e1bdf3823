/*
 * Runs an office command under disturbance and compares which records it changed with an
 * undisturbed run. RunWithFailures lets one statement fail at several places and then runs the
 * command again, while RunTogether lets two clerks run it at once on the same file. Each run goes
 * through SideBySide, so a crash or hang shows as a missing answer. SharesOf reduces the changes
 * to something comparable, and Strangers names the records that deviate.
 */
#include "workshop/disturbed_commands.h"

#include <QDataStream>
#include <QDir>
#include <QRegularExpression>

#include "platform/data/session.h"
#include "shell/session_state.h"
#include "tests/failing_statement.h"
#include "workshop/office_copy.h"
#include "workshop/side_by_side.h"

constexpr int kPatience = 60;  // seconds for one run
constexpr int kPersons = 3;    // whom a bulk command changes at least
constexpr int kPlaces = 8;     // where a statement fails

using Shares = QMap<QString, QStringList>;  // by person or his study or application: its changed rows, without values

namespace {
// Statements stays 0 when no answer came back, which the callers take for a crash or a hang.
struct Outcome {
  int Statements = 0;
  Shares Once = {}, Twice = {};  // after the run, and after another one
  QSet<QString> Told = {};       // in the first one, without numbers
};
}  // namespace

static Shares SharesOf(const std::vector<ChangedRow>& changes) {
  Shares shares;
  for (const ChangedRow& row : changes) {
    QStringList columns = row.Columns();
    // Stamps say who and when and may differ between runs, so a row with nothing else changed is
    // dropped. So are rows that belong to no person. A changed study might end up as "STUDIUM 162"
    // with "+HIST" and "STUDIUM SSTAV".
    columns.removeIf(IsStamp);
    if (row.Owner.Person == 0 || columns.isEmpty()) continue;
    shares[row.Owner.Table + ' ' + QString::number(row.Owner.Key)]
        << (row.Added()     ? "+" + row.Table
            : row.Deleted() ? "-" + row.Table
                            : row.Table + ' ' + columns.join(' '));
  }
  // The runs may create rows in a different order, and only the content should count.
  for (QStringList& share : shares) share.sort();
  return shares;
}

// Walks the records of the sound run only, so one that appears in found alone is not named. With
// mayMiss a record may be untouched, but not changed in part. The result is empty when all agree,
// else the count and the first record.
static QString Strangers(const Shares& found, const Shares& sound, bool mayMiss) {
  QStringList records;
  for (auto share = sound.begin(); share != sound.end(); ++share) {
    const QStringList his = found.value(share.key());
    if (his != *share && !(mayMiss && his.isEmpty()))
      records << share.key() + " has " + his.join(", ") + " in place of " + share->join(", ");
  }
  return records.isEmpty() ? QString() : QString("%1 records: ").arg(records.size()) + records.first().left(300);
}

static QSet<QString> WithoutNumbers(const QStringList& said) {
  static const QRegularExpression digits("[0-9]+");
  QSet<QString> told;
  for (QString text : said) {
    // Without its digits a message about 3 records equals one about 5.
    if (!text.startsWith('[')) told << text.remove(digits);  // else it is a window with its entries
  }
  return told;
}

static Outcome RunTwice(const DisturbedCommand& command, int failing) {
  const auto work = [&] {
    OfficeCopy office(command.Office, command.Certificate);
    const auto run = [&] {
      office.Run(command.Main, command.Command);
      return SharesOf(command.Office.Changes(office.File));
    };
    Outcome outcome;
    {
      // Fails a statement in the first run only, as it is gone before the second. Its count has to
      // be read while it exists.
      const FailingStatement statement(failing);
      outcome.Once = run();
      outcome.Statements = statement.Counted();
    }
    // Taken before the second run, whose messages would be added to the same list.
    outcome.Told = WithoutNumbers(office.Hand.Said);
    outcome.Twice = run();
    QByteArray answer;
    // Has to be written in the order in which the callback below reads it.
    QDataStream(&answer, QIODevice::WriteOnly) << outcome.Statements << outcome.Once << outcome.Twice << outcome.Told;
    return answer;
  };
  Outcome outcome;
  SideBySide(kPatience).Start(work, [&](const std::optional<QByteArray>& answer) {
    if (answer) QDataStream(*answer) >> outcome.Statements >> outcome.Once >> outcome.Twice >> outcome.Told;
  });
  return outcome;
}

QByteArray RunWithFailures(const DisturbedCommand& command) {
  // A number that no run reaches, so nothing fails and the statements are merely counted.
  const Outcome sound = RunTwice(command, std::numeric_limits<int>::max());
  if (sound.Statements == 0) return "crashes or hangs\n";
  if (sound.Once.isEmpty()) return {};
  QByteArray text;
  for (int place = 1; place <= kPlaces; ++place) {
    // Spreads the places evenly and leaves out the end: of 90 statements, 10, 20 and so on to 80
    // fail. With very few the division gives 0, which becomes 1, and a number may come up twice.
    const int number = std::max(1, sound.Statements * place / (kPlaces + 1));
    const Outcome broken = RunTwice(command, number);
    const auto note = [&](const QString& what, const QString& whom) {
      if (whom.isEmpty()) return;
      text += QString("statement %1 of %2 fails: %3: %4\n").arg(number).arg(sound.Statements).arg(what, whom).toUtf8();
    };
    if (broken.Statements == 0) {
      note("the command", "crashes or hangs");
      continue;
    }
    // Each record must be either finished or untouched, hence mayMiss.
    note("half done", Strangers(broken.Once, sound.Once, true));
    // Asked only of commands that change nothing more when repeated after a sound run. For others
    // the second result could not be compared.
    if (sound.Twice == sound.Once) note("not finished by the next run", Strangers(broken.Twice, sound.Once, false));
    // If every message also came in the sound run, nothing pointed to the failure, and then no
    // record may be missing.
    if (sound.Told.contains(broken.Told)) note("nobody hears of it", Strangers(broken.Once, sound.Once, false));
  }
  return text;
}

QByteArray RunTogether(const DisturbedCommand& command) {
  const auto play = [&](int clerks) {
    const QTemporaryDir folder(FastFolder() + "/effects-XXXXXX");
    const QString file = folder.filePath("office.db");
    command.Office.PutBack(file);
    {
      // Nothing else waits for the clerks, so this has to go out of scope before the file is
      // compared.
      SideBySide copies(kPatience);
      for (int clerk = 0; clerk < clerks; ++clerk) {
        copies.Start(
            [&, own = folder.filePath(QString::number(clerk)) + '/'] {
              QDir().mkpath(own);
              WorkOn(file, MainSession().User);
              // Each clerk has a folder of his own, so their documents do not overwrite each
              // other. Only the database is shared.
              WorkDir = DocumentsDir = own;
              OfficeHand(own).Run(command.Main, command.Command);
              return QByteArray();
            },
            [](const std::optional<QByteArray>&) {});
      }
    }
    return SharesOf(command.Office.Changes(file));
  };
  const Shares one = play(1);
  // With fewer records it is no bulk command, and the second play is spared.
  if (one.size() < kPersons) return {};
  const QString others = Strangers(play(2), one, false);
  return others.isEmpty() ? QByteArray() : ("two clerks: " + others + '\n').toUtf8();
}
