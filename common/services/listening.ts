import { bool, int32, int64, message, type Of, plain, repeated, string } from '../messages.ts';

/** A level of the assistant's own contributions to a meeting. */
export const ListeningEffortLevel = message('ListeningEffortLevel', {
  id: plain(1, string),
  /** At most about one contribution in so many seconds; 0 for none. */
  paceSeconds: plain(2, int32),
  isDefault: plain(4, bool),
});

export const ListeningEffortModel = message('ListeningEffortModel', {
  id: plain(1, string),
  name: plain(2, string),
  isDefault: plain(4, bool),
});

/** How much the assistant does while it listens. */
export const ListeningEffort = message('ListeningEffort', {
  level: plain(1, string),
  /** The level in force, which may differ from the chosen one. */
  effectiveLevel: plain(2, string),
  model: plain(5, string),
  levels: repeated(6, ListeningEffortLevel),
  models: repeated(7, ListeningEffortModel),
  /** A higher one is newer; 0 before a session. */
  revision: plain(8, int64),
  updatedAt: plain(9, int64),
});
export type ListeningEffort = Of<typeof ListeningEffort>;
