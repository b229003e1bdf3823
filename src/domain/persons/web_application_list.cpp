/*
 * Prepares the window of valid web applications that PRIHLASKA does not hold yet, reads them and
 * lets the user cancel or restore one. The constructor lays out the controls, binds the code lists
 * and sets the starting choices without running the list query. The filter button and the flip of
 * a cancellation both end in OpenWebApplications, which has Selection build the condition from the
 * controls and then replaces the whole query. The two condition texts below are shared, so that
 * the list, the picker of codes and the update keep one meaning of "not taken over".
 */
#include "domain/persons/web_application_list.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/person_window_state.h"
#include "domain/rules/letter_texts.h"
#include "platform/ui/second_click.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// A single null among the UWEBID values would make "not in" unknown for every application and
// empty the list, so nulls are left out of the subquery.
static const QString kNotTakenOver = "UIDENT not in (select UWEBID from PRIHLASKA where UWEBID is not null)";
// An application without URODC matches no row here, so it counts as a new person.
static const QString kKnownPerson = "exists (select 1 from OSOBA where ORODC = URODC)";

void TFImportWucha::LayOut() {
  const Item codes = Lines({
      { Label("Druh studia"), Coded(editDruh, cbDruh), Label("Forma studia"), Coded(editFst, cbFst) },
      { Label("Obor"), Coded(editObor, eObor, btObor), Label("Jazyk výuky"), Coded(editJazyk, cbJazyk) },
  });
  Body({ In(pFiltr, { codes, Row({ Fill(rgZrusene("Přihlášky")), Fill(rgOsoba("Osoba")) }),
                      Row({ chbJenMoje("jen moje (ref: " + RoleReferent + ")"),
                            chbJenNeStudent("jen přihlášky osob neevidovaných ve Studentovi"), Spring,
                            bFiltrovat("&Filtrovat") }) }),
         Fill(gWStud), Row({ LPocet, Legend({ shZrusene }) }),
         Row({ rgOd("Import začít"), rgAutoPotvrd("Automaticky potvrzovat"),
               Col({ chbPokracovat("potvrzovat pokračování"), chbWuchaJenCJ("převádět jen ty s č.j.") }), Spring }),
         Buttons({ bZmenitZruseni("Z&měnit zrušení") },
                 { bImport("&IMPORT"), bPrerusitImp("&Přerušit import"), BKonec("&Zmiz") }) },
       900, 560);
  AsksAtEscape = false;
  ClosesWithMainWindow = true;
  rgZrusene.SetItems({ "Nezrušené", "Zrušené", "Všechny" });
  rgOsoba.SetItems({ "všechny", "nová osoba", "existující osoba" });
  for (TRadioGroup* group : { &rgZrusene, &rgOsoba }) group->SetColumns(3);
  rgOd.SetItems({ "od prvního záznamu", "od aktuálního" });
  rgAutoPotvrd.SetItems({ "přihlášky bez změny osobních údajů", "nic" });
  shZrusene.SetGround(Color::Rgb(0xEC, 0xC4, 0xC4));
  shZrusene.SetHint("Zrušené přihlášky");
  bZmenitZruseni.SetHint("Změní příznak u přihlášky:\r\nU nezrušené na Zrušenou, u zrušené na Nezrušenou.");
}

void TFImportWucha::AddColumns() {
  // ULICE, CPORI, MESTO, PSC and STAT are aliases computed by the select in OpenWebApplications; a
  // name changed there must be changed here too.
  const std::tuple<const char*, const char*, int> columns[] = {
    { "URODC", "RČ", 80 },      { "UIDENT", "Uident", 56 }, { "UPRIJMENI", "Příjmení", 110 },
    { "UJMENO", "Jméno", 80 },  { "UFST", "Forma", 44 },    { "UDRUH", "Druh", 36 },
    { "UOBOR", "Obor", 56 },    { "ULICE", "Ulice", 110 },  { "CPORI", "Č.p.", 50 },
    { "MESTO", "Obec", 110 },   { "PSC", "PSČ", 46 },       { "STAT", "Stát", 80 },
    { "UMAIL", "E-mail", 120 },
  };
  for (const auto& [field, title, width] : columns) gWStud.AddColumn(field, title, width);
  if (SameCode(Settings().LanguagePreparationFaculty, CurrentFaculty)) gWStud.AddColumn("UREZTXT3", "Agentura", 120);
  gWStud.SetDataSource(&DSWucha);
  // Only the UIDENT cell is coloured, and its colour is taken from the legend's shape so that the
  // two cannot differ.
  gWStud.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (field.Name == "UIDENT" && QWucha["UZRUSENO"].AsFlag()) style.Ground = shZrusene.Ground();
  };
  QWucha.ReadOnly = true;
}

