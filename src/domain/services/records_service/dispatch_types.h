// The ways in which a document is dispatched. Delivery rows keep the code, the procedures pass the number.
#pragma once

// -1 A automatic, 1 D data box, 2 P post to own hands, 3 S through the web application, 4 O in person, 5 R post with a
// receipt, 6 K courier, 7 PD, 8 KD, 9 RD, 10 U notice board, 11 V, 12 L, 13 C registered post, 14 CD, 15 M e-mail,
// 16 Z post with conversion, 17 ZD. With a second letter D the data box takes precedence.
enum class DispatchForm { BaseCode, Code, Text };  // "P", "PD", "PD - vypravení poštou, …"
QString GetTypVypraveni(int number, DispatchForm form = DispatchForm::Code);  // empty for an unknown number
int FindTypVypraveni(const QString& code);                                    // 1 to 17; 0 for "A" and unknown codes
