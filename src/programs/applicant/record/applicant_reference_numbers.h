// The reference numbers that one installation gives its applications itself: "PA-0001-0042/SO-2027".
#pragma once

QString GetFieldFileCode(const QString& field, const QString& form);
// Inside the transaction that stores it: colleagues wait until its end, so that no number is given twice.
QString NextInstallationReferenceNumber(const QString& year, const QString& form, const QString& field);
