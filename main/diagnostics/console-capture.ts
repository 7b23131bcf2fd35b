import { inspect } from 'node:util';
import { describeError } from '../../common/describe-error.ts';
import type { LogLevel, LogMetadata } from '../../platform/diagnostic-log.ts';
import { plainConsole } from './plain-console.ts';

type ConsoleWriter = keyof typeof plainConsole;
type WriteLog = (level: LogLevel, message: string, metadata?: LogMetadata) => void;

const LEVELS: readonly (readonly [ConsoleWriter, LogLevel])[] = [
  ['debug', 'debug'],
  ['log', 'info'],
  ['info', 'info'],
  ['warn', 'warn'],
  ['error', 'error'],
];

let isInstalled = false;

/** Logs what the main process prints, and each failure that was not caught. Such a failure doesn't end the process. */
export function installConsoleCapture(write: WriteLog): void {
  if (isInstalled) return;
  isInstalled = true;
  for (const [writer, level] of LEVELS) {
    console[writer] = (...values: unknown[]) => {
      write(level, formatConsoleArgs(values));
      plainConsole[writer](...values);
    };
  }
  // Once the terminal is closed, every line fails. To print that as an uncaught failure would fail again, without end.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
  process.on('uncaughtException', (failure) => {
    write('error', 'uncaught exception', { error: describeError(failure) });
    plainConsole.error(failure);
  });
  process.on('unhandledRejection', (reason) => {
    write('error', 'unhandled rejection', { reason: describeError(reason) });
    plainConsole.error(reason);
  });
}

export const formatConsoleArgs = (values: readonly unknown[]): string =>
  values.map((value) => (typeof value === 'string' ? value : inspect(value, { depth: 6, maxArrayLength: 50 }))).join(' ');
