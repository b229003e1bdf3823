/*
 * Settles, group by group, whether a registered person keeps the stored data or gets those of the
 * web application. CollectApplicationDifferences flags the groups that need a decision, depending
 * on PersonState.InternImportLevel and on whether the basic data are kept. If none is flagged,
 * CompareApplicationWithPerson returns the considered items unasked; otherwise TFUZmeny shows the
 * flagged groups, and its constructor turns the flags of its own copy into a preselection that the
 * buttons switch. Filled entries that the user then does not take over are listed in
 * ItemsNotTakenOver, which is emptied at the start of each comparison.
 */
#include "domain/persons/application_comparison.h"

#include "common/sql/journal_rows.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/application_items.h"
#include "domain/persons/birth_code_generator.h"
#include "domain/persons/person_facts.h"
#include "domain/persons/person_payments_window.h"
#include "domain/rules/person_studies.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Taken has two meanings in turn: from CollectApplicationDifferences it says that a group needs a
// decision, in the window's copy that the application's side will be stored. Both arrays are
// indexed by the group number itself, so element 0 stays unused.
struct Differences {
  QStringList Differing = {};
  QStringList Considered = {};  // of these, the ones that the level of the import cares about
  std::array<bool, kItemGroups + 1> Taken = {}, Locked = {};
  bool OnlyFillIns = true;  // of every difference one side is empty
};

// Holds references to both rows, so they have to stay open as long as the window lives. Panels and
// buttons are found again by name: PAA, PLL, PPP or BBB and the group number.
struct TFUZmeny : TVanteroForm {
  UI(TListBox, LBStud)
  UI(TScrollBox, sbSkupiny)
  UI(TRadioGroup, rgCPas)
  UI(TButton, TPlatby, BOK, BCancel)

  TFUZmeny(Dataset& person, Dataset& application, const Differences& found, bool employee);
  ChosenItems Chosen() const;

 private:
  Item Group(int group);
  Item Side(int group, bool ofPerson);
  void PaintSides(int group);
  void ListStudies(bool employee);

  Dataset &person_, &application_;
  Differences found_;
  bool confirmed_ = false;
};

}  // namespace

static constexpr int kAddress = 3;  // group of items

static bool IsCompared(const QString& item) {
  return item != "OREZ1" || AtInstallation(Settings().CategoryInstallation);
}

// Names and address are protected as whole groups, of the other groups just the listed items. One
// differing protected item locks its whole group: with a changed OP, the rest of group 2 cannot be
// switched either.
static bool IsProtected(const QString& item) {
  static const QStringList items{ "OBC", "RMISTO", "OP", "CPAS", "TRVCR", "SDELENI" };
  return GroupOfItem(item) == 1 || GroupOfItem(item) == kAddress || items.contains(item);
}

// He applied with the titles that he had by then.
static bool HasGraduatedSince(Dataset& person, Dataset& application) {
  const Field* sent = application.FindField("UDUZAVRENO");
  const char query[] = R"(
    select count(*) from STUDIUM
     where SOIDENT = :PERSON and SDRUH in ('B', 'M', 'N', 'D', 'R') and SSTAV = 'A' and SDSTAV >= :SENT)";
  // Without the column for the time of sending, the titles are compared as usual. A study whose
  // SDSTAV falls on the very day of sending counts as later.
  return sent && Value(query, { { "PERSON", person["OIDENT"].Value() }, { "SENT", sent->AsDay() } }).toInt() > 0;
}

// Level 3 and kept basic data flag a group at any considered difference, level 2 alone just where
// both sides are filled. At other levels no group is flagged unless the basic data are kept, so no
// window comes up.
static Differences CollectApplicationDifferences(Dataset& person, Dataset& application, bool basicDataKept) {
  Differences found;
  const int level = PersonState.InternImportLevel;
  for (const QString& item : PersonalItemsOf(application)) {
    const QString applied = ApplicationValue(application, item);
    QStringList stored{ person[PersonColumnOf(application, item)].Text() };
    // A passport stored in either column is no difference: with A1 in OCPAS1 and B2 in OCPAS2, an
    // applied B2 is skipped at the next line.
    if (item == "CPAS") stored << person["OCPAS2"].Text();
    if (!IsCompared(item) || stored.contains(applied)) continue;
    if (item.startsWith("TITUL") && HasGraduatedSince(person, application)) continue;
    const bool bothFilled = !applied.isEmpty() && !stored.join("").isEmpty();
    found.Differing << item;
    found.OnlyFillIns = found.OnlyFillIns && !bothFilled;
    // At level 2 an entry left empty on the web stays in Differing but out of Considered: alone it
    // does not open the window, yet Chosen can still use it for an address.
    if (applied.isEmpty() && level == 2) continue;
    found.Considered << item;
    const int group = GroupOfItem(item);
    if ((bothFilled && level == 2) || level == 3 || basicDataKept) found.Taken[group] = true;
    if (basicDataKept && IsProtected(item)) found.Locked[group] = true;
  }
  return found;
}

