// What RC2DN answers, for a list that needs it only in the rows that it paints.
#pragma once

QDate Rc2Dn(const QString& birthNumber);  // null when the number tells no date
