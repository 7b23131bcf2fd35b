import { beforeEach, expect, it, vi } from 'vitest';
import { silence, speak } from '../../tests/support/speech.ts';
import { Decoder } from './decoder.ts';
import { findRecogniser } from './find.mjs';
import { type Heard, textOf, type Utterance } from './heard.ts';

// A busy machine takes its time for all these sounds.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 60_000 });

const STEP_BYTES = 200 * 32;

let decoder: Decoder;
beforeEach(() => {
  const { library, model } = findRecogniser()!;
  decoder = new Decoder(library, model);
});

const placed = (words: Utterance) => ({ words: textOf(words), startMs: words[0]!.startMs, endMs: words.at(-1)!.endMs });

/** Hears all of it as it comes from somebody who speaks. */
function hear(...sounds: Uint8Array[]): Heard[] {
  const pcm = Buffer.concat(sounds);
  return Array.from({ length: Math.ceil(pcm.length / STEP_BYTES) }, (_, step) =>
    decoder.hear(pcm.subarray(step * STEP_BYTES, (step + 1) * STEP_BYTES)),
  );
}

it('drafts what is being said, and says after a pause when it was said', () => {
  const meeting = speak('The meeting is on Friday morning');
  const heard = hear(silence(2000), meeting, silence(2000), speak('We will send the report tomorrow'), silence(1000));
  const drafts = heard.map(({ draft }) => draft).filter(Boolean);
  expect(new Set(drafts).size).toBeGreaterThan(6);
  expect(drafts).toContain('the meeting');
  const [first, second, ...others] = heard.flatMap(({ utterances }) => utterances).map(placed);
  expect([first?.words, second?.words, others]).toEqual([expect.stringContaining('friday'), expect.stringContaining('tomorrow'), []]);
  const length = 4000 + meeting.length / 32;
  expect(Math.abs(first!.startMs - 2100)).toBeLessThan(300);
  expect(Math.abs(second!.startMs - length)).toBeLessThan(400);
  expect(second!.endMs).toBeGreaterThan(second!.startMs + 1000);

  const during = heard.findIndex(({ draft }) => draft === 'the meeting');
  expect(heard[during]!.settledMs).toBeLessThan(first!.startMs);
  expect(heard.at(-1)!.settledMs).toBeGreaterThan(second!.endMs);
});

it('ends what nobody pauses in, and loses no word of it', () => {
  const pcm = speak('The meeting is on Friday morning and we will send the report tomorrow ');
  const sentences = Array.from({ length: 6 }, () => pcm.subarray(0, pcm.length - 3200));
  const utterances = [...hear(...sentences), decoder.finish()].flatMap(({ utterances }) => utterances).map(placed);
  expect(utterances.length).toBeGreaterThan(1);
  for (const { startMs, endMs } of utterances) expect(endMs - startMs).toBeLessThan(20_000);
  const words = utterances.map(({ words }) => words).join(' ');
  expect(words.match(/friday/g)).toHaveLength(6);
});

it('hears no words in silence', () => {
  expect([...hear(silence(3000)), decoder.finish()].flatMap(({ utterances }) => utterances)).toEqual([]);
});

it('hears a word that it was taught, and other speech as before', () => {
  const { library, model } = findRecogniser()!;
  decoder = new Decoder(library, model, [{ word: 'zorinth', phones: 'Z AO R IH N TH' }]);
  const heard = [
    ...hear(speak('We talked about the Zorinth contract'), silence(1000), speak('We will send the report tomorrow')),
    decoder.finish(),
  ];
  const words = heard.flatMap(({ utterances }) => utterances).map(textOf);
  expect(words).toEqual(['we talked about the zorinth contract', 'we will send the report tomorrow']);
});

it('knows when each word was said, though nobody pauses', () => {
  const words = ['morning', 'tomorrow', 'company', 'house'];
  const sentences = [
    'The meeting is on Friday morning',
    'We will send the report tomorrow',
    'She will write the letter to the company',
    'They have seen the picture of the house',
  ].map((sentence) => speak(sentence));
  const heard = [...hear(...sentences, silence(300), ...sentences, silence(300), ...sentences), decoder.finish()];
  const all = heard.flatMap(({ utterances }) => utterances).flat();
  let endMs = 0;
  for (const round of [0, 1, 2]) {
    for (const [place, sentence] of sentences.entries()) {
      endMs += sentence.length / 32;
      const found = all.filter(({ text }) => text === words[place])[round];
      expect(Math.abs(found!.endMs - endMs)).toBeLessThan(400);
    }
    endMs += 300;
  }
});
