import { UPDATE_VERSION_PATTERN } from '../../common/release-feed.mjs';
import { releaseChannelFromVersion } from '../shell/server-config.ts';

/** The oldest release whose data this version reads. */
const FIRST_COMPATIBLE_CORE = [0, 1, 54] as const;

/** Whether this build may install a release: the versions of its own channel that keep their data in the same form. */
export function releaseMatchesCompatibility(
  version: string,
  releaseEpoch: unknown,
  expectedEpoch: number,
  buildChannel: 'production' | 'nightly',
): boolean {
  const core = UPDATE_VERSION_PATTERN.exec(version)?.slice(1, 4).map(Number);
  if (!core?.every(Number.isSafeInteger)) return false;
  if (releaseEpoch !== expectedEpoch || releaseChannelFromVersion(version) !== buildChannel) return false;
  const difference = core.map((number, index) => number - (FIRST_COMPATIBLE_CORE[index] ?? 0)).find((part) => part !== 0) ?? 0;
  return difference >= 0;
}
