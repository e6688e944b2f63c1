#pragma once

#include "Core/Actions/Complaints.h"
#include "PlugIns/CDBurner2/Recorder.h"

#include <array>

namespace Orvane::Discs {

// What all actions with discs and their images share. Only one of them works at a time.
class TPMCDBurnerBaseAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMCDBurnerBaseAction>& c);
  Text GetObjectLockID() const override { return u"MagicCDBurner"; }

protected:
  void AfterConstruction() override;

  // For actions that use a drive.
  template <class T> static void DescribeBurner(ClassBuilder<T>& c) {
    c.Published(u"CDBurner", &TPMCDBurnerBaseAction::FCDBurner);
    c.ReadOnly({u"CDBurner"});
    c.Required(u"CD/DVD Burner", u"A CD/DVD Burner has not been selected", &TPMCDBurnerBaseAction::FCDBurner);
  }
  TRecorder FindBurner();  // the drive of the alias
  // The disc in the drive, if it is good for that use or a better one.
  TMedia RequireMedia(const TRecorder& burner, TMedia::TUse use);

  // For actions that burn images.
  template <class T> static void DescribeBurning(ClassBuilder<T>& c) {
    using B = TPMCDBurnerBaseAction;
    DescribeBurner(c);
    c.Published(u"CloseDisc", &B::FCloseDisc).Default();
    c.Published(u"TestWrite", &B::FTestWrite).Default();
    c.Published(u"EjectAfter", &B::FEjectAfter).Default();
    c.Published(u"BurnVerificationLevel", &B::FBurnVerificationLevel).Default();
    c.Captions({u"CloseDisc=Close Disc", u"TestWrite=Test Write", u"EjectAfter=Eject After Burn",
                u"CDBurner=CD/DVD Burner Alias"});
    c.Help({u"CloseDisc=Closes the disc after writing - this prevents further session being added",
            u"TestWrite=Simulates the write process - the laser is not turned on to burn to the disc.  Useful for "
            u"testing.",
            u"EjectAfter=Ejects the CD after writing has finished"});
  }
  void Burn(const TRecorder& burner, const TMedia& media, const TImageToBurn& image);

  Text FCDBurner;
  bool FEjectAfter = false;

private:
  void WriteAndVerify(const TRecorder& burner, const TMedia& media, const TImageToBurn& image);
  void EjectAfterBurn(const TRecorder& burner);

  bool FCloseDisc = false, FTestWrite = false;
  TIMAPI2BurnVerificationLevel FBurnVerificationLevel = TIMAPI2BurnVerificationLevel::None;
};

// Burns an image file that already exists.
class TPMCDBurnISOAction : public TPMCDBurnerBaseAction {
public:
  static void Describe(ClassBuilder<TPMCDBurnISOAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text FISOFile;
};

enum class TCheckDiscActionType {
  cdatNothing,
  cdatEject,
  cdatLoad,
  cdatWait5sec,
  cdatWait10sec,
  cdatWait30sec,
  cdatWait60sec,
  cdatCheckDiscReady_Fail,
  cdatCheckDiscReady_NoFail
};
inline void Describe(EnumBuilder<TCheckDiscActionType>& e) {
  e.Members(u"cdatNothing cdatEject cdatLoad cdatWait5sec cdatWait10sec cdatWait30sec cdatWait60sec "
            u"cdatCheckDiscReady_Fail cdatCheckDiscReady_NoFail");
}

// Up to eight steps, such as to ask for another disc between two burns. The first step that finds the disc
// ready is the last.
class TPMCDCheckReadyAction : public TPMCDBurnerBaseAction {
public:
  static constexpr size_t StepCount = 8;
  static void Describe(ClassBuilder<TPMCDCheckReadyAction>& c);
  bool Execute() override;

private:
  bool IsReadyAfter(TCheckDiscActionType step, const TRecorder& burner);
  void Wait(int32_t seconds);
  bool CheckIfReady(const TRecorder& burner);

  std::array<TCheckDiscActionType, StepCount> FSteps{};
};

class TPMCDEraseCDRWAction : public TPMCDBurnerBaseAction {
public:
  static void Describe(ClassBuilder<TPMCDEraseCDRWAction>& c);
  bool Execute() override;

protected:
  void AfterConstruction() override;

private:
  bool FQuickErase = true;
};

}  // namespace Orvane::Discs
