import { readFileSync } from 'node:fs';
import { hostname, release } from 'node:os';
import { join } from 'node:path';
import { createLogger } from '../common/logger.ts';
import { encodeZeluPreloadState } from '../common/preload-state.ts';
import { DesktopShell, platform } from '../platform/desktop/shell.ts';
import { createNetwork } from '../platform/native/network.ts';
import { ZeluRuntime } from '../platform/native/runtime.ts';
import { createZeluClient, type ZeluClient } from './native/client.ts';
import { SetClientInfoRequest, SetEnvironmentError } from './services/core/messages.ts';
import { APP_EDITION, applicationDataDirectory, appVersion, BUILD_INFO, buildDirectory, userDataPathForEdition } from './shell/identity.ts';
import { resolveServerRuntimeConfig, type ServerRuntimeConfig } from './shell/server-config.ts';

const logger = createLogger('main');

/** The value of a command-line switch such as "--user-data-dir=…". */
function switchValue(name: string): string | undefined {
  return process.argv.find((argument) => argument.startsWith(`--${name}=`))?.slice(name.length + 3);
}

async function configureCore({ core }: ZeluClient, config: ServerRuntimeConfig): Promise<void> {
  const { error, message } = await core.setEnvironment({
    mainBaseUrl: config.apiBaseUrl,
    agentBaseUrl: config.agentApiBaseUrl,
    webBaseUrl: config.webBaseUrl,
    listeningGatewayBaseUrl: '',
  });
  if (error !== SetEnvironmentError.SET_ENVIRONMENT_ERROR_OK) {
    logger.error(`[auth] The SDK rejected the server environment: ${message}`);
    return;
  }
  await core.setClientInfo(
    SetClientInfoRequest.create({
      deviceType: 'desktop_app',
      deviceName: hostname(),
      osVersion: `${platform()} ${release()}`,
      appVersion: appVersion(),
      timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
      latitude: -1,
      longitude: -1,
    }),
  );
  logger.info(`The core service uses ${config.apiBaseUrl} and ${config.agentApiBaseUrl}`);
}

async function start(): Promise<void> {
  process.umask(0o077);
  const chromium = process.env.ZELU_CHROMIUM;
  if (!chromium) throw new Error('Start Zelu with "npm start"');
  const userDataDirectory = switchValue('user-data-dir') ?? userDataPathForEdition(applicationDataDirectory(), APP_EDITION);

  const config = resolveServerRuntimeConfig(null);
  const shell = new DesktopShell({ buildDirectory, userDataDirectory, chromium });
  const { WebSocket, request } = createNetwork(process.env.ZELU_SERVICE_SECRET);
  const directory = (name: string) => join(userDataDirectory, name, config.storageScopeId);
  const runtime = new ZeluRuntime(
    directory('SDKStorage'),
    directory('SDKCache'),
    join(userDataDirectory, 'diagnostics'),
    0,
    WebSocket,
    request,
  );
  const client = createZeluClient(runtime);

  const quit = async () => {
    runtime.shutdown();
    await shell.close();
    process.exit(0);
  };
  shell.onAllWindowsClosed(() => void quit());
  process.on('SIGINT', () => void quit());
  process.on('SIGTERM', () => void quit());
  process.on('disconnect', () => void quit());
  // The development build reloads its windows when the pages have changed.
  process.on('message', ({ type }: { type: string }) => {
    if (type === 'reload') for (const window of shell.windows) void window.reload();
  });

  const configured = configureCore(client, config).catch((failure) => logger.error('[auth] Failed to configure the SDK runtime:', failure));
  shell.handle('window.whenReady', () => configured);
  const { apiBaseUrl, agentApiBaseUrl, storageScopeId } = config;
  await shell.openWindow({
    path: '/',
    bridgeScript: readFileSync(join(buildDirectory, 'bridge.js'), 'utf8'),
    scriptArguments: [
      encodeZeluPreloadState({
        app: {
          name: 'Zelu',
          platform: platform(),
          version: appVersion(),
          edition: APP_EDITION,
          buildInfo: BUILD_INFO,
        },
        appearance: { theme: 'system' },
        config: { apiBaseUrl, agentApiBaseUrl, deviceId: '', storageScopeId },
        debugBridge: { enabled: false },
        capabilities: { platform: platform(), capabilities: [] },
      }),
    ],
  });
}

start().catch((failure: Error) => {
  console.error(failure.message);
  process.exit(1);
});
