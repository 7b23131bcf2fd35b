import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '../../platform/json-file.ts';

const PushState = v.object({
  /** For whom the present push token was registered. */
  accountId: v.fallback(v.nullable(v.number()), null),
  /** The token's deletion was begun and has not been finished. */
  resetPending: v.fallback(v.boolean(), false),
});
export type PushState = Readonly<v.InferOutput<typeof PushState>>;

export interface PushTokenStore {
  read(): PushState;
  write(state: PushState): void;
}

export function createPushTokenStore(userDataDirectory: string): PushTokenStore {
  const file = new JsonFile(join(userDataDirectory, 'zelu-push-state.json'), PushState);
  return {
    read: () => file.readSync() ?? { accountId: null, resetPending: false },
    write: (state) => file.writeSync(state),
  };
}
