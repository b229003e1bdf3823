/*
 * Looks up the officers of a faculty whose term covers a given day and leaves the wanted one in
 * the shared SignatoryData. One query builder serves the load by person, the search for a sole
 * deputy and the choice window, and one converter turns the current row into a TUdaje. Loading and
 * choosing clear SignatoryData before anything else, so a failed load or a cancelled choice leaves
 * it empty instead of keeping the previous officer. The check before printing counts matching
 * terms in the same table and does not touch SignatoryData.
 */
#include "domain/letters/options/signatory.h"

#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/house.h"
#include "platform/typed_date.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// The beginning of the day, at which a term that ends on this day still lasts.
static QDateTime DayOf(const QString& printDate) {
  // A blank print date means today.
  if (printDate.trimmed().isEmpty()) return Clock().date().startOfDay();
  const QDate day = ReadTypedDate(printDate);
  // Callers that must not throw have to catch this: LoadSignatory and CheckSignatory do,
  // OnlyDeputy and the choice window let it through.
  if (!day.isValid()) throw Error("\"" + printDate + "\" není datum.");
  return day.startOfDay();
}

// The kinds '3' and '4' narrow '1' and '2' to the first code of their lists, 1 and 15.
static QString FunctionCodes(QChar kind) {
  static const QMap<QChar, QString> codes = {
    { '0', "1, 2, 3, 15, 16" }, { '1', "1, 2, 3" }, { '2', "15, 16" }, { '3', "1" }, { '4', "15" }
  };
  // An unknown kind gives "in (null)", which is valid SQL and matches no row.
  return codes.value(kind, "null");
}

// Shared by the callers below. The order matters: whoever takes the first row gets the lowest
// function code, then the first surname. The codes may be joined into the text because they come
// from the fixed table above; the caller's values are bound.
static void SetOfficersQuery(Query& officers, const SignatoryQuery& query) {
  officers.SetSql(
      "select F.TITULY_PRED || ' ' || F.JMENO || ' ' || F.PRIJMENI || ', ' || F.TITULY_ZA as JMENO, "
      "decode(F.POHLAVI, 2, nvl(V.ZNAZEV, V.NAZEV), V.NAZEV) || ' ' || F.FUNKCE_POPIS as FUNKCE, V.ANAZEV || '"
      " ' || F.FUNKCE_APOPIS as AFUNKCE, "
      "decode(F.POHLAVI, 1, 'M', 2, 'F') as POHLAVI, F.OIDENT, F.DATUM_OD, F.DATUM_DO, F.FUNKCE_KOD "
      "from FUNKCE_DEKANI F left join VSFUNKCE V on V.KOD = F.FUNKCE_KOD "
      "where F.FUNKCE_KOD in (" +
      FunctionCodes(query.Kind) + ") and F.FAKULTA = :FACULTY and :DAY between F.DATUM_OD and F.DATUM_DO" +
      (query.PersonId.isEmpty() ? "" : " and F.OIDENT = :PERSON") +
      " order by F.FUNKCE_KOD, F.PRIJMENI, F.OIDENT, F.DATUM_OD");
  officers.Params["FACULTY"].Value = query.Faculty;
  officers.Params["DAY"].Value = DayOf(query.PrintDate);
  // The statement contains :PERSON under the same condition, so the two tests must change
  // together.
  if (!query.PersonId.isEmpty()) officers.Params["PERSON"].Value = query.PersonId;
}

// Reads the row on which the query stands and does not move it. The SQL puts ", " between the name
// and the titles after it, so a name without such titles arrives ending in a comma.
static TUdaje OfficerOf(Query& officers) {
  const auto text = [&](const char* column) { return officers[column].Text().trimmed(); };
  QString name = text("JMENO");
  if (name.endsWith(',')) name.chop(1);  // no title follows it
  return { .Jmeno = name,
           .Fce = text("FUNKCE"),
           .FceA = text("AFUNKCE"),
           .FceKod = text("FUNKCE_KOD"),
           .Oident = text("OIDENT"),
           .FOd = text("DATUM_OD"),
           .FDo = text("DATUM_DO"),
           .Pohl = text("POHLAVI") };
}

