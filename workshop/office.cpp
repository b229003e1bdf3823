// Random office work through the real windows. After each step the rules of src/database/consistency.sql hold, and the
// record that was worked on can be saved without a change. Prints the shortest sequence that breaks one.
//   office [--seed N] [--steps M] [--minutes T]     with minutes it goes on with further seeds
//   office --works TEXT [...]                  only works whose description matches, "fee|payment|scholarship"
//   office --clerks K [...]                         K clerks at the same moment with the same persons, on a server
#include <QDeadlineTimer>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include <unistd.h>

#include <numeric>

#include "common/sql/statements.h"
#include "database/consistency.h"
#include "database/demo/demo_database.h"
#include "database/demo/tools.h"
#include "database/server/server_database.h"
#include "domain/filters/filter_slots.h"
#include "platform/data/session.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/sql/server/server_link.h"
#include "platform/ui/widget_support.h"
#include "programs/appeals/appeals_window.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/student/window/main_window.h"
#include "shell/main_window.h"
#include "shell/session_state.h"
#include "workshop/changed_rows.h"
#include "workshop/demo_session.h"
#include "workshop/office_hand.h"
#include "workshop/office_works.h"
#include "workshop/private_server.h"
#include "workshop/side_by_side.h"
#include "workshop/tools.h"

namespace {

// Plays sequences of random works and looks after each step whether the data still obey the rules.
// OfficePlayer makes one demonstration database and one session, then starts a process for each
// sequence; in it OfficeDays plays the steps on a copy of the file and answers with the fault,
// while its log carries the story back. A new fault is replayed with fewer and fewer steps until
// none can be left out. With clerks, several processes share one server database, and only what
// they break together, but not in turn, counts.
constexpr int kPatience = 180;  // seconds for one sequence
const QDateTime kFirstDay(QDate(2026, 12, 21), QTime(9, 0));
// Three steps make a day: steps 0 to 2 fall on 21 December, and step 47, the last of the usual 48,
// on 5 January. So a sequence of the usual length crosses the turn of the year.
QDateTime DayOf(int step) { return kFirstDay.addDays(step / 3); }

// What the programs ask when they doubt an entry; an office does not insist.
const QString kDoubts = "neodpovídá|Opravdu chcete (zadat|nastavit|změnit)|v pořádku|Má se výsledek změnit|POZOR";

// Matched against the description of a work. An empty pattern matches every text.
QRegularExpression PlayedWorks;  // by what they do; empty = all

struct Sequence {
  quint64 Seed = 0;
  std::vector<int> Steps = {};  // by number: each has its own luck, so that the others can be left out
};

// What a sequence came to. Fault: a rule, or why a record cannot be saved; empty = everything is sound.
struct Story {
  QString Fault = {};
  // The log split at its line ends; as each line is closed by one, the last entry is empty.
  QStringList Lines = {};
};

// One sequence, in a process of its own.
class OfficeDays {
 public:
  // Works on a copy of the file, or with others in the database of a server: then whoever lets them work asks the
  // rules when all have stopped. Goes on after the faults that are known already.
  OfficeDays(DemoSession& session, const QString& place, const QString& log, quint64 seed, const QSet<QString>& known,
             int clerk = 0);
  QString Play(const std::vector<int>& steps);                   // the fault
  QString SaveAll(const char* window, const QStringList& keys);  // without a change; the last fault

 private:
  void Step(int number);
  void DoWork(const OfficeWork& work, Dice& luck);
  void Show(const char* window, const QString& condition);
  QString Chosen(QString text, Dice& luck) const;
  QString KeyOf(const OfficeWork& work, Dice& luck) const;
  void Tell(const QString& line);    // also to the log, which stays when the program crashes
  QStringList Contradicted() const;  // by rules that are not known to be broken
  QString Contradiction();
  QString SaveUnchanged();
  void Visit();  // notes whether the record in front can be saved as it is
  QStringList Keys(const QString& window) const;

