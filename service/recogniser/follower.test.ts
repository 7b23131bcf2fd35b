import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { plainWords } from '../../common/plain-words.ts';
import { silence, speak, withoutSilence } from '../../tests/support/speech.ts';
import { findRecogniser } from './find.mjs';
import { Follower, type Models } from './follower.ts';
import { type Heard, textOf, type Utterance } from './heard.ts';
import { Model } from './model.ts';
import { Terms } from './terms.ts';
import { VoiceModel } from './voice.ts';

// A busy machine takes its time for all these sounds.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 60_000 });

const BYTES_PER_MS = 32;
const STEP_BYTES = 240 * BYTES_PER_MS;

let models: Models;
let follower: Follower;
beforeAll(async () => {
  const { model, voice } = findRecogniser()!;
  models = { model: await Model.load(model), voiceModel: await VoiceModel.load(voice) };
});
beforeEach(() => {
  follower = new Follower(models, (step) => step(), { hasDrafts: true });
});

/** Hears all of it as it comes from somebody who speaks. */
async function hear(...sounds: Uint8Array[]): Promise<Heard[]> {
  const pcm = Buffer.concat(sounds);
  const heard: Heard[] = [];
  for (let at = 0; at < pcm.length; at += STEP_BYTES) heard.push(await follower.hear(pcm.subarray(at, at + STEP_BYTES)));
  return heard;
}
const wordsOf = (heard: readonly Heard[]) => heard.flatMap(({ utterances }) => utterances);
const meanCertainty = (words: Utterance) => words.reduce((sum, { certainty }) => sum + certainty, 0) / words.length;

it('drafts what is being said, and writes it as people do once the speaker pauses', async () => {
  const meeting = speak('The meeting is on Friday morning.');
  const report = speak('Where is the new office?');
  const heard = await hear(silence(2000), meeting, silence(2000), report, silence(1000));
  expect(wordsOf(heard).map(textOf)).toEqual(['The meeting is on Friday morning.', 'Where is the new office?']);
  const during = heard.find(({ draft }) => draft.startsWith('The meeting'))!;
  expect(heard.at(-1)!.draft).toBe('');

  const [first, second] = wordsOf(heard);
  const secondBegins = 4000 + meeting.length / BYTES_PER_MS;
  expect(Math.abs(first![0]!.startMs - 2100)).toBeLessThan(200);
  expect(Math.abs(second![0]!.startMs - secondBegins - 100)).toBeLessThan(200);
  expect(during.settledMs).toBeGreaterThan(1500);
  expect(during.settledMs).toBeLessThanOrEqual(first![0]!.startMs);
  expect(heard.at(-1)!.settledMs).toBeGreaterThan(second!.at(-1)!.endMs);
});

it('cuts what nobody pauses in, loses no word of it, and knows when each was said', async () => {
  const sentences = ['The meeting is on Friday morning.', 'They have written a letter.', 'They have seen the picture of the house.'];
  const last = ['morning', 'letter', 'house'];
  const sounds = sentences.map((sentence) => withoutSilence(speak(sentence)));
  const all = Array.from({ length: 5 }, () => sounds).flat();
  const utterances = wordsOf([...(await hear(...all)), await follower.finish()]);
  expect(utterances.length).toBeGreaterThan(1);
  const words = utterances.flat().map((word) => ({ ...word, text: plainWords(word.text) }));
  expect(words.filter(({ text }) => last.includes(text))).toHaveLength(all.length);
  let endMs = 0;
  const late = all.map((sound, at) => {
    endMs += sound.length / BYTES_PER_MS;
    const word = words.filter(({ text }) => text === last[at % 3])[Math.floor(at / 3)]!;
    return Math.abs(word.endMs - endMs);
  });
  expect(Math.max(...late)).toBeLessThan(300);
});

it('hears no words in silence, nor in a click', async () => {
  const click = new Uint8Array(new Int16Array(320).map((_, at) => (at % 7) * 2000 - 6000).buffer);
  expect(wordsOf([...(await hear(silence(3000), click, silence(2000))), await follower.finish()])).toEqual([]);
});

it('ends a sentence when told to, and goes on with the same clock', async () => {
  const sound = withoutSilence(speak('The meeting is on Friday.'));
  await hear(sound.subarray(0, 2 * 16_001));
  const { settledMs, utterances } = await follower.finish();
  expect([settledMs, utterances.length]).toEqual([16_001 / 16, 1]);
  await hear(sound);
  const [words] = (await follower.finish()).utterances;
  expect(textOf(words!)).toBe('The meeting is on Friday.');
  expect(Math.abs(words![0]!.startMs - settledMs)).toBeLessThan(150);
});

it('marks what is no English, and keeps single words', async () => {
  const english = speak('We will send the letter on Monday, and the meeting is on Friday morning.');
  const backwards = new Uint8Array(new Int16Array(english.slice().buffer).reverse().buffer);
  const [nonsense] = wordsOf(await hear(backwards, silence(1000)));
  expect(meanCertainty(nonsense!)).toBeLessThan(-12_000);
  for (const word of ['yes', 'no', 'exactly']) {
    const [words] = wordsOf(await hear(speak(word), silence(1000)));
    expect([plainWords(textOf(words!)), meanCertainty(words!) >= -12_000]).toEqual([word, true]);
  }
});

it('hears the terms that it knows, and other words as before', async () => {
  const hearAll = async () => {
    const heard = await hear(speak('Velmora has signed the contract.'), silence(1000), speak('We will send the letter on Monday.'));
    return wordsOf([...heard, await follower.finish()]);
  };
  expect((await hearAll()).map(textOf).join(' ')).not.toContain('Velmora');
  follower.terms = new Terms(['Zorinth', 'Velmora']);
  const utterances = await hearAll();
  expect(utterances.map(textOf)).toEqual(['Velmora has signed the contract.', 'We will send the letter on Monday.']);
  for (const words of utterances) expect(meanCertainty(words)).toBeGreaterThan(-12_000);
  expect(utterances.flatMap((words) => words.filter(({ isTerm }) => isTerm).map(({ text }) => text))).toEqual(['Velmora']);
});