TFImportWucha::TFImportWucha()
    : TVanteroForm("FImportWucha", "Hromadný import uchazečů"), referentFilter_(GetReferentFilterCondition()) {
  LayOut();
  AddColumns();
  BindCodeList({ .Table = "DRUH", .CodeEdit = &editDruh, .Picker = &cbDruh });
  BindCodeList({ .Table = "FST", .CodeEdit = &editFst, .Picker = &cbFst });
  BindCodeList({ .Table = "JAZYKST", .CodeEdit = &editJazyk, .Picker = &cbJazyk });
  // The picker offers only codes that some valid application still waiting to be taken over
  // carries.
  BindCodeList(
      { .Table = "OBOR",
        .CodeEdit = &editObor,
        .NameEdit = &eObor,
        .Picker = &btObor,
        .Condition = QString("*KOD in (select UOBOR from WUCHA where UPLATNA = 'A' and " + kNotTakenOver + ")") });
  // Ticked at the start only if no referent filter is in force already and the role has a referent
  // to compare with.
  chbJenMoje.SetChecked(referentFilter_.isEmpty() && !RoleReferent.isEmpty());
  chbJenNeStudent.SetVisible(AtUniversity());
  chbWuchaJenCJ.SetChecked(GetFacultyParams().pmWuchaJenCJ);
  bPrerusitImp.SetEnabled(false);

  // The tick is remembered only while the first choice of rgAutoPotvrd holds. A change of that
  // choice puts the remembered tick back, so one made under "nic" is lost.
  chbPokracovat.OnClick = [this](TComponent*) {
    if (rgAutoPotvrd.ItemIndex() == 0) confirmsGoingOn_ = chbPokracovat.Checked();
  };
  rgAutoPotvrd.OnClick = [this](TComponent*) {
    PersonState.InternImportLevel = rgAutoPotvrd.ItemIndex() == 0 ? 2 : 3;
    chbPokracovat.SetChecked(confirmsGoingOn_);
  };
  for (TRadioGroup* group : { &rgZrusene, &rgOsoba, &rgOd, &rgAutoPotvrd }) group->SetItemIndex(0);
  bFiltrovat.OnClick = [this](TComponent*) { OpenWebApplications(); };
  bZmenitZruseni.OnClick = [this](TComponent*) { FlipCancellation(); };
}

