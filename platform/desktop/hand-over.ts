import { readlinkSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';

/**
 * Has the Chromium that holds a profile do what a second start with these words would. It says so in the way of such a
 * start, which itself would take longer, and become a browser of its own where the first one has just ended.
 * False when nobody has taken the words, or this system has another way for them.
 */
export async function handOver(profile: string, words: readonly string[]): Promise<boolean> {
  try {
    const socket = connect(readlinkSync(join(profile, 'SingletonSocket')));
    // The first word would be the program's name.
    socket.end(['START', process.cwd(), 'chromium', ...words].join('\0'));
    return (await text(socket)) === 'ACK';
  } catch {
    return false;
  }
}
