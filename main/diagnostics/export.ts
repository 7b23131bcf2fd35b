import { mkdir, open } from 'node:fs/promises';
import { join } from 'node:path';
import { failure } from '../../common/bridge-result.ts';
import type { LogExportAnswer } from '../../common/diagnostics.ts';
import type { AuthUserInfo } from '../../common/sign-in.ts';
import type { Desktop, DesktopWindow } from '../../platform/desktop/api.ts';
import { downloadsDirectory } from '../../platform/desktop/folders.ts';
import { architecture, platform } from '../../platform/desktop/system.ts';
import { APP_DISPLAY_NAME, appVersion, isPackaged } from '../shell/identity.ts';
import { type ArchiveEntry, writeDiagnosticArchiveAtomic } from './archive.ts';
import { findCrashDumps } from './crash-dumps.ts';
import { listLogFiles } from './log-retention.ts';
import { pruneBeforeExport, writeMainLog } from './logs.ts';

/** The archive that the user sends to support: what Zelu runs on, all logs, and the newest crash dumps. */

/** Logs and dumps above this size are left out. */
const MAX_ZIPPED_LOG_BYTES = 20 * 2 ** 20;

export interface ExportOptions {
  readonly desktop: Pick<Desktop, 'showSaveDialog' | 'versions' | 'crashDumpDirectory'>;
  readonly logsDirectory: string;
  readonly userProfile: () => AuthUserInfo | null;
  /** The window that asks. */
  readonly window: DesktopWindow;
}

/** Asks the user for a place, and writes the archive there. */
export async function exportDiagnosticLogs(options: ExportOptions): Promise<LogExportAnswer> {
  const { desktop, logsDirectory, window } = options;
  await mkdir(logsDirectory, { recursive: true });
  const path = await desktop.showSaveDialog({
    path: join(downloadsDirectory(), `Zelu-diagnostics-${timestampForFileName()}.zip`),
    parent: window.isDestroyed ? undefined : window,
  });
  if (!path) return failure('cancelled', 'Export cancelled.');
  await pruneBeforeExport(logsDirectory);
  await writeDiagnosticArchiveAtomic(path, collectEntries(options));
  writeMainLog('info', 'diagnostic logs exported', { path });
  return { ok: true, path };
}

const timestampForFileName = () => new Date().toISOString().replace(/[:.]/g, '-');

async function* collectEntries({ desktop, logsDirectory, userProfile }: ExportOptions): AsyncGenerator<ArchiveEntry> {
  const metadata = {
    app: { name: APP_DISPLAY_NAME, version: appVersion(), packaged: isPackaged },
    platform: { arch: architecture(), platform: platform(), versions: await desktop.versions() },
    exportedAt: new Date().toISOString(),
    logsDirectory,
    userProfile: userProfile(),
  };
  yield { name: 'metadata.json', bytes: Buffer.from(JSON.stringify(metadata, null, 2)) };
  const logs = (await listLogFiles(logsDirectory)).map((name) => ({ name: `logs/${name}`, path: join(logsDirectory, name) }));
  const dumps = await findCrashDumps(desktop.crashDumpDirectory, MAX_ZIPPED_LOG_BYTES);
  for (const { name, path } of [...logs, ...dumps.map((dump) => ({ ...dump, name: `crashes/${dump.name}` }))]) {
    const bytes = await readPresent(path).catch(() => undefined);
    if (bytes) yield { name, bytes };
  }
}

/** Reads a file up to its present end, since logs grow meanwhile. Answers nothing when it is too long. */
async function readPresent(path: string): Promise<Uint8Array | undefined> {
  const file = await open(path);
  try {
    const { size } = await file.stat();
    if (size > MAX_ZIPPED_LOG_BYTES) return undefined;
    const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(size), 0, size, 0);
    return buffer.subarray(0, bytesRead);
  } finally {
    await file.close();
  }
}