Where TFImportWucha::Selection() const {
  // The second round and courses that are not public still belong to the year before.
  const int year = GetFacultyParams().uchSkR;
  // With uchSkR = 2026, every application of 2026 passes, but one of 2025 only if UBEH is '2' or
  // its UCZV is among the listed courses. In SQL "and" binds tighter than "or", so the extra test
  // touches the earlier year alone.
  Where where("UPLATNA = 'A' and " + kNotTakenOver + R"( and (USKR = :SKR or USKR = :LONI
                and (UBEH = '2' or UCZV in (select KOD from CZV where NEVEREJNY in ('P', 'K')))))",
              { { "SKR", QString::number(year) }, { "LONI", QString::number(year - 1) } });
  // A blank code adds no condition, which is how UFAK and FDUREF drop out when they do not apply.
  // A UOBOR without a language in OBOR is compared as 'CZE'.
  const std::pair<QString, QString> equal[] = {
    { "UDRUH", editDruh.Text() },
    { "UFST", editFst.Text() },
    { "UOBOR", editObor.Text() },
    { "UFAK", IsFacultyView ? CurrentFaculty : QString() },
    { "FDUREF", chbJenMoje.Checked() ? RoleReferent : QString() },
    { "nvl((select upper(JAZYK) from OBOR where KOD = UOBOR), 'CZE')", editJazyk.Text() },
  };
  for (const auto& [column, code] : equal) {
    if (!code.trimmed().isEmpty()) AddCondition(where, { column + " = :CODE", { { "CODE", code.trimmed() } } });
  }
  // The third choice, index 2, adds nothing. An empty UZRUSENO counts as not cancelled.
  if (rgZrusene.ItemIndex() < 2)
    AddCondition(where, rgZrusene.ItemIndex() == 0 ? "nvl(UZRUSENO, 'N') <> 'A'" : "UZRUSENO = 'A'");
  if (rgOsoba.ItemIndex() > 0) AddCondition(where, QString((rgOsoba.ItemIndex() == 1 ? "not " : "") + kKnownPerson));
  // Leaves out known persons whose UOBC is '203', or '703' with a URODC that sorts as text before
  // '93'. Without nvl an empty UOBC would make the negated condition unknown and the row would
  // vanish.
  if (chbJenNeStudent.Checked()) {
    AddCondition(where, QString("not (" + kKnownPerson +
                                " and (nvl(UOBC, '-') = '203' or nvl(UOBC, '-') = '703' and URODC < '93'))"));
  }
  AddCondition(where, referentFilter_);
  return where;
}

bool TFImportWucha::OpenWebApplications() {
  const Where where = Selection();
  QWucha.Close();
  // UMESTOP decides for the whole address: if it is filled, street, number, code and state all
  // come from the columns ending in P, even empty ones, so two addresses never mix. OSOBA is 0 for
  // new persons, who therefore come first.
  QWucha.SetSql(R"(
    select UIDENT, UFID, USKR, URODC, UPRIJMENI, UJMENO, UFAK, UFST, UDRUH, UOBOR, UMAIL, UREZTXT3, UZRUSENO,
           nvl2(UMESTOP, UULICEP, UULICE) ULICE, nvl2(UMESTOP, UCPORIP, UCPORI) CPORI, nvl(UMESTOP, UMESTO) MESTO,
           nvl2(UMESTOP, UPSCP, UPSC) PSC, (select NAZEV from ZEM where KOD = nvl2(UMESTOP, USTATP, USTAT)) STAT,
           case when )" +
                    kKnownPerson + " then 1 else 0 end OSOBA from WUCHA, FDOPARAM where FID = UFID and " + where.Sql() +
                    " order by OSOBA, URODC, UOBOR, UIDENT",
                where.Values);
  if (IsDebugAccount()) SaveDebugSql(QWucha, "web_prihlasky", "txt");
  // After a failed read the count shows 0. The two buttons stay disabled unless there is a row to
  // work on.
  const bool read = ExecQuery(QWucha, { .Caption = "Chyba při přípravě web. přihlášek pro načtení" });
  LPocet.SetText("Počet vybraných záznamů: " + QString::number(read ? QWucha.Count() : 0));
  SetEnabled({ bZmenitZruseni, bImport }, read && !QWucha.Empty());
  return read;
}

void TFImportWucha::FlipCancellation() {
  if (IsSecondClick()) return;
  const bool cancels = !QWucha["UZRUSENO"].AsFlag();
  // The key is taken before the query is reopened, because the update and the message need it and
  // the return to the row comes last.
  KeptPlace place(QWucha, "UIDENT");
  // The condition is tested again in the update itself: if the application was taken over after
  // the list was read, no row changes and the user is told so. The list is read again in either
  // case.
  const int waiting =
      Change("update WUCHA set UZRUSENO = :ZRUSENO where UIDENT = :ID and " + kNotTakenOver,
             { { "ZRUSENO", cancels ? "A" : "N" }, { "ID", place.Key() } },
             QString("Nepodařilo se označit webovou přihlášku za %1.").arg(cancels ? "Zrušenou" : "Nezrušenou"));
  if (waiting == 0) ShowMsg("Webová přihláška ID " + QString::number(place.Key()) + " už je převedena.");
  if (OpenWebApplications()) place.Return();
}
