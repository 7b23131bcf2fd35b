import { beforeEach, expect, it } from 'vitest';
import type { Heard } from './heard.ts';
import { Hearing } from './hearing.ts';
import { type Order, RecogniserEnded } from './recogniser-process.ts';

const BYTES_PER_MS = 32;
const sound = (ms: number, value: number) => new Uint8Array(ms * BYTES_PER_MS).fill(value);

/** Understands nothing before it is silent, and then tells how long it has heard, and what it knows. */
class FakeProcess {
  readonly orders: Order[] = [];
  #heardMs = 0;
  #beginMs = 0;

  async carryOut(order: Order): Promise<Heard> {
    this.orders.push(order);
    const death = deaths.shift();
    if (death !== undefined) {
      processes.push(new FakeProcess());
      throw death === NOT_LOADED ? new Error('not loaded') : new RecogniserEnded(death);
    }
    this.#heardMs += order.pcm.length / BYTES_PER_MS;
    if (order.pcm.at(-1) !== 0 && !order.isEnd) return { utterances: [], draft: 'so far', settledMs: this.#beginMs };
    const word = { text: 'words', startMs: this.#beginMs, endMs: this.#heardMs, certainty: -1 };
    this.#beginMs = this.#heardMs;
    return { utterances: [[word]], draft: '', settledMs: this.#beginMs };
  }

  forget(): void {}
}

const [OWN, OTHER, NOT_LOADED] = [1, 2, 3];
let processes: FakeProcess[];
/** Which sound is worked on at each of the next orders, all of which end a process, or that this one hasn't loaded. */
let deaths: number[];
let hearing: Hearing;
beforeEach(() => {
  processes = [new FakeProcess()];
  deaths = [];
  hearing = new Hearing({ sound: OWN, urgency: 'now', terms: ['Zorinth'], process: () => processes.at(-1)! });
});

it('goes on in the next process with what was not settled, and with the same clock', async () => {
  await hearing.hear(sound(1000, 0));
  await hearing.hear(sound(500, 1));
  deaths = [OTHER];
  expect(await hearing.hear(sound(500, 2))).toEqual({ utterances: [], draft: 'so far', settledMs: 1000 });
  expect(processes[1]!.orders).toMatchObject([{ terms: ['Zorinth'], pcm: Buffer.concat([sound(500, 1), sound(500, 2)]) }]);
  const { utterances, settledMs } = await hearing.finish();
  expect([settledMs, utterances]).toEqual([2000, [[{ text: 'words', startMs: 1000, endMs: 2000, certainty: -1 }]]]);
});

it('gives up a sound of which five processes have died, and none because of another one', async () => {
  deaths = Array(20).fill(OTHER);
  expect(await hearing.hear(sound(100, 1))).toMatchObject({ draft: 'so far' });
  deaths = Array(4).fill(OWN);
  await hearing.hear(sound(100, 0));
  deaths = Array(5).fill(OWN);
  await expect(hearing.hear(sound(100, 1))).rejects.toThrow(RecogniserEnded);
});

it('loses nothing to a process that is killed while it loads, but doesn’t start one after the other', async () => {
  deaths = [NOT_LOADED];
  await hearing.hear(sound(500, 1));
  deaths = [OTHER, NOT_LOADED];
  expect(await hearing.hear(sound(500, 0))).toMatchObject({ utterances: [[{ startMs: 0, endMs: 1000 }]] });
  deaths = Array(3).fill(NOT_LOADED);
  await expect(hearing.hear(sound(100, 1))).rejects.toThrow('not loaded');
  expect(deaths).toHaveLength(1);
});

it('tells the terms once, and again when they change', async () => {
  await hearing.hear(sound(100, 1));
  await hearing.hear(sound(100, 1));
  hearing.learn(['Brightwater']);
  await hearing.hear(sound(100, 1));
  expect(processes[0]!.orders.map(({ terms }) => terms)).toEqual([['Zorinth'], undefined, ['Brightwater']]);
});

it('hears nothing any more once it is closed', async () => {
  hearing.close();
  await expect(hearing.hear(sound(100, 1))).rejects.toThrow('nobody listens');
  expect(processes[0]!.orders).toEqual([]);
});
