// What every command of the main windows changes in the database, and whose: once for one record, once for the mixed
// list of the difficult office. The accepted answer stands in tests/workshop/effects, a file for each program.
//   effects [--accept] [PROGRAM...]     compares, or renews the files
//   effects PROGRAM COMMAND...          the same for some commands, with what was said and every changed row; --talk
//                                       tells these of all. --type "FRC: eFidKod=11" types something else into a
//                                       window than office_entries.cpp. Commands of other faculties show themselves
//                                       with VANTERO_SETTINGS, as those of written tests with FacultyCodeE = 90010
//   effects --reader [PROGRAM...]       with a role that may only read: nothing may change
//   effects --again [PROGRAM...]        what a second run of the same command changes
//   effects --failing [PROGRAM...]      commands in which a statement fails: each person is whole or untouched, the
//                                       next run finishes the work, and the user hears of it
//   effects --clerks [PROGRAM...]       bulk commands that two clerks run at the same moment over the same list:
//                                       whoever has then got something else than from one of them
#include <QDir>
#include <QRegularExpression>

#include <unistd.h>

#include "common/sql/statements.h"
#include "database/consistency.h"
#include "database/demo/demo_database.h"
#include "domain/filters/filter_slots.h"
#include "platform/data/session.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "platform/ui/widget_support.h"
#include "shell/main_window.h"
#include "shell/session_state.h"
#include "workshop/accepted_effects.h"
#include "workshop/demo_session.h"
#include "workshop/disturbed_commands.h"
#include "workshop/office_copy.h"
#include "workshop/side_by_side.h"
#include "workshop/tools.h"

namespace {
struct Program {
  const char *Name, *Window;
  const char *One, *Mixed;  // the records in the list, as conditions on its view
};

// One kind of change by one command: a line of the file.
struct Effect {
  int Rows = 0;
  QSet<QString> Columns = {};
};
using Effects = QMap<QString, Effect>;  // by the beginning of the line

enum class Walk { Effects, Reader, Again, Failing, Clerks };

class EffectsWalk {
 public:
  EffectsWalk(Walk walk, const QStringList& commands, bool talk, const QString& typed);
  EffectsOfCommands Of(const Program& program);

 private:
  void List(MainWindow& main, const QString& condition, const QString& current);
  void Commands(TForm& form, const QString& run);
  QByteArray Press(TForm& form, TComponent& command, const QString& run);
  QByteArray NewContradictions(const QString& run) const;
  QString Certificate() const { return folder_.filePath("partners/zkusebni.pfx"); }
  const Walk walk_;
  const QStringList only_;
  const bool talk_;
  const QString typed_;
  const QTemporaryDir folder_;
  std::unique_ptr<DatabaseMoment> atFirst_;
  QStringList contradicted_;  // before any command
  std::unique_ptr<DemoSession> session_;
  QMap<QString, QStringList> lines_;  // by command
  QMap<QString, QString> captions_;
};
}  // namespace

static constexpr Program kPrograms[] = {
  { "korvel", "FStudent", "SIDENT = 9001", "SIDENT between 9001 and 9099" },
  { "talmira", "FUchazec", "UIDENT = 9001", "UIDENT between 9001 and 9099" },
  { "quendol", "FOdvolani", "UIDENT = 9005", "UIDENT between 9001 and 9099" },
};

constexpr int kPatience = 60;  // seconds for one command

