import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** How many physical pixels the screen has for each of the pages' own, kept for the next start. */

const fileIn = (userDataDirectory: string) => join(userDataDirectory, 'screen-scale');

/** What held the last time; nothing without an X server. */
export function lastScale(userDataDirectory: string): number | undefined {
  if (!process.env.DISPLAY) return undefined;
  try {
    return Number(readFileSync(fileIn(userDataDirectory), 'utf8')) || 1;
  } catch {
    return 1;
  }
}

export function keepScale(userDataDirectory: string, scale: number): void {
  try {
    writeFileSync(fileIn(userDataDirectory), String(scale));
  } catch {} // The next start takes longer.
}
