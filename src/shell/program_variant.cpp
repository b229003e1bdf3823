#include "shell/program_variant.h"

#include "shell/rights.h"

static const ProgramVariant variants[] = {
  { .MayRun = [] { return CurrentRights.akStudent || CurrentRights.akImpoExpo; } },
  { .Kind = 'U',
    .Title = "Uchazeč",
    .LaunchCode = "UCHA",
    .MayRun = [] { return CurrentRights.akUchazec; },
    .NoRightText = "Nemáte právo spouštět program UCHAZEČ",
    .MainTable = "PRIHLASKA",
    .MainKey = "UIDENT",
    .SettingsKey = "Uchazec",
    .CodeTableColumn = "TUCHAZEC" },
  { .Kind = 'O',
    .Title = "Odvolání",
    .LaunchCode = "ODVO",
    .MayRun = [] { return CurrentRights.akOdvolani != 0; },
    .NoRightText = "Nemáte právo spouštět program Odvolání",
    .RoleChoosesAgenda = true,
    .MainTable = "PRIHLASKA",
    .MainKey = "UIDENT",
    .SettingsKey = "Odvolani",
    .CodeTableColumn = "TUCHAZEC" },
};
static const ProgramVariant* chosen = &variants[0];

const ProgramVariant& Variant() { return *chosen; }

void ChooseVariant(QChar kind) {
  for (const ProgramVariant& variant : variants) {
    if (variant.Kind == kind) chosen = &variant;
  }
}
