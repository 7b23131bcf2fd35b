import { existsSync, readFileSync, renameSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import * as v from 'valibot';
import { SerialQueue } from '../common/concurrency/serial-queue.ts';
import { writeOwnerOnlyFileAtomic, writeOwnerOnlyFileAtomicSync } from './owner-only-file.ts';

export interface JsonFileOptions {
  /** Where a damaged file is kept when the first write takes its place. */
  readonly keepDamagedAs?: string;
}

/**
 * One value in a file of its own, in the form of a schema. What is asked of it happens in that order, and each write
 * replaces the whole file. The synchronous methods wait for none of this, so a file is used by them or by the others.
 */
export class JsonFile<T> {
  readonly #path: string;
  readonly #schema: v.GenericSchema<unknown, T>;
  readonly #keepDamagedAs: string | undefined;
  readonly #queue = new SerialQueue();
  #isDamaged = false;

  constructor(path: string, schema: v.GenericSchema<unknown, T>, { keepDamagedAs }: JsonFileOptions = {}) {
    this.#path = path;
    this.#schema = schema;
    this.#keepDamagedAs = keepDamagedAs;
  }

  /** Whether the last reading has found a file, but nothing in it that can be used. */
  get isDamaged(): boolean {
    return this.#isDamaged;
  }

  /** Answers nothing where there is no file, or a damaged one. */
  read(): Promise<T | undefined> {
    return this.#queue.run(() => readFile(this.#path, 'utf8').then(this.#parse).catch(this.#noteFailure));
  }

  write(value: T): Promise<void> {
    const text = JSON.stringify(value);
    return this.#queue.run(() => {
      this.#setDamagedAside();
      return writeOwnerOnlyFileAtomic(this.#path, text);
    });
  }

  remove(): Promise<void> {
    return this.#queue.run(() => rm(this.#path, { force: true }));
  }

  readSync(): T | undefined {
    try {
      return this.#parse(readFileSync(this.#path, 'utf8'));
    } catch (failure) {
      return this.#noteFailure(failure as NodeJS.ErrnoException);
    }
  }

  /** For the few moments that can't wait, such as the closing of a window. */
  writeSync(value: T): void {
    this.#setDamagedAside();
    writeOwnerOnlyFileAtomicSync(this.#path, JSON.stringify(value));
  }

  readonly #parse = (text: string): T => {
    const value = v.parse(this.#schema, JSON.parse(text));
    this.#isDamaged = false;
    return value;
  };

  readonly #noteFailure = ({ code }: NodeJS.ErrnoException): undefined => {
    this.#isDamaged = code !== 'ENOENT';
  };

  #setDamagedAside(): void {
    if (this.#isDamaged && this.#keepDamagedAs && existsSync(this.#path)) renameSync(this.#path, this.#keepDamagedAs);
    this.#isDamaged = false;
  }
}
