/*
 * Runs the actions that burn an ISO image, wait for a disc or erase one. Each Execute first calls
 * FindBurner, which turns the alias in the action into a drive and gives that drive the action's
 * stop signal. Burning and erasing then pass through RequireMedia, while the check action asks the
 * drive itself. Errors end an action through Fail, which throws, so the code after it can rely on
 * what was checked.
 */
#include "PlugIns/CDBurner2/BurnerAction.h"

#include "Core/Actions/Complaints.h"
#include "PlugIns/CDBurner2/DiscOptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/Numbers.h"
#include "Runtime/RegularExpression.h"

namespace Orvane::Discs {

void TPMCDBurnerBaseAction::Describe(ClassBuilder<TPMCDBurnerBaseAction>& c) { c.Base<TPMAction>(); }

void TPMCDBurnerBaseAction::AfterConstruction() {
  TPMAction::AfterConstruction();
  SetCanTerminate(true);
}

// Options may still describe a drive by its letter, as on other systems. No drive here is called that.
TRecorder TPMCDBurnerBaseAction::FindBurner() {
  // For an unknown alias this is a message that starts with "ERROR!". It fits neither form of path
  // below, so it ends in the complaint about the format.
  const Text description = AliasToBurner(FCDBurner);
  // "/dev/sr0 DVDRAM GH22NS50" gives the path "/dev/sr0" and the name "DVDRAM GH22NS50": the path
  // ends at the first blank, and the name may contain more of them.
  const TMatch parts = RegEx::Match(description, u"^((?:stdio:)?/\\S+|[A-Za-z]:\\\\\\S*)\\s(.*)");
  if (!parts.GetSuccess()) Fail(u"Error : invalid Burner Alias format - please redefine your alias");
  auto burner = TRecorder::Find(parts.GetGroup(1).GetValue(), parts.GetGroup(2).GetValue());
  if (!burner)
    Fail(u"Unabled to match Burner Alias : [", FCDBurner,
         u"] to a burner on this machine! Check your configured burner aliases in the options.");
  LogInfo(u"Using burner [", description, u"]");
  burner->SetStopSignal(GetTerminateSignal());
  return *burner;
}

TMedia TPMCDBurnerBaseAction::RequireMedia(const TRecorder& burner, TMedia::TUse use) {
  const TMedia media = TryOrFail(u"Error checking disc status : ", [&] { return burner.GetMedia(); });
  // The values of TUse are compared by rank, so a disc good for more than was asked passes as
  // well. Their order in the enum matters.
  if (media.Use < use) Fail(u"No supported media loaded in drive!");
  LogInfo(u"Media in drive is : [", media.Name, u"]");
  return media;
}

// ---- Burning ----

void TPMCDBurnerBaseAction::Burn(const TRecorder& burner, const TMedia& media, const TImageToBurn& image) {
  SendProgress(u"Starting Burn...", 0);
  LogInfo(u"Starting Burn....");
  // A test stops short of the drive: nothing is written or verified, yet the steps below still
  // run, including the eject.
  if (FTestWrite) LogInfo(u"Test Write mode active.. not actually burning.");
  else WriteAndVerify(burner, media, image);
  // WriteAndVerify returns normally after a stop, so the action is made to fail here, before
  // success is reported.
  if (IsTerminated()) Fail(u"Aborted.");
  SendProgress(u"Burn successful.", 100);
  LogSuccess(u"Burn successful.");
  if (FEjectAfter) EjectAfterBurn(burner);
}

void TPMCDBurnerBaseAction::WriteAndVerify(const TRecorder& burner, const TMedia& media,
                                           const TImageToBurn& image) {
  Text latest;
  const auto tell = [&](TextView phase, int32_t percent) {
    // Progress is sent on each call, but the log gets a line only when the phase changes: 1, 2 and
    // 3 percent of one phase make three progress reports and one line.
    SendProgress(Text(phase), percent);
    if (latest != phase) LogInfo(u"STATUS : ", latest = phase);
  };
  try {
    // An image that starts at 0 would replace what a used disc holds, so only a blank disc may
    // take it.
    if (!media.IsBlank && image.Start == 0)
      throw Exception(
          u"Overwriting non-blank media is not allowed without the ForceOverwrite property set to VARIANT_TRUE.");
    burner.Write(image, FCloseDisc, tell);
    if (FBurnVerificationLevel != TIMAPI2BurnVerificationLevel::None && !IsTerminated())
      burner.Verify(image, FBurnVerificationLevel, tell);
  } catch (const Exception& error) {
    // After a stop, an exception from the drive is taken as its consequence and only logged as a
    // warning. Burn then fails with "Aborted."
    if (!IsTerminated()) Fail(u"Error burning : ", ReasonOf(error));
    LogWarning(u"Aborting burn");
  }
}

// A burn has succeeded even when the tray is stuck.
void TPMCDBurnerBaseAction::EjectAfterBurn(const TRecorder& burner) {
  // When the pause is broken off, the disc stays in the drive.
  if (!Sleep(2000)) return;
  LogInfo(u"Ejecting media...");
  try {
    burner.Eject();
    LogSuccess(u"Media Ejected.");
  } catch (const Exception& error) {
    LogError(u"Error ejecting media : ", ReasonOf(error));
  }
}

void TPMCDBurnISOAction::Describe(ClassBuilder<TPMCDBurnISOAction>& c) {
  c.Base<TPMCDBurnerBaseAction>().Title(u"Burn ISO Image").HelpPage(2150, u"Plugins\\BurnISO.html");
  c.Captions({u"[Burn ISO]"});
  DescribeBurning(c);
  c.Published(u"ISOFile", &TPMCDBurnISOAction::FISOFile);
  c.Required(u"ISO File", u"A ISO file has not been selected", &TPMCDBurnISOAction::FISOFile);
  c.Captions({u"ISOFile=ISO Filename"});
  c.Help({u"CDBurner=The alias of the CD/DVD Burner, see the CD Burner options",
          u"ISOFile=The filename of the ISO image to burn"});
}

Text TPMCDBurnISOAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [ ", FCDBurner, u" - ", FISOFile, u" ]"});
}

