#pragma once

namespace Orvane {

class TBufferedTextFileBuilder;
using IBufferedTextFileBuilder = TBufferedTextFileBuilder;

}  // namespace Orvane
