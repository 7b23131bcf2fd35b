import { createLogger } from '../../common/logger.ts';
import { sleep } from '../../common/time.ts';
import type { ServiceContext } from '../context.ts';
import { migrate, shrinkStore, writeLightly } from '../store.ts';
import { Sounds } from './sounds.ts';

/** The sound of all meetings was once kept for good. This gives its room back to the disk. */

const logger = createLogger('service');

/** The recordings that were there before sound was dropped as soon as it is recognised. */
const MIGRATIONS = [
  `CREATE TABLE old_sound (run TEXT PRIMARY KEY REFERENCES listening_run ON DELETE CASCADE, account INTEGER NOT NULL) STRICT;
  INSERT INTO old_sound SELECT run, account FROM listening_run`,
];

/** The start has enough to do. */
const BEGIN_MS = 30_000;
const PAUSE_MS = 20;
const LOOK_AGAIN_MS = 60_000;
/** So much of a recording is dropped in a moment. */
const SEGMENTS = 50;

type Sources = Pick<ServiceContext, 'store' | 'listenings' | 'transcripts'>;

/** Works while nobody records. */
export async function dropOldSound({ store, listenings, transcripts }: Sources): Promise<void> {
  migrate(store, 'old_sound', MIGRATIONS);
  const sounds = new Sounds(store);
  const next = store.prepare<[], string>('SELECT run FROM old_sound LIMIT 1').pluck();
  const isDone = store.prepare<[string]>('DELETE FROM old_sound WHERE run = ?');
  const quiet = async (pauseMs: number) => {
    await sleep(pauseMs);
    while (listenings.allOpen().length > 0) await sleep(LOOK_AGAIN_MS);
  };
  /** What nobody has recognised yet goes as soon as that is done, like all newer sound. */
  const dropSome = (run: string) => {
    const from = sounds.after(run, { number: 0, offset: 0 });
    const end = transcripts.placeIn(run);
    const number = (from?.number ?? end.number) + SEGMENTS;
    if (from) sounds.drop(run, from, number < end.number ? { number, offset: 0 } : end);
    if (number >= end.number) isDone.run(run);
  };
  try {
    await quiet(BEGIN_MS);
    for (;;) {
      const run = next.get();
      if (run === undefined) break;
      writeLightly(store, () => store.transaction(dropSome)(run));
      await quiet(PAUSE_MS);
    }
    shrinkStore(store);
  } catch (failure) {
    // Such as on a full disk. The next start goes on with it.
    logger.warn('Old sound could not be dropped:', failure);
  }
}
