import { appendFileSync, closeSync, mkdirSync, openSync, readdirSync, rmdirSync, rmSync, writeFileSync, writeSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { LOUDNESS_NOTE_BYTES, LOUDNESS_SPAN_BYTES, SpeakerNote, type StoreSoundRequest } from '../../../common/listening-line.ts';
import { createLogger } from '../../../common/logger.ts';
import { parseRecord } from '../../../common/loose-values.ts';
import { PCM_BYTES_PER_MS, type SourceLoudness } from '../capture/types.ts';

const logger = createLogger('native');

const SEGMENT_BYTES = 3000 * PCM_BYTES_PER_MS;
/** Sound that is further from the one before was recorded after a break, as after the computer's sleep. A busy one is late by less. */
const BREAK_MS = 3000;
/** So much sound waits in memory while the disk is full: the user may make room, and nobody repeats a meeting. */
const PATIENCE_BYTES = 2 * 60_000 * PCM_BYTES_PER_MS;
const isFull = (failure: unknown): boolean => ['ENOSPC', 'EDQUOT'].includes((failure as NodeJS.ErrnoException).code ?? '');
const END_FILE = 'end';
const CANCEL_FILE = 'cancelled';
const SEGMENT_NAME = /^(\d+)-(\d+)\.pcm$/;

export interface Segment {
  readonly number: number;
  readonly startedAt: number;
  /** More is being recorded into it. */
  isGrowing: boolean;
  /** So many bytes of it are with the service. */
  sent: number;
}

/** What waits for the service: a piece of a recording, or the mark that it has ended. */
export interface Waiting {
  readonly run: string;
  readonly path: string;
  readonly segment?: Segment;
  /** The run has ended before anything was recorded. */
  readonly isCancelled?: boolean;
}

/** A segment's notes of loudness lie beside it, and so do those of who speaks, one on each line. */
const loudnessPathOf = (path: string) => `${path}.loudness`;
const speakersPathOf = (path: string) => `${path}.speakers`;

/** What a segment holds from that byte on; nothing when it was removed from outside. Rejects when it can't be read now. */
export async function readSound(
  path: string,
  offset: number,
): Promise<Pick<StoreSoundRequest, 'pcm' | 'loudness' | 'speakers'> | undefined> {
  const read = (file: string) =>
    readFile(file).catch((failure: NodeJS.ErrnoException) => {
      if (failure.code === 'ENOENT') return undefined;
      throw failure;
    });
  const [pcm, loudness, lines] = await Promise.all([path, loudnessPathOf(path), speakersPathOf(path)].map(read));
  const notes = Math.floor(offset / LOUDNESS_SPAN_BYTES) * LOUDNESS_NOTE_BYTES;
  const speakers = String(lines ?? '')
    .split('\n')
    .flatMap((line) => parseRecord(line) ?? []);
  return (
    pcm && {
      pcm: pcm.subarray(offset),
      loudness: loudness?.subarray(notes) ?? new Uint8Array(),
      speakers: speakers.map((note) => SpeakerNote.create(note as Partial<SpeakerNote>)),
    }
  );
}

/**
 * What an account has recorded here and the service doesn't hold yet: a folder for each run with a file for each segment.
 * Samples are written as they come, so that whatever ends the application, they go out when it is there again.
 */
export class Backlog {
  readonly #directory: string;
  #waiting: Waiting[];

  constructor(directory: string) {
    this.#directory = directory;
    this.#waiting = namesIn(directory).flatMap((run) => waitingIn(join(directory, run), run));
  }

  get first(): Waiting | undefined {
    return this.#waiting[0];
  }

  /** Without the one that is being recorded. */
  get segmentCount(): number {
    return this.#waiting.filter(({ segment }) => segment && !segment.isGrowing).length;
  }

  /** The runs that the user has ended, whatever the service still thinks. */
  get endedRuns(): string[] {
    return this.#waiting.filter(({ segment, isCancelled }) => !segment && !isCancelled).map(({ run }) => run);
  }

  /** Whether a mark of the run waits. */
  isOver(run: string): boolean {
    return this.#waiting.some((waiting) => waiting.run === run && !waiting.segment);
  }

  has(run: string): boolean {
    return this.#waiting.some((waiting) => waiting.run === run);
  }

  /** The service has it now. */
  remove(waiting: Waiting): void {
    this.#waiting = this.#waiting.filter((other) => other !== waiting);
    try {
      rmSync(waiting.path, { force: true });
      rmSync(loudnessPathOf(waiting.path), { force: true });
      rmSync(speakersPathOf(waiting.path), { force: true });
      rmdirSync(dirname(waiting.path));
    } catch {
      // There is more in it. What can't be removed goes out once more after the next start, which does no harm.
    }
  }

  /** The service doesn't want the run: all that was recorded for it goes. */
  discard(run: string): void {
    this.#waiting = this.#waiting.filter((other) => other.run !== run);
    removeRecordings(join(this.#directory, run));
  }

  /** `onSound` hears when there is more to send; `isWhole` with each whole segment or mark. */
  record(run: string, onSound: (isWhole: boolean) => void): Recording {
    return new Recording(run, join(this.#directory, run), (waiting) => this.#waiting.push(waiting), onSound);
  }
}

interface Sound {
  readonly pcm: Uint8Array;
  readonly startedAt: number;
  readonly loudness: SourceLoudness;
}

interface OpenSegment {
  readonly file: number;
  readonly path: string;
  readonly segment: Segment;
  bytes: number;
}

const endOf = ({ segment, bytes }: OpenSegment) => segment.startedAt + bytes / PCM_BYTES_PER_MS;

/** Writes one run. Nothing of it goes out before the service knows the run. */
export class Recording {
  readonly run: string;
  readonly #directory: string;
  readonly #add: (waiting: Waiting) => void;
  readonly #onSound: (isWhole: boolean) => void;
  #held: Waiting[] | undefined = [];
  #number = 0;
  #bytes = 0;
  #current: OpenSegment | undefined;
  /** Not written yet. */
  #sounds: Sound[] = [];
  #speaker: SpeakerNote | undefined;
  #isOver = false;

  constructor(run: string, directory: string, add: (waiting: Waiting) => void, onSound: (isWhole: boolean) => void) {
    this.run = run;
    this.#directory = directory;
    this.#add = add;
    this.#onSound = onSound;
  }

  /** The user has ended it. */
  get isOver(): boolean {
    return this.#isOver;
  }

  get milliseconds(): number {
    return Math.round(this.#bytes / PCM_BYTES_PER_MS);
  }

  /** The service knows the run now. */
  release(): void {
    const held = this.#held ?? [];
    this.#held = undefined;
    for (const waiting of held) this.#add(waiting);
    this.#tell(true);
  }

  /** Fails when there is no room for long. */
  write(pcm: Uint8Array, capturedAt: number, loudness: SourceLoudness = [0, 0]): void {
    this.#sounds.push({ pcm, startedAt: Math.round(capturedAt - pcm.length / PCM_BYTES_PER_MS), loudness });
    try {
      this.#store();
    } catch (failure) {
      const waiting = this.#sounds.reduce((sum, { pcm }) => sum + pcm.length, 0);
      if (!isFull(failure) || waiting > PATIENCE_BYTES) throw failure;
    }
  }

  /** Notes who speaks in the meeting, until the next note. */
  noteSpeaker(note: SpeakerNote): void {
    this.#speaker = note;
    if (this.#current) this.#writeSpeaker(this.#current.path, note);
  }

  /** Sound is worth more than a name: where there is no room for that, it is left out. */
  #writeSpeaker(path: string, note: SpeakerNote): void {
    try {
      appendFileSync(speakersPathOf(path), `${JSON.stringify(note)}\n`, { mode: 0o600 });
    } catch {}
  }

  #store(): void {
    for (let sound = this.#sounds[0]; sound; sound = this.#sounds[0]) {
      const { pcm, startedAt, loudness } = sound;
      if (this.#current && Math.abs(startedAt - endOf(this.#current)) > BREAK_MS) this.cut();
      this.#current ??= this.#begin(startedAt);
      const current = this.#current;
      // An attempt for which there was no room may have written a part.
      for (let at = 0; at < pcm.length; ) at += writeSync(current.file, pcm, at, pcm.length - at, current.bytes + at);
      this.#sounds.shift();
      try {
        appendFileSync(loudnessPathOf(current.path), noteOf(loudness), { mode: 0o600 });
      } catch (failure) {
        // Else the notes that follow would stand for earlier sound. Where the run was removed, nobody reads them.
        if (isFull(failure)) this.cut();
      }
      this.#bytes += pcm.length;
      current.bytes += pcm.length;
      if (current.bytes >= SEGMENT_BYTES) this.cut();
      else this.#tell(false);
    }
  }

  /** Ends the segment. */
  cut(): void {
    if (!this.#current) return;
    const { file, segment } = this.#current;
    this.#current = undefined;
    segment.isGrowing = false;
    closeSync(file);
    this.#tell(true);
  }

  /** Marks that the user has ended the run. */
  end(): void {
    this.#isOver = true;
    try {
      this.#store();
    } finally {
      this.cut();
      this.#mark({ run: this.run, path: join(this.#directory, END_FILE) });
    }
  }

  /** Marks that nothing came of the run, though the service may have heard of it. What it has recorded goes. */
  cancel(): void {
    this.cut();
    this.#held = undefined;
    rmSync(this.#directory, { recursive: true, force: true });
    this.#mark({ run: this.run, path: join(this.#directory, CANCEL_FILE), isCancelled: true });
  }

  #mark(mark: Waiting): void {
    try {
      mkdirSync(this.#directory, { recursive: true, mode: 0o700 });
      writeFileSync(mark.path, '', { mode: 0o600 });
    } finally {
      // Without room for the mark, it is sent all the same.
      this.#pass(mark);
      this.#tell(true);
    }
  }

  #pass(waiting: Waiting): void {
    if (this.#held) this.#held.push(waiting);
    else this.#add(waiting);
  }

  #tell(isWhole: boolean): void {
    if (!this.#held) this.#onSound(isWhole);
  }

  #begin(startedAt: number): OpenSegment {
    mkdirSync(this.#directory, { recursive: true, mode: 0o700 });
    const segment = { number: this.#number, startedAt, isGrowing: true, sent: 0 };
    const path = join(this.#directory, `${String(segment.number).padStart(8, '0')}-${startedAt}.pcm`);
    const file = openSync(path, 'wx', 0o600);
    if (this.#speaker) this.#writeSpeaker(path, this.#speaker);
    this.#number++;
    this.#pass({ run: this.run, path, segment });
    return { file, path, segment, bytes: 0 };
  }
}

const noteOf = (loudness: SourceLoudness) => new Uint8Array(Uint16Array.from(loudness, (value) => Math.round(value * 32_767)).buffer);

/** Removes a folder with all that was recorded into it. */
export function removeRecordings(directory: string): void {
  try {
    rmSync(directory, { recursive: true, force: true });
  } catch (failure) {
    logger.warn('Recordings could not be removed:', failure);
  }
}

function namesIn(directory: string): string[] {
  try {
    return readdirSync(directory).sort();
  } catch {
    return [];
  }
}

/** Segments by their number, then the mark. */
function waitingIn(directory: string, run: string): Waiting[] {
  return namesIn(directory).flatMap((name): Waiting[] => {
    const path = join(directory, name);
    const [, number, startedAt] = SEGMENT_NAME.exec(name) ?? [];
    if (name === END_FILE) return [{ run, path }];
    if (name === CANCEL_FILE) return [{ run, path, isCancelled: true }];
    return number && startedAt
      ? [{ run, path, segment: { number: Number(number), startedAt: Number(startedAt), isGrowing: false, sent: 0 } }]
      : [];
  });
}