bool TPMCDBurnISOAction::Execute() {
  const TRecorder burner = FindBurner();
  SendProgress({}, 0);
  const TExpanded image = Expand(u"ISOFile", FISOFile);
  if (!FileSystem::FileExists(image.Value)) Fail(u"ISO file not found: ", image, ButThereIs(image));
  // The stream is dropped at once. Opening it shows that the file can be read before the disc is
  // touched; the burn itself gets only the path.
  TryOrFail(u"Unable to open iso file : ", image,
            [&] { return Make<TFileStream>(image.Value, FileMode::Read); });
  Burn(burner, RequireMedia(burner, TMedia::TUse::WriteOnce), {.Path = image.Value});
  return true;
}

// ---- Checking ----

void TPMCDCheckReadyAction::Describe(ClassBuilder<TPMCDCheckReadyAction>& c) {
  c.Base<TPMCDBurnerBaseAction>().Title(u"Check CD Ready", u"CDBurner");
  c.HelpPage(2160, u"Plugins\\CheckCDReady.html");
  c.Captions({u"[Check Ready]", u"CDBurner=CD/DVD Burner Alias"});
  DescribeBurner(c);
  // The properties count from 1 and the array from 0: Action1 is FSteps[0] and Action8 is
  // FSteps[7].
  for (size_t i = 0; i < StepCount; i++) {
    const Text number = IntToText(int64_t(i + 1));
    c.Published(u"Action" + number, &TPMCDCheckReadyAction::FSteps, i).Default();
    c.Captions({Concat({u"Action", number, u"=Action ", number})});
  }
  c.Help({u"CDBurner=The alias of the CD/DVD Burner, see the CD/DVD Burner options"});
}

// Finishing without a ready disc is still a success. Only a step that throws makes the action
// fail.
bool TPMCDCheckReadyAction::Execute() {
  const TRecorder burner = FindBurner();
  for (const TCheckDiscActionType step : FSteps)
    if (IsReadyAfter(step, burner)) break;
  return true;
}

