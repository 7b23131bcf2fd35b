import { randomUUID } from 'node:crypto';
import { createReadStream, createWriteStream } from 'node:fs';
import { lstat, open, readdir, rename, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { MAX_DIAGNOSTIC_LOG_BYTES, utcDay } from '../../platform/diagnostic-log.ts';

/** Deletes old logs: an entry is kept for a week, and all logs together have an upper limit. */

const DAY_MS = 24 * 60 * 60 * 1000;
const RETENTION_DAYS = 7;
export const RETENTION_MS = RETENTION_DAYS * DAY_MS;
/** What the logs of the main process and of the pages may take together. */
const MAX_WRITTEN_BYTES = 500 * 2 ** 20;

const DATED_LOG = /^(?:sdk|zelu-main|zelu-renderer|chromium)-(\d{4}-\d\d-\d\d)(?:-[0-9a-f-]{36})?\.log$/;
/** Files of earlier versions. */
const LEGACY_LOG = /^zelu-(?:main|renderer)\.log(?:\.1)?$/;
const LEGACY_CHROMIUM_LOG = 'chromium.log';
const WRITTEN_LOG = /^zelu-(?:main|renderer)-/;
/** How an entry begins. Any other line belongs to the entry above it. */
const LOG_HEADER = /^(\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{3})?Z) [A-Z]+ /;

/** The names of all logs: those of the main process, of the pages and of Chromium. */
export async function listLogFiles(directory: string): Promise<string[]> {
  const entries = await readdir(directory, { withFileTypes: true });
  return entries.filter((entry) => entry.isFile()).map(({ name }) => name);
}

/**
 * Deletes all entries that are older than a week. Only Chromium still writes to a file of such a day: its log of this run
 * is left alone. A file that can't be pruned stays as it is, and keeps no other from being pruned.
 */
export async function pruneDiagnosticLogs(directory: string, now: number, activeChromiumName?: string): Promise<void> {
  for (const name of await listLogFiles(directory)) {
    if (name !== activeChromiumName) await pruneLog(directory, name, now - RETENTION_MS).catch(() => {});
  }
}

async function pruneLog(directory: string, name: string, cutoff: number): Promise<void> {
  const path = join(directory, name);
  const cutoffDay = utcDay(cutoff);
  const day = DATED_LOG.exec(name)?.[1];
  if (day !== undefined && (day < cutoffDay || (day === cutoffDay && name.startsWith('chromium-')))) await rm(path, { force: true });
  else if (day === cutoffDay || LEGACY_LOG.test(name)) await pruneTimestampedLog(path, cutoff);
  else if (name === LEGACY_CHROMIUM_LOG) {
    const { birthtimeMs, mtimeMs } = await lstat(path);
    if ((birthtimeMs || mtimeMs) <= cutoff) await rm(path, { force: true });
  }
}

/** Keeps the entries of a file that are later than the cutoff. */
export async function pruneTimestampedLog(path: string, cutoff: number): Promise<void> {
  const work = `${path}.${randomUUID()}.tmp`;
  let isRetained = false;
  let retained = 0;
  let dropped = 0;
  const retain = (line: string) => {
    const time = LOG_HEADER.exec(line)?.[1];
    if (time !== undefined) isRetained = Date.parse(time) > cutoff;
    if (isRetained) retained++;
    else dropped++;
    return isRetained;
  };
  async function* retainedLines() {
    for await (const lines of linesOf(path)) {
      yield lines
        .filter(retain)
        .map((line) => `${line}\n`)
        .join('');
    }
  }
  try {
    await pipeline(retainedLines, createWriteStream(work, { flags: 'wx', mode: 0o600 }));
    if (retained === 0) await rm(path, { force: true });
    else if (dropped > 0) await rename(work, path);
  } finally {
    await rm(work, { force: true });
  }
}

/** The lines of a file, as many at a time as are read at once. */
async function* linesOf(path: string): AsyncGenerator<string[]> {
  let rest = '';
  for await (const text of createReadStream(path, 'utf8')) {
    const lines = (rest + text).split(/\r?\n/);
    rest = lines.pop() ?? '';
    yield lines;
  }
  if (rest) yield [rest];
}

/** Empties Chromium's log in place, since Chromium goes on writing it, once it is too long or too old. Answers whether it did. */
export async function capChromiumLog(path: string, openedAt: number, now: number): Promise<boolean> {
  const file = await open(path, 'r+').catch((failure) => {
    if (failure.code === 'ENOENT') return undefined;
    throw failure;
  });
  if (!file) return false;
  try {
    if (openedAt > now - RETENTION_MS && (await file.stat()).size < MAX_DIAGNOSTIC_LOG_BYTES) return false;
    await file.truncate(0);
    return true;
  } finally {
    await file.close();
  }
}

/**
 * Deletes the oldest logs of the main process and the pages until the rest is within the limit, so that no loop can fill the disk.
 * Those that are being written stay.
 */
export async function limitLogBytes(directory: string, openNames: readonly unknown[], maxBytes = MAX_WRITTEN_BYTES): Promise<void> {
  const names = (await listLogFiles(directory)).filter((name) => WRITTEN_LOG.test(name));
  const files = await Promise.all(names.map(async (name) => ({ name, ...(await stat(join(directory, name))) })));
  let bytes = files.reduce((sum, { size }) => sum + size, 0);
  for (const { name, size } of files.sort((one, other) => one.mtimeMs - other.mtimeMs)) {
    if (bytes <= maxBytes) return;
    if (openNames.includes(name)) continue;
    await rm(join(directory, name), { force: true });
    bytes -= size;
  }
}
