import { arch as processArch, release } from 'node:os';
import { environment } from '../environment.mjs';

export type Platform = 'darwin' | 'linux' | 'win32';

/**
 * The system that the application behaves for. A development setting answers another one,
 * so that the features of that system can be seen and tested here.
 */
export function platform(): Platform {
  const setting = environment.ZELU_DEV_PLATFORM;
  if (setting === 'darwin' || setting === 'win32' || setting === 'linux') return setting;
  return process.platform === 'darwin' || process.platform === 'win32' ? process.platform : 'linux';
}

export const architecture = (): string => environment.ZELU_DEV_ARCHITECTURE ?? processArch();
export const systemVersion = (): string => environment.ZELU_DEV_SYSTEM_VERSION ?? release();
