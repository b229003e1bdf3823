#include "domain/agenda/agenda_bar.h"

#include "common/program_kind.h"
#include "common/text/counted_words.h"
#include "common/text/text_functions.h"
#include "domain/agenda/list_way.h"
#include "domain/filters/filter_slots.h"
#include "platform/data/data_source.h"
#include "platform/house.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/screen.h"
#include "shell/grid_classes.h"
#include "shell/organisation_settings.h"

void SetLegend(std::initializer_list<LegendEntry> entries) {
  for (const LegendEntry& entry : entries) {
    entry.Shape.SetGround(entry.Fill);
    entry.Shape.Tag = 1612;  // keeps its colour
    entry.Shape.SetHint(entry.Text);
    entry.Shape.SetVisible(entry.Shown);
  }
}

AgendaClock::AgendaClock() {
  Timer1.OnTimer = [this](TComponent*) {
    LTed.SetText(Clock().toString("H:mm"));
    LDnes.SetText(Clock().toString("dd.MM.yyyy"));
  };
  Timer1.OnTimer(&Timer1);
  Timer1.SetEnabled(true);
}

AgendaBar::AgendaBar() {
  for (int k = 1; k <= 4; ++k) {
    BUp[k].Tag = -(k + 1);
    Bdown[k].Tag = k + 1;
    BUp[k].SetSymbol(Symbol::Up);
    Bdown[k].SetSymbol(Symbol::Down);
    BUp[k].SetHint("Skok na předchozí hodnotu této položky třídění");
    Bdown[k].SetHint("Skok na další hodnotu této položky třídění");
    // Until there is a sort.
    SetVisible({ LTrideni[k], BUp[k], Bdown[k] }, false);
  }
  Bprior.SetSymbol(Symbol::Prior);
  Bnext.SetSymbol(Symbol::Next);
  SetVisible({ bVyskaForm, btLadeni, PanelOkCanc }, false);
  TPodpora.SetVisible(!Settings().HelpSiteAddress.isEmpty());  // else it has nothing to open
  LFiltr.SetMinWidth(90);                                      // a longer one ends in dots, and its tip shows it whole
  LFil.SetHint("Omezení Vaší role a Váš filtr. Červeně: rychlý výběr.");
}

namespace {
struct ListedCount : TLabel {  // left to the form
  ListedCount() : TLabel("LPocetRadku") {}

  void Follow(Dataset& list) {
    source_.OnDataChange = [this, &list](Field*) {
      constexpr CountedWord study{ "studium", "studia", "studií" },
          application{ "přihláška", "přihlášky", "přihlášek" };
      SetText(Counted(list.Active() ? list.Count() : 0, WorksOnApplications() ? application : study));
    };
    source_.Attach(&list);
  }

 private:
  DataSource source_;
};
}  // namespace

// The legend of the list's colours, and what else one program has, stand between the filter and the sort.
Item AgendaBar::FilterAndSort(const Items& more) {
  Items row{ *new ListedCount, LFil("Filtr:"), Fill(LFiltr) };
  row.insert(row.end(), more.begin(), more.end());
  row.push_back(Row({ LTri("Třídění:"), LTrideni[1], BUp[1], Bdown[1] }));  // what belongs together breaks together
  for (int k = 2; k <= 4; ++k) row.push_back(Row({ LTrideni[k], BUp[k], Bdown[k] }));
  row.insert(row.end(), { Gap(8), Row({ Bprior, Bnext, BZobrazFT("Filtry") }), TPodpora("Podpora"), bVyskaForm("Výška"),
                          btLadeni("Ladění") });
  BZobrazFT.SetWidth(60);  // at a strong zoom all stands in one line, too
  return In(PanelDole, { Flow(row) });
}

void AgendaBar::ShowFilterAndSort() {
  QuickSelectionWhere.clear();
  LFiltr.SetInk(clWindowText);
  LFiltr.SetText(GetFilterCaptionWithRights(CurrentAgendaTable));
  const QStringList items =
      CurrentFilters[CurrentAgendaTable].AktualniTextTrideni.trimmed().split(',', Qt::SkipEmptyParts);
  LTri.SetVisible(!items.isEmpty());
  for (int k = 1; k <= 4; ++k) {
    const QString item = items.value(k - 1).trimmed();
    LTrideni[k].SetText(k == 4 && items.size() > 4 ? item + " ..." : item);
    SetVisible({ LTrideni[k], BUp[k], Bdown[k] }, !item.isEmpty());
  }
}

