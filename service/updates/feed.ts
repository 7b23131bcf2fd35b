import { createReadStream, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { COMPATIBILITY_EPOCH, type ReleaseInformation, type SignedRelease } from '../../common/release-feed.mjs';
import { type ByteStream, ProtocolAnswer } from '../answers.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { releaseFolder } from './release-folder.mjs';

const CHANNELS = { 'updates/': 'production', 'updates/nightly/': 'nightly' } as const;

/** What stands for a release that isn't there: the version of this service, which nobody has to download. */
const ownBuild = { information: JSON.stringify({ version: BUILD_VERSION, compatibilityEpoch: COMPATIBILITY_EPOCH }), signature: '' };

/**
 * The newest release. One that is older than this service was made of older sources, and would come back
 * after every change of them.
 */
function newestRelease(folder: string): SignedRelease {
  try {
    const release: SignedRelease = JSON.parse(readFileSync(join(folder, 'latest.json'), 'utf8'));
    const { time }: ReleaseInformation = JSON.parse(release.information);
    return Date.parse(time) >= Date.parse(BUILD_TIME) ? release : ownBuild;
  } catch {
    return ownBuild;
  }
}

/** Offers the releases that were published on this computer. Every program may ask: a release proves itself by its signature. */
export function updates({ api, directory }: ServiceContext): void {
  for (const [feed, channel] of Object.entries(CHANNELS)) {
    const folder = releaseFolder(directory, channel);
    api.onProgram(`GET /${feed}latest.json`, () => new ProtocolAnswer(200, newestRelease(folder)));
    api.onProgram(`GET /${feed}package.zip`, (): ByteStream => {
      const file = join(folder, 'package.zip');
      const size = statSync(file, { throwIfNoEntry: false })?.size;
      if (size === undefined) throw new ApiFailure(NOT_FOUND, 'not found', { status: 404 });
      return { stream: createReadStream(file), size, type: 'application/zip' };
    });
  }
}
