// A window with the two tabs of an appeal, as the appeals program has them; it opens on appeal 901.
#pragma once
#include <doctest/doctest.h>

#include "domain/appeals/appeal_house.h"
#include "domain/appeals/appeal_pages.h"
#include "shell/base_window.h"

struct AppealDesk : TVanteroForm, AppealPages {
  UI(TPageControl, pcDesk)
  UI(TButton, bOK, bNavrat)
  std::vector<SavedAppeal> Saves;

  AppealDesk() : TVanteroForm("FDesk", "Odvolání") {
    Body({ Fill(In(pcDesk, { BasicPage(), DecisionPage() })), Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) });
    ConnectAppeal({ .Ok = bOK, .Cancel = bNavrat, .Saved = [this](SavedAppeal saved) { Saves.push_back(saved); } });
    Show();
    ShowAppeal("801");
  }
  ~AppealDesk() override { GiveUp(); }
  void GiveUp() {
    QUPrezkum.Pinned = false;
    QUPrezkum.Cancel();
  }
  void Edit(const QVariantMap& typed = {}) {
    if (!EditingAppeal()) EditAppeal();
    for (const auto& [column, value] : typed.asKeyValueRange()) QUPrezkum[column].Set(value);
  }
};
