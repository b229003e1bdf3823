// Who is here on a stay from a school abroad, either in a kind of study of its own or in a programme, among its
// ordinary students. His own school judges him and has agreed with him on his subjects.
#pragma once

inline bool IsVisiting(const QString& kind, const QString& financing) { return kind == "V" || financing == "11"; }

// Conditions on STUDIUM. The plan and the blocks of a programme are not meant for visitors; a field of their own may
// have some.
inline const QString kVisiting = "(SDRUH = 'V' or nvl(SFINANCE, '-') = '11')";
inline const QString kVisitsProgramme =
    "(nvl(SFINANCE, '-') = '11' and SDRUH <> 'V' and SOBOR not in (select KOD from OBOR where PRO_STAZ = 'A'))";
