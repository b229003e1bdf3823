// Which recognised degrees from abroad prove the education that a study asks for.
#pragma once

// A condition on VZDELANIPRED: its degree opens a study of this kind, a column or a parameter. Who applies for a
// doctoral study may also have asked to recognise his bachelor's degree.
inline QString IsDegreeFor(const QString& kind) {
  return QString("instr(decode(substr(%1, 1, 1), 'D', 'SB', 'N', 'S', '-'), nvl(PSTUPENVZD, '?')) = 0").arg(kind);
}
