/*
 * Loads the numbered checks of the current agenda, counts each of them and shows which ones find
 * something. LoadSemaforItems has to fill Semafor before KontrolySemafor counts; the results stay
 * in found, from which ShowSemaphore lights the page without counting again. A check is known by
 * its place alone: number n stands at n - 1 in Semafor, found, the buttons and the captions.
 * ChoiceOf turns a check into a quick selection, both for the main window and for the page.
 */
#include "domain/filters/semaphore_checks.h"

#include <QElapsedTimer>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "domain/filters/control_panel_counts.h"
#include "domain/filters/quick_selection.h"
#include "domain/filters/quick_selection_conditions.h"
#include "platform/ui/hourglass.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

static std::array<bool, SemaphoreChecks> found;  // by the last count

// ---- the checks

static bool OfApplications() { return CurrentAgendaTable == tbNUCHA; }

int SemaphoreChecksOfAgenda() { return OfApplications() ? 4 : SemaphoreChecks; }

// The steps of requests have deadlines of their own where they are in use.
static bool WatchesRequestSteps() {
  return WorksOnStudies() && IsFeatureOn(Feature::RequestSteps) && !AtInstallation(Settings().InstallationC);
}

void LoadSemaforItems() {
  Semafor.clear();
  // Results counted for an earlier agenda must not light checks of the new one.
  found = {};
  const QVariantMap table{ { "TABLENAME", TableNames[size_t(CurrentAgendaTable)] } };
  try {
    const QString numbers = OfApplications() ? "'2120', '5874', '57805', '57806'"
                                             : "'15', '16', '17', '18', '19', '20', '21', '22', '24', '2168', '2992', "
                                               "'3522', '5490', '5585', '5649', '5742', '5748', '5749', '5750', '5986'";
    // The order decides the number of each check, hence to_number: sorted as text, '2168' would
    // come before '22'.
    std::vector<TPolozka_Row> checks = ReadCatalogueItems(
        "TYP = 'F' and VSELE = :TABLENAME and CISLO in (" + numbers + ") order by to_number(CISLO)", table);
    for (TPolozka_Row& check : checks) {
      // Where steps of requests are watched, check 19 gives way to 5938 but keeps its place and
      // its name. This happens after the sorting, so it stays fifth, behind 15 to 18. If the
      // catalogue has no 5938, check 19 remains.
      if (check.cislo != "19" || !WatchesRequestSteps()) continue;
      const auto steps = ReadCatalogueItems("TYP = 'F' and VSELE = :TABLENAME and CISLO = '5938'", table);
      if (steps.empty()) continue;
      const QString name = check.nazev;
      check = steps.front();
      check.nazev = name;
    }
    // Filled only at the end: after an error Semafor stays empty, and Finds answers false for
    // every number.
    Semafor = std::move(checks);
  } catch (const Error& error) {
    ShowError("Chyba 10: " + error.Text);
  }
}

static bool Finds(int number) {
  if (number > int(Semafor.size())) return false;
  // The user's rights to the agenda narrow the count. Agendas outside TPrava::Tables have no entry
  // in UFiltr and are counted without them.
  const QString rights =
      CurrentAgendaTable < TPrava::Tables ? CurrentRights.UFiltr[size_t(CurrentAgendaTable)] : QString();
  return CountControlPanelCheck(
             { .Number = number, .Condition = Semafor[size_t(number - 1)].SQLDotaz, .ExtraCondition = rights }) > 0;
}

void KontrolySemafor(const SemaphoreBar& bar) {
  const Hourglass busy;
  QElapsedTimer time;
  time.start();
  const bool tells = bar.Progress && WorksOnStudies();
  // Stays empty if Progress was not visible, and the guard below then hides it again.
  const QString before =
      tells && bar.Progress->Visible() && bar.ProgressHidden ? bar.ProgressHidden->Text() : QString();
  if (tells) bar.Progress->SetVisible(true);
  // A guard, so that Progress is restored even if a count throws.
  const auto restore = qScopeGuard([&] {
    if (!tells) return;
    bar.Progress->SetText(before);
    bar.Progress->SetVisible(!before.isEmpty());
  });
  const std::vector<TSpeedButton*> buttons = bar.Buttons ? bar.Buttons->Buttons() : std::vector<TSpeedButton*>();
  // Runs to the maximum and not to the number of loaded checks, so that surplus places and their
  // buttons are switched off as well.
  for (int number = 1; number <= SemaphoreChecks; ++number) {
    if (bar.Progress && bar.Progress->Visible() && number <= int(Semafor.size())) {
      bar.Progress->SetText(
          QString("Zpracovává se semafor č.%1: %2").arg(number).arg(Semafor[size_t(number - 1)].nazev));
      // Shows the name before the count that it announces.
      PaintWindows();
    }
    // Stored before the test for a button, as the page needs the result even without a toolbar.
    const bool finds = found[size_t(number - 1)] = Finds(number);
    if (number > int(buttons.size())) continue;
    buttons[size_t(number - 1)]->SetEnabled(finds);
    buttons[size_t(number - 1)]->ShowHint = finds;
    buttons[size_t(number - 1)]->SetGround(finds ? Color::Rgb(0xFF, 0xE7, 0xBC) : clBtnFace);
  }
  if (FiltryNoveRVyber) FiltryNoveRVyber->ShowSemaphore();
  if (bar.Recount && IsDebugAccount()) {
    // For example, 75250 milliseconds read "01:15:250".
    bar.Recount->Hint = "Přepočet kontrol (semafor) (" +
                        QTime::fromMSecsSinceStartOfDay(int(time.elapsed())).toString("mm:ss:zzz") + " s)";
  }
}