// True means that the query ran, not that somebody was found: with no officer in term
// SignatoryData stays empty, and the caller has to look at its Oident.
bool LoadSignatory(const SignatoryQuery& query) {
  SignatoryData = {};
  if (query.PersonId.isEmpty()) return false;
  SignatoryQuery wanted = query;
  // Only appeals are also signed by the rector's deputies.
  if (query.Faculty == InstallationCode && RunningProgram != 'O') wanted.Kind = '1';
  // Tested after the kind was possibly forced to '1' above, so there "-1" works even if the caller
  // asked for '0'. Clearing the id drops the person condition, and the first row of the ordering
  // is taken: a holder of code 1 comes before one of code 2.
  if (wanted.PersonId == "-1") {
    if (wanted.Kind != '1') return false;
    wanted.PersonId.clear();
  }
  Query officers;
  // Building the query throws when the print date cannot be read.
  try {
    SetOfficersQuery(officers, wanted);
  } catch (const Error& error) {
    ShowMsg("Chyba při načítání osoby pro podpis: " + error.Text);
    return false;
  }
  if (!ExecQuery(officers, { .Caption = "Chyba při načítání osoby pro podpis" })) return false;
  if (!officers.Empty()) SignatoryData = OfficerOf(officers);
  return true;
}

// Returns the officer directly and leaves SignatoryData alone. Rows are counted, not people: one
// person who holds both code 15 and code 16 on that day makes two rows, so the result is empty.
TUdaje OnlyDeputy(const QString& faculty, const QString& printDate) {
  Query officers;
  SetOfficersQuery(officers, { .Faculty = faculty, .Kind = '2', .PrintDate = printDate, .PersonId = {} });
  RunQuery(officers, "Chyba při načítání osoby pro podpis");
  return officers.Count() == 1 ? OfficerOf(officers) : TUdaje();
}

bool CheckSignatory(const SignatoryCheck& check) {
  QDateTime day;
  try {
    day = DayOf(check.PrintDate);
  } catch (const Error& error) {
    ShowMsg("Chyba při kontrole osoby k podpisu.\nŠpatný formát data tisku: " + error.Text);
    return false;
  }
  const QString date = DateToText(day.date());
  // A name typed by hand has no person id, so there is no term to look up. Outside the university
  // printing goes on; at the university the user decides.
  if (check.PersonId.trimmed().isEmpty()) {
    return !AtUniversity() ||
           AskYesNo(
               "Zadaná osoba pro podpis není vybraná z číselníku\nfunkcionářů a proto nelze zkontrolovat, zda je platná\npro datum tisku " +
                   date + ".\n\nChcete pokračovat bez této kontroly",
               true);
  }
  Where term("OIDENT = :PERSON and FAKULTA = :FACULTY and :DAY between DATUM_OD and DATUM_DO",
             { { "PERSON", check.PersonId }, { "FACULTY", check.Faculty }, { "DAY", day } });
  // With both bounds given, the row must be the very term that was chosen. Another term of the
  // same person does not count, even if it covers the day. The time of day is cut off, as the
  // bounds are plain dates.
  if (!check.TermFrom.isEmpty() && !check.TermTo.isEmpty()) {
    term.Text += " and trunc(DATUM_OD) = :BEGINS and trunc(DATUM_DO) = :ENDS";
    term.Values.insert({ { "BEGINS", DateOf(check.TermFrom) }, { "ENDS", DateOf(check.TermTo) } });
  }
  const std::optional<int> terms =
      CountRows("FUNKCE_DEKANI", term,
                check.Representing ? "Chyba při kontrole zastupující osoby" : "Chyba při kontrole osoby k podpisu");
  // An empty optional also differs from 0, so this line ends both cases: a failed count gives
  // false, one or more terms give true. Just a count of 0 goes on to the messages below.
  if (terms != 0) return terms.has_value();
  if (check.Representing) {
    ShowMsg("\"Datum platnosti OD\" (" + date + ") nespadá do funkčního období vybrané osoby.");
    return false;
  }
  return AskYesNo("Datum tisku (" + date + ") nespadá do funkčního období vybrané osoby pro podpis (" + check.TermFrom +
                      " .. " + check.TermTo + ").\nJe to v pořádku",
                  true);
}

