// Examination records for tests of what is computed from them.
#pragma once

struct Exam {
  QString Subject = {}, Result = "1";
  int Attempts = 1, Credits = 5;
  QString Type = "K", Passed = "S";  // ZSPLSEM: S, N, U
  int YearOfStudy = 1, AcademicYear = 2024, Semester = 1;
  QString Date = "20.01.2025";
};
// The counter is static, so ZMARX goes on from one call to the next for the whole run. It is
// padded to five digits, 00001 first, and after 99999 comes 00000.
inline QString Insert(int study, const std::vector<Exam>& exams) {
  static int number = 0;
  QStringList rows;
  for (const Exam& e : exams) {
    // A QString template has places for at most nine arguments in one arg() call, so the last five
    // columns have their own template that counts from %1 again. Passed 'U' goes to ZSPLSEM as it
    // is but gives ZSPLCELK 'S'.
    rows << QString(
                "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZVYSL, ZPOKUS, ZVT, ZBODY, ZTYP, ZSPLSEM,"
                " ZSPLCELK, ZROC, ZSKR, ZSEM, ZDATUM, ZDZAPIS) values "
                "(%1, '%2', '1', '%3', '%4', '%5', '%5', %6, '%7', '%8', '%9'")
                    .arg(QString::number(study), QString("%1").arg(++number % 100000, 5, 10, QChar('0')), e.Subject,
                         e.Result, QString::number(e.Attempts), QString::number(e.Credits), e.Type, e.Passed,
                         e.Passed == "N" ? "N" : "S") +
                QString(", '%1', '%2', '%3', '%4', '01.10.%2')")
                    .arg(e.YearOfStudy)
                    .arg(e.AcademicYear)
                    .arg(e.Semester)
                    .arg(e.Date);
  }
  return rows.join(';') + ";";
}