// ---- applying one

static QuickChoice ChoiceOf(int number) {
  // The number must lie between 1 and the size of Semafor, as nothing is checked here.
  QuickChoice choice{ { InUse(Semafor[size_t(number - 1)]) } };
  choice.Caption = BuildFilterCaption(choice.Items);
  return choice;
}

bool ApplySemaforFromMainWindow(const QuickList& list, const TComponent& button) {
  // Takes the two characters after the first: "b07" gives 7. A name without digits there gives 0
  // and ends in the message.
  const int number = button.Name.mid(1, 2).toInt();
  if (number < 1) {
    ShowMsg("Název tlačítka semaforu musí být ve tvaru \"Bnn\"");
    return false;
  }
  return number <= int(Semafor.size()) && SelectQuickly(list, ChoiceOf(number));
}

// ---- the page of the quick selection

Item SemaphorePage::ChecksPage() {
  const char* captions[SemaphoreChecks] = {
    "překročení max. doby studia",
    "K POUŽITÍ   (překročení lhůty pro vykonání části SZ)",
    "konec ISP v minulosti",
    "změna poplatku / platby",
    "končící lhůty žádostí studentů",
    "překročení doby přerušení studia / výjezdu na stáž",
    "nevyřešené žádosti o výjezd na stáž",
    "poplatek po splatnosti",
    "studující PhD: Pracoviště školitele <> Ústav-katedra",
    "má platný záznam uznané doby rodičovství",
    "studia, která mají nezpracované záznamy v PZAPISu",
    "studující Phd: Osoba u práce <> Osoba u studia",
    "splátka po splatnosti",
    "absolventi nemají stav \"Absolvoval\"",
    "písemnost k potvrzení právní moci",
    "studenti k zanechání",
    "PhD: Nemá ISP > 60 dnů",
    "PhD: Nemá RH > 365 dnů",
    "PhD: Stejný ročník > 365 dnů",
    "žádost o zápis po přerušení stud.",
  };
  const char* ofApplications[] = { "žádosti k vyřízení", "chybí poplatek za PŘ", "uznání vzdělání k vyřízení",
                                   "chybí poplatek za nostrifikaci" };
  // Replaces the first four captions only; the others remain in the array, but their rows are
  // hidden below.
  if (OfApplications()) std::ranges::copy(ofApplications, captions);
  Items left, right;
  for (int number = 1; number <= SemaphoreChecks; ++number) {
    rb[number].SetText(captions[number - 1]);
    b[number].SetKind(ShapeKind::Ellipse);
    b[number].SetWidth(12);
    b[number].SetHeight(12);
    // Applications show checks 1 to 4, the other agendas all but the second.
    SetVisible({ b[number], rb[number] }, OfApplications() ? number <= SemaphoreChecksOfAgenda() : number != 2);
    (number <= 11 ? left : right).push_back(Row({ b[number], rb[number], Spring }));
  }
  left.push_back(Spring);
  right.push_back(Spring);
  return In(tsSemafor("Semafor"), { Row({ Col(left), Col(right) }) });
}

void SemaphorePage::ShowSemaphore() {
  bool chosen = false;
  for (int number = 1; number <= SemaphoreChecks; ++number) {
    const bool finds = found[size_t(number - 1)];
    rb[number].SetEnabled(finds);
    b[number].SetGround(finds ? Color::Rgb(0xD9, 0x8A, 0x1F) : clSilver);
    // Ticks the first check that finds something. If 3 and 7 do, chosen is still false at 3, which
    // gets the tick, and true at 7, which does not.
    rb[number].SetChecked(finds && !std::exchange(chosen, chosen || finds));
  }
}

std::optional<QuickChoice> SemaphorePage::PrepareSemaforSelection() {
  for (int number = 1; number <= SemaphoreChecks; ++number) {
    if (rb[number].Checked()) return ChoiceOf(number);
  }
  ShowInformation("Vyberte kontrolu");
  return {};
}
