// Who is here on a stay from a school abroad, either in a kind of study of its own or in a programme, among its
// ordinary students. His own school judges him and has agreed with him on his subjects.
#pragma once
#include "platform/data/dataset.h"

inline bool IsVisiting(const QString& kind, const QString& financing) { return kind == "V" || financing == "11"; }
inline bool IsVisiting(Dataset& study) { return IsVisiting(study["SDRUH"].Text(), study["SFINANCE"].Text()); }

// Conditions on STUDIUM. The plan and the blocks of a programme are not meant for visitors; a field where only they
// study, or holders of a government scholarship, may have some.
inline const QString kVisiting = "(SDRUH = 'V' or nvl(SFINANCE, '-') = '11')";
inline const QString kVisitsProgramme = R"(
  (nvl(SFINANCE, '-') = '11' and SDRUH <> 'V'
   and exists (select 1 from STUDIUM o where o.SOBOR = STUDIUM.SOBOR and nvl(o.SFINANCE, '-') not in ('7', '11'))))";
