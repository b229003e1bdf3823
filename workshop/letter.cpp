// Makes letters on the demonstration data. Without arguments it lists them.
//   letter CODE FILE.pdf [KEY] [--english] [--long] [--signed]     FILE.docx is the export for the word processor
//   letter --all FOLDER [CODE...]     each in Czech and English, and again with a long name and a foreign address
//   letter --lacking [CODE...]        each for people who lack one value after another: it must be whole or refused
#include <QDir>

#include "common/sql/statements.h"
#include "domain/letters/engine/letter_lines.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/engine/letter_wording.h"
#include "platform/printing/printer.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "tests/letter_holes.h"
#include "workshop/demo_session.h"
#include "workshop/tools.h"

namespace {
// Makes sample letters into files, or tries them with data missing. MakeLetters turns the
// arguments into orders, or hands over to TryLacking, which repeats each letter with one value
// after another taken away. Both ways end in Make, which prepares the record inside a transaction,
// draws, and rolls everything back. TryWithout listens through the global hooks OnLetterText and
// OnLetterValue, and Make looks at the first of them to know that no file is wanted. Faults gather
// in the DemoSession and decide the exit code.
struct Order {
  // With an empty Key, Make chooses the record itself.
  QString Name = {}, Path = {}, Key = {};
  bool English = false, Long = false, Signed = false;
  QString Change = {};  // a statement on the person :ID
};

// Names that come from the code lists, and words that a rule chooses.
const QString kAlwaysThere =
    " faculty faculty2 faculty3 faculty4 faculty6 faculty7 university university2 university3 university4 university6 university7 school2 schoolC school short schoolName type type2 typeNeuter form form3 form6 form7 kind programmeWord programmeWord6 fieldWord fieldWord6 programme year firstYear secondYear callYear studyYear Dean dean dean2 da Head Officer officer Applicant Applicant3 applicant applicant2 applicant3 his him a dear department department2 daysWord name surname fullName plainName appellant field study number copy owed debt fee currency exam2 exam3 exam6 exams subjects met czechName nextYear ";

// What a person may lack in the office's data.
const std::pair<const char*, const char*> kLacks[] = {
  { "address",
    "update OSOBA set OULICE = null, OCPORI = null, OBYT = null, OPSC = null, OMESTO = null, OSTAT = null, OULICEP = null, OCPORIP = null, OPSCP = null, OMESTOP = null, OSTATP = null where OIDENT = :ID" },
  { "postcode", "update OSOBA set OPSC = null, OPSCP = null where OIDENT = :ID" },
  { "birth number", "update OSOBA set ORODC = null where OIDENT = :ID" },
  { "date of birth", "update OSOBA set ORODC = null, ODATNAR = null where OIDENT = :ID" },
  { "citizenship", "update OSOBA set OOBC = null where OIDENT = :ID" },
  { "referent", "update PRIHLASKA set UREF = null where UOIDENT = :ID" },
  { "day of the application", "update PRIHLASKA set UDPRIHL = null where UOIDENT = :ID" },
  { "first day of the study", "update STUDIUM set SDSTUPR = null where SOIDENT = :ID" },
};
}  // namespace

// Must run inside the transaction of Make, whose rollback gives the person the old name and
// address back.
static void GiveLongNameAndForeignAddress(const QString& person) {
  Change(R"(
      update OSOBA
         set OJMENO = 'Maximiliána Alexandra Žofie', OPRIJMENI = 'Hohenberg-Schwarzwaldová Müllerová',
             OULICE = 'Bürgermeister-Wohlfarth-Straße', OCPORI = '128b', OBYT = 'c/o Familie Oberhuber', OPSC = '86343',
             OMESTO = 'Königsbrunn bei Augsburg', OSTAT = '276'
       where OIDENT = :ID)",
         { { "ID", person } });
}

