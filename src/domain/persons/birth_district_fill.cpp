/*
 * Fills in the district or the country of birth for the people in a filtered list. Run walks the
 * list, skips people already filled unless told otherwise, and for districts lets FindDistrict
 * compare the place of birth with the code list of towns; doubtful places can be marked, logged
 * and put to the user. AskDistrict waits for him inside that walk while the window goes on
 * handling messages, so the button handlers reach it through answer_ and interrupted_. The window
 * refuses to close until the run is over.
 */
#include "domain/persons/birth_district_fill.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filtered_list.h"
#include "domain/rules/identifiers.h"
#include "domain/validation/checked_item.h"
#include "platform/ui/pictures.h"
#include "platform/ui/second_click.h"
#include "shell/base_window.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

const QString kHomeCountry = "203", kDistrictAbroad = "7777";

// Both the code list and the stored places pass through here, so Ústí nad Labem and USTI NAD LABEM
// meet as USTINADLABEM. Towns that differ just in accents share one key and come up as a choice.
QString Comparable(const QString& place) { return RemoveDiacritics(RemoveSpaces(place)).toUpper(); }

struct Town {
  QString Caption, District;
};

struct TFMNarozeni : TVanteroForm {
  UI(TGroupBox, gbStat, gbOkres)
  UI(TEdit, editStat, eStat, eZnacka)
  UI(TBitBtn, btStat)
  UI(TRadioGroup, rgZnaceni, rgOd)
  UI(TListBox, lbObce)
  UI(TCheckBox, chbLog, chbJasne, chbPrepsat)
  UI(TLabel, LTrvale, LOsoba, LPocet)
  UI(TButton, bStat, bOkres, bPreskocit, bPouzit, bProblemy, bPrerusit, bZmiz)
  bool Changed = false;

  explicit TFMNarozeni(Dataset& list);

 private:
  void SetRunning(bool running);
  void Run(bool districts);
  void LoadTowns();
  QString FindDistrict(Dataset& person);
  QString AskDistrict(const QList<Town>& towns);
  void Mark(bool problem);
  void Log(Dataset& person, const QString& problem);
  void Write(int person, QVariantMap values);

  Dataset& list_;
  // S selects STUDIUM, any other letter PRIHLASKA; the letter also begins the column names of the
  // list.
  const QString letter_ = AgendaLetter();
  QHash<QString, QList<Town>> towns_;
  QStringList problems_;
  int written_ = 0;
  bool interrupted_ = false;
  std::optional<bool> replacesMarks_;  // that others have set; asked once in a run
  std::optional<QString> answer_;      // the district that the user chose; empty = he passed the person over
};

