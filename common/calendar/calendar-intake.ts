import { bool, message, plain, repeated, string, uint32 } from '../messages.ts';
import { call, service } from '../service.ts';
import { AppleCalendarEvent, AppleCalendarSyncStatus } from '../services/apple-calendar.ts';

/** How the native runtime hands the calendars of its device to the service. Pages and main process see none of this. */

export const EVENTS_IN_PART = 200;

const Device = message('CalendarDevice', { device: plain(1, string) });

const Report = message('CalendarReport', {
  device: plain(1, string),
  /** Whether the user still lets Zelu read them. */
  hasAccess: plain(2, bool),
  /** Another one with every change of the calendars. */
  version: plain(3, string),
});

const Part = message('CalendarPart', {
  device: plain(1, string),
  version: plain(2, string),
  /** Parts come in order. */
  number: plain(3, uint32),
  isLast: plain(4, bool),
  events: repeated(5, AppleCalendarEvent),
});

export const CalendarIntake = service(1007, 'CalendarIntake', {
  bind: call(1, Device, AppleCalendarSyncStatus),
  unbind: call(2, Device, AppleCalendarSyncStatus),
  status: call(3, Device, AppleCalendarSyncStatus),
  /** Answers whether the service wants to have that version. */
  report: call(4, Report, message('CalendarReportAnswer', { isWanted: plain(1, bool) })),
  append: call(5, Part, message('CalendarPartAnswer', {})),
});
