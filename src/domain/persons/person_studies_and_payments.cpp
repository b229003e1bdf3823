/*
 * Builds two grid windows about a person, one with study or application records and one with
 * received payments. For the records, a mode letter selects a table row that supplies the database
 * table, the condition, the stripe colour and the message for an empty result; the query already
 * runs in the constructor, so the caller can test for emptiness before showing anything. The
 * payments constructor only prepares the key and the grid: LoadPayments has to follow it, and runs
 * again when the day limit or the filter changes. Both windows are also registered as pictures
 * with a fallback for an empty argument.
 */
#include "domain/persons/person_studies_and_payments.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/person_host.h"
#include "domain/rules/study_codes.h"
#include "domain/services/web_application/web_prints.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// ---- studies and applications

namespace {

// Condition carries named binds that OpenRecords fills in. Nothing begins with a space because it
// is joined directly to "V " and Source in the message for an empty result.
struct ListMode {
  QChar Mode;
  QString Table, Source;
  Color Stripe;
  QString Condition, Nothing;
};

// The table is static, so the returned reference stays valid and a window may keep it as a member.
// The letter must be one of those in the table, because the search result is dereferenced
// directly; a new mode needs its row here first.
const ListMode& ModeOf(QChar letter) {
  static const QString students = "databázi Student", applicants = "databázi Uchazeč";
  // T, F and Q build on this: all studies of the person except the one listed in the main window,
  // whose identifier is bound as :STUDY.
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

  // Refers to a row of the static table in ModeOf, so it does not depend on the lifetime of the
  // request passed to the constructor.
  const ListMode& mode_;
};

TFDuplStud::TFDuplStud(const DuplicateStudies& asked)
    : TVanteroForm("FDuplStud", "Záznamy v " + ModeOf(asked.Mode).Source), mode_(ModeOf(asked.Mode)) {
  Body({ pBarva, Fill(GDuplSt),
         Buttons({ btnTiskAbs("&Tisk potvrz. o absolvování") }, { BOK("&OK"), BCancel("&Návrat"), BZmiz("&Zmiz") }) },
       1000, 300);
  pBarva.SetHeight(6);
  pBarva.SetGround(mode_.Stripe);
  // T, F and Q return a study and get OK and Cancel; S, U, A and J only display records and get
  // the single closing button.
  const bool choice = IsOneOf(asked.Mode, "TFQ");
  SetVisible({ BOK, BCancel }, choice);
  BZmiz.SetVisible(!choice);
  AddColumns();
  if (choice) {
    BOK.OnClick = GDuplSt.OnDblClick = [this](TComponent*) { ModalResult = mrOk; };
  }
  btnTiskAbs.OnClick = [this](TComponent*) { PrintGraduationCertificate(); };
  OpenRecords(asked);
  // This handler is connected after the query was opened, so it is called once by hand below to
  // give the print button its state for the first row.
  SDuplSt.OnDataChange = [this](Field*) {
    // The table has to be tested as well: SSTAV is an alias, and for applications it holds USTAV,
    // where an "A" must not enable a certificate of graduation.
    btnTiskAbs.SetEnabled(mode_.Table == "STUD" && QDuplSt.Active() && QDuplSt["SSTAV"].Text() == "A");
  };
  SDuplSt.OnDataChange(nullptr);
}

// Field names starting with S are aliases that OpenRecords gives to both kinds of table, so one
// set of columns serves studies and applications. Apart from CJMENO, which comes from the SQL,
// names starting with C are calculated from code lists.
void TFDuplStud::AddColumns() {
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

// Writes the column list once with %1 for the prefix of the table's columns. For NUCHA the letter
// is U, so "%1FAK SFAK" becomes "UFAK SFAK" and the grid still finds SFAK.
void TFDuplStud::OpenRecords(const DuplicateStudies& asked) {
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
  // Binds only the values that the condition mentions: T gets PERSON and STUDY, J gets none. The
  // test is a substring search, so no bind name may be the beginning of another.
  for (const QString& name : values.keys()) {
    if (where.Text.contains(":" + name)) where.Values[name] = values[name];
  }
  // J is not restricted to one person, so the user's filter for NUCHA from the rights is added to
  // its condition.
  if (mode_.Mode == 'J') AddCondition(where, CurrentRights.UFiltr[tbNUCHA]);
  // J sorts by UCJ within a faculty, which puts applications sharing a number next to each other;
  // the other modes start with the highest SKR.
  const QString order =
      mode_.Mode == 'J' ? "UFAK, UCJ, URODC, UIDENT" : QString("%1SKR desc, %1FAK, %1IDENT").arg(letter);
  QDuplSt.SetSql("select " + columns.join(", ").arg(letter) + " from " + mode_.Table + " where " + where.Sql() +
                     " order by " + order,
                 where.Values);
  QDuplSt.ReadOnly = true;
  for (const char* name : { "CDRUH", "CFST", "CREF", "CSTAV" }) QDuplSt.AddCalculated(name, DataType::Text, 200);
  QDuplSt.CalcFields = [this] {
    // SCVYSL is selected in mode S only. The mode is tested first, so the field is not read in
    // modes whose query lacks it.
    const bool distinction = mode_.Mode == 'S' && QDuplSt["SSTAV"].Text() == "A" && QDuplSt["SCVYSL"].Text() == "1";
    QDuplSt["CDRUH"].Set(GetCodeName("DRUH", QDuplSt["SDRUH"].Text()));
    QDuplSt["CFST"].Set(GetCodeName("FST", QDuplSt["SFST"].Text()));
    QDuplSt["CREF"].Set(GetCodeName("REFERENT", QDuplSt["SREF"].Text()));
    QDuplSt["CSTAV"].Set(
        QString(GetCodeName("STAV", QDuplSt["SSTAV"].Text()) + (distinction ? " s vyznamenáním" : "")));
  };
  RunQuery(QDuplSt, "Není přístup k " + mode_.Source);
}

// Works on the current grid row. Kind R prints document 19 with the code "absrigo", the other
// kinds accepted by IsDegreeOrRigorous print 14 with "abs", and the remaining kinds print 9, whose
// parameters start with "?" instead of "&".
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

// The result is empty when the person has no records, when the query finds nothing and when the
// window is closed without OK. The "*" test comes first because constructing the window already
// runs the query with PersonId.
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
  // The window object is still alive after ShowModal, so its query still stands on the row the
  // user chose.
  return window.ShowModal() == mrOk ? window.QDuplSt["SIDENT"].Text() : QString();
}

// ---- payments

namespace {

struct TFPrijatePlatby : TVanteroForm {
  UI(TOraQuery, QPlatby)
  DataSource SPlatby{ &QPlatby };
  UI(TDBGrid, GPlatby)
  UI(TPanel, pOmezeni)
  UI(TEdit, leOmezeni)
  UI(TLabel, LPocPrihl, LFiltr, LTrideni)
  UI(TButton, BitBtn1, TFil3, BZmiz)

