#pragma once

namespace Orvane {

class TBufferedTextFileBuilder;
using IBufferedTextFileBuilder = TBufferedTextFileBuilder;
class TPropertyStore;
using IPropertyStore = TPropertyStore;

}  // namespace Orvane
