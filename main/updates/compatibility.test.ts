import { expect, it } from 'vitest';
import { releaseMatchesCompatibility } from './compatibility.ts';

it.each<[boolean, version: string, epoch: unknown, channel?: 'nightly']>([
  [true, '2.1.0', 1],
  [true, '0.1.54', 1],
  [false, '0.1.53', 1],
  [true, '0.2.0', 1],
  [true, '1.0.0', 1],
  [false, '02.1.0', 1],
  [false, 'v2.1.0', 1],
  [false, '2.1.0 ', 1],
  [false, '2.1.0+4', 1],
  [false, '2.1.0-beta.1', 1],
  [false, '2.1.0', 2],
  [false, '2.1.0', '1'],
  [false, '2.1.0', undefined],
  [false, '9007199254740992.0.0', 1],
  [false, '2.1.0', 1, 'nightly'],
  [false, '2.1.0-nightly.20250101', 1],
  [true, '2.1.0-nightly.20250101', 1, 'nightly'],
  [true, '2.1.0-nightly.20250101.3', 1, 'nightly'],
  [false, '2.1.0-nightly.20250101.03', 1, 'nightly'],
  [false, '2.1.0-nightly.2025011', 1, 'nightly'],
])('%s: release %s of epoch %s', (isCompatible, version, epoch, channel = 'production' as never) => {
  expect(releaseMatchesCompatibility(version, epoch, 1, channel)).toBe(isCompatible);
});
