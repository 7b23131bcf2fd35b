import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type SpeakerNote, StoreSoundRequest } from '../../common/listening-line.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { AccountLanguages } from '../i18n/spoken-language.ts';
import type { LanguageReader } from '../language/reader.ts';
import { writtenAll } from '../language/talk/spoken-sentences.ts';
import { type Heard, type HeardWord, textOf } from '../recogniser/heard.ts';
import type { Hearing } from '../recogniser/hearing.ts';
import { RecogniserEnded } from '../recogniser/recogniser-process.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { ListeningSessions } from './sessions.ts';
import { Sounds } from './sounds.ts';
import { Transcribers } from './transcriber.ts';
import { type Speech, Transcripts } from './transcripts.ts';

const SECOND_BYTES = 32_000;
const START = Date.UTC(2026, 0, 1);

let directory: string;
let store: Store;
let account: number;
let sessions: ListeningSessions;
let transcripts: Transcripts;
let transcribers: Transcribers;
/** What the recognisers have heard: a value for each second, and "." where a sentence had to end. */
let heard: string;
/** The second at which a recogniser fails, how often, and of what. */
let hard: number;
let failures: number;
let failure: Error;
let hasLine: boolean;

/** Understands each second as its value, of which 5 ends a sentence. A second of value 0 is silence, and ends what was said. */
class FakeHearing {
  #ms = 0;
  #settledMs = 0;
  #words: HeardWord[] = [];

