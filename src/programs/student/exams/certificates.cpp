/*
 * Gathers one row per study in the work table OSVED and prints from it. Every user has his own
 * rows there, told apart by OKDO. PrepareCertificates fills them from the filtered studies, and
 * RenewCertificates, handed to both print commands, rebuilds them for the same studies. Both read
 * the studies through StudiesToCertify and write them through AddCertificate, so a column needed
 * by AddCertificate or PersonalData must be in that one select.
 */
#include "programs/student/exams/certificates.h"

#include "common/sql/statements.h"
#include "domain/rules/state_exam_result.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/prepared_list_window.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Returns values by column name of OSVED, to which AddCertificate adds the results.
static QVariantMap PersonalData(Dataset& study) {
  QVariantMap row{ { "OKDO", CurrentLogin },
                   { "OCDIPL", study["SDIPL"].Value() },
                   { "OMDIPL", study["SDIPLM"].Value() } };
  // The two tables differ here only in the first letter: "FAK" copies SFAK to OFAK. A name added
  // to the list needs a column in both.
  for (const QString column : { "IDENT", "FAK", "FST", "DRUH", "STUPR", "OBOR", "SPEC", "RODC", "RMISTO", "ROZEN" }) {
    row["O" + column] = study["S" + column].Value();
  }
  // The certificate bears the names that the student had when the study ended.
  const QString names = study["SARCPRIJMENI"].IsNull() ? "S" : "SARC";
  // The archived surname alone decides for all four columns. An empty archived title therefore
  // stays empty and is not filled from the present names.
  for (const QString column : { "PRIJMENI", "JMENO", "TITUL", "TITULZA" })
    row["O" + column] = study[names + column].Value();
  return row;
}

// Runs for the first preparation and again before each print, so the total is computed anew both
// times. Writing it is requested only for the faculties in the settings, and not once the result
// is final.
static void AddCertificate(Dataset& study) {
  const QString faculty = study["SFAK"].Text();
  const bool onDiploma = study["SSTAV"].AsLetter() == 'A' && !study["SCVYSLSZ"].IsNull();  // then it is final
  const StateExamTotal total =
      ComputeStateExamTotal({ .Study = study["SIDENT"].AsInt(),
                              .Faculty = faculty,
                              .Result = study["SCVYSLSZ"].Text(),
                              .CreditStudy = study["SKREDITNI"].AsFlag(),
                              .Write = !onDiploma && Settings().StateExamTotalFaculties.Contains(faculty),
                              .WithParts = true });
  QVariantMap row = PersonalData(study);
  // The first part goes to OSKR1, OCISPR1, OVYSL1 and ODATUM1, the second to the columns ending in
  // 2, and so on. OSVED must have columns for as many parts as can come, or the insert fails.
  // Columns of parts that do not exist are left out of the insert.
  for (size_t at = 0; at < total.Parts.size(); ++at) {
    const StateExamPart& part = total.Parts[at];
    const QString slot = QString::number(at + 1);
    row.insert({ { "OSKR" + slot, part.Year },
                 { "OCISPR" + slot, part.Subject },
                 { "OVYSL" + slot, part.Result },
                 { "ODATUM" + slot, part.Date } });
  }
  // Each position of the code is a flag of its own: here index 3 reports a missing place of birth
  // and index 0 a missing thesis. The code must therefore have at least four characters.
  QString faults = total.ErrorCode;
  if (study["SRMISTO"].Text().trimmed().isEmpty()) faults[3] = '1';
  // A thesis is sought only where a defence counts. The first row supplies the title: the latest
  // DDUSPECH wins, then the latest DDZADANO, then the highest DID. Theses with DOBHAJOBA 'N' are
  // out, those with none recorded stay in.
  if (total.DefenceCount > 0) {
    QueryRows thesis = Rows(R"(
      select DNAZEV from DIPL
       where DIDENT = :STUDY and DTYP in ('D', 'B', 'I') and nvl(DOBHAJOBA, '-') <> 'N'
       order by DDUSPECH desc nulls last, DDZADANO desc nulls last, DID desc)",
                            { { "STUDY", study["SIDENT"].Value() } }, "Nelze otevřít dotaz na diplomky");
    if (thesis.Empty()) faults[0] = '1';
    row["ONAZEVD"] = thesis["DNAZEV"].Text();
  }
  // A final result is taken over from the study as it stands; only otherwise does the computed one
  // apply.
  row.insert({ { "OVYSLD", total.Defence.Result },
               { "ODATUMD", total.Defence.Date },
               { "OVYSL", onDiploma ? study["SCVYSLSZ"].Text() : total.Result },
               { "ODATUM", total.LastPart },
               { "OCHYBA", faults } });
  // Columns and bind names come from the same keys, so they cannot get out of step: OFAK and OFST
  // give "(OFAK, OFST) values (:OFAK, :OFST)". Every key must be a column of OSVED.
  Change("insert into OSVED (" + row.keys().join(", ") + ") values (:" + row.keys().join(", :") + ")", row,
         "Nelze přidat nový záznam do osvědčení");
}

