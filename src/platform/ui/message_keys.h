// For messages and questions, and for dialogs that only some records open.
#pragma once
struct TControl;
struct TForm;

// Who goes on with his work at the keyboard has not read the message: until he pauses, no key answers it. In a dialog
// with something to type or choose he goes on when he calls for the next record.
void TakeNoHastyAnswer(TForm& message);
// Its button changes many records at once. Who types a value there has opened it by a wrong key: the next Enter or
// blank only beeps.
void TakeNoValueForStart(TForm& window);
// Where the user is, or was before he pressed a button; null = nowhere.
TControl* FieldOfUser(const TForm& form);
// Opens the control's tab and gives it the focus.
void LeadUserTo(TControl& control);
// The next record is edited in the field where the user was before he was led to another one.
void ReturnUser(const TForm& form);
void KeepUserHere(const TForm& form);  // he goes on where he was led to: he has named this page himself
