#pragma once

namespace kv {

class Control;

// What a player sends to support, to be read and copied. Both cover the control that they open in.
void show_report_dialog(Control& parent);  // the device report
void show_device_dialog(Control& parent);  // a summary of the device, copied with the report

}  // namespace kv
