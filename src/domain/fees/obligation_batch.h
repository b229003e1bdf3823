// The yearly computation of study fees: goes through the studies that may owe one, and stores each period that is due
// soon, once, however often it runs and whoever else runs it meanwhile.
#pragma once

// Tells how far a batch is ("Poplatky: 12 / 340"); false interrupts it.
using FeeProgress = std::function<bool(const QString& text)>;

struct ObligationBatch {
  bool BySims = false;  // the newer variant of the rule, also where it is not the installation's
  FeeProgress Progress = {};
};

struct ObligationOutcome {
  int Stored = 0;
  bool Problems = false;  // some studies got no fee; the reasons stand among their fee errors
};

// Throws Error when the studies or prices cannot be read, or a fee cannot be stored; the fees before it stay.
ObligationOutcome RunObligationBatch(const ObligationBatch& batch = {});

inline const QString kObligationProblems =
    "Při výpočtu nastaly chyby, některým studiím nemohl být spočítán poplatek. Nastavte filtr na \"Chyba při výpočtu popl. za studium\" a zobrazte chyby s pomocí tlačítka ERR na záložce Poplatky.";
