#pragma once

namespace Orvane {

class TBufferedTextFileBuilder;
class TPropertyStore;

}  // namespace Orvane
