import { expect, it } from 'vitest';
import { type Heard, textOf } from './heard.ts';
import { Hearing } from './hearing.ts';
import { createSpelling } from './vocabulary.ts';

const BYTES_PER_MS = 32;

/** Understands nothing before it is silent for a second, and then says how much it has heard and in which process. */
class FakeProcess {
  isReady = false;
  isClosed = false;
  readonly hasEnded = false;
  heardMs = 0;
  readonly #name: string;

  constructor(name: string) {
    this.#name = name;
  }

  async hear(pcm: Uint8Array): Promise<Heard> {
    this.heardMs += pcm.length / BYTES_PER_MS;
    const isSilent = pcm.at(-1) === 0;
    const utterance = [
      { text: this.#name, startMs: 0, endMs: 1000, certainty: -1 },
      { text: 'zorinth', startMs: 1000, endMs: this.heardMs, certainty: -2 },
    ];
    return { utterances: isSilent ? [utterance] : [], draft: isSilent ? '' : 'zorinth', settledMs: isSilent ? this.heardMs - 300 : 0 };
  }

  async finish(): Promise<Heard> {
    return { utterances: [], draft: '', settledMs: this.heardMs };
  }

  close(): void {
    this.isClosed = true;
  }
}

const sound = (ms: number, value: number) => new Uint8Array(ms * BYTES_PER_MS).fill(value);

it('hands over at a pause to a process that knows more, and loses no sound', async () => {
  const processes: FakeProcess[] = [];
  const vocabularies = [[], ['Process1 Zorinth']].map(createSpelling);
  const readiness: (() => void)[] = [];
  const hearing = new Hearing(
    (onReady) => {
      const process = new FakeProcess(`process${processes.length}`);
      readiness.push(onReady);
      return { process, vocabulary: { words: [], spell: vocabularies[processes.push(process) - 1]! } };
    },
    () => {},
  );
  const first = processes[0]!;
  await hearing.hear(sound(1000, 1));
  hearing.renew();
  const next = processes[1]!;
  next.isReady = true;
  readiness[1]?.();
  // Somebody is speaking.
  expect(await hearing.hear(sound(1000, 1))).toMatchObject({ draft: 'zorinth', settledMs: 0 });
  expect(first.isClosed).toBe(false);
  const { utterances, settledMs } = await hearing.hear(sound(1000, 0));
  expect([textOf(utterances[0]!), settledMs, first.isClosed]).toEqual(['process0 zorinth', 2700, true]);

  // Speech may have begun at the end of the pause.
  const later = await hearing.hear(sound(1000, 0));
  expect([next.heardMs, later.settledMs]).toEqual([1300, 3700]);
  expect(later.utterances).toEqual([[{ text: 'Process1 Zorinth', startMs: 2700, endMs: 4000, certainty: -2 }]]);
});
