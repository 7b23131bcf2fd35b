import type { ReleaseOperationState, UpdateMenuState } from '../../common/release.ts';

/** What the menu shows of a release operation. */
export function menuStateFromOperation({ phase }: ReleaseOperationState): UpdateMenuState {
  return phase === 'available' || phase === 'switching-server' ? 'idle' : phase;
}