  DemoSession& session_;
  // Stands before hand_, which takes its path in the constructor.
  const QTemporaryDir folder_;
  OfficeHand hand_;
  QFile log_;
  const quint64 seed_;
  const int clerk_;  // each has her own luck with the same persons
  const bool hasColleagues_;
  const QSet<QString> known_;
  // persons_ stay the same for the whole sequence; before_ holds the contradictions that the last
  // look found, each as "rule: row".
  QStringList persons_, before_;
  TForm* form_ = nullptr;
  MainWindow* main_ = nullptr;
  // The record that the current step works on. Together with the name of the form it makes the
  // entries of visited_ and locked_.
  QString key_;
  QSet<QString> visited_, locked_;  // records; locked: lack something that only the next edit brings
  // The first trouble of a step, which a failed statement may set at any moment through OnError.
  // Play clears it if it is known.
  QString fault_;
};

// The first field of each row as text; the other fields are not looked at.
QStringList Column(const QString& query) {
  QueryRows rows = Rows(query);
  QStringList texts;
  for (Dataset& row : rows) texts << row.Fields().front()->Text();
  return texts;
}

OfficeDays::OfficeDays(DemoSession& session, const QString& place, const QString& log, quint64 seed,
                       const QSet<QString>& known, int clerk)
    : session_(session),
      hand_(folder_.path()),
      log_(log),
      seed_(seed),
      clerk_(clerk),
      hasColleagues_(IsServerAddress(place)),
      known_(known) {
  // Opened before anything is told. Opening for writing also empties the log that an earlier
  // sequence left under the same name.
  if (!log_.open(QIODevice::WriteOnly)) throw Error(log + ": " + log_.errorString());
  const QString own = hasColleagues_ ? place : folder_.filePath("office.db"), user = MainSession().User;
  if (!hasColleagues_ && !QFile::copy(place, own)) throw Error(place + " cannot be copied");
  // The connection of the process before belongs to it.
  MainSession().AttachForTests(Connection::Open(own, { .Durable = false }), user).release();
  MainSession().Server = own;
  // A statement that fails is a fault even if the window hides it. Only a locked database is none,
  // and the first failure is kept, since others may just follow from it.
  MainSession().OnError = [this](const DbError& error) {
    if (fault_.isEmpty() && error.Kind != DbErrorKind::Locked)
      fault_ = "statement: " + error.Text + " in: " + error.Sql.simplified().left(300);
  };
  // Errors join what the windows say, so they appear in the log and in the reason why a record
  // cannot be saved.
  ReportError = [this](const std::exception& error) { hand_.Said << error.what(); };
  // Files that the programs write go to the folder of this sequence, so that processes side by
  // side do not overwrite each other's.
  WorkDir = DocumentsDir = folder_.path() + '/';

  hand_.Doubts.setPattern(kDoubts);

  // A handful of persons, so that the steps meet; several clerks need fewer.
  Dice luck(seed_);
  // Draws up to count persons from a query, but one if there are colleagues: the nine calls make
  // 15 draws alone and 9 at a server. The dice start from the seed without the clerk's number, so
  // that the clerks draw alike. The same person may come twice, which does no harm in the "in
  // (...)" of Keys.
  const auto choose = [&](const QString& query, int count) {
    const QStringList all = Column(query);
    for (int i = 0; i < (hasColleagues_ ? 1 : count); ++i) persons_ << luck.Of(all);
  };
  choose("select SOIDENT from STUDIUM where SFAK = '90010' and SSTAV in ('S', 'O', 'D') order by SIDENT", 3);
  choose(
      "select SOIDENT from STUDIUM where SFAK = '90010' and SSTAV = 'S'"
      " and SIDENT in (select PIDENT from POPLATKY where STAV = 'S') order by SIDENT",
      2);
  choose("select SOIDENT from STUDIUM where SFAK = '90010' and SSTAV not in ('S', 'O', 'D') order by SIDENT", 1);
  choose("select UOIDENT from PRIHLASKA where UFAK = '90010' and nvl(USPIS, 'O') = 'O' order by UIDENT", 3);
  choose("select UOIDENT from PRIHLASKA where UFAK = '90010' and UPREZKUM = 'A' order by UIDENT", 1);
  choose("select UOIDENT from PRIHLASKA join UPREZKUM on UPUIDENT = UIDENT where USPIS = 'R' order by UIDENT", 2);
  choose("select SOIDENT from STUDIUM where SIDENT = 9022", 1);  // may graduate
  choose("select SOIDENT from STUDIUM where SFAK = '90010' and SDRUH = 'D' and SSTAV = 'S' order by SIDENT", 1);
  choose(
      "select SOIDENT from STUDIUM join DIPL on DIDENT = SIDENT where SFAK = '90010' and SSTAV = 'S' order by SIDENT",
      1);
  // What the demonstration data break already is not laid to the first step.
  before_ = Contradicted();
}

void OfficeDays::Tell(const QString& line) {
  log_.write(line.toUtf8() + '\n');
  // Without this the last lines would stay in the buffer of a process that crashes, and they are
  // the ones that tell why.
  log_.flush();
}

// Asked anew at each work, as works may add records or take them away. The order is fixed, for the
// dice choose by position and the same seed must find the same record.
QStringList OfficeDays::Keys(const QString& window) const {
  const QString persons = persons_.join(", ");
  if (window == "FStudent")
    return Column("select SIDENT from STUDIUM where SFAK = '90010' and SOIDENT in (" + persons + ") order by SIDENT");
  return Column("select UIDENT from PRIHLASKA where " +
                QString(window == "FOdvolani" ? "UPREZKUMPREDAN = 'A'" : "UFAK = '90010'") + " and UOIDENT in (" +
                persons + ") order by UIDENT");
}

// As if this program was started now: one process is never two of them at the offices.
static void EndOtherPrograms(const QString& window) {
  // The global pointer is null before the destructor runs, so nothing finds a half-destroyed
  // window through it. Deleting null does nothing.
  if (window != "FStudent") delete std::exchange(FStudent, nullptr);
  if (window != "FUchazec") delete std::exchange(FUchazec, nullptr);
  if (window != "FOdvolani") delete std::exchange(FOdvolani, nullptr);
}

void OfficeDays::Show(const char* window, const QString& condition) {
  EndOtherPrograms(window);
  form_ = &session_.Open(window);
  main_ = dynamic_cast<MainWindow*>(form_);
  // Set again after the window has been opened, so that errors go to hand_ whatever was in place
  // before.
  ReportError = [this](const std::exception& error) { hand_.Said << error.what(); };
  // The list is narrowed by the program's own filter. It is marked as changed before the list is
  // refreshed, and what the filter held is replaced.
  FilTrid& filter = CurrentFilters[CurrentAgendaTable];
  filter.AktualniSQLFiltr = QStringList(condition);
  filter.Zmeneno = true;
  main_->RefreshList("0");
  main_->ShowListTab();
  Settle();
}

// Replaces each {a|b|c} by one of its options. The pattern allows no brace inside, so the
// innermost group goes first: "{x|{day|later}}" may become "{x|day's date}" and then "x". Of the
// options, "day", "later" and "number" stand for a random value, counted from the Clock of the
// step. Each round takes away one pair of braces, so the loop ends.
QString OfficeDays::Chosen(QString text, Dice& luck) const {
  static const QRegularExpression choice(R"(\{([^{}]*)\})");
  for (QRegularExpressionMatch found = choice.match(text); found.hasMatch(); found = choice.match(text)) {
    const QStringList options = found.captured(1).split('|');
    QString one = luck.Of(options);
    const QDate today = Clock().date();
    if (one == "day") one = today.addDays(luck.Between(-60, 30)).toString("d.M.yyyy");
    if (one == "later") one = today.addDays(luck.Between(31, 400)).toString("d.M.yyyy");
    if (one == "number") one = QString::number(luck.Below(1000));
    text.replace(found.capturedStart(), found.capturedLength(), one);
  }
  return text;
}

// Does one work on a random record of the persons. A work without a window is a statement run
// directly, with the key as KEY; any other opens its window, fills in the entries and presses the
// command. It returns early, without a fault, if there is no record, if the list stays empty or if
// the command is out of view.
void OfficeDays::DoWork(const OfficeWork& work, Dice& luck) {
  const QString window = *work.Window ? work.Window : "FStudent";
  const QStringList keys = Keys(window);
  if (keys.isEmpty()) return;
  key_ = luck.Of(keys);
  const QString column = window == "FStudent" ? "SIDENT" : "UIDENT", entries = Chosen(work.Entries, luck);
  const QString day = Clock().toString("d.M.yyyy");
  if (!*work.Window) {
    // The log shows only the end of a statement, after its last " values ", where the chosen
    // values stand.
    Tell(day + "  " + work.What + ' ' + key_ + "   " + entries.simplified().section(" values ", -1).right(90));
    Change(entries, { { "KEY", key_ } });
    return;
  }
  Show(work.Window, work.All ? column + " in (" + keys.join(", ") + ')' : column + " = " + key_);
  Tell(QString("%1  %2 %3: %4   %5")
           .arg(day, window, work.All ? keys.join('+') : key_, work.What, QString(entries).replace('\n', " / ")));
  if (main_->List()->Empty()) return Tell("            (not listed)");
  // Must come before the command is pressed: it finds out what was wrong with the record already.
  Visit();
  hand_.Entries.clear();
  QString first;
  for (const QString& line : entries.split('\n', Qt::SkipEmptyParts)) {
    // Only the first ": " divides, so "Note: a: b" enters "a: b" at "Note". The name "before" is
    // no field: its text is typed into the main window before the command runs.
    const QString name = line.section(": ", 0, 0), typed = line.section(": ", 1);
    if (name == "before") {
      first = typed;
    } else {
      hand_.Entries[name] = typed;
    }
  }
  Fire([&](TComponent*) { hand_.Type(*form_, first); }, form_);
  const QString command = work.Command;
  // "Form.Component" names a command in another window; without a dot it belongs to the main
  // window.
  TForm* holder = command.contains('.') ? FindForm(command.section('.', 0, 0)) : form_;
  TComponent* component = holder ? holder->FindComponent(command.section('.', -1)) : nullptr;
  if (!component) throw Error(window + " has no " + command);
  // Only a control must be in view to be pressed; other components run without this test.
  if (auto* control = dynamic_cast<TControl*>(component); control && !IsInView(*control)) {
    Tell("            (cannot be pressed)");
    return;
  }
  hand_.Run(*form_, *component);
}

// On the first visit to a record it is saved as it is. If that fails, it goes to locked_, and
// later failures are not blamed on the works. The contradictions are noted anew afterwards, so
// that what this save changed is not laid to the work either.
void OfficeDays::Visit() {
  const QString record = form_->Name + key_;
  if (visited_.contains(record)) return;
  visited_ << record;
  if (!SaveUnchanged().isEmpty()) locked_ << record;
  hand_.Said.clear();
  before_ = Contradicted();
}

QStringList OfficeDays::Contradicted() const {
  // With colleagues at work a rule may be broken for a moment only. PlayAtServer asks the rules
  // when all have stopped.
  if (hasColleagues_) return {};
  QStringList all;
  for (const ConsistencyRule& rule : ConsistencyRules()) {
    if (known_.contains(rule.Name)) continue;
    for (const QString& row : Contradictions(MainSession().Database(), rule)) all << rule.Name + ": " + row;
  }
  return all;
}

// The first rule that is broken now and was not before.
QString OfficeDays::Contradiction() {
  const QStringList now = Contradicted();
  // Whole rows are compared, not only names: if "R: 1" was there and "R: 2" is new, R counts as
  // broken again. All new rows go to the log, but only the name of the first rule is returned, so
  // that the fault reads the same whatever record shows it.
  const QSet<QString> known(before_.begin(), before_.end());
  QString rule;
  for (const QString& row : now) {
    const QString broken = row.section(':', 0, 0);
    if (known.contains(row)) continue;
    if (rule.isEmpty()) rule = broken;
    Tell("    breaks " + row);
  }
  // From now on these rows are old. One that is mended and comes back later counts as new.
  before_ = now;
  return rule;
}

// Opens the current record for editing and presses the main button without typing anything. If the
// window is still editing afterwards, the save was refused, and what was said meanwhile is the
// reason. Empty means that it was saved, that there was nothing to edit, or that the record was
// locked before.
QString OfficeDays::SaveUnchanged() {
  if (!main_ || main_->List()->Empty()) return {};
  hand_.Said.clear();
  hand_.Doubts.setPattern({});
  // Puts the usual doubts back on each of the ways out below.
  const auto doubting = qScopeGuard([this] { hand_.Doubts.setPattern(kDoubts); });
  auto* edit = form_->FindComponent("MStEdit");
  main_->ShowListTab();
  Fire([&](TComponent*) { PressCommand(*edit); }, form_);
  ProcessMessages();
  // A record that does not open for editing cannot be tested, and this is no fault.
  if (!main_->Editing()) return {};
  Fire(
      [&](TComponent*) {
        if (TButton* save = MainButton(*form_)) save->Click();
      },
      form_);
  ProcessMessages();
  const QString record = form_->Name + key_;
  if (!main_->Editing()) {
    // Once it could be saved, a later refusal is a fault again.
    locked_.remove(record);
    return {};
  }
  const QString why = hand_.Said.join(" / ");
  // The edit must be left in any case, or the next step would start in it.
  if (TButton* cancel = CancelButton(*form_)) cancel->Click();
  ProcessMessages();
  if (locked_.contains(record)) return {};
  Tell("    cannot be saved without a change: " + why);
  static const QRegularExpression digits("[0-9]+");
  // Numbers go, so that the same refusal reads alike for other records: "Rok 2026: chybí 3"
  // becomes "Rok , chybí". Colons go as well, because PlayTogether takes what stands before the
  // first one as the name of the rule.
  return form_->Name + " locked, " + QString(why).remove(digits).replace(':', ',').left(100).trimmed();
}

void OfficeDays::Step(int number) {
  // Each step has dice of its own, made from seed, number and clerk, so leaving out a step does
  // not change the throws of the others. Seed 5, step 3 and clerk 1 give 5000015 + 3 + 7919 =
  // 5007937. The factor keeps the clerks apart as long as a sequence has fewer than 7919 steps.
  Dice luck(seed_ * 1'000'003 + quint64(number + 7919 * clerk_));
  const QDateTime now = DayOf(number);
  Clock = [now] { return now; };
  // Programs are changed seldom, for that takes a while.
  const QString program =
      QStringList{ "FStudent", "FStudent", "FUchazec", "FStudent", "FOdvolani", "FUchazec" }[number / 8 % 6];
  // The program changes after eight steps at the earliest, and the usual 48 steps go through the
  // list once: 0 to 15 FStudent, 16 to 23 FUchazec, 24 to 31 FStudent, 32 to 39 FOdvolani, 40 to
  // 47 FUchazec.
  std::vector<const OfficeWork*> works;
  for (const OfficeWork& work : OfficeWorks()) {
    const bool ofProgram = program == work.Window || (!*work.Window && program == "FStudent");
    if (ofProgram && PlayedWorks.match(work.What).hasMatch()) works.push_back(&work);
  }
  if (works.empty()) return;
  // The choice depends on how many works match, so a seed is repeated only with the same --works.
  const OfficeWork& work = *luck.Of(works);
  hand_.Said.clear();
  DoWork(work, luck);
  // Left open, it would swallow the steps that follow.
  if (MainSession().InTransaction()) {
    MainSession().Rollback();
    fault_ = "transaction left open";
  }
  if (!hand_.Said.isEmpty()) Tell("            " + hand_.Said.join(" / ").left(600));
  if (fault_.isEmpty()) fault_ = Contradiction();
  if (hasColleagues_) return;
  if (fault_.isEmpty() && *work.Window) fault_ = SaveUnchanged();
  // The save without a change may itself break a rule, so they are asked a second time.
  if (fault_.isEmpty()) fault_ = Contradiction();
}

QString OfficeDays::Play(const std::vector<int>& steps) {
  for (const int number : steps) {
    Step(number);
    // Goes on after a known fault, or it would hide the new ones behind it.
    if (known_.contains(fault_)) fault_.clear();
    if (!fault_.isEmpty()) break;
  }
  return fault_;
}

// Opens the window with a whole share of keys and saves one record after the other. The state of
// the database is taken before the window opens, and at the end each changed row is a fault unless
// only its stamps differ.
QString OfficeDays::SaveAll(const char* window, const QStringList& keys) {
  const DatabaseMoment before(MainSession().DatabaseFile());
  Show(window, QString(*window == 'F' && window[1] == 'S' ? "SIDENT" : "UIDENT") + " in (" + keys.join(", ") + ')');
  for (const QString& key : keys) {
    if (!main_->LocateRecord(key)) continue;
    key_ = key;
    const QString fault = SaveUnchanged();
    if (!fault.isEmpty()) Tell("  " + form_->Name + ' ' + key + ": " + std::exchange(fault_, fault));
  }
  for (const ChangedRow& row : before.Changes()) {
    if (std::ranges::all_of(row.Columns(), IsStamp)) continue;
    Tell("  changed: " + row.Text());
    fault_ = "a save without a change changes something";
  }
  return fault_;
}

class OfficePlayer {
 public:
  OfficePlayer();
  std::vector<Story> Play(const std::vector<Sequence>& sequences);  // side by side
  Story Shortest(Sequence sequence, Story story);
  int SaveAll();        // records that cannot be saved as they are, or change by it
  QSet<QString> Known;  // faults that have been told