// Everybody's rights to write go, those to open and read stay.
static void LeaveReaders(const QString& file) {
  ParamList none;
  Connection::Open(file, { .Durable = false })
      ->Run(R"(
    delete from ROLEPRAVA
     where PRNAZEV not in ('AKSTUDENT', 'AKUCHAZEC', 'AKHTRIDA', 'AKODVOLANI', 'STUDPOLOZKYCIST') and PRNAZEV not like '%PRREAD'
       and (PRNAZEV like '%\_PR%' escape '\' or PRNAZEV like 'AK%' or PRNAZEV like 'STUDPOLOZKYPSAT%'))",
            none);
}

EffectsWalk::EffectsWalk(Walk walk, const QStringList& commands, bool talk, const QString& typed)
    : walk_(walk), only_(commands), talk_(talk), typed_(typed) {
  const QDateTime now(QDate(2026, 12, 21), QTime(10, 0));
  Clock = [now] { return now; };
  const QString file = folder_.filePath("office.db");
  MakeDemoDatabase(file, { .DifficultOffice = true });
  if (walk_ == Walk::Reader) LeaveReaders(file);
  // The partners add what they know of the people, once, and before any window asks which of them are in use.
  SideBySide(kPatience).Start(
      [file, this] {
        WorkOn(file, "REFERENT");
        new OwnPartners(file, folder_.filePath("partners"));  // at their end they would tidy up
        return QByteArray();
      },
      [](const std::optional<QByteArray>& done) {
        if (!done) throw Error("the partners do not start");
      });
  session_ = std::make_unique<DemoSession>(file);
}

void EffectsWalk::List(MainWindow& main, const QString& condition, const QString& current) {
  FilTrid& filter = CurrentFilters[CurrentAgendaTable];
  filter.AktualniSQLFiltr = QStringList(condition);
  filter.Zmeneno = true;
  main.RefreshList(current);
  Settle();
}

// ---- one command, in a process of its own

namespace {
struct People {
  QString Table = {};                   // the list holds studies or applications
  QSet<QString> Listed = {};            // by their numbers, which both have
  QSet<qint64> Persons = {}, New = {};  // of the list; who came by the command
};
}  // namespace

static QString WhoseRow(const ChangedRow& row, const People& people) {
  if (row.Owner.Table.isEmpty()) return {};
  if (people.New.contains(row.Owner.Person)) return " (new person)";
  if (row.Owner.Table == people.Table && people.Listed.contains(QString::number(row.Owner.Key))) return {};
  return people.Persons.contains(row.Owner.Person) ? " (person)" : " !others";
}

static QByteArray EffectsText(const std::vector<ChangedRow>& changes, Dataset& list) {
  const bool studies = list.FindField("SIDENT");
  People people{ .Table = studies ? "STUDIUM" : "PRIHLASKA" };
  for (int i = 0; i < list.Count(); ++i) {
    const Dataset::RowScope scope(list, i);
    people.Listed << list[studies ? "SIDENT" : "UIDENT"].Text();
    people.Persons << list[studies ? "SOIDENT" : "UOIDENT"].Text().toLongLong();
  }
  for (const ChangedRow& row : changes) {
    if (row.Table == "OSOBA" && row.Added()) people.New << row.Owner.Person;
  }
  Effects effects;
  for (const ChangedRow& row : changes) {
    QString line = row.Table + (row.Added() ? " +" : row.Deleted() ? " -" : " ~") + WhoseRow(row, people);
    for (const QString& mark : row.Marks) {
      if (!mark.endsWith("rectorate") || RunningProgram != 'O') line += " !" + mark;  // there it is at home
    }
    if (RunningProgram == 'O' && row.Table == "DORUCOVANI" && !row.Marks.contains("rectorate")) line += " !faculty";
    Effect& effect = effects[line];
    ++effect.Rows;
    if (row.Added() || row.Deleted()) continue;
    for (const QString& column : row.Columns()) {
      if (!IsStamp(column)) effect.Columns << column;
    }
  }
  QByteArray text;
  for (auto effect = effects.begin(); effect != effects.end(); ++effect) {
    QStringList columns(effect->Columns.begin(), effect->Columns.end());
    columns.sort();
    text += (effect.key() + ": " + QString::number(effect->Rows) + ' ' + columns.join(' ')).trimmed().toUtf8() + '\n';
  }
  return text;
}

// By src/database/consistency.sql: a line for each rule that the command has broken.
QByteArray EffectsWalk::NewContradictions(const QString& run) const {
  QMap<QString, int> broken;
  for (const QString& row : Contradictions(MainSession().Database())) {
    if (contradicted_.contains(row)) continue;
    ++broken[row.section(':', 0, 0)];
    if (talk_) std::fprintf(stderr, "    %s breaks %s\n", qPrintable(run), qPrintable(row));
  }
  QByteArray text;
  for (auto rule = broken.begin(); rule != broken.end(); ++rule)
    text += ("!breaks " + rule.key() + ": " + QString::number(*rule) + '\n').toUtf8();
  return text;
}

QByteArray EffectsWalk::Press(TForm& form, TComponent& command, const QString& run) {
  OfficeCopy office(*atFirst_, Certificate());
  if (!typed_.isEmpty()) office.Hand.Entries[typed_.section(": ", 0, 0)] = typed_.section(": ", 1);
  office.Run(form, command);
  std::vector<ChangedRow> changes;
  if (walk_ == Walk::Again) {
    const DatabaseMoment once(office.File);
    office.Hand.Said.clear();
    office.Run(form, command);
    changes = once.Changes();
    std::erase_if(changes, [](const ChangedRow& row) { return std::ranges::all_of(row.Columns(), IsStamp); });
  } else {
    changes = atFirst_->Changes(office.File);
  }
  std::erase_if(changes, [](const ChangedRow& row) { return row.Table == "PARINST"; });  // it names the partners
  if (talk_) {
    std::string said = (run + ' ' + command.Name + "\n  " + office.Hand.Said.join("\n  ") + '\n').toStdString();
    for (const ChangedRow& row : changes) said += "    " + row.Text().toStdString() + '\n';
    std::fwrite(said.data(), 1, said.size(), stderr);
  }
  QByteArray text = EffectsText(changes, *HostMainWindow->List());
  for (const QString& failure : office.Failures) text += ("!statement fails: " + failure + '\n').toUtf8();
  if (!changes.empty()) text += NewContradictions(run);
  return text;
}

// ---- all commands

// Menus offer the same work for each type of document. For the list all are pressed of which somebody has one, and
// those that make one; for one record two of them.
static bool IsOfAnotherType(const QString& command, bool forList) {
  static const QRegularExpression typed("^(M[A-Z0-9]+)_\\d+_(\\w+)$");
  const QRegularExpressionMatch type = typed.match(command);
  if (!type.hasMatch()) return false;
  if (!forList) return type.captured(2) != "VYZVOP" && type.captured(2) != "ROZH";
  return type.captured(1) != "MNIPSEMNOSTI1" &&
         Value("select count(*) from DORUCOVANI where TYPSOUBORU = :TYPE and (SIDENT > 9000 or UIDENT > 9000)",
               { { "TYPE", type.captured(2) } })
                 .toInt() == 0;
}

void EffectsWalk::Commands(TForm& form, const QString& run) {
  SideBySide copies(walk_ == Walk::Failing || walk_ == Walk::Clerks ? 10 * kPatience : kPatience);
  QSet<QString> done;
  session_->EachPage(form, [&](TTabSheet*) {
    for (size_t at = 0; at < form.Components.size(); ++at) {
      TComponent& command = *form.Components[at];
      const QString name = command.Name;
      if (done.contains(name) || !IsCommand(command) || (!only_.isEmpty() && !only_.contains(name))) continue;
      if (only_.isEmpty() && IsOfAnotherType(name, run == "list")) continue;
      done << name;
      captions_[name] = CaptionOf(command);
      copies.Start(
          [&] {
            const DisturbedCommand disturbed{ *atFirst_, Certificate(), form, command };
            if (walk_ == Walk::Clerks) return RunTogether(disturbed);
            return walk_ == Walk::Failing ? RunWithFailures(disturbed) : Press(form, command, run);
          },
          [this, name, run](std::optional<QByteArray> answer) {
            if (!answer) lines_[name] << run + " !crashed or hangs";
            for (const QString& line : QString::fromUtf8(answer.value_or("")).split('\n', Qt::SkipEmptyParts))
              lines_[name] << run + ' ' + line;
          });
    }
  });
  copies.Finish();
}

EffectsOfCommands EffectsWalk::Of(const Program& program) {
  lines_.clear();
  session_->Doing(program.Name);
  TForm& form = session_->Open(program.Window);
  alarm(0);  // each copy has a patience of its own
  form.Widget()->setUpdatesEnabled(false);
  auto& main = dynamic_cast<MainWindow&>(form);
  for (const auto& [run, condition] : { std::pair("one", program.One), std::pair("list", program.Mixed) }) {
    if (walk_ != Walk::Effects && condition == program.One) continue;
    List(main, condition, QString(program.One).section(" = ", 1));
    if (main.List()->Empty()) throw Error(program.Name + QString(": nobody in the list where ") + condition);
    atFirst_ = std::make_unique<DatabaseMoment>(MainSession().DatabaseFile());
    contradicted_ = Contradictions(MainSession().Database());
    Commands(form, run);
  }
  EffectsOfCommands effects;
  for (auto command = lines_.begin(); command != lines_.end(); ++command)
    effects[command.key()] = { captions_[command.key()], *command };
  return effects;
}

int CompareEffects(const QStringList& arguments) {
  const QDir folder(QDir::currentPath() + "/tests/workshop/effects");  // a login changes the current one
  QStringList commands = arguments, programs;
  const bool accept = TakeFlag(commands, "--accept"), talk = TakeFlag(commands, "--talk");
  const bool reader = TakeFlag(commands, "--reader"), again = TakeFlag(commands, "--again");
  const bool failing = TakeFlag(commands, "--failing"), clerks = TakeFlag(commands, "--clerks");
  const QString typed = TakeOption(commands, "--type");
  const Walk kind = reader    ? Walk::Reader
                    : again   ? Walk::Again
                    : failing ? Walk::Failing
                    : clerks  ? Walk::Clerks
                              : Walk::Effects;
  for (const Program& program : kPrograms) {
    if (TakeFlag(commands, program.Name)) programs << program.Name;
  }
  EffectsWalk walk(kind, commands, talk || !commands.isEmpty(), typed);
  int faults = 0;
  for (const Program& program : kPrograms) {
    if (!programs.isEmpty() && !programs.contains(program.Name)) continue;
    const EffectsOfCommands found = walk.Of(program);
    if (kind != Walk::Effects) {
      std::printf("%s", TextOf(found).constData());
      faults += !found.isEmpty() && kind != Walk::Again;
    } else {
      faults += DiffersFromAccepted({ .File = folder.filePath(program.Name + QString(".txt")),
                                      .Found = found,
                                      .Only = commands,
                                      .Accept = accept });
    }
  }
  if (faults && !accept && kind == Walk::Effects)
    std::printf("If this is what the commands should do, renew the files: ./dev effects %s--accept\n",
                commands.isEmpty() ? "" : "PROGRAM COMMAND... ");
  return faults && !accept;
}
