import type { ReleaseSnapshot } from '../../common/release.ts';
import { neverPushed, usePushedValue } from '../pushed-values.ts';

/** Which build runs, and with which servers; undefined until the main process has told it. */
export function useReleaseRuntime(): { readonly release: ReleaseSnapshot | undefined } {
  const runtime = window.zelu?.release;
  return {
    release: usePushedValue({
      subscribe: runtime?.onChanged ?? neverPushed,
      getSnapshot: runtime?.getSnapshot,
      errorOrigin: 'settings-release',
    }),
  };
}