// A person's applications come over in the order of their fields, and to each faculty in its own time.
static bool WroteAnotherSince(const QString& person, Dataset& application) {
  const Field* sent = application.FindField("UDUZAVRENO");
  if (!sent || sent->IsNull()) return false;
  // max over no rows gives one null, so null means no later application. The strict comparison
  // leaves out the application itself.
  return !Value(R"(
            select max(p.UIDENT) from PRIHLASKA p join WUCHA w on w.UIDENT = p.UWEBID
             where p.UOIDENT = :PERSON and w.UDUZAVRENO > :SENT)",
                { { "PERSON", person }, { "SENT", sent->Value() } })
              .isNull();
}

// To another faculty he may have told a new name or address long before this one takes his application over. What his
// other applications have brought into his record is no correction.
static bool WasCorrectedSince(Dataset& person, Dataset& application, const QStringList& items) {
  const Field* sent = application.FindField("UDUZAVRENO");
  if (!sent || sent->IsNull()) return false;
  const QVariant key = person["OIDENT"].Value();
  QueryRows then = RowAsOf(sent->Value(), { "OSOBA", "OIDENT" }, key);
  const auto now = [&](const QString& item) { return person[PersonColumnOf(application, item)].Text(); };
  const auto corrected = [&](const QString& item) {
    return then[PersonColumnOf(application, item)].Text() != now(item);
  };
  // Without a record from that time, or when none of the items has changed since, there is no
  // correction to speak of.
  if (then.Empty() || std::ranges::none_of(items, corrected)) return false;
  for (Dataset& other :
       Rows("select w.* from PRIHLASKA p join WUCHA w on w.UIDENT = p.UWEBID where p.UOIDENT = :PERSON",
            { { "PERSON", key } })) {
    // One application has to explain all the items together. If the street went from Lipová to
    // Dubová and another application says Dubová, the change came from the web; if the street
    // matches there but the town does not, and no other application fits, it counts as a
    // correction.
    if (std::ranges::all_of(items, [&](const QString& item) { return ApplicationValue(other, item) == now(item); }))
      return false;
  }
  return true;
}

// ---- the window

// In Czech and in English.
static std::pair<QString, QString> NameOfItem(const QString& item) {
  static const QHash<QString, std::pair<QString, QString>> names{
    { "PRIJMENI", { "Příjmení", "Surname" } },
    { "JMENO", { "Jméno", "First name" } },
    { "STREDJMENO", { "Prostřední jméno", "Middle name" } },
    { "ROZEN", { "Rodné příjmení", "Surname at birth" } },
    { "TITUL", { "Titul", "Title" } },
    { "TITULZA", { "Titul za jménem", "Title after the name" } },
    { "OP", { "Číslo OP", "Identity card" } },
    { "CPAS", { "Číslo pasu", "Passport" } },
    { "OBC", { "Občanství", "Citizenship" } },
    { "TRVCR", { "Trvalý pobyt v ČR", "Permanent residence in the Czech Republic" } },
    { "RMISTO", { "Obec narození", "Place of birth" } },
    { "RKROK", { "Okres narození", "District of birth" } },
    { "RSTAT", { "Stát narození", "Country of birth" } },
    { "BYT", { "Byt", "Flat" } },
    { "ULICE", { "Ulice", "Street" } },
    { "MESTO", { "Obec", "Town" } },
    { "CPORI", { "Č.p.", "House number" } },
    { "PSC", { "PSČ", "Postcode" } },
    { "KROK", { "Okres", "District" } },
    { "STAT", { "Stát", "Country" } },
    { "OBEC", { "Obec - kód", "Code of the town" } },
    { "DS", { "Datová schránka", "Data box" } },
    { "SDELENI", { "Zasílání sdělení", "Consent to messages" } },
    { "OREZ1", { "Osoba - dopl. údaj 1", "Additional item" } },
    { "ZASTUPCE", { "Kontaktní osoba 1", "Contact person 1" } },
    { "ZASTUPCE2", { "Kontaktní osoba 2", "Contact person 2" } },
  };
  // An item missing from the table gives two empty names, so a new one in groups 1 to 8 needs an
  // entry here too.
  return names[item];
}

