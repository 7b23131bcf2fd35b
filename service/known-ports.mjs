import { readFileSync } from 'node:fs';

/** The launcher asks this too, before anything is built. */

const isPort = (value) => Number.isInteger(value) && value > 0 && value < 65_536;

/** The ports that the service had last, as its file names them; none where the file is missing, or can't be right. */
export function readKnownPorts(file) {
  try {
    const { api, agent } = JSON.parse(readFileSync(file, 'utf8'));
    return isPort(api) && isPort(agent) && api !== agent ? { api, agent } : undefined;
  } catch {
    return undefined;
  }
}
