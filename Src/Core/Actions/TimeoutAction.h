#pragma once

#include <cstdint>

namespace Orvane {

// An action whose run can be limited in time.
class IPMTimeoutAction {
public:
  virtual ~IPMTimeoutAction() = default;
  virtual bool GetEnableTimeout() const = 0;
  virtual void SetEnableTimeout(bool value) = 0;
  virtual uint32_t GetTimeoutLength() const = 0;  // in minutes
  virtual void SetTimeoutLength(uint32_t value) = 0;
};

}  // namespace Orvane