// True ends the sequence. Ejecting, loading and waiting always lead to the next step; only the two
// checks can answer true.
bool TPMCDCheckReadyAction::IsReadyAfter(TCheckDiscActionType step, const TRecorder& burner) {
  using enum TCheckDiscActionType;
  switch (step) {
    case cdatNothing: break;
    case cdatEject:
      TryOrFail(u"Disc eject failed : ", [&] { burner.Eject(); });
      LogSuccess(u"Disc ejected");
      break;
    case cdatLoad:
      TryOrFail(u"Disc load failed : ", [&] { burner.Load(); });
      LogSuccess(u"Disc loaded");
      break;
    case cdatWait5sec: Wait(5); break;
    case cdatWait10sec: Wait(10); break;
    case cdatWait30sec: Wait(30); break;
    case cdatWait60sec: Wait(60); break;
    case cdatCheckDiscReady_Fail:
      // Fails without a text because CheckIfReady has already logged the reason.
      if (!CheckIfReady(burner)) Fail();
      return true;
    case cdatCheckDiscReady_NoFail: return CheckIfReady(burner);
  }
  return false;
}

void TPMCDCheckReadyAction::Wait(int32_t seconds) {
  LogInfo(u"Waiting ", IntToText(seconds), u" seconds...");
  if (!Sleep(seconds * 1000)) Fail();
}

// Asks once a second.
bool TPMCDCheckReadyAction::CheckIfReady(const TRecorder& burner) {
  LogInfo(u"Waiting for media..");
  try {
    // Ten tries with a second after each make about ten seconds before the disc counts as not
    // ready.
    for (int tries = 10; tries > 0; tries--) {
      if (const TMedia media = burner.GetMedia(); media.IsWritable()) {
        LogSuccess(u"Media in drive is : [", media.Name, u"]");
        return true;
      }
      if (!Sleep(1000)) Fail();
    }
    LogError(u"Disc not ready");
  } catch (const EFailAction&) {
    // Without this handler the next one would catch the failure raised above when the pause is
    // broken off. It would then pass for a disc that isn't ready, and the remaining steps would
    // run.
    throw;
  } catch (const Exception& error) {
    // An error from the drive ends the waiting at once instead of using up the tries, and counts
    // as not ready.
    LogError(u"Error checking disc status : ", ReasonOf(error));
  }
  return false;
}

// ---- Erasing ----

void TPMCDEraseCDRWAction::Describe(ClassBuilder<TPMCDEraseCDRWAction>& c) {
  c.Base<TPMCDBurnerBaseAction>().Title(u"Erase CD/DVD RW disc", u"CDBurner");
  c.HelpPage(2170, u"Plugins\\EraseCDRW.html");
  c.Published(u"EjectAfter", &TPMCDEraseCDRWAction::FEjectAfter).Default();
  DescribeBurner(c);
  c.Published(u"QuickErase", &TPMCDEraseCDRWAction::FQuickErase).Default();
  c.Captions({u"[Erase CDRW]", u"CDBurner=CD/DVD Burner Alias", u"QuickErase=Quick Erase"});
  c.Help({u"CDBurner=The alias of the CD/DVD Burner, see the CD/DVD Burner options",
          u"QuickErase=Quick erase will erase the media quickly i.e., data is still on the media, just the File "
          u"and Directory descriptor information is deleted."});
}

// A disc that is half erased is of no use.
void TPMCDEraseCDRWAction::AfterConstruction() {
  // The base class permits termination, so this call has to come before the line that forbids it.
  TPMCDBurnerBaseAction::AfterConstruction();
  SetCanTerminate(false);
}

bool TPMCDEraseCDRWAction::Execute() {
  const TRecorder burner = FindBurner();
  // Only the check matters here; the description of the disc isn't needed.
  RequireMedia(burner, TMedia::TUse::Rewritable);
  LogInfo(u"Erasing...");
  TryOrFail(u"Error erasing : ", [&] {
    burner.Erase(FQuickErase, [this](TextView phase, int32_t percent) { SendProgress(Text(phase), percent); });
  });
  LogSuccess(u"Erasing done.");
  return true;
}

}  // namespace Orvane::Discs
