// A Picture opens in the student program. The windows of the other two say whose they are:
//   static const PictureIn picture('U', "FUchKruh", [](const QString& key) { … });
#pragma once
#include "platform/ui/pictures.h"

struct PictureIn : Picture {
  PictureIn(QChar program, const QString& window, Open open) : Picture(window, std::move(open)) {
    Programs().insert(window, program);
  }
  static QChar ProgramOf(const QString& window) { return Programs().value(window, 'S'); }

 private:
  static QHash<QString, QChar>& Programs() {
    static QHash<QString, QChar> programs;
    return programs;
  }
};
