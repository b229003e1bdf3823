// The output for tests of letters, in the real fonts. A text that overlaps another one or leaves the page fails the
// test, and so does a place where a value is missing.
//
//   LetterProof proof;
//   GenerateNotice({ .Person = row }, {});
//   CHECK(proof.Words().contains("ve lhůtě 15 dnů"));
#pragma once
#include "platform/drawing/canvas.h"

class LetterProof : private Recording, public Canvas {
 public:
  explicit LetterProof(const QSize& pixels = { 2100, 2970 });  // 4961 × 7016 is the fine PDF
  ~LetterProof() override;

  QString Words(int page = 0) const;        // in the order of drawing, one blank between; pages count from 1, 0 = all
  QStringList Lines() const;                // texts at the same height are one line
  QRect Place(const QString& words) const;  // of the first text that holds them
  TextFont FontOf(const QString& words) const;
  void Wipe() override;  // for the next letter

  using Canvas::DrawText;
  void DrawText(const QPoint& topLeft, const QString& text) override;

 private:
  struct Drawn {
    int Page;
    QRect Area;
    QString Text;
    TextFont Font;
  };
  const Drawn& Find(const QString& words) const;
  void CheckForHoles() const;
  std::vector<Drawn> texts_;
};
