/*
 * Counts the tapped statements down and throws at the chosen one; later ones pass, as left_ goes
 * negative.
 */
#include "failing_statement.h"

FailingStatement::FailingStatement(int number)
    : number_(number), left_(number), tap_([this](const QString&) {
        if (--left_ != 0) return;
        DbError error("ORA-03113: end-of-file on communication channel");
        error.Ora = 3113;
        throw error;
      }) {}
