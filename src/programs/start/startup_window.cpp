#include "programs/start/startup_window.h"

#include "common/workstation_settings.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/start_reading.h"
#include "shell/main_window.h"
#include "shell/notice_board.h"
#include "shell/program_variant.h"
#include "shell/session_state.h"

static QString SettingsKey() { return RegistryBaseKey + Variant().SettingsKey; }

TFKorvel::TFKorvel() : TForm("FKorvel", "Čekejte prosím ...") {
  Body({ Fill(mmoInfo), Gauge, In(pnlBottom, { Row({ Spring, btnOKBtn("Beru na věd&omí"), Spring }) }), mmoInfoHidden },
       460);
  mmoInfo.SetReadOnly(true);
  pnlBottom.SetMinHeight(24);  // the button comes later and finds its place
  Gauge.SetBarColor(clTeal);
  btnOKBtn.SetDefault(true);
  SetVisible({ mmoInfo, pnlBottom, btnOKBtn, mmoInfoHidden }, false);
  ON(btnOKBtn, Click);
  OnShow = [this] { FormShow(); };
  OnCloseQuery = [this] { return FormCloseQuery(); };
  OnClose = [this] { FormClose(); };

  ReadRegistrySettings(SettingsKey());
  ReadRegistryUnicode(RegistryBaseKey);
}

void TFKorvel::FormShow() {
  const QString notice = GetNoticeBoardText(Notices::OfProgram);
  mmoInfoHidden.SetText(notice);
  if (!LoadSemafor) mmoInfo.SetText(notice);  // else the checks write there first
  SetVisible({ mmoInfo, pnlBottom }, !notice.isEmpty());
  mmoInfo.SetHeight(std::clamp(mmoInfoHidden.TextHeight() + 12, 40, 300));  // as high as its text
}

static void ShowMainWindow() {
  FKorvel->Hide();
  try {
    Later([] { Later(EndStartReading); });  // after what the window's showing leaves for later
    HostMainWindow->Form().ShowModal();
  } catch (const Abort&) {
  } catch (const std::exception& error) {  // told before the end, when no window opens any more
    ReportError(error);
  }
  FKorvel->FormClose();
}

void TFKorvel::StartSTUDENT() {
  mmoInfo.SetText(mmoInfoHidden.Text());
  if (pnlBottom.Visible()) {  // it no longer makes anybody wait, but waits for the user
    SetCaption(Variant().Title + " - zprávy");
    Gauge.SetVisible(false);
    btnOKBtn.SetVisible(true);
    SetSize(Width(), 0);  // as large as what is left in it
    btnOKBtn.SetFocus();
  } else {
    ShowMainWindow();
  }
}

void TFKorvel::btnOKBtnClick(TComponent*) { ShowMainWindow(); }

bool TFKorvel::FormCloseQuery() {
  if (!HostMainWindow || !HostMainWindow->Form().Visible()) return true;
  HostMainWindow->Form().Close();
  return false;
}

void TFKorvel::FormClose() {
  SetScreenPointer(Pointer::Wait);
  const auto ready = qScopeGuard([] {
    SetScreenPointer(Pointer::Default);
    QuitScreen();
  });
  if (!CurrentLogin.isEmpty() && CurrentRoleId != 0) {
    try {
      FreeSessionCaches();
    } catch (const Error&) {  // the settings are kept all the same
    }
  }
  WriteRegistrySettings(SettingsKey());
  WriteRegistryUnicode(RegistryBaseKey);
}

static const Picture picture("FKorvel", [](const QString& notice) {
  FKorvel = new TFKorvel;
  FKorvel->Gauge.SetPosition(60);
  if (!notice.isEmpty()) {
    FKorvel->OnShow = nullptr;
    FKorvel->mmoInfo.SetText(notice);
    SetVisible({ FKorvel->mmoInfo, FKorvel->pnlBottom, FKorvel->btnOKBtn }, true);
  }
  return FKorvel;
});