// An address without a country is shown as country 203, an empty citizenship or country of birth
// is not. TRVCR shows NE for anything but A, while SDELENI tells a refusal from no answer.
static QString ShownValue(const QString& item, const QString& value) {
  if (item == "STAT") return GetCodeName("ZEM", value.isEmpty() ? "203" : value);
  if (item == "OBC" || item == "RSTAT") return GetCodeName("ZEM", value);
  if (item.endsWith("KROK")) return GetCodeName("KROK", value);
  if (item == "OBEC" || item == "OREZ1") return GetCodeName(item, value);
  if (item == "TRVCR") return value == "A" ? "ANO" : "NE";
  if (item == "SDELENI") return value == "A" ? "Souhlasí" : value == "N" ? "Nesouhlasí" : "Nevyjádřil se";
  return value.simplified();
}

Item TFUZmeny::Side(int group, bool ofPerson) {
  std::vector<Items> lines;
  for (const QString& item : ItemsOfGroup(group)) {
    if (!IsCompared(item)) continue;
    QString value =
        ofPerson ? person_[PersonColumnOf(application_, item)].Text() : ApplicationValue(application_, item);
    if (ofPerson && item == "CPAS") value = (value + " " + person_["OCPAS2"].Text()).trimmed();
    if (!ofPerson && item == "ROZEN" && value == ApplicationValue(application_, "PRIJMENI")) value.clear();
    auto* label = new TLabel((ofPerson ? "LO" : "LU") + item, this);
    label->SetAccelerator(false);
    label->SetWordWrap(item.startsWith("ZASTUPCE"));
    // An application without the column has to show nothing. ShownValue would otherwise turn the
    // missing value into NE for TRVCR or country 203 for STAT.
    label->SetText(ofPerson || application_.FindField("U" + item) ? ShownValue(item, value) : QString());
    if (found_.Considered.contains(item)) label->SetInk(clRed);
    lines.push_back({ Label(NameOfItem(item).first + ":"), Row({ *label }) });
  }
  auto* side = new TPanel((ofPerson ? "PLL" : "PPP") + QString::number(group), this);
  side->SetGround(clWindow);
  side->SetWidth(320);
  return In(*side, { Lines(lines) });
}

Item TFUZmeny::Group(int group) {
  auto* button = new TButton("BBB" + QString::number(group), this);
  button->SetHint("Přepne, která strana se uloží");
  button->SetEnabled(!found_.Locked[group]);
  // This switches the window's copy alone. CompareApplicationWithPerson still needs the unchanged
  // flags to know which groups were shown.
  button->OnClick = [this, group](TComponent*) {
    found_.Taken[group] = !found_.Taken[group];
    PaintSides(group);
  };
  Items rows{ Row({ Side(group, true), Side(group, false), *button, Spring }) };
  if (group == 2) rows.push_back(rgCPas(" Číslo pasu uložit jako "));
  return In(*new TPanel("PAA" + QString::number(group), this), rows);
}

// The side that will be stored is yellow.
void TFUZmeny::PaintSides(int group) {
  static const char* const names[] = { "&jméno", "&osobní údaje", "&trvalou adresu", "datovou &schránku", "",
                                       "",       "&další údaje",  "&zástupce" };
  auto& button = dynamic_cast<TButton&>(*FindComponent("BBB" + QString::number(group)));
  button.SetText((found_.Taken[group] ? "Ponechat " : "Převzít ") + QString(names[group - 1]));
  for (const bool ofPerson : { true, false }) {
    auto& side = dynamic_cast<TPanel&>(*FindComponent((ofPerson ? "PLL" : "PPP") + QString::number(group)));
    // For a taken group the comparison is true != true on the person's side, which stays plain,
    // and true != false on the application's, which turns yellow.
    side.SetGround(found_.Taken[group] != ofPerson ? Color(0xC0FFFF) : clWindow);
  }
}

