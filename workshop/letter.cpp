// Makes letters on the demonstration data. Without arguments it lists them.
//   letter CODE FILE.pdf [KEY] [--english] [--long] [--signed]     FILE.docx is the export for the word processor
//   letter --all FOLDER [CODE...]     each in Czech and English, and again with a long name and a foreign address
#include <QDir>

#include "common/sql/statements.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/letters/engine/letter_sample.h"
#include "platform/printing/printer.h"
#include "shell/rights.h"
#include "shell/session_state.h"
#include "workshop/demo_session.h"
#include "workshop/tools.h"

namespace {
struct Order {
  QString Name = {}, Path = {}, Key = {};
  bool English = false, Long = false, Signed = false;
};
}  // namespace

static void GiveLongNameAndForeignAddress(const QString& person) {
  Change(R"(
      update OSOBA
         set OJMENO = 'Maximiliána Alexandra Žofie', OPRIJMENI = 'Hohenberg-Schwarzwaldová Müllerová',
             OULICE = 'Bürgermeister-Wohlfarth-Straße', OCPORI = '128b', OBYT = 'c/o Familie Oberhuber', OPSC = '86343',
             OMESTO = 'Königsbrunn bei Augsburg', OSTAT = '276'
       where OIDENT = :ID)",
         { { "ID", person } });
}

static void Make(const Order& order) {
  const auto& [setup, draw] = LetterSample::All().at(order.Name);
  const QString agenda = setup.Program == 'S' ? "S" : "U";
  const QString table = setup.Program == 'S' ? "STUD" : "NUCHA";
  RunningProgram = setup.Program;
  CurrentRights.akOdvolani = 2;
  const QString condition = setup.Condition.isEmpty() ? "" : " and (" + setup.Condition + ")";
  const QString key =
      !order.Key.isEmpty()
          ? order.Key
          : Value("select min(" + agenda + "IDENT) from " + table + " where " + agenda + "FAK = :FACULTY" + condition,
                  { { "FACULTY", CurrentFaculty } })
                .toString();
  QueryRows record = Rows("select * from " + table + " where " + agenda + "IDENT = :ID", { { "ID", key } });
  if (record.Empty()) throw Error("the demonstration data have no record for it");

  MainSession().Begin();  // every sample begins with the same data
  const auto end = qScopeGuard([] {
    CloseLetterOutput();
    MainSession().Rollback();
  });
  for (const QString& statement : setup.Rows.split(';')) {
    if (!statement.trimmed().isEmpty())
      Change(statement, statement.contains(":ID") ? QVariantMap{ { "ID", key } } : QVariantMap());
  }
  if (order.Long) GiveLongNameAndForeignAddress(record[QString(agenda + "OIDENT")].Text());
  record.Refresh();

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
  draw({ .Person = record,
         .Code = order.Name.section('-', 0, 0),
         .English = order.English,
         .ReferenceNumber = "UZ/PřF/104217/2026-3",
         .Signer = { .AdministeredBy = "Bc. Tomáš Referent" } });
  if (!printed) FinishLetterOutput(order.Path);
  if (!QFile::exists(order.Path)) throw Error("nothing was printed");
}

int MakeLetters(const QStringList& given) {
  QStringList arguments = given;
  Order single = { .English = TakeFlag(arguments, "--english"),
                   .Long = TakeFlag(arguments, "--long"),
                   .Signed = TakeFlag(arguments, "--signed") };
  const QString folder = TakeOption(arguments, "--all");
  std::vector<Order> orders;  // with whole paths: signing in changes the current folder
  if (!folder.isEmpty()) {
    QStringList samples;
    for (const auto& [name, sample] : LetterSample::All()) samples << name;
    if (!AreKnown(arguments, samples)) return 2;
    QDir().mkpath(folder);
    for (const auto& [name, sample] : LetterSample::All()) {
      if (!arguments.isEmpty() && !arguments.contains(name)) continue;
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
    single.Key = arguments.value(2);
    orders.push_back(single);
  } else {
    for (const auto& [name, sample] : LetterSample::All()) std::printf("%s\n", qPrintable(name));
    return arguments.isEmpty() ? 0 : 2;
  }

  DemoSession session;
  AskForPrinter = [](Printer&) { return true; };
  for (const Order& order : orders) {
    session.Doing(order.Name + ", " + QFileInfo(order.Path).fileName());
    try {
      Make(order);
    } catch (const Error& error) {
      session.Fault(error.Text);
    } catch (const Abort&) {
      session.Fault("it was aborted: " + session.Said.join(' '));
    }
    for (const QString& text : std::exchange(session.Said, {}))
      std::fprintf(stderr, "%s: %s\n", qPrintable(order.Name), qUtf8Printable(text));
  }
  return session.Faults() > 0;
}
