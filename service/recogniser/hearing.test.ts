import { expect, it } from 'vitest';
import { Hearing } from './hearing.ts';
import type { Heard } from './recogniser-process.ts';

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
    const utterance = { words: `${this.#name} zorinth`, startMs: 0, endMs: this.heardMs };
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
  const vocabularies = [(text: string) => text, (text: string) => text.replace('zorinth', 'Zorinth')];
  const readiness: (() => void)[] = [];
  const hearing = new Hearing(
    (onReady) => {
      const process = new FakeProcess(`process ${processes.length}`);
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
  expect([utterances[0]?.words, settledMs, first.isClosed]).toEqual(['process 0 zorinth', 2700, true]);

  // Speech may have begun at the end of the pause.
  const later = await hearing.hear(sound(1000, 0));
  expect([next.heardMs, later.settledMs]).toEqual([1300, 3700]);
  expect(later.utterances).toEqual([{ words: 'process 1 Zorinth', startMs: 2700, endMs: 4000 }]);
});
