#include "shell/program_variant.h"

static const ProgramVariant variants[] = {
  {},
  { .Kind = 'U', .Title = "Uchazeč", .LaunchCode = "UCHA", .MainTable = "PRIHLASKA", .MainKey = "UIDENT", .SettingsKey = "Uchazec", .CodeTableColumn = "TUCHAZEC" },
  { .Kind = 'O', .Title = "Odvolání", .LaunchCode = "ODVO", .MainTable = "PRIHLASKA", .MainKey = "UIDENT", .SettingsKey = "Odvolani", .CodeTableColumn = "TUCHAZEC" },
};
static const ProgramVariant* chosen = &variants[0];

const ProgramVariant& Variant() { return *chosen; }

void ChooseVariant(QChar kind) {
  for (const ProgramVariant& variant : variants) {
    if (variant.Kind == kind) chosen = &variant;
  }
}
