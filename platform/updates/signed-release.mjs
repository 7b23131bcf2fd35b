import { createHash, verify } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join, sep } from 'node:path';

/** Who vouches for a release. The launcher needs this too, before it takes one. */

/** The public half of the makers' key, in every build. */
export const PUBLIC_KEY_FILE = 'release-key.pem';

/**
 * Answers the information of a release that was signed with the key; any other is refused.
 *
 * @param {import('../../common/release-feed.mjs').SignedRelease} release
 * @param {string | Buffer} publicKey
 * @returns {import('../../common/release-feed.mjs').ReleaseInformation}
 */
export function readSignedRelease({ information, signature }, publicKey) {
  if (!verify(null, Buffer.from(information), publicKey, Buffer.from(signature, 'base64'))) {
    throw new Error("The release isn't signed by the makers of this version.");
  }
  return JSON.parse(information);
}

/**
 * Tells these files of a folder from any others, by their names and contents.
 *
 * @param {string} directory
 * @param {readonly string[]} names
 */
export function digestOf(directory, names) {
  const hash = createHash('sha512');
  for (const name of names) {
    const contents = readFileSync(join(directory, name));
    hash.update(`${name.replaceAll(sep, '/')}\0${contents.length}\0`).update(contents);
  }
  return hash.digest('hex');
}