TFMNarozeni::TFMNarozeni(Dataset& list) : TVanteroForm("FMNarozeni", "Editace okresu a státu narození"), list_(list) {
  const Item country = In(gbStat("Stát narození"),
                          { Label("Všem vyfiltrovaným studentům doplní vybraný stát narození"),
                            Row({ Label("Stát"), Fill(Coded(editStat, eStat, btStat)), bStat("Doplň &stát") }) });
  const Item options =
      Col({ rgZnaceni("Kam poznačit problémové"), Row({ Label("Značka"), eZnacka, Spring }),
            chbLog("&logovat problémy"), chbJasne("&jen jasné případy"), bOkres("Doplň &okres"), Spring });
  const Item choice =
      Col({ Row({ Label("Město trvalé adr:"), Fill(LTrvale) }), Fill(lbObce),
            Flow({ bPouzit("Použít &vybraný"), bPreskocit("Přes&kočit"), bProblemy("!! P&ROBLÉMY - zobrazit !!") }) });
  Body({ country,
         Fill(In(gbOkres("Okres narození"),
                 { Label("Všem vyfiltrovaným studentům se pokusí doplnit okres narození dle vyplněné obce narození"),
                   Fill(Row({ options, Fill(choice) })) })),
         Row({ rgOd("Začít/pokračovat od"), chbPrepsat("přepsat již v&yplněné"), Fill(LOsoba), LPocet }),
         Buttons({ bPrerusit("Přer&ušit") }, { bZmiz("&Zmiz") }) },
       680, 470);
  AsksAtEscape = false;
  BindCodeList({ .Table = "ZEM", .CodeEdit = &editStat, .NameEdit = &eStat, .Picker = &btStat, .Required = true });
  rgZnaceni.SetItems({ "nikam", "označení referent", "označení společné" });
  rgOd.SetItems({ "prvního", "aktuálního" });
  rgOd.SetColumns(2);
  for (TRadioGroup* group : { &rgZnaceni, &rgOd }) group->SetItemIndex(0);
  eZnacka.SetMaxLength(1);
  eZnacka.SetText("X");
  chbLog.SetChecked(true);
  lbObce.SetFieldLabel("Obce");
  LOsoba.SetAccelerator(false);
  bPreskocit.SetHint("přeskočí aktuální osobu");
  bPouzit.SetHint("použije vybraný okres");
  SetEnabled({ lbObce, bPouzit, bPreskocit }, false);
  SetRunning(false);

  bStat.OnClick = [this](TComponent*) {
    if (CheckCodeListBinding(btStat, "stát místa narození") &&
        AskYesNo("Opravdu chcete všem vyfiltrovaným studentům nastavit jako stát narození " + Quoted(eStat.Text()),
                 true))
      Run(false);
  };
  bOkres.OnClick = [this](TComponent*) {
    if (rgZnaceni.ItemIndex() > 0 && TrimEntry(eZnacka).isEmpty()) {
      ShowMsgAndFocus(eZnacka, "Pokud chcete označit problémové, vyplňte značku!");
    } else if (AskYesNo("Opravdu chcete všem vyfiltrovaným studentům doplnit okres narození podle obce narození",
                        true)) {
      Run(true);
    }
  };
  bPouzit.OnClick = lbObce.OnDblClick = [this](TComponent* sender) {
    if (sender == &bPouzit && IsSecondClick()) return;  // it would answer for the next person
    if (lbObce.ItemIndex() >= 0) answer_ = lbObce.Data(lbObce.ItemIndex()).toString();
  };
  bPouzit.SetDefault(true);
  bPreskocit.OnClick = [this](TComponent*) { answer_ = QString(); };
  bPrerusit.OnClick = [this](TComponent*) { interrupted_ = true; };
  bProblemy.OnClick = [this](TComponent*) { SaveListToTextFile(problems_, { .Kind = 1, .Cut250 = true }); };
  // bZmiz is disabled during a run, so the window cannot be closed while Run is still using it.
  OnCloseQuery = [this] { return bZmiz.Enabled(); };
}

void TFMNarozeni::SetRunning(bool running) {
  bPrerusit.SetEnabled(running);
  // gbOkres has to stay enabled as a whole: it holds the list of towns and the buttons that answer
  // AskDistrict during the run.
  SetEnabled({ gbStat, bOkres, rgZnaceni, eZnacka, chbLog, chbJasne, chbPrepsat, rgOd, bZmiz }, !running);
  bProblemy.SetEnabled(!running && !problems_.isEmpty());
  // The constructor calls this before the window is shown, when nothing can take the focus yet.
  if (Visible()) (running ? bPrerusit : bZmiz).SetFocus();
}

void TFMNarozeni::LoadTowns() {
  if (!towns_.isEmpty()) return;
  // Sorted by district name, then town, which becomes the order of the choices for an ambiguous
  // name.
  for (Dataset& town :
       Rows("select o.NAZEV, o.KROK, k.NAZEV OKRES from OBEC o, KROK k where o.KROK = k.KOD order by 3, 1", {},
            "Chyba při dohledávání obce")) {
    towns_[Comparable(town["NAZEV"].Text())]
        << Town{ town["NAZEV"].Text() + ", okr. " + town["OKRES"].Text(), town["KROK"].Text() };
  }
}

void TFMNarozeni::Log(Dataset& person, const QString& problem) {
  // Names the person by the caption of LOsoba, so Run has to set that before anything is logged.
  if (chbLog.Checked()) problems_ << LOsoba.Text() + ", oident: " + person["OIDENT"].Text() + " - " + problem;
}