void TFUZmeny::ListStudies(bool employee) {
  const char query[] = R"(
    select SSKR, SDRUH, SFST, SOBOR, SROC, SSTAV, SREF, SFAK from STUDIUM
     where SOIDENT = :ID
     order by SSKR desc, SIDENT desc)";
  QueryRows studies = Rows(query, { { "ID", person_["OIDENT"].Value() } });
  QStringList lines{ employee ? "Má úvazek." : "Nemá úvazek" };
  lines += studies.Empty() ? QStringList{ "Nemá žádné studium" } : QStringList{ "", "STUDIA:" };
  for (Dataset& study : studies) {
    const auto name = [&](const char* table, const char* column) { return GetCodeName(table, study[column].Text()); };
    const QString year = study["SSKR"].AsInt() == GetFacultyParams().pmAktSkr ? QString() : study["SSKR"].Text();
    const QStringList what{ study["SFAK"].Text(), name("DRUH", "SDRUH"), name("FST", "SFST"), study["SOBOR"].Text(),
                            "roč: " + study["SROC"].Text() };
    // Fixed widths keep the columns aligned: the year takes 5 characters, year and description
    // together 55, so the state starts at the 57th and is cut to 16.
    lines << PadOrCut(PadOrCut(year, 5) + what.join('/'), 55) + ' ' + PadOrCut(name("STAV", "SSTAV"), 16) + ' ' +
                 name("REFERENT", "SREF");
  }
  LBStud.SetItems(lines);
}

TFUZmeny::TFUZmeny(Dataset& person, Dataset& application, const Differences& found, bool employee)
    : TVanteroForm("FUZmeny", "Přihláška již evidované osoby - " + person["OJMENO"].Text() + " " +
                                  person["OPRIJMENI"].Text() + " - " + person["ORODC"].Text()),
      person_(person),
      application_(application),
      found_(found) {
  const auto heading = [&](const QString& name, const QString& text) -> TLabel& {
    auto* label = new TLabel(name, this);
    label->SetText(text);
    label->SetBold();
    label->SetWidth(320);
    return *label;
  };
  Items groups{ Row({ heading("LEvidovano", "Evidováno"), heading("LPrihlaska", "Přihláška z webu"), Spring }) };
  for (const int group : { 1, 2, 3, 4, 7, 8 }) groups.push_back(Group(group));
  rgCPas.SetItems({ "Č. pasu 1", "Č. pasu 2" });
  rgCPas.SetColumns(2);
  rgCPas.SetItemIndex(0);
  LBStud.SetHeight(110);
  Body({ LBStud, Fill(In(sbSkupiny, groups)),
         Buttons({ TPlatby("Přijaté platby") }, { BOK("&OK"), BCancel("&Návrat") }) }, 850, 600);
  LBStud.SetFieldLabel("Úvazky a studia osoby");
  ListStudies(employee);
  // Of somebody who studies, the office knows better than the web, except for data box and contact persons. Nor does an
  // earlier application put back what he has written in a later one or told the office since.
  const int key = person["OIDENT"].AsInt();
  const PersonStudies studies = CountPersonStudies(key, 'S');
  // A negative count is an error and must not pass for a person without studies, for whom the
  // web's data could be preselected.
  if (key > 0 && studies.Count < 0) throw Error("Nepodařilo se zjistit, zda osoba studuje.");
  const bool outdated = WroteAnotherSince(person["OIDENT"].Text(), application);
  for (const int group : { 1, 2, 3, 4, 7, 8 }) {
    // Visibility has to be set before the flag is turned into the preselection below. A shown
    // group may well start with the person's side chosen.
    dynamic_cast<TPanel&>(*FindComponent("PAA" + QString::number(group))).SetVisible(found_.Taken[group]);
    bool brings = false;
    QStringList contradicted;
    for (const QString& item : found_.Differing) {
      if (GroupOfItem(item) != group || ApplicationValue(application_, item).isEmpty()) continue;
      brings = true;
      // Filling an empty column contradicts nothing, so such an item does not make the application
      // count as overtaken.
      if (!person_[PersonColumnOf(application_, item)].IsNull()) contradicted << item;
    }
    const bool earlier =
        !contradicted.isEmpty() && (outdated || WasCorrectedSince(person_, application_, contradicted));
    // The web's side starts chosen if the group is not locked, brings a value, is not overtaken
    // and, for a person with studies, is 4 or 8. When a student sends a new street and a new data
    // box, group 3 starts on the stored side and group 4 on the web's.
    if (found_.Locked[group] || !brings || earlier || (studies.Any && group != 4 && group != 8))
      found_.Taken[group] = false;
    PaintSides(group);
  }
  TPlatby.SetHint("Zobrazení přijatých plateb osoby");
  TPlatby.SetVisible(IsFacultyView && Settings().PaymentsFaculties.Contains(CurrentFaculty));
  TPlatby.OnClick = [this](TComponent*) {
    ShowPersonPayments({ .Key = person_["ORODC"].Text(),
                         .CentralPersonId = StudentPaysAs(person_["OIDOS"].Text(), person_["OIDENT"].Text()),
                         .Faculty = CurrentFaculty });
  };
  BOK.ModalResult = mrOk;
  OnShow = [this] { BOK.SetFocus(); };
  OnActivate = [this] {
    // In a bulk import a person with citizenship 203, where each difference has one side empty,
    // needs no look: OK is pressed at once and the preselection stands. confirmed_ keeps a later
    // activation from pressing it again.
    const bool plain = person_["OOBC"].Text() == "203" && found_.OnlyFillIns;
    if (PersonState.BulkImportActive && plain && !std::exchange(confirmed_, true)) BOK.Click();
  };
}

