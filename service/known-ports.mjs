import { randomInt } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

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

/**
 * Systems give the ports above these to outgoing connections, so that any program could hold one by chance.
 * Browsers refuse some of those below.
 */
const FIRST_PORT = 20_000;
const LAST_PORT = 32_767;

export const randomPort = () => randomInt(FIRST_PORT, LAST_PORT + 1);

/** The same for a service that may never have run. It gets ports now, on which it will then start. */
export function reservePorts(file) {
  const known = readKnownPorts(file);
  if (known) return known;
  const api = randomPort();
  const ports = { api, agent: api === LAST_PORT ? FIRST_PORT : api + 1 };
  try {
    mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
    writeFileSync(file, JSON.stringify(ports), { mode: 0o600 });
  } catch {
    // The next start chooses others.
  }
  return ports;
}
