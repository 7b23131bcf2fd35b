import { message, type Of, plain, repeated, string, uint32 } from '../../messages.ts';
import { RoutineError } from './records.ts';

/** What users can turn on, on the shelves where they find it. */

/** Both may be empty, for everything. */
export const FetchRoutineLibraryRequest = message('FetchRoutineLibraryRequest', { category: plain(1, string), scope: plain(2, string) });
export type FetchRoutineLibraryRequest = Of<typeof FetchRoutineLibraryRequest>;

export const RoutineLibraryCategory = message('RoutineLibraryCategory', {
  id: plain(1, string),
  name: plain(2, string),
  description: plain(3, string),
  count: plain(4, uint32),
});
export type RoutineLibraryCategory = Of<typeof RoutineLibraryCategory>;

/** An example of what it brings: a "message", "doc", "watch" or "live_tip". */
export const RoutineLibrarySample = message('RoutineLibrarySample', {
  kind: plain(1, string),
  when: plain(2, string),
  markdown: plain(3, string),
  imageUrl: plain(4, string),
});
export type RoutineLibrarySample = Of<typeof RoutineLibrarySample>;

/** What the user can turn on. `enableMode` is "template" where that takes no conversation. */
export const RoutineLibraryTemplate = message('RoutineLibraryTemplate', {
  templateId: plain(1, string),
  name: plain(2, string),
  tagline: plain(3, string),
  icon: plain(4, string),
  iconUrl: plain(5, string),
  scope: plain(6, string),
  category: plain(7, string),
  triggerText: plain(8, string),
  reads: plain(9, string),
  output: plain(10, string),
  enableMode: plain(11, string),
  seedMessage: plain(12, string),
  routineId: plain(13, string),
  samples: repeated(14, RoutineLibrarySample),
});
export type RoutineLibraryTemplate = Of<typeof RoutineLibraryTemplate>;

export const FetchRoutineLibraryResponse = message('FetchRoutineLibraryResponse', {
  error: plain(1, RoutineError),
  categories: repeated(2, RoutineLibraryCategory),
  templates: repeated(3, RoutineLibraryTemplate),
});
export type FetchRoutineLibraryResponse = Of<typeof FetchRoutineLibraryResponse>;
