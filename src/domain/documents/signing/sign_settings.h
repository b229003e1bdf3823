// The group of controls in which a window asks how its documents are signed, and the user's remembered choices.
#pragma once

struct TCheckBox;
struct TControl;
struct TEdit;

struct SignControls {
  TCheckBox& KeyFileBox;
  TEdit& KeyFile;
  TCheckBox& PasswordBox;
  TEdit& Password;
  TCheckBox& TokenBox;
  TControl& SeveralKeys;  // says why the token cannot be used
  TCheckBox* SealBox = nullptr;
};
void LoadSignSettings(const QString& documentType, const SignControls& controls);  // begins a run and finds the token
void SaveSignSettings(const SignControls& controls);
void SetupSealCheckBox(const QString& documentType, TCheckBox* box);
int ChosenSigningMode(const SignControls& controls);  // the value for SigningMode

QString UnscrambleText(const QString& text, const QString& key);  // the form in which passwords were once kept
