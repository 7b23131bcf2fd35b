import { join } from 'node:path';

/**
 * Where the newest release of a channel lies: its package, and `latest.json` with what is known of it. Whoever publishes one puts it there.
 *
 * @param {string} directory The service's data folder.
 * @param {'production' | 'nightly'} channel
 */
export const releaseFolder = (directory, channel) => join(directory, 'releases', channel);
