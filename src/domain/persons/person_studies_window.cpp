/*
 * Lists the studies or applications of a person in a modal window and, in some modes, returns the
 * study the user picks. The request's mode letter selects a fixed row of settings, from which the
 * constructor builds the caption, buttons, columns and query. The query is opened during
 * construction, so the entry function can replace an empty window with a message. Code names and
 * the remark about distinction are calculated for each row, and the state of the current row
 * decides whether a certificate can be printed.
 */
#include "domain/persons/person_studies_window.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/person_host.h"
#include "domain/rules/study_codes.h"
#include "domain/services/web_application/web_prints.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_state.h"

namespace {

// Source stands both in the caption and in messages after "V ", so it has to be in the Czech case
// that fits there; Nothing continues that sentence and brings its own leading space.
struct ListMode {
  QChar Mode;
  QString Table, Source;
  Color Stripe;
  QString Condition, Nothing;
};

// Only the letters listed here may be passed, since the found row is dereferenced without a
// fallback. The rows live as long as the program, which lets callers hold the reference.
const ListMode& ModeOf(QChar letter) {
  static const QString students = "databázi Student", applicants = "databázi Uchazeč";
  static const QString others = "SOIDENT = :PERSON and SIDENT <> :STUDY";
  static const Color green{ 0x5E8E60 };
  static const ListMode modes[] = {
    { 'S', "STUD", students, green, "SOIDENT = :PERSON", " nemá daná osoba evidováno žádné studium" },
    { 'T', "STUD", students, green, others, " nebyla nalezena žádná další studia" },
    { 'F', "STUD", students, green, others + " and SFAK <> :FACULTY",
      " nebyla nalezena žádná další studia na jiné fakultě" },
    { 'Q', "STUD", students, green, others + " and SNOBOR2 is null and SSTAV = 'X' and SDRUH = :KIND",
      " nebyla nalezena žádná studia použitelná pro sloučení s tímto studiem  (tzn. jednooborová studia stejného druhu, se studijním stavem „Přijat ke studiu“)." },
    { 'U', "NUCHA", applicants, Color(0xCB6A4E), "UOIDENT = :PERSON",
      " nemá daná osoba evidovánu přihlášku\r\nke studiu" },
    { 'A', "AUCHA", "archivu uchazečů", Color(0x9A8929), "UOIDENT = :PERSON", " nebyla daná osoba nalezena" },
    { 'J', "NUCHA", applicants, Color(0x9B3128), "UCJ in (select UCJ from PRIHLASKA group by UCJ having count(*) > 1)",
      " nebyly duplicity ČJ nalezeny" },
  };
  return *std::ranges::find(modes, letter, &ListMode::Mode);
}

// The data source points to the query declared before it, so the query is constructed first and
// destroyed last.
struct TFDuplStud : TVanteroForm {
  UI(TOraQuery, QDuplSt)
  DataSource SDuplSt{ &QDuplSt };
  UI(TPanel, pBarva)
  UI(TDBGrid, GDuplSt)
  UI(TButton, btnTiskAbs, BOK, BCancel, BZmiz)

  explicit TFDuplStud(const DuplicateStudies& asked);

 private:
  void AddColumns();
  void OpenRecords(const DuplicateStudies& asked);
  void PrintGraduationCertificate();

