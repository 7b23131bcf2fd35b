import { join } from 'node:path';
import { diagnosticLogName } from '../../platform/diagnostic-log.ts';

export const diagnosticLogsDirectory = (userDataDirectory: string): string => join(userDataDirectory, 'diagnostics');

/** The file for the log of a Chromium that starts now. */
export const newChromiumLog = (userDataDirectory: string): string =>
  join(diagnosticLogsDirectory(userDataDirectory), diagnosticLogName('chromium', Date.now()));
