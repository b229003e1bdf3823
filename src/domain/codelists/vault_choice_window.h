// A list from which values are picked, one or by ticks: values of a parameter, and those whom a saved query is meant
// for. Only the windows of the SQL Vault open it.
#pragma once

struct VaultChoiceItem {
  QString Text = {}, Code = {};
  bool Ticked = false;
};

struct VaultChoice {
  QString Caption = {};
  std::vector<VaultChoiceItem> Items = {};
  bool Several = true;             // by ticks; else the ticked item is the current one and one is picked
  bool CodesShown = true;          // in a column of their own
  bool OffersAll = true;           // buttons that tick all or the others
  QStringList Leaving = {};        // what will be taken away, whatever is ticked
  bool Required = false;           // something has to be picked
  bool OffersMaintenance = false;  // of the keywords
};

enum class VaultChoiceEnd {
  Cancelled,
  Chosen,  // Items tell what
  Maintenance
};  // the user wants to edit the list itself
VaultChoiceEnd ChooseForVault(VaultChoice& choice);
