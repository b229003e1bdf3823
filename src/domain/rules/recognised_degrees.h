// Which recognised degrees from abroad prove the education that a study asks for.
#pragma once

// A condition on VZDELANIPRED: its degree opens a study of this kind, a column or a parameter. Who applies for a
// doctoral study may also have asked to recognise his bachelor's degree. The proofs up to 25, as texts, are those of a
// secondary school, which his application may name beside the university.
inline QString IsDegreeFor(const QString& kind) {
  return QString(
             "(PDOKLAD <= '25' or instr(decode(substr(%1, 1, 1), 'D', 'SB', 'N', 'S', '-'), nvl(PSTUPENVZD, '?')) = 0)")
      .arg(kind);
}

// A condition on VZDELANIPRED: it is about this school, a column or a parameter. One that is missing on either side
// contradicts nothing: the applicant may have named it in words, for which the office has found the code only since.
inline QString IsOfSchool(const QString& school) {
  return QString("(PZAHRSKOLA is null or nvl(%1, PZAHRSKOLA) = PZAHRSKOLA)").arg(school);
}

// A condition on PRIHLASKA: the secondary school that it names counts, and no university beside it.
inline const QString kCountsSecondarySchool =
    "(substr(UDRUH, 1, 1) not in ('D', 'N', 'R') or nvl(UABSVS_ZAHRDOKLAD, '-') <> '60')";
