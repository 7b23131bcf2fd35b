import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { platform } from '../../platform/desktop/system.ts';
import { isCaptureAvailable } from '../native/capture.ts';
import { buildDirectory } from '../shell/identity.ts';

/** The program that records. It lies beside the main process, which is built with it. */

const HELPER_NAME = 'capture-helper';

export const captureHelperBinaryName = (): string => (platform() === 'win32' ? `${HELPER_NAME}.exe` : HELPER_NAME);

export function resolveCaptureHelperPath(directory = buildDirectory): string | null {
  // A developer can have this system behave like another one. The program then still has the name that it has here.
  const paths = [captureHelperBinaryName(), HELPER_NAME].map((name) => join(directory, name));
  return paths.find((path) => existsSync(path)) ?? null;
}

/** Whether this device can record at all. */
export function nativeCaptureAvailable(): boolean {
  const path = resolveCaptureHelperPath();
  try {
    return path !== null && isCaptureAvailable(path);
  } catch {
    return false;
  }
}