// The office marks records with other letters by hand, for work of its own.
void TFMNarozeni::Mark(bool problem) {
  if (rgZnaceni.ItemIndex() == 0) return;
  const bool student = letter_ == "S";
  const QString column = letter_ + (rgZnaceni.ItemIndex() == 1 ? "SIGNR" : "SIGN"), mark = eZnacka.Text();
  const QString table = student ? "STUDIUM" : "PRIHLASKA";
  const QString record = list_[letter_ + "IDENT"].Text();
  Attempt([&] {
    const QString present =
        Value("select " + column + " from " + table + " where " + letter_ + "IDENT = :ID", { { "ID", record } })
            .toString();
    // Goes on in two cases: a problem without our mark yet, or no problem but our mark still
    // there. With X as the mark, a clear person marked A is left alone.
    if ((present == mark) == problem) return;
    if (!present.isEmpty() && present != mark) {
      // One answer holds for the rest of the run: after No, records with other marks are passed
      // over, while unmarked ones still get the mark.
      if (!replacesMarks_)
        replacesMarks_ =
            AskYesNo(LOsoba.Text() + " už má jinou značku (" + present + ").\r\nMá se přepsat, i u dalších osob", true);
      if (!*replacesMarks_) return;
    }
    Change(QString("update %1 set %2 = :MARK, %3KDO = :LOGIN, %3DT = sysdate where %3IDENT = :ID")
                   .arg(table, column, letter_) +
               (student ? "" : " and nvl(USPIS, 'O') in ('O', 'P', 'R')"),
           { { "MARK", problem ? mark : QString() }, { "LOGIN", CurrentLogin }, { "ID", record } },
           "Chyba při zápisu označení (" + letter_ + "IDENT: " + record + ")");
    Changed = true;
  });
}

QString TFMNarozeni::AskDistrict(const QList<Town>& towns) {
  lbObce.SetItems({});
  for (const Town& town : towns) lbObce.Add(town.Caption, town.District);
  lbObce.SetItemIndex(0);
  SetEnabled({ lbObce, bPouzit, bPreskocit }, true);
  lbObce.SetFocus();
  // Runs also when Abort leaves the loop, so the list and its buttons do not stay usable between
  // questions.
  const auto done = qScopeGuard([this] {
    bPrerusit.SetFocus();
    lbObce.SetItems({});
    SetEnabled({ lbObce, bPouzit, bPreskocit }, false);
  });
  // The old answer is dropped first, or it would settle the next person's question.
  // WaitForMessages lets the button handlers run, which set answer_ or interrupted_.
  for (answer_.reset(); !answer_; WaitForMessages()) {
    if (interrupted_) throw Abort();
  }
  return *answer_;
}

// Empty when it cannot be told.
QString TFMNarozeni::FindDistrict(Dataset& person) {
  const QString place = person["ORMISTO"].Text().trimmed(), country = person["ORSTAT"].Text().trimmed();
  if (!place.isEmpty() && !country.isEmpty() && country != kHomeCountry) return kDistrictAbroad;
  QList<Town> towns = place.isEmpty() ? QList<Town>() : towns_.value(Comparable(place));
  // One matching town is not enough without country 203: with an empty country the place may lie
  // abroad under the same name, so the case counts as doubtful.
  const bool clear = towns.size() == 1 && country == kHomeCountry;
  Mark(!clear);
  if (clear) return towns[0].District;
  if (towns.isEmpty()) {
    Log(person,
        place.isEmpty() ? QString("nema vyplnene misto narozeni") : "nenalezeno misto narozeni (" + place + ")");
    return {};
  }
  // Here the country is empty or 203, since a filled place in another country has returned already
  // and an empty place gives no towns.
  if (country.isEmpty()) towns << Town{ "jiný okres mimo ČR", kDistrictAbroad };
  const QString district = chbJasne.Checked() ? QString() : AskDistrict(towns);
  if (district.isEmpty()) Log(person, "preskocena osoba (nejasna obec)");
  return district;
}

