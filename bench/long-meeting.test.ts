import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { it } from 'vitest';
import { ServiceContext } from '../service/context.ts';
import { features } from '../service/features.ts';
import { readWhole } from '../service/language/talk/spoken-sentences.ts';
import { allTalks } from '../tests/support/talk/noted-talks.ts';
import { longestWaitWhile, report } from './support.ts';

/** A meeting of three hours, as people really talk, with all that the service does for it. */

const HOURS = 3;
const WORD_MS = 350;
const TURN_MS = 400;
/** Only the last turns come one by one, as when they are spoken: by then, there is the most to read. */
const LAST_TURNS = 100;
const BATCH = 50;
/** All that was said before is read by then. */
const SETTLE_MS = 5000;
/** The last questions wait so long for an answer. */
const PATIENCE_MS = 21_000;
const NAMES = ['Amira', 'Bruno', 'Carla', 'Dmitri', 'Elsa', 'Farid', 'Greta', 'Hugo', 'Ines', 'Jonas', 'Kira', 'Luis'];

/** All talks, again and again, each time with other people and other numbers. */
function threeHours() {
  const turns: { words: string; startMs: number; endMs: number; source: 'microphone'; speaker: number }[] = [];
  let time = 0;
  for (let round = 0; time < HOURS * 3_600_000; round++) {
    for (const [, { names, turns: own }] of allTalks()) {
      for (const { speaker, text } of own) {
        const renamed = names.reduce((all, name, at) => all.replaceAll(name, NAMES[(at + 3 * round) % NAMES.length] ?? name), text);
        const words = renamed.replace(/[1-9]/g, (digit) => String(((Number(digit) - 1 + round) % 9) + 1));
        const endMs = time + words.split(' ').length * WORD_MS;
        turns.push({ words, startMs: time, endMs, source: 'microphone', speaker });
        time = endMs + TURN_MS;
      }
    }
  }
  return turns.filter(({ endMs }) => endMs < HOURS * 3_600_000);
}

it('holds up nobody in a meeting of three hours, and writes its recap soon', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-bench-meeting-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  for (const feature of features) feature(context);
  const { identity, listenings, transcripts, recaps, routines, efforts, reader } = context;
  const { account } = identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email');
  const device = { id: 'desktop', type: 'desktop', name: 'desktop' };
  const session = listenings.begin({ account, run: 'a', device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });
  routines.enableForListening(account);
  efforts.begin(session);
  const turns = threeHours();
  const early = turns.slice(0, -LAST_TURNS);
  for (let start = 0; start < early.length; start += BATCH) {
    transcripts.add(session, await readWhole(early.slice(start, start + BATCH), reader));
  }
  await sleep(SETTLE_MS);

  const talking = await longestWaitWhile(async () => {
    for (const turn of turns.slice(-LAST_TURNS)) {
      transcripts.add(session, await readWhole([turn], reader));
      await sleep(100);
    }
  });
  report({ name: 'longest wait while people talk in the third hour of a meeting', value: talking, unit: 'ms', most: 100 });

  const ended = performance.now();
  const writing = await longestWaitWhile(async () => {
    listenings.close(session);
    const isWritten = () => recaps.find(account, { chat: session.chat })?.status === 'ready';
    const hasTodos = () => !routines.outputs.found().some(({ type }) => type === 'todo');
    while (!isWritten() || !hasTodos()) await sleep(20);
  });
  const seconds = (performance.now() - ended) / 1000;
  report({ name: 'longest wait while the recap of such a meeting is written', value: writing, unit: 'ms', most: 100 });
  report({ name: 'from the end of such a meeting to its recap and to-dos', value: seconds, unit: 's', most: 10 });
  await sleep(PATIENCE_MS);
  context.close();
  rmSync(directory, { recursive: true });
});
