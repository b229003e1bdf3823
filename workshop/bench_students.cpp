// Measures the student program on demonstration data with 100 000 studies: its start, the way from study to study, and
// a new academic year by the window's own commands.
#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "database/demo/demo_database.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "workshop/bench.h"
#include "workshop/demo_session.h"

constexpr int kStudies = BenchRows / 10;

// The user's own faculty: other studies are out of his reach.
static const QString kListed = "SFAK = '90010' and SIDENT <= :LAST";

// Every run takes the same studies back to the present year first.
static void ListStudies(const QVariantMap& last) {
  Change(R"(
    update STUDIUM set SSKR = (select PAAKTSKR from PARAMS where PATAG = SFAK), SSTAV = 'S', SROC = '1', SNSTAV = null,
           SDSTUPR = trunc(sysdate) - 30, SDSTAV = trunc(sysdate) - 30, SDZAPIS = trunc(sysdate) - 30
     where )" +
             kListed,
         last);
  Query& list = FStudent->QStudVyber;
  static const QString columns = list.SqlText().left(list.SqlText().lastIndexOf("from STUD", -1, Qt::CaseInsensitive));
  list.Close();
  list.SetSql(columns + "from STUD where " + kListed, last);
  list.Open();
}

static void ShowStudents() {
  static const QTemporaryDir folder;
  const QString file = folder.filePath("year.db");
  if (MainSession().Server == file) return;
  MakeDemoDatabase(file, { .Studies = BenchRows });
  MainSession().Server = file;
  MainSession().AttachForTests(Connection::Open(file), "REFERENT");
  static const DemoSession referent;
  Picture::All().at("FStudent")({})->Show();
}

static void NewYear(int count) {
  ShowStudents();
  const QVariantMap last{ { "LAST", Value(R"(
    select max(SIDENT) from (select SIDENT from STUDIUM where SFAK = '90010' order by SIDENT) where rownum <= :COUNT)",
                                          { { "COUNT", count } }) } };
  ListStudies(last);
  const auto restore = qScopeGuard([message = AtMessage] { AtMessage = message; });
  AtMessage = [](TForm& message, const QString&) { message.ModalResult = mrOk; };
  Fire(FStudent->MHromPriprava.OnClick, nullptr);
  TForm& preparation = *FindForm("FPripr2");
  for (const char* pause : { "ChB1", "ChBNelze" })
    static_cast<TCheckBox*>(preparation.FindComponent(pause))->SetChecked(false);
  static_cast<TButton*>(preparation.FindComponent("BPracuj"))->Click();
  preparation.Close();
  Fire(FStudent->MHromPostup.OnClick, nullptr);
  const QVariant advanced = Value("select count(*) from STUDIUM where SDSTAV > sysdate and " + kListed, last);
  if (advanced.toInt() < count) throw Error("only " + advanced.toString() + " studies have advanced");
}

// With the time in which a user types his name, and with the way out.
static void StartToList() {
  static const QTemporaryDir data;
  const QTemporaryDir user;  // a new one each time: the login remembers who was there
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("VANTERO_DATA", data.path());
  for (const char* place : { "VANTERO_SETTINGS", "HOME", "XDG_RUNTIME_DIR" }) environment.insert(place, user.path());
  environment.insert("QT_QPA_GENERIC_PLUGINS", "first_steps");
  environment.insert("FIRST_STEPS", "REFERENT/referent");
  const auto run = [&](const QString& name, const QStringList& arguments) {
    QProcess process;
    process.setProcessEnvironment(environment);
    process.start(QCoreApplication::applicationDirPath() + '/' + name, arguments);
    if (!process.waitForFinished(600'000) || process.exitCode() != 0) throw Error(name + " has failed");
    return process.readAllStandardOutput();
  };
  static const QByteArray made = run("workshop", { "demo", "--studies", QString::number(BenchRows) });
  if (run("korvel", { "STUD" }).isEmpty()) throw Error("no list was seen");
}

static const Bench start("from the start of the program to the list", Within{ 4'000 }, StartToList);

// On each tab in turn, fifteen in all.
static const Bench nextStudies("show fifteen studies one after another", Within{ 15 * 50 }, [] {
  ShowStudents();
  for (TTabSheet* tab : FStudent->SNotes.Pages()) {
    if (!tab->TabVisible()) continue;
    FStudent->NastavActivePage(*tab);
    FStudent->QStudVyber.Next();
    ProcessMessages();
  }
});

static const Bench year("new academic year for 10 000 studies", Within{ 30'000 }, [] { NewYear(kStudies); });