// ---- the choice

namespace {
// The constructor already loads the officers, so the caller can look at them before the window is
// shown. Officers and the rows of lvOsoby are filled together and share their index.
struct TFTiskPodpis : TVanteroForm {
  UI(TListView, lvOsoby)
  UI(TLabel, lDatum, lDatumDo, lFakulta)
  UI(TButton, btnOK, btnNavrat)
  std::vector<TUdaje> Officers;

  TFTiskPodpis(const SignatoryChoice& choice)
      : TVanteroForm("FTiskPodpis", !choice.Caption.isEmpty() ? choice.Caption
                                    : choice.Kind == '0'      ? "Výběr osoby pro podpis"
                                                              : "Seznam funkcionářů VŠ") {
    lvOsoby.AddColumn("Jméno", 260);
    lvOsoby.AddColumn("Funkce", 220);
    lvOsoby.AddColumn("Funkce (angl.)", 180);
    Body({ Fill(lvOsoby),
           Row({ lDatum("Osoby platné k datu: " + DayOf(choice.PrintDate).toString("dd.MM.yyyy")),
                 lDatumDo("do data: " + choice.EndDate), Gap(16),
                 lFakulta("Fakulta: " + GetCodeName("FAK", choice.Faculty)), Spring }),
           Buttons({}, { btnOK("&OK"), btnNavrat("&Návrat") }) },
         709, 285);
    lDatumDo.SetVisible(!choice.EndDate.trimmed().isEmpty());
    // Without a selected row the window stays open, so a result of mrOk guarantees a valid index
    // for ChooseSignatory.
    btnOK.OnClick = [this](TComponent*) {
      if (lvOsoby.ItemIndex() >= 0) ModalResult = mrOk;
    };
    // Goes through the button, so that the same test of the selection applies.
    lvOsoby.OnDblClick = [this](TComponent*) { btnOK.Click(); };
    btnNavrat.ModalResult = mrCancel;
    FillList(choice);
  }

  void FillList(const SignatoryChoice& choice) {
    Query officers;
    SetOfficersQuery(officers,
                     { .Faculty = choice.Faculty, .Kind = choice.Kind, .PrintDate = choice.PrintDate, .PersonId = {} });
    if (ExecQuery(officers, { .Caption = "Chyba při načítání hodnot" })) {
      for (; !officers.Eof(); officers.Next()) {
        const TUdaje& officer = Officers.emplace_back(OfficerOf(officers));
        lvOsoby.Add({ officer.Jmeno, officer.Fce, officer.FceA });
        // The asterisks on both sides keep id 1 from being found in "*11*12*". The first match
        // wins, because the index is no longer negative afterwards.
        if (lvOsoby.ItemIndex() < 0 && choice.PreselectIds.contains("*" + officer.Oident + "*"))
          lvOsoby.SetItemIndex(lvOsoby.Count() - 1);
      }
    }
    // No preselected officer is in the list, so the first one is offered.
    if (lvOsoby.ItemIndex() < 0 && !Officers.empty()) lvOsoby.SetItemIndex(0);
    btnOK.SetEnabled(!Officers.empty());
  }
};
}  // namespace

bool ChooseSignatory(const SignatoryChoice& choice) {
  SignatoryData = {};
  TFTiskPodpis window(choice);
  // A single row is accepted unseen just for kind '1'; for the other kinds the user confirms even
  // a single officer.
  const bool only = window.Officers.size() == 1 && choice.Kind == '1';
  if (!only && window.ShowModal() != mrOk) return false;
  SignatoryData = window.Officers[only ? 0 : size_t(window.lvOsoby.ItemIndex())];
  // A row without a person id counts as no choice, although SignatoryData has been filled by then.
  return !SignatoryData.Oident.isEmpty();
}

// The key is a faculty code; without it the current faculty is used.
static const Picture picture("FTiskPodpis", [](const QString& key) {
  return new TFTiskPodpis({ .Faculty = key.isEmpty() ? CurrentFaculty : key, .Kind = '0' });
});
