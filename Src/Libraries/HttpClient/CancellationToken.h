#pragma once

#include "Runtime/Object.h"
#include "Runtime/Threads.h"

#include <atomic>

namespace Orvane {

enum class TWaitResult { wrSignaled, wrTimeout, wrAbandoned, wrError };

// Tells work on any thread that it is to stop.
class ICancellationToken {
public:
  virtual ~ICancellationToken() = default;
  // A descriptor that can be read from once the token is cancelled: for waiting on it together with others. Never
  // read from it, and hold the token meanwhile.
  virtual int GetHandle() const = 0;
  virtual bool IsCancelled() const = 0;
  virtual TWaitResult WaitFor(int64_t milliseconds = Forever) const = 0;
};

class ICancellationTokenManage : public ICancellationToken {
public:
  virtual void Reset() = 0;
  virtual void Cancel() = 0;
};

// The base of every class of tokens.
class TCancellationTokenBase : public TObject {};

class TCancellationToken : public TCancellationTokenBase, public ICancellationTokenManage {
public:
  TCancellationToken();  // not cancelled
  ~TCancellationToken() override;

  int GetHandle() const override { return FEvent; }
  bool IsCancelled() const override { return FIsCancelled; }
  TWaitResult WaitFor(int64_t milliseconds = Forever) const override;
  void Cancel() override;
  void Reset() override;

private:
  const int FEvent;
  std::atomic<bool> FIsCancelled = false;
};

// Who may cancel keeps the source, and hands out its token.
class TCancellationTokenSource : public TObject {
public:
  explicit TCancellationTokenSource(Ref<ICancellationTokenManage> token) : FToken(std::move(token)) {}
  void Reset() { FToken->Reset(); }
  void Cancel() { FToken->Cancel(); }
  Ref<ICancellationToken> GetToken() const { return FToken; }

private:
  const Ref<ICancellationTokenManage> FToken;
};

class TCancellationTokenSourceFactory {
public:
  using TCancellationTokenClass = Ref<TCancellationTokenBase> (*)();
  // A class of the host's own for all tokens that are made from now on.
  static void RegisterTokenClass(TCancellationTokenClass make);
  static Ref<TCancellationTokenSource> Create();
};

}  // namespace Orvane