// Sets global state for the program of the sample, finds a record, changes the data as ordered and
// draws. Failures leave as exceptions.
static void Make(const Order& order) {
  const auto& [setup, draw] = LetterSample::All().at(order.Name);
  // The prefix builds all column names: for 'S' the record comes from STUD by SIDENT and SFAK,
  // otherwise from NUCHA by UIDENT and UFAK.
  const QString agenda = setup.Program == 'S' ? "S" : "U";
  const QString table = setup.Program == 'S' ? "STUD" : "NUCHA";
  RunningProgram = setup.Program;
  CurrentRights.akOdvolani = 2;
  // The brackets keep an "or" in the condition from reaching past the test of the faculty.
  const QString condition = setup.Condition.isEmpty() ? "" : " and (" + setup.Condition + ")";
  // A given key wins; otherwise the lowest number in the current faculty that meets the condition.
  // If none does, min is null, the key is empty and the check below throws.
  const QString key =
      !order.Key.isEmpty()
          ? order.Key
          : Value("select min(" + agenda + "IDENT) from " + table + " where " + agenda + "FAK = :FACULTY" + condition,
                  { { "FACULTY", CurrentFaculty } })
                .toString();
  QueryRows record = Rows("select * from " + table + " where " + agenda + "IDENT = :ID", { { "ID", key } });
  if (record.Empty()) throw Error("the demonstration data have no record for it");

  MainSession().Begin();  // every sample begins with the same data
  // Set up right after Begin, so it runs on every way out, by return or exception, and only when
  // there is a transaction to roll back.
  const auto end = qScopeGuard([] {
    CloseLetterOutput();
    MainSession().Rollback();
  });
  // Statements are parted at each semicolon, so none may stand inside a quoted text. Empty parts,
  // as after a last semicolon, are skipped.
  for (const QString& statement : setup.Rows.split(';')) {
    if (!statement.trimmed().isEmpty())
      Change(statement, statement.contains(":ID") ? QVariantMap{ { "ID", key } } : QVariantMap());
  }
  const QString person = record[QString(agenda + "OIDENT")].Text();
  if (order.Long) GiveLongNameAndForeignAddress(person);
  // Here :ID is the person, while in the statements of the sample it is the study or application.
  if (!order.Change.isEmpty()) Change(order.Change, { { "ID", person } });
  // The record was read before the changes; without this the letter would show the old values.
  record.Refresh();

  // A file left from an earlier run would satisfy the check for existence at the end.
  QFile::remove(order.Path);
  const bool printed = setup.On == LetterSample::Surface::Printer;
  if (printed) {
    LetterPrinter().SetFile(order.Path);
  } else if (!CreateLetterPdf(
                 { .Target = order.Path.endsWith(".docx") ? LetterTarget::WordProcessor : LetterTarget::Pdf,
                   .Fine = setup.On == LetterSample::Surface::FinePdf,
                   .SignatureStamp = order.Signed,
                   .English = order.English,
                   .SignatureFile = "klic.pfx" })) {
    return;
  }
  // The code is the name up to the first hyphen: "ABC-2" gives "ABC".
  draw({ .Person = record,
         .Code = order.Name.section('-', 0, 0),
         .English = order.English,
         .ReferenceNumber = "UZ/PřF/104217/2026-3",
         .Signer = { .AdministeredBy = "Bc. Tomáš Referent" } });
  if (OnLetterText) return;  // only the words are wanted
  if (!printed) FinishLetterOutput(order.Path);
  if (!QFile::exists(order.Path)) throw Error("nothing was printed");
}

// Makes the letter without that value, and tells the holes. One that is refused must say why.
static void TryWithout(DemoSession& session, const Order& order, const QString& value, std::set<QString>* shown) {
  QString words;
  // Where a text must start to continue the last one. After a text 40 wide at (100, 50) that is
  // (140, 50): one starting there is joined without a blank, one at (140, 70) gets a blank before
  // it.
  QPoint behind;
  OnLetterText = [&](const QPoint& at, const QString& text) {
    words += (at == behind ? "" : " ") + text;  // a word in two styles is two texts
    behind = { at.x() + OutputCanvas().TextWidth(text), at.y() };
  };
  // The text comes by reference, so clearing it takes the value out of the letter itself.
  OnLetterValue = [&](const QString& name, QString& text) {
    // An invitation without its dates is not complete, and so not stored.
    if (order.Name.startsWith("POZ") && (name == "date" || name == "time")) return;
    // The blanks around the name make it match whole words: "form" is not found in "form3". So the
    // list must begin and end with a blank.
    if (shown && !kAlwaysThere.contains(" " + name + " ")) shown->insert(name);
    if (name == value) text.clear();
  };
  // The hooks hold references to locals of this call and must go before these do. Left in place,
  // the first would also make later calls of Make stop before the file is finished.
  const auto end = qScopeGuard([] {
    OnLetterText = {};
    OnLetterValue = {};
  });
  session.Doing(order.Name + (order.English ? " in English" : "") + " without " + value);
  try {
    // LetterLacks is the proper refusal and no fault.
    Make(order);
  } catch (const LetterLacks&) {
    return;
  } catch (const Error& error) {
    // Any other error counts only in the first run, where nothing was taken away and shown is set.
    // Later it passes as a refusal that gives its reason.
    if (shown) session.Fault(error.Text);
    return;
  } catch (const Abort&) {
    // An abort carries no text, so the user must have been told something. Said is emptied lest
    // the next try take these words for its own.
    if (session.Said.isEmpty()) session.Fault("it was aborted without a word");
    session.Said.clear();
    return;
  }
  for (const QString& hole : LetterHoles(words.simplified())) session.Fault(hole);
}

