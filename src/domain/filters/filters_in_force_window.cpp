/*
 * Fills a window of three pages with one line per agenda table, giving its name, filter and sort,
 * and builds a frame that explains the pictures and tick marks of the filter trees. The
 * constructor lays out empty labels; FormActivate reads the global CurrentFilters and
 * TableCaptions into them, so the texts are those of the last activation. The frame holds fixed
 * texts, needs no filling and is placed in a host window through Frame.
 */
#include "domain/filters/filters_in_force_window.h"

#include <QImage>

#include "common/online_help.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/filters/tree_pictures.h"
#include "platform/ui/pictures.h"

TFZobrazFiltr::TFZobrazFiltr() : TVanteroForm("FZobrazFiltr", "Nastavené filtry a třídění") {
  const auto page = [&](int number, TTabSheet& sheet, TScrollBox& box) {
    Items cells;
    // Labels are numbered from 1 through all pages: page 2 makes groups 17 to 32. Each group adds
    // three cells, so Grid(3) puts a table, its filter and its sort on one line.
    for (int group = 16 * (number - 1) + 1; group <= 16 * number; ++group) {
      LTabulka[group].SetBold();
      LTabulka[group].SetWidth(170);
      LFiltr[group].SetWidth(350);
      LTrideni[group].SetWidth(150);
      for (TLabel* label : { &LTabulka[group], &LFiltr[group], &LTrideni[group] }) {
        label->SetWordWrap(true);
        label->SetAccelerator(false);
        cells.push_back(*label);
      }
    }
    return In(sheet(QString("Strana &%1").arg(number)), { Fill(In(box, { Grid(3, cells), Spring })) });
  };
  Body({ Fill(In(pcStrany,
                 { page(1, tsStrana1, sbStrana1), page(2, tsStrana2, sbStrana2), page(3, tsStrana3, sbStrana3) })),
         Buttons({}, { BitBtn2("&Zmiz") }) },
       760, 460);
  BitBtn2.ModalResult = mrCancel;
  BitBtn2.SetDefault(true);
  OnActivate = [this] { FormActivate(); };
}

void TFZobrazFiltr::FormActivate() {
  int group = 0;
  const auto show = [&](const QString& table, const QString& filter, const QString& sort) {
    ++group;
    LTabulka[group].SetCaption(table);
    LFiltr[group].SetCaption(filter);
    LTrideni[group].SetCaption(sort);
  };
  for (const int table : ShownAgendaTables) {
    // Ends at the first table number not below FilterableTables, so in ShownAgendaTables the
    // filterable ones have to come first. Lines left over are blanked below, which also removes
    // the texts of an earlier activation.
    if (table >= FilterableTables || group == Groups) break;
    const FilTrid& slot = CurrentFilters[size_t(table)];
    show(TableCaptions[size_t(table)], ShownCaption(tCo(table)), slot.AktualniTextTrideni);
  }
  while (group < Groups) show({}, {}, {});
  pcStrany.SetActivePage(tsStrana1);
  pcStrany.SetFocus();
}

// The temporary lives until ShowModal returns, so each call starts with a new window.
void ShowFiltersInForce() { TFZobrazFiltr().ShowModal(); }

// ---- the pictures and what they mean

TFiltryNoveHelpFrame::TFiltryNoveHelpFrame(const QString& name)
    : items_("gbPolozky" + name),
      marks_("gbVyber" + name),
      itemPictures_("tvPolozky" + name),
      markPictures_("tvVyber" + name),
      TPodpora("TPodpora" + name) {
  itemPictures_.Images = TreePictures(itemPictures_);
  for (const auto& [picture, meaning] : { std::pair(picCondition, "Hotové filtry / třídění"),
                                          { picText, "Řetězcová položka" },
                                          { picNumber, "Číselná položka" },
                                          { picDate, "Datumová položka" } }) {
    itemPictures_.Add(nullptr, meaning).SetImage(picture);
  }
  markPictures_.Marks = [](int state) {
    // States count from 1, the array from 0: state 3 gives Ticked. The texts added below have to
    // keep this order; at() throws for a state outside 1 to 5.
    return std::array{ Mark::Empty, Mark::Partly, Mark::Ticked, Mark::RadioOff, Mark::RadioOn }.at(size_t(state) - 1);
  };
  int state = 0;
  for (const char* meaning : { "Nevybraná prázdná položka", "Nevybraná položka obsahující údaje", "Vybraná položka",
                               "Nevybrané předdefinované třídění", "Vybrané předdefinované třídění" }) {
    markPictures_.Add(nullptr, meaning).SetState(++state);
  }
  for (TTreeView* tree : { &itemPictures_, &markPictures_ }) {
    tree->SetTabStop(false);
    tree->SetHeight(115);
  }
  TPodpora.SetSymbol(Symbol::Help);
  TPodpora.SetHint("Webová dokumentace k filtrům a třídění");
  TPodpora.OnClick = [](TComponent*) { OpenOnlineHelp("372"); };
}

Item TFiltryNoveHelpFrame::Frame() {
  return Row({ Fill(In(items_("Položky filtrů a třídění"), { itemPictures_ })),
                    Fill(In(marks_("Výběr položek"), { markPictures_ })), Col({ TPodpora, Spring }) });
}

static const Picture picture("FZobrazFiltr", [](const QString&) {
  CurrentFilters[tbSTUD].AktualniTextFiltr = "Ročník:<1..3>;Stav studia:studující;Příjmení:~nov%";
  CurrentFilters[tbSTUD].AktualniTextTrideni = "Příjmení,Jméno,Rodné číslo";
  return new TFZobrazFiltr;
});
