// How ./dev shot opens a window. Each window's .cpp says it in one line:
//   static const Picture picture("FStudent", [](const QString& key) { return new TFStudent(key); });
#pragma once
#include "platform/ui/forms.h"

struct Picture {
  using Open = std::function<TForm*(const QString& key)>;
  Picture(const QString& window, Open open) { All().emplace(window, std::move(open)); }
  static std::map<QString, Open>& All() {
    static std::map<QString, Open> all;
    return all;
  }
};
