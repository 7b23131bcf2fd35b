import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SpeakerNote } from '../../../common/listening-line.ts';
import { Backlog, readSound } from './backlog.ts';

const disk = vi.hoisted(() => ({ room: Infinity }));
vi.mock('node:fs', async (importOriginal) => {
  const fs = await importOriginal<typeof import('node:fs')>();
  const writeSync = (file: number, bytes: Uint8Array, from: number, length: number, at: number) => {
    if (disk.room === 0) throw Object.assign(new Error('no space left'), { code: 'ENOSPC' });
    const written = fs.writeSync(file, bytes, from, Math.min(length, disk.room), at);
    disk.room -= written;
    return written;
  };
  return { ...fs, writeSync };
});

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-backlog-'));
});
afterEach(() => {
  disk.room = Infinity;
  rmSync(directory, { recursive: true });
});

const SECOND = new Uint8Array(32_000);

/** What goes out, in this order. */
function empty(backlog: Backlog): string[] {
  const sent: string[] = [];
  for (let waiting = backlog.first; waiting; waiting = backlog.first) {
    const { run, path, segment, isCancelled } = waiting;
    const mark = isCancelled ? 'cancelled' : 'end';
    sent.push(segment ? `${run} ${segment.number} ${segment.startedAt} ${readFileSync(path).length / 32_000}s` : `${run} ${mark}`);
    backlog.remove(waiting);
  }
  return sent;
}

it('cuts a recording into segments, and lets none go out before the service knows of it', () => {
  const backlog = new Backlog(directory);
  const recording = backlog.record('a', () => {});
  for (let second = 1; second <= 4; second++) recording.write(SECOND, second * 1000);
  expect([backlog.segmentCount, recording.milliseconds]).toEqual([0, 4000]);
  recording.release();
  expect(backlog.segmentCount).toBe(1);
  recording.end();
  expect(backlog.endedRuns).toEqual(['a']);
  expect(empty(backlog)).toEqual(['a 0 0 3s', 'a 1 3000 1s', 'a end']);
  expect(readdirSync(directory)).toEqual([]);
});

it('notes beside each segment who speaks in a meeting, until that changes', async () => {
  const backlog = new Backlog(directory);
  const recording = backlog.record('a', () => {});
  recording.release();
  const anna: SpeakerNote = { at: 1500, speaker: 'Anna', self: 'Ada' };
  const ben: SpeakerNote = { at: 6500, speaker: 'Ben', self: 'Ada' };
  for (let second = 1; second <= 9; second++) {
    recording.write(SECOND, second * 1000);
    if (second === 1) recording.noteSpeaker(anna);
    if (second === 7) recording.noteSpeaker(ben);
  }
  const speakers: unknown[] = [];
  for (let waiting = backlog.first; waiting; waiting = backlog.first) {
    speakers.push((await readSound(waiting.path, 32_000))?.speakers);
    backlog.remove(waiting);
  }
  expect(speakers).toEqual([[anna], [anna], [anna, ben]]);
  expect(readdirSync(directory)).toEqual([]);

  const next = backlog.record('b', () => {});
  next.release();
  next.write(SECOND, 20_000);
  expect((await readSound(backlog.first?.path ?? '', 0))?.speakers).toEqual([]);
});

it('dates what was said after a sleep by itself', () => {
  const backlog = new Backlog(directory);
  const recording = backlog.record('a', () => {});
  recording.release();
  // The second sound comes late, as on a busy computer.
  for (const second of [1, 4, 3, 600, 601]) recording.write(SECOND, second * 1000);
  recording.end();
  expect(empty(backlog)).toEqual(['a 0 0 3s', 'a 1 599000 2s', 'a end']);
});

it('goes on where it was once a full disk has room again, but doesn’t wait for ever', () => {
  const backlog = new Backlog(directory);
  const recording = backlog.record('a', () => {});
  recording.release();
  recording.write(SECOND, 1000);
  disk.room = 100;
  for (let second = 2; second <= 4; second++) recording.write(SECOND, second * 1000);
  expect(recording.milliseconds).toBe(1000);
  disk.room = Infinity;
  recording.write(SECOND, 5000);
  disk.room = 0;
  const longer = () => {
    for (let second = 6; second <= 200; second++) recording.write(SECOND, second * 1000);
  };
  expect(longer).toThrow('no space');
  recording.cut();
  expect(empty(backlog)).toEqual(['a 0 0 3s', 'a 1 3000 2s']);
});

it('keeps only the mark of a run of which nothing came', () => {
  const recording = new Backlog(directory).record('a', () => {});
  for (let second = 1; second <= 4; second++) recording.write(SECOND, second * 1000);
  recording.cancel();
  const backlog = new Backlog(directory);
  expect([backlog.isOver('a'), backlog.endedRuns]).toEqual([true, []]);
  expect(empty(backlog)).toEqual(['a cancelled']);
});

it('goes on behind what can’t be removed', () => {
  mkdirSync(join(directory, 'a', '00000000-0.pcm'), { recursive: true });
  const backlog = new Backlog(directory);
  backlog.remove(backlog.first!);
  expect(backlog.first).toBeUndefined();
});

it('finds everything again after a crash, the older run first', () => {
  const crashed = new Backlog(directory);
  const second = crashed.record('2', () => {});
  const first = crashed.record('1', () => {});
  first.release();
  first.write(SECOND, 1000);
  first.end();
  second.release();
  second.write(SECOND, 2000);
  const backlog = new Backlog(directory);
  expect(backlog.endedRuns).toEqual(['1']);
  expect(empty(backlog)).toEqual(['1 0 0 1s', '1 end', '2 0 1000 1s']);
});