  void MakeServer();
  // What the clerks break at the same moment and not one after the other. Each has a story.
  QStringList PlayTogether(const Sequence& sequence, std::vector<Story>& stories);

 private:
  const QTemporaryDir folder_;
  const QString file_ = folder_.filePath("demo.db");
  std::unique_ptr<DemoSession> session_;

  QStringList PlayAtServer(const Sequence& sequence, std::vector<Story>& stories, bool together);
  std::unique_ptr<PrivateServer> server_;
};

// The clock is set first, so that the demonstration data are made for the day on which the
// sequences begin. The session and its first window are opened once here, and the processes of the
// sequences start from them.
OfficePlayer::OfficePlayer() {
  Clock = [] { return kFirstDay; };
  MakeDemoDatabase(file_, { .DifficultOffice = true });
  session_ = std::make_unique<DemoSession>(file_);
  session_->Open("FStudent").Widget()->setUpdatesEnabled(false);
  alarm(0);  // the session's; each copy has its own
}

std::vector<Story> OfficePlayer::Play(const std::vector<Sequence>& sequences) {
  // Has its full size from the start: the answers may come in any order, and each is put at its
  // own index.
  std::vector<Story> stories(sequences.size());
  const auto log = [this](size_t i) { return folder_.filePath(QString::number(i)); };
  SideBySide copies(kPatience);
  for (size_t i = 0; i < sequences.size(); ++i) {
    copies.Start(
        [&, i] {
          OfficeDays days(*session_, file_, log(i), sequences[i].Seed, Known);
          return days.Play(sequences[i].Steps).toUtf8();
        },
        [&, i](std::optional<QByteArray> answer) {
          const QByteArray lines = LoadFile(log(i));
          // No answer at all means that the process died or ran out of time; an empty one means
          // that all is sound.
          stories[i] = { QString::fromUtf8(answer.value_or("crashes or hangs")), QString::fromUtf8(lines).split('\n') };
        });
  }
  // The callbacks write to stories, so it must not be returned before they have all run.
  copies.Finish();
  return stories;
}

// Leaves out halves, quarters and at last single steps, as long as the fault stays the same.
Story OfficePlayer::Shortest(Sequence sequence, Story story) {
  std::vector<int>& steps = sequence.Steps;
  // With 48 steps the first round plays two sequences of 24. If one shows the same fault, it
  // becomes the sequence and the search goes on with parts of 12; if none does, the parts are
  // halved, rounded up, down to 1. A part of 1 is tried again after each success, so at the end no
  // single step could be left out.
  for (size_t part = (steps.size() + 1) / 2; part > 0;) {
    std::vector<Sequence> shorter;
    for (size_t from = 0; from < steps.size(); from += part) {
      shorter.push_back(sequence);
      const auto begin = shorter.back().Steps.begin();
      shorter.back().Steps.erase(begin + qsizetype(from), begin + qsizetype(std::min(from + part, steps.size())));
    }
    const std::vector<Story> stories = Play(shorter);
    // Another fault does not count, or the search would slip from the fault it began with to a
    // different one.
    const auto same = std::ranges::find(stories, story.Fault, &Story::Fault);
    if (same != stories.end()) {
      steps = shorter[size_t(same - stories.begin())].Steps;
      story = *same;
      part = std::min(part, (steps.size() + 1) / 2);
    } else {
      part = part == 1 ? 0 : (part + 1) / 2;
    }
  }
  return story;
}

void OfficePlayer::MakeServer() {
  const QString folder = qEnvironmentVariable("VANTERO_TEST_SERVER");
  if (folder.isEmpty()) throw Error("run it by ./dev office --clerks");
  server_ = std::make_unique<PrivateServer>(folder + "/office");
  // Filled once; each run at the server then copies this database instead of the file.
  CopyToServer(file_, { server_->Address("model"), PrivateServer::Extension() });
}

QStringList OfficePlayer::PlayAtServer(const Sequence& sequence, std::vector<Story>& stories, bool together) {
  {
    // The link lives only in this block and is closed before the clerks start. FORCE also ends
    // connections that a clerk of the run before may have left, which would otherwise prevent the
    // drop.
    ServerLink server(server_->Address("postgres"));
    server.Script("DROP DATABASE IF EXISTS office WITH (FORCE)");
    server.Script("CREATE DATABASE office TEMPLATE model STRATEGY FILE_COPY");
  }
  const QString place = server_->Address("office");
  const auto log = [this](size_t clerk) { return folder_.filePath("clerk" + QString::number(clerk)); };
  SideBySide copies(3 * kPatience);
  for (size_t clerk = 0; clerk < stories.size(); ++clerk) {
    copies.Start(
        [&, clerk] {
          OfficeDays days(*session_, place, log(clerk), sequence.Seed, Known, int(clerk));
          return days.Play(sequence.Steps).toUtf8();
        },
        [&, clerk](std::optional<QByteArray> answer) {
          stories[clerk] = { QString::fromUtf8(answer.value_or("crashes or hangs")),
                             QString::fromUtf8(LoadFile(log(clerk))).split('\n') };
        });
    // Waiting after each start makes the clerks play in turn: the second begins when the first has
    // done all its steps.
    if (!together) copies.Finish();
  }
  copies.Finish();
  // The rules are asked as on the day of the last step, since the Clock of this process does not
  // move with the clerks. The sequence needs at least one step.
  const QDateTime end = DayOf(sequence.Steps.back());
  const QScopedValueRollback<std::function<QDateTime()>> clock(Clock, [end] { return end; });
  QStringList faults = Contradictions(*Connection::Open(place, { .ReadOnly = true }));
  for (const Story& story : stories) {
    if (!story.Fault.isEmpty()) faults << story.Fault;
  }
  return faults;
}

// Plays the sequence together and, if something breaks, once more in turn from a fresh database. A
// rule that breaks in turn as well has nothing to do with the same moment: with "A: 1" and "B: 2"
// together and "A: 7" in turn, "B: 2" remains. The stories are those of the first run.
QStringList OfficePlayer::PlayTogether(const Sequence& sequence, std::vector<Story>& stories) {
  QStringList faults = PlayAtServer(sequence, stories, true);
  if (faults.isEmpty()) return {};
  std::vector<Story> inTurn(stories.size());
  for (const QString& also : PlayAtServer(sequence, inTurn, false)) {
    const QString rule = also.section(':', 0, 0);
    faults.removeIf([&](const QString& fault) { return fault.section(':', 0, 0) == rule; });
  }
  return faults;
}

int OfficePlayer::SaveAll() {
  // Records for one process: 100 keys make shares of 40, 40 and 20. A share counts as one fault,
  // however many of its records fail.
  constexpr qsizetype kShare = 40;
  const struct {
    const char *Window, *Keys;
  } lists[] = {
    { "FStudent", "select SIDENT from STUDIUM where SFAK = '90010' order by SIDENT" },
    { "FUchazec", "select UIDENT from PRIHLASKA where UFAK = '90010' order by UIDENT" },
    { "FOdvolani", "select UPUIDENT from UPREZKUM where UPDPRIJETIVESK is not null order by UPUIDENT" },
  };
  int faults = 0;
  SideBySide copies(kPatience);
  for (const auto& list : lists) {
    const QStringList keys = Column(list.Keys);
    for (qsizetype from = 0; from < keys.size(); from += kShare) {
      const QString log = folder_.filePath(QString(list.Window) + QString::number(from));
      copies.Start(
          [this, &list, log, keys, from] {
            OfficeDays days(*session_, file_, log, 0, {});
            return days.SaveAll(list.Window, keys.mid(from, kShare)).toUtf8();
          },
          [&faults, log](std::optional<QByteArray> answer) {
            if (answer == QByteArray()) return;
            ++faults;
            std::printf("%s\n%s\n", answer.value_or("crashes or hangs").constData(), LoadFile(log).constData());
          });
    }
  }
  copies.Finish();
  return faults;
}

}  // namespace

