import { readFileSync } from 'node:fs';
import { join } from 'node:path';

export const scaleFile = (userDataDirectory: string) => join(userDataDirectory, 'screen-scale');

/** How many physical pixels the screen had for each of the pages' own the last time; nothing without an X server. */
export function lastScale(userDataDirectory: string): number | undefined {
  if (!process.env.DISPLAY) return undefined;
  try {
    return Number(readFileSync(scaleFile(userDataDirectory), 'utf8')) || 1;
  } catch {
    return 1;
  }
}