// Goes through Differing and not Considered, so that a taken address also brings its empty
// entries: a stored flat 5 is cleared when the application leaves the flat empty.
ChosenItems TFUZmeny::Chosen() const {
  ChosenItems chosen{ .PassportColumn = rgCPas.ItemIndex() == 1 ? "OCPAS2" : "OCPAS1" };
  for (const QString& item : found_.Differing) {
    const int group = GroupOfItem(item);
    // Who leaves an entry out on the web does not ask for its deletion, and whoever takes over his new surname does not
    // mean to erase his title. An address is one entry.
    const bool kept = group != kAddress && ApplicationValue(application_, item).isEmpty();
    if (found_.Taken[group] && !kept) chosen.Items << item;
  }
  return chosen;
}

std::optional<ChosenItems> CompareApplicationWithPerson(Dataset& person, Dataset& application,
                                                        const PersonFacts& facts) {
  const Differences found = CollectApplicationDifferences(person, application, facts.Protected());
  ItemsNotTakenOver.clear();
  // A foreigner may have got one since he was registered. It has a command of its own.
  if (const QString number = ApplicationValue(application, "RODC");
      IsRealBirthNumber(number) && number != person["ORODC"].Text())
    ItemsNotTakenOver.push_back({ "Rodné číslo", "Birth number", number });
  // The considered items go back unasked. At level 2 these can only be fill-ins, since two filled
  // values that differ would have flagged the group.
  if (std::ranges::count(found.Taken, true) == 0) return ChosenItems{ .Items = found.Considered };
  TFUZmeny window(person, application, found, facts.IsEmployee);
  if (window.ShowModal() != mrOk) return {};
  ChosenItems chosen = window.Chosen();
  for (const QString& item : found.Considered) {  // the groups that were not shown only fill in what is missing
    // Asks the flags from before the window. With the window's own, a group where the user kept
    // the stored side would be added after all.
    if (!found.Taken[GroupOfItem(item)]) chosen.Items << item;
  }
  for (const QString& item : found.Differing) {
    const QString applied = ApplicationValue(application, item);
    // Neither chosen items nor those left empty on the web are reported. If the surname Nová is
    // refused and the title was left blank, just the surname is listed.
    if (applied.isEmpty() || chosen.Items.contains(item)) continue;
    const auto [name, englishName] = NameOfItem(item);
    ItemsNotTakenOver.push_back({ name, englishName, ShownValue(item, applied), item != "SDELENI" });
  }
  return chosen;
}

static const Picture picture("FUZmeny", [](const QString&) {
  static Query &person = *new Query, &application = *new Query;  // the window reads them as long as it lives
  person.Close();
  person.SetSql("select * from OSOBA where OIDENT = 1000001");
  person.Open();
  application.Close();
  application.SetSql(R"(
    select 'x' STOPXPAS, 'Vzorný Nový' UPRIJMENI, 'Adam' UJMENO, 'Lipová' UULICE, '7' UCPORI, 'Zkušebov' UMESTO,
           '90010' UPSC, '9001' UKROK, '203' USTAT
      from DUAL)");
  application.Open();
  return new TFUZmeny(person, application, CollectApplicationDifferences(person, application, false), false);
});