static int TryLacking(const QStringList& only) {
  const QTemporaryDir folder;
  DemoSession session;
  AskForPrinter = [](Printer&) { return true; };
  for (const auto& [name, sample] : LetterSample::All()) {
    if (!only.isEmpty() && !only.contains(name)) continue;
    for (const bool english : { false, true }) {
      Order order = { .Name = name, .Path = folder.filePath("letter.pdf"), .English = english };
      std::set<QString> values;
      // The complete letter comes first: it must succeed, and it collects the names of the values
      // that are then cleared one by one.
      TryWithout(session, order, "nothing", &values);
      for (const QString& value : values) TryWithout(session, order, value, nullptr);
      for (const auto& [lack, statement] : kLacks) {
        // Replaces the statement of the round before, so just one lack is in force at a time.
        order.Change = statement;
        TryWithout(session, order, lack, nullptr);
      }
    }
  }
  return session.Faults() > 0;
}

int MakeLetters(const QStringList& given) {
  QStringList arguments = given;
  if (TakeFlag(arguments, "--lacking")) return TryLacking(arguments);
  Order single = { .English = TakeFlag(arguments, "--english"),
                   .Long = TakeFlag(arguments, "--long"),
                   .Signed = TakeFlag(arguments, "--signed") };
  const QString folder = TakeOption(arguments, "--all");
  std::vector<Order> orders;  // with whole paths: signing in changes the current folder
  if (!folder.isEmpty()) {
    QStringList samples;
    for (const auto& [name, sample] : LetterSample::All()) samples << name;
    // A misspelt name ends the run before any folder or letter is made.
    if (!AreKnown(arguments, samples)) return 2;
    QDir().mkpath(folder);
    for (const auto& [name, sample] : LetterSample::All()) {
      if (!arguments.isEmpty() && !arguments.contains(name)) continue;
      // Each ending is also the switch: ".en.long" sets both English and Long, the empty one
      // neither.
      for (const QString form : { "", ".en", ".long", ".en.long" }) {
        orders.push_back({ .Name = name,
                           .Path = QDir(folder).absoluteFilePath(name + form + ".pdf"),
                           .English = form.contains("en"),
                           .Long = form.contains("long") });
      }
    }
  } else if (arguments.size() >= 2 && LetterSample::All().contains(arguments[0])) {
    single.Name = arguments[0];
    single.Path = QFileInfo(arguments[1]).absoluteFilePath();
    // Without a third argument this is empty, and Make looks for a record.
    single.Key = arguments.value(2);
    orders.push_back(single);
  } else {
    // The names are listed after a wrong call too, but then the exit code is 2.
    for (const auto& [name, sample] : LetterSample::All()) std::printf("%s\n", qPrintable(name));
    return arguments.isEmpty() ? 0 : 2;
  }

  DemoSession session;
  // Answers the question for a printer with yes, so that no window waits for somebody.
  AskForPrinter = [](Printer&) { return true; };
  for (const Order& order : orders) {
    session.Doing(order.Name + ", " + QFileInfo(order.Path).fileName());
    // Caught for each letter, so one that fails does not stop the rest.
    try {
      Make(order);
    } catch (const Error& error) {
      session.Fault(error.Text);
    } catch (const Abort&) {
      session.Fault("it was aborted: " + session.Said.join(' '));
    }
    // Taking the messages out empties the list, so each is told once and under the letter it
    // belongs to.
    for (const QString& text : std::exchange(session.Said, {}))
      std::fprintf(stderr, "%s: %s\n", qPrintable(order.Name), qUtf8Printable(text));
  }
  return session.Faults() > 0;
}
