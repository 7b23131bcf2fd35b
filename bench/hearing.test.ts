import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { WAV_HEADER_BYTES } from '../common/wav.ts';
import { buildDirectory } from '../scripts/build.mjs';
import { languageReader } from '../service/language/reader.ts';
import { spokenSentences, writtenAll } from '../service/language/talk/spoken-sentences.ts';
import { sidesOf } from '../service/listening/sides.ts';
import { textOf, type Utterance } from '../service/recogniser/heard.ts';
import { Recogniser } from '../service/recogniser/recogniser.ts';
import { silence, speak } from '../tests/support/speech.ts';
import { ANNOUNCEMENTS, type Call, callOf, MEETINGS, NAMES, saidIn, VOICES } from '../tests/support/talk/talk.ts';
import { report } from './support.ts';
import { type Comparison, compare } from './wrong-words.ts';

/** How much is understood of what people say who have never seen Zelu, all of them with sixty names in their dictionary. */

const recogniser = new Recogniser({
  program: join(buildDirectory, 'recogniser.js'),
  dictionary: { terms: () => NAMES.terms.map(({ term }) => term), onChange: () => () => {} },
});

const PART_BYTES = 32_000;

async function hear(pcm: Uint8Array): Promise<readonly Utterance[]> {
  const hearing = recogniser.open(1, { urgency: 'later' });
  const utterances: Utterance[] = [];
  for (let at = 0; at < pcm.length; at += PART_BYTES)
    utterances.push(...(await hearing.hear(pcm.subarray(at, at + PART_BYTES))).utterances);
  utterances.push(...(await hearing.finish()).utterances);
  hearing.close();
  return utterances;
}
const written = (utterances: readonly Utterance[]) => utterances.map(textOf).join(' ');

/** The sentences of a call, which end at the latest where the other side goes on. */
async function sentencesIn(utterances: readonly Utterance[], { loudness }: Call): Promise<string> {
  const turns = utterances.flatMap((words) => {
    const sides = sidesOf(words.map(({ startMs, endMs }) => ({ lengthMs: endMs - startMs, loudness: loudness(startMs, endMs) })));
    const begins = sides.flatMap((side, at) => (side === sides[at - 1] ? [] : [at]));
    return begins.map((begin, turn) => words.slice(begin, begins[turn + 1]));
  });
  const sentences = await Promise.all(turns.map((words) => spokenSentences(words, languageReader)));
  return sentences.map((sentences) => writtenAll({ sentences })).join(' ');
}

/** The sound with a noise that is 20 dB below the speech, and the same each time. */
function withNoise(pcm: Uint8Array): Uint8Array {
  const samples = new Int16Array(pcm.slice().buffer);
  // Between the turns, there is nothing at all.
  const speech = samples.filter((sample) => sample !== 0);
  const strength = Math.sqrt(speech.reduce((sum, sample) => sum + sample * sample, 0) / speech.length) / 10;
  let seed = 1;
  const random = () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed / 2_147_483_647 - 0.5;
  };
  // Evenly spread between -0.5 and 0.5, they have a strength of the root of 1/12.
  const noisy = samples.map((sample) => Math.max(-32_768, Math.min(32_767, sample + random() * strength * Math.sqrt(12))));
  return new Uint8Array(noisy.buffer);
}

const percentOf = (part: 'wrong' | 'inBoth', whole: 'words' | 'ends' | 'ownEnds', all: readonly Comparison[]) =>
  (100 * all.reduce((sum, each) => sum + each[part], 0)) / all.reduce((sum, each) => sum + each[whole], 0);

let falseNames = 0;
const countNames = (utterances: readonly Utterance[]) => utterances.flat().filter(({ isTerm }) => isTerm).length;

it('understands meetings', async () => {
  const [clean, noisy]: [Comparison[], Comparison[]] = [[], []];
  for (const meeting of MEETINGS) {
    const call = callOf(meeting);
    for (const [sound, results] of [
      [call.pcm, clean],
      [withNoise(call.pcm), noisy],
    ] as const) {
      const heard = await hear(sound);
      results.push(compare(saidIn(meeting), await sentencesIn(heard, call)));
      falseNames += countNames(heard);
    }
  }
  report({ name: 'wrong words in meetings', value: percentOf('wrong', 'words', clean), unit: '%', most: 9 });
  report({ name: 'the same with noise', value: percentOf('wrong', 'words', noisy), unit: '%', most: 14 });
  report({ name: 'ends of sentences that are found', value: percentOf('inBoth', 'ends', clean), unit: '%', least: 80 });
  report({ name: 'ends of sentences that are right', value: percentOf('inBoth', 'ownEnds', clean), unit: '%', least: 80 });
});

it('writes names that only the dictionary knows, and no others', async () => {
  let right = 0;
  const say = (sentence: string, at: number) =>
    hear(Buffer.concat([silence(300), speak(sentence, VOICES[at % VOICES.length]), silence(700)]));
  for (const [at, { term, sentence }] of NAMES.terms.entries()) if (written(await say(sentence, at)).includes(term)) right++;
  for (const [at, sentence] of NAMES.without.entries()) falseNames += countNames(await say(sentence, at));
  report({ name: `names that are right, of ${NAMES.terms.length}`, value: right, unit: '', least: 45 });
  report({ name: 'names that nobody said', value: falseNames, unit: '', most: 0 });
});

const READER = '/usr/share/pocketsphinx/test/data/librivox';
const ANNOUNCER = '/usr/share/asterisk/sounds/en_US_f_Allison';

it('understands somebody who reads', async ({ skip }) => {
  if (!existsSync(READER)) skip('apt-get install pocketsphinx-testdata');
  const said = [...readFileSync(join(READER, 'transcription'), 'utf8').matchAll(/^<s> (.+) <\/s> \((.+)\)$/gm)];
  expect(said).not.toHaveLength(0);
  const results: Comparison[] = [];
  for (const [, text = '', name] of said) {
    const pcm = readFileSync(join(READER, `${name}.wav`)).subarray(WAV_HEADER_BYTES);
    results.push(compare(text, written(await hear(pcm))));
  }
  report({ name: 'wrong words of a reader', value: percentOf('wrong', 'words', results), unit: '%', most: 5 });
});

it('understands announcements', async ({ skip }) => {
  if (!existsSync(ANNOUNCER)) skip('apt-get install asterisk-core-sounds-en-g722 ffmpeg');
  const results: Comparison[] = [];
  for (const [name, text] of ANNOUNCEMENTS) {
    const file = join(ANNOUNCER, `${name}.g722`);
    const pcm = execFileSync('ffmpeg', ['-v', 'error', '-f', 'g722', '-i', file, '-f', 's16le', '-ar', '16000', '-'], {
      maxBuffer: 2 ** 26,
    });
    results.push(compare(text, written(await hear(pcm))));
  }
  report({ name: 'wrong words of an announcer', value: percentOf('wrong', 'words', results), unit: '%', most: 5 });
});