  const ListMode& mode_;
};

TFDuplStud::TFDuplStud(const DuplicateStudies& asked)
    : TVanteroForm("FDuplStud", "Záznamy v " + ModeOf(asked.Mode).Source), mode_(ModeOf(asked.Mode)) {
  Body({ pBarva, Fill(GDuplSt),
         Buttons({ btnTiskAbs("&Tisk potvrz. o absolvování") }, { BOK("&OK"), BCancel("&Návrat"), BZmiz("&Zmiz") }) },
       1000, 300);
  pBarva.SetHeight(6);
  pBarva.SetGround(mode_.Stripe);
  // Only the choosing modes connect OK and double-click to mrOk; in the viewing modes a
  // double-click does not select anything.
  const bool choice = IsOneOf(asked.Mode, "TFQ");
  SetVisible({ BOK, BCancel }, choice);
  BZmiz.SetVisible(!choice);
  AddColumns();
  if (choice) {
    BOK.OnClick = GDuplSt.OnDblClick = [this](TComponent*) { ModalResult = mrOk; };
  }
  btnTiskAbs.OnClick = [this](TComponent*) { PrintGraduationCertificate(); };
  // Needs mode_ to be set, and comes before the row handler is connected; the direct call at the
  // end then evaluates the print button once, also for an empty result.
  OpenRecords(asked);
  SDuplSt.OnDataChange = [this](Field*) {
    btnTiskAbs.SetEnabled(mode_.Table == "STUD" && QDuplSt.Active() && QDuplSt["SSTAV"].Text() == "A");
  };
  SDuplSt.OnDataChange(nullptr);
}

void TFDuplStud::AddColumns() {
  // SIDENT is selected in every mode, because the entry function returns it, but it is displayed
  // only for S and U.
  if (IsOneOf(mode_.Mode, "SU")) GDuplSt.AddColumn("SIDENT", mode_.Mode == 'S' ? "ID studia" : "ID přihl.", 60);
  GDuplSt.AddColumn("FAKZKRATKA", "Fak.", 50);
  GDuplSt.AddColumn("CDRUH", "Druh studia", 80);
  GDuplSt.AddColumn("CFST", "Forma studia", 80);
  GDuplSt.AddColumn("CJMENO", "Jméno", 120);
  if (mode_.Mode != 'A') GDuplSt.AddColumn("SROC", "Roč", 30);
  GDuplSt.AddColumn("SOBOR", "Obor", 60);
  if (mode_.Mode != 'A') GDuplSt.AddColumn("CSTAV", "Stav", 120);
  GDuplSt.AddColumn("SSKR", "Ak.r.", 40);
  GDuplSt.AddColumn("CREF", "Referent", 80);
  if (mode_.Mode == 'J') GDuplSt.AddColumn("UCJ", "CJ", 160);
  GDuplSt.SetRowSelect(true);
  GDuplSt.SetDataSource(&SDuplSt);
}

void TFDuplStud::OpenRecords(const DuplicateStudies& asked) {
  // Column names differ between the tables only by this first letter. It replaces each %1: "%1SKR
  // desc" sorts by SSKR in STUD and by USKR in NUCHA and AUCHA.
  const QString letter = mode_.Table == "STUD" ? "S" : "U";
  QStringList columns{ "%1PRIJMENI || ' ' || %1JMENO CJMENO", "(select NAZEV from FAK where KOD = %1FAK) FAKZKRATKA" };
  for (const QString item : { "FAK", "SKR", "FST", "DRUH", "OBOR", "STAV", "ROC", "REF", "IDENT" })
    columns << "%1" + item + " S" + item;
  if (mode_.Mode == 'S') columns << "SCVYSL";
  if (mode_.Mode == 'J') columns << "UCJ";
  Where where(mode_.Condition);
  const QVariantMap values{ { "PERSON", asked.PersonId },
                            { "STUDY", ListedValue("IDENT") },
                            { "FACULTY", ListedValue("FAK") },
                            { "KIND", ListedValue("DRUH") } };
  // Mode F binds PERSON, STUDY and FACULTY, while U binds PERSON alone. A value is passed only if
  // its name occurs in the condition, so a new bind must be added to the map above.
  for (const QString& name : values.keys()) {
    if (where.Text.contains(":" + name)) where.Values[name] = values[name];
  }
  // Mode J searches across all people, so the filter from the user's rights limits which
  // applications appear.
  if (mode_.Mode == 'J') AddCondition(where, CurrentRights.UFiltr[tbNUCHA]);
  const QString order =
      mode_.Mode == 'J' ? "UFAK, UCJ, URODC, UIDENT" : QString("%1SKR desc, %1FAK, %1IDENT").arg(letter);
  QDuplSt.SetSql("select " + columns.join(", ").arg(letter) + " from " + mode_.Table + " where " + where.Sql() +
                     " order by " + order,
                 where.Values);
  QDuplSt.ReadOnly = true;
  for (const char* name : { "CDRUH", "CFST", "CREF", "CSTAV" }) QDuplSt.AddCalculated(name, DataType::Text, 200);
  QDuplSt.CalcFields = [this] {
    // A study in state "A" with SCVYSL "1" gets the suffix for distinction, in mode S only, as the
    // other queries do not select SCVYSL.
    const bool distinction = mode_.Mode == 'S' && QDuplSt["SSTAV"].Text() == "A" && QDuplSt["SCVYSL"].Text() == "1";
    QDuplSt["CDRUH"].Set(GetCodeName("DRUH", QDuplSt["SDRUH"].Text()));
    QDuplSt["CFST"].Set(GetCodeName("FST", QDuplSt["SFST"].Text()));
    QDuplSt["CREF"].Set(GetCodeName("REFERENT", QDuplSt["SREF"].Text()));
    QDuplSt["CSTAV"].Set(
        QString(GetCodeName("STAV", QDuplSt["SSTAV"].Text()) + (distinction ? " s vyznamenáním" : "")));
  };
  RunQuery(QDuplSt, "Není přístup k " + mode_.Source);
}

// Relies on the print button being enabled only for a study in state "A". The kind chooses the
// document as well as the form of its parameters, so the two must be changed together.
void TFDuplStud::PrintGraduationCertificate() {
  const QString kind = QDuplSt["SDRUH"].Text(), study = QDuplSt["SIDENT"].Text();
  WebPrint print{ .Record = QDuplSt, .Language = "CZE" };
  if (IsDegreeOrRigorous(kind)) {
    print.Document = kind == "R" ? 19 : 14;
    print.Params =
        QString("&kod=%1&sident=%2&uziv=%3&logo=1").arg(kind == "R" ? "absrigo" : "abs", study, CurrentUserId);
  } else {
    print.Document = 9;
    print.Params = "?sident=" + study + "&pdf=potvrzeni&oident=" + CurrentUserId + "&varianta_potvrzeni=b";
  }
  PrintDocumentViaWeb(print);
}

}  // namespace

// Callers get an empty text for a person marked with "*", for an empty list and for a window left
// without OK, so they cannot tell these cases apart.
QString ShowDuplicateStudies(const DuplicateStudies& studies) {
  if (studies.PersonId.startsWith('*')) {
    ShowMsg("Tato osoba nemá evidováno žádné studium ani žádnou přihlášku ke studiu");
    return {};
  }
  TFDuplStud window(studies);
  if (window.QDuplSt.Empty()) {
    ShowMsg("V " + ModeOf(studies.Mode).Source + ModeOf(studies.Mode).Nothing);
    return {};
  }
  return window.ShowModal() == mrOk ? window.QDuplSt["SIDENT"].Text() : QString();
}

// An empty argument selects the person with the most studies, with the lowest SOIDENT winning a
// tie.
static const Picture picture("FDuplStud", [](const QString& person) {
  const QVariant most = Value("select SOIDENT from STUDIUM group by SOIDENT order by count(*) desc, SOIDENT");
  return new TFDuplStud({ .PersonId = person.isEmpty() ? most.toString() : person });
});
