import { createHash } from 'node:crypto';
import { readdir, readFile, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { toDeviceEvent } from '../../../common/calendar/device-events.ts';
import { createLogger } from '../../../common/logger.ts';
import type { AppleCalendarEvent } from '../../../common/services/apple-calendar.ts';
import { DAY_SECONDS } from '../../../common/wall-clock.ts';
import { MAX_CALENDAR_BYTES, readCalendarFile } from '../../calendars/reader.ts';

const logger = createLogger('native');

interface ReadFile {
  readonly stamp: string;
  readonly events: readonly AppleCalendarEvent[];
}

export interface DeviceCalendars {
  /** Another one with every change. */
  readonly version: string;
  /** The file names of the calendars. */
  readonly names: readonly string[];
  readonly events: readonly AppleCalendarEvent[];
}

/** Stands in for the device's own calendars: each iCalendar file of a folder is one. Only files that have changed are read again. */
export class CalendarFolder {
  readonly #path: string | undefined;
  readonly #read: typeof readCalendarFile;
  #files: ReadonlyMap<string, ReadFile> = new Map();

  /** Without a path, the device has no calendars. */
  constructor(path: string | undefined, read = readCalendarFile) {
    this.#path = path;
    this.#read = read;
  }

  async read(): Promise<DeviceCalendars> {
    const folder = this.#path;
    const found = folder ? await readdir(folder) : [];
    const names = found.filter((name) => /\.ics$/i.test(name)).sort();
    const files = await Promise.all(names.map(async (name) => [name, await this.#readFile(join(folder ?? '', name))] as const));
    const known = files.flatMap(([name, file]) => (file ? [[name, file] as const] : []));
    this.#files = new Map(known);
    const version = createHash('sha256')
      .update(known.map(([name, { stamp }]) => `${name} ${stamp}`).join('\n'))
      .digest('hex');
    return { version, names: known.map(([name]) => name), events: known.flatMap(([, { events }]) => events) };
  }

  /** A file that can't be read, as while it is written, stays as it was known. */
  async #readFile(path: string): Promise<ReadFile | undefined> {
    const name = basename(path);
    const known = this.#files.get(name);
    try {
      const { mtimeMs, size, ino } = await stat(path);
      // Once a week, the dates that have come nearer are added.
      const week = Math.floor(Date.now() / 1000 / (7 * DAY_SECONDS));
      const stamp = `${mtimeMs} ${size} ${ino} ${week}`;
      if (known?.stamp === stamp) return known;
      if (size > MAX_CALENDAR_BYTES) throw new Error('the file is too large');
      const events: AppleCalendarEvent[] = [];
      for await (const entries of this.#read(await readFile(path))) events.push(...entries.map((entry) => toDeviceEvent(entry, name)));
      return { stamp, events };
    } catch (failure) {
      logger.warn(`The calendar "${name}" can't be read:`, failure);
      return known;
    }
  }
}