  explicit TFPrijatePlatby(const PersonPayments& asked);
  bool LoadPayments();

 private:
  void TakeBirthNumber();
  Where OfPayer() const;
  QString TypeOfPayment() const;

  // A copy, because TakeBirthNumber may replace the key that the queries and messages use later.
  PersonPayments asked_;
  // These two settings shape both the condition in OfPayer and the payment name in TypeOfPayment.
  // Where both apply, the second symbol decides the name and the restriction by type.
  const bool secondSymbol_ = AtInstallation(Settings().SecondSymbolInstallation);
  const bool accountingCodes_ = SameCode(Settings().AccountingCodeFaculty, CurrentFaculty);
};

TFPrijatePlatby::TFPrijatePlatby(const PersonPayments& asked)
    : TVanteroForm("FPrijatePlatby", "Přijaté platby"), asked_(asked) {
  Body({ Fill(GPlatby), LPocPrihl,
         In(pOmezeni, { Row({ Label("Jen platby za posledních"), leOmezeni, Label("dní"), BitBtn1("&Výběr"), Spring }) }),
         Row({ Label("Filtr:"), Fill(LFiltr), Label("Třídění:"), Fill(LTrideni) }),
         Buttons({ TFil3("&Filtr a třídění...") }, { BZmiz("&Zmiz") }) },
       760, 380);
  leOmezeni.SetMaxLength(4);
  pOmezeni.SetVisible(asked.Mode == 'O' && WorksOnApplications());
  // The preset counts only while the panel is visible, since OfPayer ignores the field otherwise.
  // At this faculty applications are searched by six characters of the birth number, and the 150
  // days narrow that wide match.
  if (SameCode(Settings().BirthDateFaculty, asked.Faculty)) leOmezeni.SetText("150");
  if (asked.Mode == 'O') TakeBirthNumber();
  GPlatby.AddColumn("CTYP", "Typ platby / VS", 150);
  GPlatby.AddColumn("CASTKA", "Částka", 76);
  GPlatby.AddColumn("PRIPSANO", "Připsáno", 80);
  GPlatby.AddColumn("SPEC_SMB", "Spec.S.", 84);
  GPlatby.AddColumn("CISLO_UCTU", "Účet", 130);
  GPlatby.AddColumn("NAZEV_UCTU", "Název účtu", 150);
  GPlatby.SetDataSource(&SPlatby);
  // Captures the key from the parameter and not from asked_, which may be shortened by now.
  // Payments whose symbol equals the full key therefore stand out among looser matches.
  GPlatby.OnCellStyle = [key = asked.Key](Field& field, CellStyle& style) {
    if (field.Name == "CASTKA" && !field.IsNull()) {
      const QString currency = field.Owner()["CASTKA_MENA"].Text(), amount = FormatDecimal(2, true, field.AsNumber());
      style.Text = currency.isEmpty() || currency == "CZK" ? amount : amount + ' ' + currency;
    }
    if (field.Name == "SPEC_SMB" && field.Text() == key) style.Ground = clMoneyGreen;
  };
  QPlatby.ReadOnly = true;
  BitBtn1.OnClick = [this](TComponent*) {
    if (CheckDigits({ leOmezeni, "Počet dní pro zobrazení plateb" })) LoadPayments();
  };
  TFil3.OnClick = [this](TComponent*) {
    // The filter dialog works on the global FilterTable, so it is switched to the payments for
    // this call and the guard restores it on every way out.
    const auto restore = qScopeGuard([before = std::exchange(FilterTable, tbFISPRIJ)] { FilterTable = before; });
    OpenFilterDialogFixedTable();
    // Reading the changed flag also clears it, so one change of the filter causes one reload.
    if (std::exchange(CurrentFilters[tbFISPRIJ].Zmeneno, false)) LoadPayments();
  };
}

// At two faculties payers give only the beginning of their birth number.
void TFPrijatePlatby::TakeBirthNumber() {
  // The pattern for counting applications can differ from the key for payments. With key
  // 1234567890, the short-number faculty searches payments by 12345678 and counts by 12345678%;
  // the birth-date faculty uses 123456% for both. Both branches replace asked_ as a whole, which
  // also clears the central ID and the faculty.
  QString counted = asked_.Key;
  if (SameCode(Settings().ShortBirthNumberFaculty, asked_.Faculty)) {
    asked_ = { asked_.Key.left(8) };
    counted = asked_.Key + "%";
  } else if (SameCode(Settings().BirthDateFaculty, asked_.Faculty) && WorksOnApplications()) {
    counted = asked_.Key.left(6) + "%";
    asked_ = { counted };
  }
  SetCaption("Přijaté platby - rodné číslo: " + asked_.Key +
             (asked_.CentralPersonId.isEmpty() ? QString() : ", centrální ID osoby: " + asked_.CentralPersonId));
  // A user who is not bound to one faculty passes a null :FAK, which switches the faculty test
  // off.
  const bool oneFaculty = WorksForOneFaculty();
  const QVariant count = Value("select count(*) from NUCHA where URODC like :RC and (:FAK is null or UFAK = :FAK)",
                               { { "RC", counted }, { "FAK", oneFaculty ? CurrentFaculty : QString() } });
  if (count.toInt() > 0) LPocPrihl.SetText("Počet evidovaných přihlášek: " + count.toString());
}

// Mode O compares with "like", because the key may end with a percent sign, and accepts the
// central ID too. The other mode wants the exact symbol and keeps only payments whose type is
// recognised.
Where TFPrijatePlatby::OfPayer() const {
  const QString orAction = accountingCodes_ ? " or AKCE = :KEY" : "";
  if (asked_.Mode == 'O') {
    Where where("SPEC_SMB like :KEY or SPEC_SMB = :CENTRAL" + orAction,
                { { "KEY", asked_.Key }, { "CENTRAL", asked_.CentralPersonId } });
    if (pOmezeni.Visible() && !leOmezeni.Text().isEmpty())
      AddCondition(where, { "PRIPSANO >= sysdate - :DAYS", { { "DAYS", leOmezeni.Text().toInt() } } });
    return where;
  }
  Where where("SPEC_SMB = :KEY" + orAction, { { "KEY", asked_.Key } });
  AddCondition(where, secondSymbol_      ? "VAR_SMB like '__' || VS2 || '__' and ZNAMENKO = '+'"
                      : accountingCodes_ ? "VAR_SMB in (select KOD from FTYP) or KONTACE in (select KOD from FTYP)"
                                         : "VAR_SMB in (select KOD from FTYP)");
  return where;
}

QString TFPrijatePlatby::TypeOfPayment() const {
  if (secondSymbol_)
    return "nvl((select max(NAZEV) from POTYPX where VARS like '__' || substr(VAR_SMB, 3, 6) || '__'), '??? ' || VAR_SMB)";
  const QString named = "(select NAZEV from FTYP where KOD = %1)";
  return "coalesce(" + named.arg("VAR_SMB") + (accountingCodes_ ? ", " + named.arg("KONTACE") : QString()) +
         ", VAR_SMB)";
}

// Rebuilds the whole query from the current limit and filter. It answers true only when there are
// rows to show; a failed query and an empty result both give false.
bool TFPrijatePlatby::LoadPayments() {
  const Where where = OfPayer();
  QPlatby.Close();
  // A payment marked "-" is shown as negative whichever sign is stored: 500 and -500 both become
  // -500. The payer's condition contains "or", so it is enclosed in parentheses before the filter
  // is added.
  QPlatby.SetSql("select " + TypeOfPayment() +
                     " CTYP, decode(ZNAMENKO, '-', -abs(CASTKA), CASTKA) CASTKA, CASTKA_MENA, PRIPSANO, SPEC_SMB,"
                     " CISLO_UCTU, NAZEV_UCTU from FISPRIJ\nwhere (" +
                     where.Text + ")",
                 where.Values);
  AddFilterToQuery(QPlatby, tbFISPRIJ);
  // The default order applies only when the user's filter has no sorting of its own, and it is
  // appended last because "order by" must follow the conditions.
  if (CurrentFilters[tbFISPRIJ].AktualniSQLTrideni.isEmpty()) QPlatby.Sql << "order by PRIPSANO, ID";
  LFiltr.SetText(GetFilterCaptionWithRights(tbFISPRIJ));
  LTrideni.SetText(GetSortCaption(tbFISPRIJ));
  if (!ExecQuery(QPlatby, { .Caption = "Není přístup k tabulce přijatých plateb" })) return false;
  if (!QPlatby.Empty()) return true;
  const QString central = asked_.CentralPersonId.isEmpty() ? QString() : " nebo VQČO " + asked_.CentralPersonId;
  ShowMsg(asked_.Mode == 'O' ? "Pro rodné číslo " + asked_.Key + central + " se nenašly žádné přijaté platby"
                             : "Nenašly se žádné přijaté platby");
  return false;
}

}  // namespace

void ShowPersonPayments(const PersonPayments& payments) {
  TFPrijatePlatby window(payments);
  if (window.LoadPayments()) window.ShowModal();
}

// Without an argument the picture takes the person with the most studies; the second sort key
// makes the choice repeatable when counts are equal.
static const Picture studies("FDuplStud", [](const QString& person) {
  const QVariant most = Value("select SOIDENT from STUDIUM group by SOIDENT order by count(*) desc, SOIDENT");
  return new TFDuplStud({ .PersonId = person.isEmpty() ? most.toString() : person });
});
// An empty symbol becomes "%", which matches every payment that has a specific symbol. The result
// of LoadPayments is not used, so the window is returned even when it is empty.
static const Picture payments("FPrijatePlatby", [](const QString& symbol) {
  auto* window = new TFPrijatePlatby({ .Key = symbol.isEmpty() ? "%" : symbol });
  window->LoadPayments();
  return window;
});
