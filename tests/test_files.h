// Where the data files of tests stand: TestFile("platform/sql/cases").
#pragma once

QString TestFile(const QString& path);
