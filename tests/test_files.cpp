/*
 * Puts the TEST_FILES folder and a slash before the path.
 */
#include "test_files.h"

QString TestFile(const QString& path) { return QString(TEST_FILES "/") + path; }
