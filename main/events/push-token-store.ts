import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeOwnerOnlyFileAtomicSync } from '../../platform/owner-only-file.ts';

export interface PushState {
  /** For whom the present push token was registered. */
  readonly accountId: number | null;
  /** The token's deletion was begun and has not been finished. */
  readonly resetPending: boolean;
}

export interface PushTokenStore {
  read(): PushState;
  write(state: PushState): void;
}

export function createPushTokenStore(userDataDirectory: string): PushTokenStore {
  const file = join(userDataDirectory, 'zelu-push-state.json');
  return {
    read() {
      try {
        const { accountId, resetPending } = JSON.parse(readFileSync(file, 'utf8')) as Partial<PushState>;
        return { accountId: typeof accountId === 'number' ? accountId : null, resetPending: resetPending === true };
      } catch {
        return { accountId: null, resetPending: false };
      }
    },
    write: ({ accountId, resetPending }) => writeOwnerOnlyFileAtomicSync(file, JSON.stringify({ accountId, resetPending })),
  };
}