static int PlayClerks(OfficePlayer& player, Sequence sequence, size_t clerks, const QDeadlineTimer& end, bool talk) {
  player.MakeServer();
  int played = 0, faults = 0;
  do {
    std::vector<Story> stories(clerks);
    const QStringList broken = player.PlayTogether(sequence, stories);
    ++played;
    faults += !broken.isEmpty();
    // The seed moves on here, so that the next round plays a different sequence.
    std::printf("seed %llu: %s\n", (unsigned long long)sequence.Seed++, qUtf8Printable(broken.join("; ")));
    for (size_t clerk = 0; clerk < clerks && (talk || !broken.isEmpty()); ++clerk)
      std::printf("  clerk %zu\n  %s\n", clerk + 1, qUtf8Printable(stories[clerk].Lines.join("\n  ")));
    std::fflush(stdout);
  } while (!end.hasExpired());
  std::fprintf(stderr, "%d sequences of %d steps by %zu clerks, %d faults.\n", played, int(sequence.Steps.size()),
               clerks, faults);
  return faults > 0;
}

int PlayOffice(const QStringList& given) {
  QStringList arguments = given;
  const bool talk = TakeFlag(arguments, "--talk");        // tells also what went well
  const bool records = TakeFlag(arguments, "--records");  // only saves each record of the demonstration as it is
  const bool strict = TakeFlag(arguments, "--strict");    // also what is known to be still broken
  const QString seedGiven = TakeOption(arguments, "--seed"), steps = TakeOption(arguments, "--steps"),
                times = TakeOption(arguments, "--times"), minutes = TakeOption(arguments, "--minutes"),
                clerks = TakeOption(arguments, "--clerks");
  PlayedWorks.setPattern(TakeOption(arguments, "--works"));
  if (!arguments.isEmpty())
    throw Error(
        "./dev office [--seed N] [--times K | --minutes T] [--steps M] [--strict] [--talk] [--works TEXT] [--clerks K] | --records");
  quint64 seed = seedGiven.isEmpty() ? QRandomGenerator::global()->bounded(1'000'000) : seedGiven.toULongLong();
  // Eight sequences at once if the seed is random or there are minutes to fill, but one for a
  // given seed, which is meant to repeat a single sequence. --times overrides both.
  const int atOnce = !times.isEmpty() ? times.toInt() : seedGiven.isEmpty() || !minutes.isEmpty() ? 8 : 1;
  std::vector<int> all(steps.isEmpty() ? 48 : steps.toUInt());
  std::iota(all.begin(), all.end(), 0);
  // Without --minutes this has expired at once, and the loops below, which test it at their end,
  // run a single time.
  const QDeadlineTimer end(minutes.toInt() * 60'000);
  OfficePlayer player;
  if (records) return player.SaveAll() > 0;
  const QList<QString> known = strict ? QList<QString>() : StillBroken().keys();
  player.Known = QSet<QString>(known.begin(), known.end());
  int played = 0, faults = 0;
  if (!clerks.isEmpty()) return PlayClerks(player, { seed, all }, clerks.toUInt(), end, talk);
  do {
    std::vector<Sequence> sequences;
    for (int i = 0; i < atOnce; ++i) sequences.push_back({ seed++, all });
    const std::vector<Story> stories = player.Play(sequences);
    for (size_t i = 0; i < stories.size(); ++i) {
      ++played;
      if (talk) std::printf("%s\n", qUtf8Printable(stories[i].Lines.join('\n')));
      // Known is looked at again here: two sequences of the same round may find the same fault,
      // and the first has just added it.
      if (stories[i].Fault.isEmpty() || player.Known.contains(stories[i].Fault)) continue;
      const Story shortest = player.Shortest(sequences[i], stories[i]);
      // Later rounds get the longer list, so their sequences go on past this fault.
      player.Known << shortest.Fault;
      ++faults;
      std::printf("seed %llu: %s\n", (unsigned long long)sequences[i].Seed, qUtf8Printable(shortest.Fault));
      for (const QString& line : shortest.Lines) std::printf("  %s\n", qUtf8Printable(line));
      std::fflush(stdout);
    }
  } while (!end.hasExpired());
  std::fprintf(stderr, "%d sequences of %d steps, %d faults.\n", played, int(all.size()), faults);
  return faults > 0;
}
