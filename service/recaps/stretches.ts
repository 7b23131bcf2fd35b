import type { Session } from '../listening/sessions.ts';
import { type Stretch, WHOLE_SESSION } from '../listening/stretch.ts';
import type { NewSpeech } from '../listening/transcripts.ts';
import type { Recap } from './recaps.ts';
import { countWords, FEWEST_WORDS } from './text.ts';

/** What a recap covers. That of the whole session covers also what comes in after its end was noted. */
export function stretchOf({ started_at }: Session, recap: Pick<Recap, 'id' | 'started_at' | 'end_at'>): Stretch {
  if (recap.id === '') return WHOLE_SESSION;
  return { startMs: (recap.started_at - started_at) * 1000, endMs: (recap.end_at - started_at) * 1000 };
}

/** How long was listened, in whole minutes. A whole session may have had breaks. */
export const minutesOf = ({ stored_ms }: Pick<Session, 'stored_ms'>, recap: Pick<Recap, 'id' | 'started_at' | 'end_at'>): number =>
  Math.floor((recap.id ? recap.end_at - recap.started_at : stored_ms / 1000) / 60);

/** Where nobody speaks for so long, what comes next is something else. */
export const SILENCE_MS = 10 * 60_000;

/**
 * The parts of a session between its long silences, but for what was hardly more than a word.
 * The last one counts once it has been silent after it until `nowMs`.
 */
export function episodesIn(speech: readonly NewSpeech[], nowMs: number): Stretch[] {
  const episodes: { startMs: number; endMs: number; readonly texts: string[] }[] = [];
  for (const { words, startMs, endMs } of speech) {
    const last = episodes.at(-1);
    if (last && startMs - last.endMs < SILENCE_MS) {
      last.endMs = Math.max(last.endMs, endMs);
      last.texts.push(words);
    } else episodes.push({ startMs, endMs, texts: [words] });
  }
  return episodes
    .filter(({ endMs }, place) => place < episodes.length - 1 || nowMs - endMs >= SILENCE_MS)
    .filter(({ texts }) => countWords(texts) >= FEWEST_WORDS)
    .map(({ startMs, endMs }) => ({ startMs, endMs }));
}
