import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { environment } from './environment.mjs';

/** Where programs of the system are. Plain JavaScript, because the set-up asks before anything is built. */

const CHROMIUM_NAMES = ['chromium', 'chromium-browser', 'google-chrome'];
const CHROMIUM_PLACES = {
  darwin: ['/Applications/Chromium.app/Contents/MacOS/Chromium', '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'],
  win32: ['C:\\Program Files\\Chromium\\Application\\chrome.exe', 'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe'],
};

/** @param {string} file */
function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * The first of these names that is a program, from the path.
 *
 * @param {...string} names
 */
export function findProgram(...names) {
  const directories = (process.env.PATH ?? '').split(delimiter);
  return directories.flatMap((directory) => names.map((name) => join(directory, name))).find(isExecutable);
}

/** Chromium as the setting names it, from the path, or from the usual places of the system. */
export function findChromium() {
  const setting = environment.ZELU_CHROMIUM;
  if (setting) return isExecutable(setting) ? setting : undefined;
  return findProgram(...CHROMIUM_NAMES) ?? (CHROMIUM_PLACES[process.platform] ?? []).find(isExecutable);
}
