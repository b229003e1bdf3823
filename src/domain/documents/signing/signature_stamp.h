// The visible stamp of a signed document: that it is official, who signed it and when.
#pragma once
#include "platform/drawing/canvas.h"

struct SignatureStamp {
  bool English = false;
  Color Ink = clBlack;  // white erases the stamp
  double Scale = 1;     // of the page's pixels: 3 on a large page
};
inline QString SignerName = "***";  // of the certificate; "***" = not known yet, then the stamp leaves it out
void SignatureOverlayText(Canvas& canvas, const SignatureStamp& stamp);
