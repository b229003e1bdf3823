// Sizes and looks of what stands on the tabs of a main window.
#pragma once
#include "platform/ui/forms.h"
class Query;

inline constexpr Color kTestGround{ 0x9DDFBC };  // of an installation that is only for tests
Color RoleGround();                              // the user's colour of the header and the bottom bar

// Makes the fields of the record as long as what their columns hold; names and notes take the rest of their line.
void SizeBoundFields(TForm& form, Query& record);
void ArrangeSmallButtons(TForm& form, const TPageControl& tabs);
void LockDisplay(TEdit& edit);  // shown, never typed into
