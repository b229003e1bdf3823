// A drawn gesture in place of login and password: set up once after a login by password, kept on this computer.
#pragma once

struct TEdit;

enum class GestureUse { SetUp, LogIn };
struct GestureQuestion {
  GestureUse Use = GestureUse::LogIn;
  bool ChooseLogin = true;  // else the gesture of the login that stands in the field
};
// Fills the fields, or keeps their password.
bool ShowGestureDialog(const GestureQuestion& question, TEdit& login, TEdit& password);
