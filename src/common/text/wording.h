// A text in Czech and in English as one value, for protocols, letters and mails that exist in both languages:
//
//   protocol.Add(Wording{ "Chybí %1 kreditů", "%1 credits are missing" }.Arg(missing));
//   canvas.Write(line.In(language));
#pragma once

enum class Language { Czech, English };

struct Wording {
  QString Czech = {}, English = {};

  QString In(Language language) const;  // gives the Czech text where there is no English one
  bool IsEmpty() const { return Czech.isEmpty() && English.isEmpty(); }
  bool operator==(const Wording&) const = default;
  Wording& operator+=(const Wording& more);

  // Fills %1, %2 … in both texts. A value is a Wording, or a text or whole number common to both languages.
  // Pass all values in one call: a "%2" inside a value then stays as it is.
  Wording Arg(const auto&... values) const {
    return { Czech.arg(Of(values).Czech...),
             English.isEmpty() ? English : English.arg(Of(values).In(Language::English)...) };
  }

 private:
  static Wording Of(const Wording& value) { return value; }
  static Wording Of(const QString& text) { return { text }; }
  static Wording Of(std::integral auto number) { return { QString::number(number) }; }
};

inline Wording operator+(Wording text, const Wording& more) { return text += more; }
