import { join } from 'node:path';
import * as v from 'valibot';
import { JsonFile } from '../../platform/json-file.ts';

/** Null stands for the system's default, as does everything that names no device. */
export const toSelectableUid = (value: unknown): string | null => (typeof value === 'string' && value.trim()) || null;

const StoredChoice = v.object({ uid: v.pipe(v.unknown(), v.transform(toSelectableUid)) });

/** The microphone that the user has chosen. It changes only once the new choice has been stored. */
export interface SelectedInputDevice {
  readonly getSelectedInputDeviceUid: () => string | null;
  /** Choices are stored in their order. Rejects when that fails; then the former one stays in force. */
  readonly setSelectedInputDevice: (uid: string | null) => Promise<void>;
}

/** Comes before anything records, so that the first recording takes the right microphone. */
export function loadSelectedInputDevice(userDataDirectory: string): SelectedInputDevice {
  const file = new JsonFile(join(userDataDirectory, 'zelu-input-device.json'), StoredChoice);
  let selected = file.readSync()?.uid ?? null;
  return {
    getSelectedInputDeviceUid: () => selected,
    async setSelectedInputDevice(uid) {
      await file.write({ uid });
      selected = uid;
    },
  };
}
