// Applications that pass every check, to fields with two parts: mathematics (at least 20 points), which they have in
// common, and an interview (at least 10). Fifty points admit.
#pragma once
#include <doctest/doctest.h>

#include "programs/applicant/applicant_window.h"
#include "shell/organisation_settings.h"

// 805 is the second application of the person of 801.
inline const QString kOpenApplications = kApplications + R"(;
  update PARAMS set PAUCHJAKZK = '2', PAUCHZK8 = '0';
  update FDOPARAM set SPOLZPR = 'M' where FID in (1, 2);
  delete from FDOP2PRILOHY;
  update PRIHLASKA set UODKUD = '2', URMAT = '2027', UICO = '900000010', USTATSS = '203', UUJAKAADR = 'T',
                       UVZDELANI = 'A', UPODKLADY = 'A';
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, USKR, UPLATBA, UVPR)
  values (805, 811, '90010', 'O', 2, 'N', 'D', 'NINF', 'N9001', '2027', 'A', '90');
)";

inline void Save(ApplicantWindow& window) { window->BUchaPostRefresh.Click(); }
