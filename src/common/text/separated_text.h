// Texts whose parts are separated by one character, counted from 1, and the lines of a text file with such texts.
#pragma once

class TText {
 public:
  explicit TText(const QString& file = {});
  bool LoadText(const QString& file);    // false = there is none, or it cannot be read
  bool Empty() const { return empty_; }  // no file was loaded at the begin
  const QStringList& Lines() const { return lines_; }

  // A number above the count of the parts gives the last part.
  static QString GetText(const QString& text, int number, QChar separator);
  static QString SetText(const QString& text, const QString& part, int number, QChar separator);

 private:
  QStringList lines_;
  bool empty_ = true;
};

// Parts of a text; a separator at its end is optional.
// Counted from 1; above their count the last, below 1 the first.
QString GetPart(const QString& text, int number, QChar separator);
int CountParts(const QString& text, QChar separator);
// Finds the part without regard to case. Its index counts from 0, and -1 means that there is none.
int IndexOfPart(const QString& item, const QString& text, QChar separator);
bool IsInStarList(const QString& item, const QString& list);  // "*A*B*"

QString GetPartAfter(const QString& text, QChar separator, int number);  // counted from 0; "" when there are fewer
QString GetAtPart(const QString& text, int number);                      // separated by "@"
QString GetDoubleSlashPart(const QString& text, int code);               // 801 = first part of a text separated by "//"

QString JoinFilled(const QStringList& parts, const QString& separator = ", ");  // blank parts are left out
