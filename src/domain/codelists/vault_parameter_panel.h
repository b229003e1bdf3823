// The part of the SQL Vault in which the user fills in the parameters of the current query.
#pragma once
#include "platform/ui/forms.h"

struct VaultParameterPanel {
  UI(TGroupBox, pSQLParam)
  Numbered<TLabel, 9> Lpar{ "Lpar" };
  Numbered<TEdit, 9> Epar{ "Epar" };
  Numbered<TSpeedButton, 9> Bpar{ "Bpar" };
  UI(TButton, bDefault)

  VaultParameterPanel();
  Item Layout();
  void Show(const QStringList& query);  // its parameters with their defaults; also sets VaultParameters
  bool TakeValues();                    // into VaultParameters; false = the user was led to the fault

 private:
  void Pick(int number);
  QStringList query_;
};
