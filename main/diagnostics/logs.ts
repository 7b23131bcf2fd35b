import { mkdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import { describeError } from '../../common/describe-error.ts';
import { DiagnosticLogWriter, type LogLevel, type LogMetadata } from '../../platform/diagnostic-log.ts';
import { removeTemporaryFiles } from '../../platform/owner-only-file.ts';
import { appVersion, isPackaged } from '../shell/identity.ts';
import { installConsoleCapture } from './console-capture.ts';
import { diagnosticLogsDirectory, newChromiumLog } from './log-files.ts';
import { capChromiumLog, limitLogBytes, pruneDiagnosticLogs } from './log-retention.ts';
import { plainConsole } from './plain-console.ts';

/**
 * The diagnostic logs of this run. They begin before anything else, so that they also tell why a start has failed.
 * A failure of the logs themselves never stops Zelu.
 */

const LOG_CLEANUP_INTERVAL_MS = 15 * 60 * 1000;
/** Late enough not to slow the start down. */
const FIRST_CLEANUP_MS = 10_000;

let mainLogWriter: DiagnosticLogWriter | undefined;
let rendererLogWriter: DiagnosticLogWriter | undefined;
/** `oldestAt` is the earliest moment of which the file can still tell. */
let chromiumLog: { readonly name: string; oldestAt: number } | undefined;

/** Begins the logs, and answers the file for Chromium's own, which may have been chosen before; nothing where there can be none. */
export function startDiagnosticLogging(userDataDirectory: string, chromiumLogFile = newChromiumLog(userDataDirectory)): string | undefined {
  const directory = diagnosticLogsDirectory(userDataDirectory);
  try {
    mkdirSync(directory, { recursive: true });
    removeTemporaryFiles(directory);
    const open = (prefix: string) =>
      new DiagnosticLogWriter(directory, prefix, (failure) => plainConsole.error('[diagnostics] log stream failed', failure));
    mainLogWriter = open('zelu-main');
    rendererLogWriter = open('zelu-renderer');
    chromiumLog = { name: basename(chromiumLogFile), oldestAt: Date.now() };
  } catch (failure) {
    plainConsole.error('[diagnostics] failed to open log files', failure);
  }
  installConsoleCapture(writeMainLog);
  writeMainLog('info', 'diagnostic logging started', { logsDirectory: directory, packaged: isPackaged, version: appVersion() });
  return chromiumLog && join(directory, chromiumLog.name);
}

/** For the diagnostics alone. All other code writes to the console, and its lines come here, too. */
export function writeMainLog(level: LogLevel, message: string, metadata?: LogMetadata): void {
  mainLogWriter?.log(level, message, metadata);
}

export function writeRendererLog(level: LogLevel, message: string, metadata?: LogMetadata): void {
  rendererLogWriter?.log(level, message, metadata);
}

const maintenance = new SingleFlight<void>();
/** Clean-ups run one after another, so that no two of them rewrite the same file. */
const cleanups = new SerialQueue();

async function cleanUp(operation: () => Promise<void>): Promise<void> {
  await cleanups.run(operation).catch((failure) => plainConsole.warn('[diagnostics] log cleanup failed', describeError(failure)));
}

/** Deletes what is too old or too much. Calls during a run share it. */
export function maintainDiagnosticLogs(directory: string): Promise<void> {
  return maintenance.run(() =>
    cleanUp(async () => {
      const now = Date.now();
      await pruneDiagnosticLogs(directory, now, chromiumLog?.name);
      await limitLogBytes(directory, [mainLogWriter?.fileName, rendererLogWriter?.fileName]);
      if (chromiumLog && (await capChromiumLog(join(directory, chromiumLog.name), chromiumLog.oldestAt, now))) chromiumLog.oldestAt = now;
    }),
  );
}

/** Deletes only what is too old, right before the logs are archived: support may need the rest, however much it is. */
export const pruneBeforeExport = (directory: string): Promise<void> =>
  cleanUp(() => pruneDiagnosticLogs(directory, Date.now(), chromiumLog?.name));

/** Looks after the logs from now on. */
export function startLogMaintenance(directory: string): Disposer {
  const maintain = () => void maintainDiagnosticLogs(directory);
  const timers = [setTimeout(maintain, FIRST_CLEANUP_MS), setInterval(maintain, LOG_CLEANUP_INTERVAL_MS)];
  for (const timer of timers) timer.unref();
  return () => timers.forEach(clearTimeout);
}