  async hear(pcm: Uint8Array): Promise<Heard> {
    const [value = 0] = pcm;
    heard += value;
    if (value === hard && failures-- > 0) throw failure;
    const startMs = this.#ms;
    this.#ms += pcm.length / 32;
    if (value === 0) return this.#end();
    this.#words.push({ text: value === 5 ? '5.' : String(value), startMs, endMs: this.#ms, certainty: 0 });
    return { utterances: [], draft: textOf(this.#words), settledMs: this.#settledMs };
  }

  async finish(): Promise<Heard> {
    heard += '.';
    return this.#end();
  }

  close(): void {}

  #end(): Heard {
    const words = this.#words.splice(0);
    this.#settledMs = this.#ms;
    return { utterances: words.length > 0 ? [words] : [], draft: '', settledMs: this.#ms };
  }
}

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  directory = mkdtempSync(join(tmpdir(), 'zelu-transcriber-'));
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  sessions = new ListeningSessions(store, broker, new Chats(store, broker), new Timelines(store, broker));
  sessions.onChange(() => transcribers.wake());
  transcripts = new Transcripts(store, () => true);
  [heard, hard, failures, hasLine] = ['', -1, 0, true];
  failure = new Error('the recogniser could not be loaded');
  startTranscribers();
  const device = { id: 'desktop', type: '', name: '' };
  sessions.begin({ account, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
});
afterEach(() => {
  vi.useRealTimers();
  store.close();
  rmSync(directory, { recursive: true });
});

/** Takes each word for a verb, so that all of them can stand alone. */
const reader: Pick<LanguageReader, 'read'> = {
  read: async (texts) => texts.map((text) => text.split(' ').map((word) => ({ text: word, kind: 'VERB', base: word, isKnown: true }))),
};

function startTranscribers(): void {
  const recogniser = { isAvailable: true, open: () => new FakeHearing() as unknown as Hearing };
  transcribers = new Transcribers({
    sessions,
    links: { hasLine: () => hasLine },
    sounds: new Sounds(store),
    transcripts,
    recogniser,
    reader,
    languages: new AccountLanguages(store),
  });
}

/** Stores a segment of seconds, as loud in microphone and system audio as it says. */
async function record(
  number: number,
  seconds: number[],
  { at = number * 3, loudness = [0, 0], isLast = true, speakers = [] as SpeakerNote[] } = {},
): Promise<void> {
  const notes = new Uint8Array(new Uint16Array(Array(9).fill(loudness).flat()).buffer);
  for (const [index, value] of seconds.entries()) {
    sessions.store({
      ...StoreSoundRequest.create({ account, run: 'a', number, startedAt: START + at * 1000 }),
      offset: index * SECOND_BYTES,
      pcm: new Uint8Array(SECOND_BYTES).fill(value),
      loudness: notes,
      speakers,
      isLast: isLast && index === seconds.length - 1,
    });
    transcribers.hear({ run: 'a', account });
    await vi.advanceTimersByTimeAsync(0);
  }
}

const textIn = (speech: Speech) => writtenAll(speech).replaceAll('.', '');
const said = () => transcripts.of(account, 1).map((speech) => `${speech.startMs}-${speech.endMs} ${speech.source}: ${textIn(speech)}`);

it('places what was said in the session, with the louder source', async () => {
  await record(0, [0, 1, 2], { loudness: [9, 1] });
  await record(1, [3, 0, 4], { loudness: [2, 1] });
  await record(2, [5, 0, 0], { loudness: [1, 9] });
  expect(said()).toEqual(['1000-4000 microphone: 1 2 3', '5000-6000 microphone: 4', '6000-7000 systemAudio: 5']);
});

it('cuts what follows without a pause where the other side of the call speaks', async () => {
  await record(0, [1, 2], { loudness: [9, 1] });
  await record(1, [3, 4], { at: 2, loudness: [1, 9] });
  await record(2, [5, 0], { at: 4, loudness: [9, 1] });
  expect(said()).toEqual(['0-2000 microphone: 1 2', '2000-4000 systemAudio: 3 4', '4000-5000 microphone: 5']);
});

it('cuts at the end of the sentence after which another one goes on, whom the meeting names', async () => {
  const speakers = [
    { at: 0, speaker: 'Anna' },
    { at: 1400, speaker: 'Ben' },
    { at: 3050, speaker: '' },
  ].map(({ at, speaker }) => ({ at: START + at, speaker, self: 'Ada' }));
  await record(0, [1, 5, 6], { loudness: [1, 9], speakers });
  await record(1, [7, 0], { loudness: [1, 9] });
  expect(transcripts.of(account, 1).map((speech) => `${speech.name}: ${textIn(speech)}`)).toEqual(['Anna: 1 5', 'Ben: 6 7']);
});

it('ends a sentence where the microphone was muted, where the sound ends, and with the session', async () => {
  await record(0, [1, 2], { at: 0 });
  await record(1, [3], { at: 60 });
  expect(said()).toEqual(['0-2000 microphone: 1 2']);
  await vi.advanceTimersByTimeAsync(2000);
  expect(said()).toHaveLength(2);
  await record(2, [4], { at: 61 });
  sessions.close(sessions.open(account)!);
  await vi.advanceTimersByTimeAsync(0);
  expect(said().at(-1)).toBe('61000-62000 microphone: 4');
});

it('shows the next session no words of the last one, and keeps them in their own', async () => {
  const drafts: string[] = [];
  transcripts.follow(account, ({ partialTail }) => drafts.push(partialTail));
  await record(0, [1, 2], { isLast: false });
  sessions.close(sessions.open(account)!);
  const device = { id: 'desktop', type: '', name: '' };
  sessions.begin({ account, run: 'b', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  await record(0, [1, 2, 3]);
  expect(drafts).toEqual(['', '1', '1 2', '']);
  expect(said()).toEqual(['0-3000 microphone: 1 2 3']);
});

it('waits for the rest of a sentence whose device has lost its line', async () => {
  await record(0, [1, 2], { isLast: false });
  await vi.advanceTimersByTimeAsync(10_000);
  expect(heard).toBe('12');
  await record(0, [1, 2, 3]);
  await record(1, [0]);
  expect(said()).toEqual(['0-3000 microphone: 1 2 3']);

  hasLine = false;
  await record(2, [4, 5]);
  await vi.advanceTimersByTimeAsync(10_000);
  await record(3, [6, 0], { at: 8 });
  expect(said().at(-1)).toBe('6000-9000 microphone: 4 5 6');
});

it('waits no longer because something happens in another session', async () => {
  hasLine = false;
  await record(0, [1, 2], { isLast: false });
  for (let second = 0; second < 31; second++) {
    transcribers.wake();
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(said()).toEqual(['0-2000 microphone: 1 2']);
});

it('begins a sentence again when the recogniser fails, the service dies, or the disk is full', async () => {
  [hard, failures] = [3, 1];
  await record(0, [1, 0, 2]);
  await record(1, [3, 0]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(heard).toBe('1023230');
  expect(said()).toEqual(['0-1000 microphone: 1', '2000-4000 microphone: 2 3']);

  vi.spyOn(transcripts, 'add').mockImplementationOnce(() => {
    throw new Error('database or disk is full');
  });
  await record(2, [4, 0], { at: 5 });
  expect(said()).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(2000);
  expect(said().at(-1)).toBe('5000-6000 microphone: 4');

  await record(3, [5], { at: 7, isLast: false });
  heard = '';
  startTranscribers();
  await vi.advanceTimersByTimeAsync(0);
  expect(heard).toBe('5');
});

it('drops sound as soon as it is recognised, and hears nothing twice that comes twice', async () => {
  const kept = () => store.prepare('SELECT number, offset, LENGTH(pcm) / 32000 AS seconds FROM listening_sound').all();
  await record(0, [1, 2, 3]);
  expect(kept()).toHaveLength(3);
  await record(1, [0, 4], { isLast: false });
  expect(kept()).toEqual([
    { number: 0, offset: 3 * SECOND_BYTES, seconds: 0 },
    { number: 1, offset: SECOND_BYTES, seconds: 1 },
  ]);
  await record(0, [1, 2, 3]);
  await record(1, [0, 4, 0]);
  expect(kept()).toEqual([0, 1].map((number) => ({ number, offset: 3 * SECOND_BYTES, seconds: 0 })));
  // The service begins anew, and the device with what it doesn't know to be there.
  startTranscribers();
  await record(1, [0, 4, 0]);
  await record(2, [5, 0]);
  expect(heard).toBe('12304050');
  expect(said()).toEqual(['0-3000 microphone: 1 2 3', '4000-5000 microphone: 4', '6000-7000 microphone: 5']);
  expect(sessions.open(account)).toMatchObject({ stored_ms: 8000 });
});

it('leaves out no sound because the disk was full', async () => {
  const add = vi.spyOn(transcripts, 'add').mockImplementation(() => {
    throw new Error('database or disk is full');
  });
  await record(0, [1, 2, 0]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(add.mock.calls.length).toBeGreaterThan(5);
  add.mockRestore();
  [hard, failures] = [2, 1];
  await vi.advanceTimersByTimeAsync(120_000);
  expect(said()).toEqual(['0-2000 microphone: 1 2']);
});

it('leaves out a sound of which the recogniser dies each time', async () => {
  [hard, failures] = [9, Infinity];
  failure = new RecogniserEnded(1);
  await record(0, [1, 0, 9]);
  await record(1, [2, 0]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(said()).toEqual(['0-1000 microphone: 1', '3000-4000 microphone: 2']);
});

it('tells the sentence of a moment once it is recognised', async () => {
  await record(0, [1, 2, 3], { isLast: false });
  const answers: string[] = [];
  for (const moment of [1500, 20_000]) void transcripts.sentenceAt(1, moment).then((words) => answers.push(words));
  await vi.advanceTimersByTimeAsync(5000);
  expect(answers).toEqual([]);
  await record(0, [1, 2, 3, 0]);
  await vi.advanceTimersByTimeAsync(500);
  expect(answers).toEqual(['1 2 3.', '']);
});