// The condition is appended to "where 1 = 1", so it must begin with " and" or " order by", or be
// empty.
static QueryRows StudiesToCertify(const QString& condition, const QVariantMap& values = {}) {
  const QString sql = R"(
    select SIDENT, SFAK, SFST, SDRUH, SSTUPR, SOBOR, SSPEC, SRODC, SRMISTO, SROZEN, SDIPL, SDIPLM, SPRIJMENI, SJMENO,
           STITUL, STITULZA, SARCPRIJMENI, SARCJMENO, SARCTITUL, SARCTITULZA, SSTAV, SCVYSLSZ, SKREDITNI
      from STUD
     where 1 = 1)";
  return Rows(sql + condition, values, "Nelze otevřít dotaz na studenty");
}

static void DeleteCertificates() {
  Change("delete from OSVED where OKDO = :LOGIN", { { "LOGIN", CurrentLogin } },
         "Nelze smazat staré záznamy z osvědčení");
}

// The studies are queried before the delete, because the rows to be deleted are the only record of
// which studies they are. The filter of the main window plays no part, even if it has changed
// since the preparation.
static void RenewCertificates() {
  QueryRows studies = StudiesToCertify(" and SIDENT in (select OIDENT from OSVED where OKDO = :LOGIN) order by SIDENT",
                                       { { "LOGIN", CurrentLogin } });
  DeleteCertificates();
  for (Dataset& study : studies) AddCertificate(study);
}

// The old rows go first, so a filter without studies also leaves the user with an empty list. Only
// a walk that reached its end counts as success.
static bool PrepareCertificates() {
  DeleteCertificates();
  QueryRows studies = StudiesToCertify(AndListConditions(tbSTUD) + OrderOfList(tbSTUD, "SIDENT"));
  if (studies.Empty()) return ShowMsg("Není komu! Zkuste změnit filtr ... ");
  const ListWalk walk{ .Name = [](Dataset& study) { return "Student: " + study["SPRIJMENI"].Text(); } };
  const WalkEnd end = WalkInProgressWindow(studies, walk, AddCertificate);
  ShowWalkFaults(end);
  return end.Why == WalkEnd::Finished;
}

namespace {

// The grid refers to these columns by name, including the alias JMENO for the joined surname and
// first name.
const PreparedList kCertificates{ .Table = tbOSVED,
                                  .Select = R"(
    select OIDENT, OPRIJMENI || ' ' || OJMENO JMENO, ORODC, ORMISTO, OVYSL, ODATUM
      from OSVED
     where OKDO = :LOGIN)",
                                  .Order = "OPRIJMENI, OJMENO, OIDENT",
                                  .Button = "Příprava osvědčení",
                                  .Run = "Příprava osvědčení" };

struct TFOsved : PreparedListWindow {
  UI(TDBGrid, DBGOsved)
  UI(TRadioGroup, RGsestava)
  UI(TButton, Button1, Button2, Button3)
  TFOsved();
};

TFOsved::TFOsved()
    : PreparedListWindow("FOsved", "Příprava a tisk osvědčení", kCertificates,
                         { { tbOSVED, "Filtr na osvědčení:" }, { tbSTUD, "Filtr na studenty:" } }) {
  Body({ Filter.Layout(), Fill(DBGOsved), RGsestava("Osvědčení"),
         Buttons({ Button1("&Příprava osvědčení"), Button2("Tisk &kontrolního opisu"), Button3("Tisk &osvědčení o SZ") },
                 { BZmiz("&Zmiz") }) },
       760, 500);
  DBGOsved.SetDataSource(&Source);
  DBGOsved.AddColumn("JMENO", "Jméno", 220);
  DBGOsved.AddColumn("ORODC", "Rodné číslo", 100);
  DBGOsved.AddColumn("ORMISTO", "Narozen v", 160);
  DBGOsved.AddColumn("OVYSL", "Výsledek", 64, Align::Center);
  DBGOsved.AddColumn("ODATUM", "Dne", 86);
  RGsestava.SetItems({ "1 zkouška", "2 zkoušky", "3 zkoušky", "4 zkoušky" });
  RGsestava.SetColumns(4);
  RGsestava.SetItemIndex(3);
  // Button3 takes the visibility as the sign that the variants apply, so hiding the group also
  // switches them off.
  RGsestava.SetVisible(SameCode(Settings().CertificateVariantsFaculty, CurrentFaculty));
  Button1.OnClick = [this](TComponent*) { Prepare(PrepareCertificates); };
  Button2.OnClick = [this](TComponent*) { PrintAsOfNow(GetFacultyParams().pmRid[6], RenewCertificates); };
  Button3.OnClick = [this](TComponent*) {
    // The variants are stored reports with consecutive numbers.
    const int first = GetFacultyParams().pmRid[7];
    // With the first report 40 and "3 zkoušky" chosen, index 2 gives report 42. Where no report is
    // set, the number is passed on without the index, which would otherwise turn it into some
    // other report.
    PrintAsOfNow(first > 0 && RGsestava.Visible() ? first + RGsestava.ItemIndex() : first, RenewCertificates);
  };
  Load();
}

}  // namespace

int ShowCertificates() { return TFOsved().ShowAndTellStudy(); }

static const StudentCommands commands([](TFStudent& f) {
  f.MOsved.OnClick = [](TComponent*) { GoToStudyInList(ShowCertificates()); };
});

static const Picture picture("FOsved", [](const QString&) { return new TFOsved; });
