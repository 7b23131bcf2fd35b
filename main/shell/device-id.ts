import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { createLogger } from '../../common/logger.ts';
import { writeOwnerOnlyFileAtomicSync } from '../../platform/owner-only-file.ts';

const DEVICE_ID_PATTERN = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/** The random name of this installation. Where it can't be stored, it holds for this run. */
export function getOrCreateDeviceId(userDataDirectory: string): string {
  const path = join(userDataDirectory, 'zelu-device-id');
  try {
    const stored = readFileSync(path, 'utf8').trim();
    if (DEVICE_ID_PATTERN.test(stored)) return stored;
  } catch {
    // There is none yet.
  }
  const created = randomUUID();
  try {
    writeOwnerOnlyFileAtomicSync(path, created);
  } catch (failure) {
    createLogger('device-id').warn('The device identifier could not be stored:', failure);
  }
  return created;
}
