import { createPrivateKey, createPublicKey, generateKeyPairSync, sign } from 'node:crypto';
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/**
 * The key that signs releases. Whoever builds Zelu makes it with the first build, and keeps it among the application data.
 * A build takes releases of its own key only.
 */

const folder = () => join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'zelu-releases');

function signingKey() {
  const file = join(folder(), 'signing-key.pem');
  try {
    return createPrivateKey(readFileSync(file));
  } catch (failure) {
    if (failure.code !== 'ENOENT') throw failure;
  }
  mkdirSync(folder(), { recursive: true, mode: 0o700 });
  const { privateKey } = generateKeyPairSync('ed25519');
  const own = `${file}.${process.pid}`;
  writeFileSync(own, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600 });
  try {
    // Never replaces the key of another build that came first.
    linkSync(own, file);
  } catch (failure) {
    if (failure.code !== 'EEXIST') throw failure;
  } finally {
    rmSync(own);
  }
  return createPrivateKey(readFileSync(file));
}

/** What every build carries, to know the releases that were signed here. */
export const publicKey = () => createPublicKey(signingKey()).export({ type: 'spki', format: 'pem' });

/** Signs a `ReleaseInformation`, as a feed publishes it. */
export function signRelease(release) {
  const information = JSON.stringify(release);
  return { information, signature: sign(null, Buffer.from(information), signingKey()).toString('base64') };
}
