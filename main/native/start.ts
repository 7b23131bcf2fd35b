import { join } from 'node:path';
import type { SdkLogLevel } from '../../common/preferences.ts';
import { environment } from '../../platform/environment.mjs';
import { createNetwork, type LocalServiceAccess } from '../../platform/native/network.ts';
import { ZeluRuntime } from '../../platform/native/runtime.ts';
import { removeTemporaryFiles } from '../../platform/owner-only-file.ts';
import { diagnosticLogsDirectory } from '../diagnostics/log-files.ts';
import { localServiceAddresses, type ServerRuntimeConfig } from '../shell/server-config.ts';
import { createZeluClient, type ZeluClient } from './client.ts';

export interface NativeRuntimeOptions {
  readonly userDataDirectory: string;
  readonly config: Pick<ServerRuntimeConfig, 'storageScopeId'>;
  readonly logLevel?: SdkLogLevel;
  readonly service?: LocalServiceAccess;
}

export interface NativeRuntime {
  readonly runtime: ZeluRuntime;
  readonly client: ZeluClient;
  readonly fetchWithSystemProxy: typeof fetch;
}

const LOG_LEVELS: Readonly<Record<SdkLogLevel, number>> = { info: 0, debug: 1, trace: 2 };

/** How this process opens the local service. */
export const localServiceAccess = (): LocalServiceAccess => ({
  secret: environment.ZELU_SERVICE_SECRET,
  addresses: localServiceAddresses(),
});

/** Starts the native runtime on the user's data, with a client for it. What it stores belongs to one set of servers. */
export function startNativeRuntime({
  userDataDirectory,
  config,
  logLevel = 'info',
  service = localServiceAccess(),
}: NativeRuntimeOptions): NativeRuntime {
  const { WebSocket, fetchWithSystemProxy } = createNetwork(service);
  const directory = (name: string) => join(userDataDirectory, name, config.storageScopeId);
  removeTemporaryFiles(directory('SDKStorage'));
  const runtime = new ZeluRuntime(
    directory('SDKStorage'),
    directory('SDKCache'),
    diagnosticLogsDirectory(userDataDirectory),
    LOG_LEVELS[logLevel],
    WebSocket,
    fetchWithSystemProxy,
  );
  return { runtime, client: createZeluClient(runtime), fetchWithSystemProxy };
}
