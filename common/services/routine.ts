import { bool, enumeration, int64, message, type Of, optional, plain, repeated, string } from '../messages.ts';
import { call, service } from '../service.ts';
import { RoutineCapabilities } from './core.ts';

/** The outcome of every operation. No outcome is a failure: success is 1. */
export const RoutineError = enumeration({
  ROUTINE_ERROR_UNSPECIFIED: 0,
  ROUTINE_ERROR_OK: 1,
  ROUTINE_ERROR_INVALID_INPUT: 2,
  ROUTINE_ERROR_REJECTED: 3,
  ROUTINE_ERROR_UNAVAILABLE: 4,
});

export const RoutineReadPolicy = enumeration({
  ROUTINE_READ_POLICY_NETWORK: 0,
  ROUTINE_READ_POLICY_CACHE_ONLY: 1,
});

/** A job that the agent keeps doing. Times are Unix times in seconds, or in milliseconds above 10^10; `nextRunAt` is always in milliseconds. */
export const RoutineEntry = message('RoutineEntry', {
  id: plain(1, string),
  name: plain(2, string),
  goal: plain(3, string),
  icon: plain(4, string),
  iconUrl: plain(5, string),
  /** "draft", "active", "paused" or "closed", which is deleted. */
  status: plain(6, string),
  createdAt: optional(7, int64),
  updatedAt: optional(8, int64),
  lastRunAt: optional(9, int64),
  isBuiltin: plain(10, bool),
  /** Its own chat, or 0. */
  chatId: plain(11, int64),
  /** When it runs, in words; empty for one that runs while the user listens. */
  triggerText: plain(12, string),
  lastOutputAt: optional(13, int64),
  pausedAt: optional(14, int64),
  statusLive: plain(15, string),
  doneAt: optional(16, int64),
  doneReason: plain(17, string),
  pausedReason: plain(18, string),
  untilDone: plain(19, bool),
  tagline: plain(20, string),
  nextRunAt: optional(21, int64),
  unviewed: plain(22, bool),
  /** Absent where the service doesn't say. */
  shared: optional(23, bool),
  goalFull: optional(24, string),
  goalEditable: plain(25, bool),
  triggerKind: plain(26, string),
  capabilities: optional(27, RoutineCapabilities),
});
export type RoutineEntry = Of<typeof RoutineEntry>;

/** What the user can make a routine from. */
export const RoutineTemplate = message('RoutineTemplate', {
  templateId: plain(1, string),
  name: plain(2, string),
  goal: plain(3, string),
  icon: plain(4, string),
  iconUrl: plain(5, string),
  triggerText: plain(6, string),
  tagline: plain(7, string),
});
export type RoutineTemplate = Of<typeof RoutineTemplate>;

export const ListRoutinesRequest = message('ListRoutinesRequest', {
  policy: plain(1, RoutineReadPolicy),
});
export type ListRoutinesRequest = Of<typeof ListRoutinesRequest>;

export const ListRoutinesResponse = message('ListRoutinesResponse', {
  error: plain(1, RoutineError),
  routines: repeated(2, RoutineEntry),
  templates: repeated(3, RoutineTemplate),
  cached: plain(4, bool),
});
export type ListRoutinesResponse = Of<typeof ListRoutinesResponse>;

export const EnableRoutineTemplateRequest = message('EnableRoutineTemplateRequest', {
  templateId: plain(1, string),
  /** Names this one enabling: a repeated request with it makes no second routine. */
  enableRequestId: plain(2, string),
});
export type EnableRoutineTemplateRequest = Of<typeof EnableRoutineTemplateRequest>;

export const EnableRoutineTemplateResponse = message('EnableRoutineTemplateResponse', {
  error: plain(1, RoutineError),
  routineId: plain(2, string),
  status: plain(3, string),
});
export type EnableRoutineTemplateResponse = Of<typeof EnableRoutineTemplateResponse>;

export const UpdateRoutineStatusRequest = message('UpdateRoutineStatusRequest', {
  id: plain(1, string),
  status: plain(2, string),
});
export type UpdateRoutineStatusRequest = Of<typeof UpdateRoutineStatusRequest>;

export const UpdateRoutineStatusResponse = message('UpdateRoutineStatusResponse', {
  error: plain(1, RoutineError),
  routine: optional(2, RoutineEntry),
});
export type UpdateRoutineStatusResponse = Of<typeof UpdateRoutineStatusResponse>;

export const Routine = service(18, 'Routine', {
  listRoutines: call(1, ListRoutinesRequest, ListRoutinesResponse),
  enableRoutineTemplate: call(2, EnableRoutineTemplateRequest, EnableRoutineTemplateResponse),
  updateRoutineStatus: call(3, UpdateRoutineStatusRequest, UpdateRoutineStatusResponse),
});
