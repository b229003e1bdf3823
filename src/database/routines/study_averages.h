// Which grades count once although two records show them. The averages of the database and of the programs ask it.
#pragma once

// An SQL condition on ZKOUS: a new enrolment of the subject has taken the grade over from an earlier one, and the
// student has not been examined again. `counts` says of the earlier record e when its grade counts: who lacked only the
// course credit had not passed it.
inline QString GradeTakenOver(const QString& counts = "1 = 1") {
  return QString(R"(
    (ZKOUS.ZSKR0 is not null and exists (select 1 from ZKOUS e
                                          where e.ZIDENT = ZKOUS.ZIDENT and e.ZPOVINN = ZKOUS.ZPOVINN
                                            and e.ZNSEM = ZKOUS.ZNSEM and e.ZMARX < ZKOUS.ZMARX
                                            and e.ZDATUM = ZKOUS.ZDATUM and %1)))")
      .arg(counts);
}
