import { RoutineSettings } from '../../common/services/routine/routine.ts';
import { migrate, type Store } from '../store.ts';

const MIGRATIONS = [
  `CREATE TABLE routine_setting (
    routine INTEGER PRIMARY KEY REFERENCES routine ON DELETE CASCADE,
    account INTEGER NOT NULL,
    is_silent INTEGER NOT NULL,
    is_on_timeline INTEGER NOT NULL
  ) STRICT`,
];

/** What the user has set of a routine. It holds from its next output on. */
export interface RoutineSetting {
  /** Its outputs show no banners. */
  readonly is_silent: number;
  /** Its outputs stand in the timelines of listening sessions, and not only in its chat. */
  readonly is_on_timeline: number;
}

const USUAL: RoutineSetting = { is_silent: 0, is_on_timeline: 1 };

/** What the users have set of their routines. */
export class RoutineSettingStore {
  readonly #store: Store;

  constructor(store: Store) {
    migrate(store, 'routine settings', MIGRATIONS);
    this.#store = store;
  }

  of(routine: string | number): RoutineSetting {
    const find = this.#store.prepare<[string | number], RoutineSetting>('SELECT * FROM routine_setting WHERE routine = ?');
    return find.get(routine) ?? USUAL;
  }

  /** What isn't named stays. */
  change(account: number, routine: string, change: Partial<RoutineSetting>): RoutineSetting {
    const setting = { ...this.of(routine), ...change };
    this.#store
      .prepare('INSERT OR REPLACE INTO routine_setting VALUES (:routine, :account, :is_silent, :is_on_timeline)')
      .run({ ...setting, routine, account });
    return setting;
  }
}

export const toRoutineSettings = ({ is_silent, is_on_timeline }: RoutineSetting, triggerText: string): RoutineSettings =>
  RoutineSettings.create({
    listeningBound: triggerText === '',
    showOnListeningTimeline: is_on_timeline === 1,
    notifications: is_silent ? 'off' : 'important_updates',
  });
