import { join } from 'node:path';
import { expect, it } from 'vitest';
import { plainWords } from '../../../common/plain-words.ts';
import { buildDirectory } from '../../../scripts/build.mjs';
import { textOf, type Utterance } from '../../../service/recogniser/heard.ts';
import { type Opening, Recogniser } from '../../../service/recogniser/recogniser.ts';
import { recognisersOf, silence, speak } from '../../support/speech.ts';

const PART_BYTES = 240 * 32;

const SAID = {
  meeting: 'The children are playing in the garden. She teaches music at the old school.',
  dictation: 'Please close the window before you go. It rained for most of the week.',
  recording: 'There is some cake left in the fridge. He wants to paint the kitchen yellow.',
};

/** Hears a sound in small pieces, and does something in its middle. */
async function hear(recogniser: Recogniser, words: string, opening: Opening, inTheMiddle: () => void = () => {}): Promise<string> {
  const hearing = recogniser.open(1, opening);
  const pcm = Buffer.concat([silence(500), speak(words), silence(300)]);
  const utterances: Utterance[] = [];
  for (let at = 0; at < pcm.length; at += PART_BYTES) {
    if (at < pcm.length / 2 && at + PART_BYTES >= pcm.length / 2) inTheMiddle();
    utterances.push(...(await hearing.hear(pcm.subarray(at, at + PART_BYTES))).utterances);
  }
  utterances.push(...(await hearing.finish()).utterances);
  hearing.close();
  return plainWords(utterances.map(textOf).join(' '));
}

it.each(['SIGKILL', 'SIGSTOP'] as const)('loses no word of all that is being said when the recogniser gets %s', async (signal) => {
  const recogniser = new Recogniser({ program: join(buildDirectory, 'recogniser.js') });
  recogniser.open(1).close();
  const first = recognisersOf().at(-1) as number;
  const heard = await Promise.all([
    hear(recogniser, SAID.meeting, { urgency: 'now' }, () => process.kill(first, signal)),
    hear(recogniser, SAID.dictation, { urgency: 'now', isForZelu: true }),
    hear(recogniser, SAID.recording, { urgency: 'later' }),
  ]);
  expect(heard).toEqual(Object.values(SAID).map((said) => plainWords(said)));
  expect(recognisersOf()).not.toContain(first);
});

it('waits for no recogniser that hangs as it loads', { timeout: 40_000 }, async () => {
  const recogniser = new Recogniser({ program: join(buildDirectory, 'recogniser.js') });
  const hearing = hear(recogniser, SAID.dictation, { urgency: 'now', isForZelu: true });
  process.kill(recognisersOf().at(-1) as number, 'SIGSTOP');
  expect(await hearing).toBe(plainWords(SAID.dictation));
});