void TFMNarozeni::Write(int person, QVariantMap values) {
  if (UsesPersonRegistry) {
    // With the registry the change goes to STOSOBA, so FillStOsoba has to come before the update;
    // at -1 nothing is written or counted.
    if (FillStOsoba({ .Id = QString::number(person) }) == -1) return;
    values["OSTAVREPLIKACE"] = "X";
  }
  values["OKDO"] = CurrentLogin;
  QStringList changes;
  for (const QString& column : values.keys()) changes << column + " = :" + column;
  // ID joins the values after the loop, otherwise it would become a column in the set clause.
  // Without the registry, a district alone gives OKDO = :OKDO, ORKROK = :ORKROK.
  values["ID"] = person;
  try {
    Change(QString("update %1 set %2, ODT = sysdate where OIDENT = :ID")
               .arg(UsesPersonRegistry ? "STOSOBA" : "OSOBA", changes.join(", ")),
           values, QString("Chyba při úpravě místa, okresu, státu narození (ID osoby: %1) ").arg(person));
  } catch (const Error& error) {
    throw LeftOut{ error.Text };
  }
  Changed = true;
  LPocet.SetText("Zapsáno osob: " + QString::number(++written_));
}

void TFMNarozeni::Run(bool districts) {
  // Comes before the resets, so a failed load leaves the last run's problems in place.
  if (districts) LoadTowns();
  problems_.clear();
  written_ = 0;
  LPocet.SetText("Zapsáno osob: 0");
  interrupted_ = false;
  replacesMarks_.reset();
  SetRunning(true);
  const auto idle = qScopeGuard([this] { SetRunning(false); });
  int previous = 0;
  const ListWalk walk{ .FromFirst = rgOd.ItemIndex() == 0,
                       .Key = letter_ + "IDENT",
                       .InTransaction = false,
                       .Interrupted = [this] { return interrupted_; } };
  const WalkEnd end = WalkList(list_, walk, [&](Dataset& row) {
    const int key = row[letter_ + "OIDENT"].AsInt();
    // Repeats are recognised in adjacent rows: keys 5, 5, 7 are handled as two people, but 5, 7, 5
    // would take the first one twice.
    if (std::exchange(previous, key) == key) return;
    QueryRows person =
        Rows("select OIDENT, ORMISTO, ORKROK, ORSTAT, OJMENO, OPRIJMENI, OKROK from OSOBA where OIDENT = :ID",
             { { "ID", key } }, QString("Chyba při dohledávání pomocných položek (ID osoby: %1) ").arg(key));
    LOsoba.SetText(person["OPRIJMENI"].Text() + " " + person["OJMENO"].Text());
    LTrvale.SetText(GetCodeName("KROK", person["OKROK"].Text()));
    if (!chbPrepsat.Checked() && !person[districts ? "ORKROK" : "ORSTAT"].Text().trimmed().isEmpty()) {
      // The district is known by now, so our mark from an earlier run is taken back.
      if (districts) Mark(false);
      return;
    }
    if (!districts) return Write(key, { { "ORSTAT", editStat.Text() } });
    const QString district = FindDistrict(person);
    if (district.isEmpty()) return;
    QVariantMap values{ { "ORKROK", district } };
    // A district at home implies country 203. With 7777 an empty country stays empty, because it
    // remains unknown which one it is.
    if (district != kDistrictAbroad && person["ORSTAT"].Text().trimmed().isEmpty()) values["ORSTAT"] = kHomeCountry;
    Write(key, values);
  });
  ShowWalkFaults(end);
}

}  // namespace

bool DoplnMistoNarozeni(Dataset& list) {
  // The walk moves the caller's list, so its place is noted before the window opens and restored
  // afterwards. The result tells the caller whether anything was written.
  KeptPlace place(list, AgendaLetter() + QString("IDENT"));
  TFMNarozeni window(list);
  window.ShowModal();
  place.Return();
  return window.Changed;
}

static const Picture picture("FMNarozeni", [](const QString&) { return new TFMNarozeni(*new Query); });