// ---- moving

// The first row of the next or previous group of rows with the same value; the count of rows or -1 when there is none.
static int GroupAt(Dataset& list, const Field& field, bool forward) {
  const auto value = [&](int row) {
    const Dataset::RowScope scope(list, row);
    return field.Text();
  };
  const auto endOfGroup = [&](int row, int step) {
    const QString same = value(row);
    do {
      row += step;
    } while (row >= 0 && row < list.Count() && value(row) == same);
    return row;
  };
  if (forward) return endOfGroup(list.Row(), 1);
  const int before = endOfGroup(list.Row(), -1);
  return before < 0 ? before : endOfGroup(before, -1) + 1;
}

// By the field of the sort that the label beside the button names.
static void StepToGroup(Dataset& list, TComponent* button) {
  const QStringList& fields = CurrentFilters[CurrentAgendaTable].AktualniPolozkyTrideni;
  const Field* field =
      list.FindField(StripSortKeywords(CopyFrom(fields.value(std::abs(button->Tag) - 2), 55)).trimmed());
  if (!field || list.Empty()) return Beep();
  const int row = GroupAt(list, *field, button->Tag > 0);
  if (row <= 0 || row >= list.Count()) Beep();
  list.GoTo(std::clamp(row, 0, list.Count() - 1));
}

void AgendaBar::MoveIn(TDBGrid& grid) {
  Dataset& list = *grid.Data();
  grid.OnClick = [](TComponent*) { GoOnFromHere(); };
  if (auto* count = dynamic_cast<ListedCount*>(LFil.Owner->FindComponent("LPocetRadku"))) count->Follow(list);
  Bprior.OnClick = [](TComponent*) { StepInList(false); };
  Bnext.OnClick = [](TComponent*) { StepInList(true); };
  for (int k = 1; k <= 4; ++k)
    BUp[k].OnClick = Bdown[k].OnClick = [&list](TComponent* button) { StepToGroup(list, button); };
}

// ---- keys

static bool TakesKey(AgendaBar& bar, const AgendaKeys& keys, int code) {
  const bool steps = code == keyUp || code == keyDown;
  if (code >= '0' && code <= '9') {
    bar.CtrlBuffer += QChar(code);
  } else if (code == 'F') {
    if (MayLeaveRecord(bar.PanelOkCanc.Visible()) && keys.QuickSelection.Enabled()) keys.QuickSelection.Click();
  } else if (steps && !MayLeaveRecord(bar.PanelOkCanc.Visible())) {
    return true;
  } else if (dynamic_cast<TComboBox*>(keys.Tabs.Owner->ActiveControl)) {
    return false;
  } else if (code == keyPageUp || code == keyPageDown) {
    keys.Tabs.SelectNext(code == keyPageDown);
  } else if (steps) {
    (code == keyUp ? bar.Bprior : bar.Bnext).Click();
  } else {
    return false;
  }
  return true;
}

// The number of the open page was typed. Tabs then count from its first field, as after any other page, while Enter
// still presses the button of the record before.
static bool tabsBeginAgain = false;

void AgendaBar::TakeKeys(const AgendaKeys& keys) {
  TForm& form = *keys.Tabs.Owner;
  form.OnKeyDown = [this, keys](TComponent*, KeyStroke& key) {
    if (std::exchange(tabsBeginAgain, false) && key.Code == keyTab && key.Plain()) {
      keys.Tabs.SetFocus();
      keys.Tabs.SelectPage(*keys.Tabs.ActivePage());
    }
    if (key.Ctrl && !key.Alt && !key.Shift && TakesKey(*this, keys, key.Code)) key.Code = 0;
  };
  form.OnKeyUp = [this, keys](TComponent*, KeyStroke& key) {
    if (key.Code != keyCtrl) return;
    const auto tab = keys.Numbers.find(std::exchange(CtrlBuffer, {}).toInt());
    if (tab == keys.Numbers.end() || !tab->second->TabVisible()) return;
    tabsBeginAgain = keys.Tabs.ActivePage() == tab->second && !PanelOkCanc.Visible();
    if (tabsBeginAgain) KeepUserHere(*keys.Tabs.Owner);
    keys.Tabs.SelectPage(*tab->second);
  };
}
