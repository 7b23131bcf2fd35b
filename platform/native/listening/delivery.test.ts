import { mkdirSync, mkdtempSync, readdirSync, renameSync, rmdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LOUDNESS_NOTE_BYTES, LOUDNESS_SPAN_BYTES, type StoreSoundRequest } from '../../../common/listening-line.ts';
import { Status } from '../../../common/service.ts';
import { Backlog, type Recording } from './backlog.ts';
import { Delivery } from './delivery.ts';
import type { AskLine } from './line.ts';

const FRAME = new Uint8Array(LOUDNESS_SPAN_BYTES);

let directory: string;
let recording: Recording;
let delivery: Delivery;
/** What the service holds of each segment, in frames. */
let held: number[];
let requests: string[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-delivery-'));
  [held, requests] = [[], []];
  const ask = async (_: unknown, request: Partial<StoreSoundRequest>) => {
    const { number = 0, offset = 0, pcm = FRAME, loudness = FRAME, isLast } = request;
    const [from, count] = [offset / FRAME.length, pcm.length / FRAME.length];
    expect(loudness.length).toBe(count * LOUDNESS_NOTE_BYTES);
    requests.push(`${number}: ${from}+${count}${isLast ? ' end' : ''}`);
    if (from <= (held[number] ?? 0)) held[number] = from + count;
    return { status: Status.OK, answer: { isWanted: true, held: (held[number] ?? 0) * FRAME.length } };
  };
  delivery = new Delivery(1, new Backlog(directory), ask as unknown as AskLine, () => {});
  recording = delivery.backlog.record('a', () => delivery.wake());
  recording.release();
});
afterEach(() => {
  delivery.close();
  rmSync(directory, { recursive: true });
});

function record(frames: number): void {
  for (let each = 0; each < frames; each++) recording.write(FRAME, Date.now(), [0.5, 0.1]);
}

it('sends a segment while it grows, and keeps its file until all of it is stored', async () => {
  record(2);
  await vi.waitFor(() => expect(requests).toEqual(['0: 0+2']));
  record(1);
  expect(readdirSync(join(directory, 'a'))).toHaveLength(2);
  recording.cut();
  await vi.waitFor(() => expect(requests).toEqual(['0: 0+2', '0: 2+1 end']));
  await vi.waitFor(() => expect(readdirSync(directory)).toEqual([]));
});

it('keeps a recording that can’t be read, and sends it once it can', async () => {
  const path = () => join(directory, 'a', readdirSync(join(directory, 'a')).find((name) => name.endsWith('.pcm')) ?? '');
  record(1);
  const [file, elsewhere] = [path(), join(directory, 'elsewhere')];
  renameSync(file, elsewhere);
  mkdirSync(file);
  recording.cut();
  await vi.waitFor(() => expect(delivery.health).toBe('unstable'));
  rmdirSync(file);
  renameSync(elsewhere, file);
  delivery.setOnline(true);
  await vi.waitFor(() => expect(held).toEqual([1]));
});

it('sends again what the service has lost', async () => {
  record(4);
  await vi.waitFor(() => expect(held).toEqual([4]));
  held = [1];
  record(1);
  recording.cut();
  await vi.waitFor(() => expect(readdirSync(directory)).toEqual([]));
  expect(requests.slice(-2)).toEqual(['0: 4+1 end', '0: 1+4 end']);
  expect(held).toEqual([5]);
});
