import { readFileSync } from 'node:fs';
import { hostname, release } from 'node:os';
import { join } from 'node:path';
import { i18n, setupI18n } from '../common/i18n/i18n.ts';
import { normalizeUiLanguage } from '../common/i18n/languages.ts';
import { createLogger } from '../common/logger.ts';
import { encodeZeluPreloadState } from '../common/preload-state.ts';
import { systemLocale } from '../platform/desktop/locale.ts';
import { DesktopShell, platform } from '../platform/desktop/shell.ts';
import { createNetwork } from '../platform/native/network.ts';
import { ZeluRuntime } from '../platform/native/runtime.ts';
import { PageRequests } from './bridge/requests.ts';
import { registerI18nIpc } from './i18n/requests.ts';
import { createZeluClient, type ZeluClient } from './native/client.ts';
import { SetClientInfoRequest, SetEnvironmentError } from './services/core/messages.ts';
import { APP_EDITION, appVersion, BUILD_INFO, buildDirectory } from './shell/identity.ts';
import { Lifecycle } from './shell/lifecycle.ts';
import { resolveServerRuntimeConfig, type ServerRuntimeConfig } from './shell/server-config.ts';
import { applicationDataDirectory, userDataPathForEdition } from './shell/user-data.ts';

/**
 * Zelu's main process: the order in which its features start. A feature has one line here, and the same
 * line tells `lifecycle` how to release it. Quitting runs through those in the same order: `onQuit` while
 * the windows are still there, `onFlush` for what must be waited for, `onEnd` after the last window.
 */

const logger = createLogger('main');

/** The value of a command-line switch such as "--user-data-dir=…". */
function switchValue(name: string): string | undefined {
  return process.argv.find((argument) => argument.startsWith(`--${name}=`))?.slice(name.length + 3);
}

async function start(): Promise<void> {
  process.umask(0o077);
  const chromium = process.env.ZELU_CHROMIUM;
  if (!chromium) throw new Error('Start Zelu with "npm start"');
  const userDataDirectory = switchValue('user-data-dir') ?? userDataPathForEdition(applicationDataDirectory(), APP_EDITION);
  const config = resolveServerRuntimeConfig(null);

  const locale = systemLocale();
  setupI18n([], { language: normalizeUiLanguage(locale) });
  const desktop = new DesktopShell({ buildDirectory, userDataDirectory, chromium, switches: [`--accept-lang=${locale}`] });
  const lifecycle = new Lifecycle({
    mayQuit: async () => true,
    closeWindows: () => desktop.close(),
    exit: () => process.exit(),
  });
  quitWithWindowsAndLauncher(desktop, lifecycle);

  const requests = new PageRequests(desktop);
  const followLanguage = registerI18nIpc(requests);
  const window = openMainWindow(desktop, config);

  const runtime = createRuntime(userDataDirectory, config);
  lifecycle.onEnd(() => runtime.shutdown());
  const client = createZeluClient(runtime);
  const configured = configureCore(client, config);
  followLanguage(() => updateClientInfo(client));

  // Requests that need neither a window nor a signed-in user.
  requests.handle('window.whenReady', () => configured.then(() => {}));

  // The sign-in, and what follows the signed-in user.

  await Promise.all([window, configured]);
  for (const channel of requests.endStartUp()) logger.error(`Nothing answers "${channel}", although pages are offered it`);
}

function quitWithWindowsAndLauncher(desktop: DesktopShell, lifecycle: Lifecycle): void {
  desktop.onAllWindowsClosed(() => void lifecycle.quitNow());
  for (const signal of ['SIGINT', 'SIGTERM', 'disconnect']) process.on(signal, () => void lifecycle.quitNow());
  // The development build reloads its windows when the pages have changed.
  process.on('message', ({ type }: { type: string }) => {
    if (type === 'reload') for (const window of desktop.windows) void window.reload();
  });
}

function createRuntime(userDataDirectory: string, { storageScopeId }: ServerRuntimeConfig): ZeluRuntime {
  const { WebSocket, request } = createNetwork(process.env.ZELU_SERVICE_SECRET);
  const directory = (name: string) => join(userDataDirectory, name, storageScopeId);
  return new ZeluRuntime(directory('SDKStorage'), directory('SDKCache'), join(userDataDirectory, 'diagnostics'), 0, WebSocket, request);
}

/** Answers whether the core service has accepted servers and client; without that, nobody can sign in. */
async function configureCore({ core }: ZeluClient, config: ServerRuntimeConfig): Promise<boolean> {
  try {
    const { error, message } = await core.setEnvironment({
      mainBaseUrl: config.apiBaseUrl,
      agentBaseUrl: config.agentApiBaseUrl,
      webBaseUrl: config.webBaseUrl,
      listeningGatewayBaseUrl: '',
    });
    if (error !== SetEnvironmentError.SET_ENVIRONMENT_ERROR_OK) {
      logger.error(`[auth] The SDK rejected the server environment: ${message}`);
      return false;
    }
    await core.setClientInfo(clientInfo());
  } catch (failure) {
    logger.error('[auth] Failed to configure the SDK runtime:', failure);
    return false;
  }
  logger.info(`The core service uses ${config.apiBaseUrl} and ${config.agentApiBaseUrl}`);
  return true;
}

function clientInfo(): SetClientInfoRequest {
  return SetClientInfoRequest.create({
    deviceType: 'desktop_app',
    deviceName: hostname(),
    osVersion: `${platform()} ${release()}`,
    appVersion: appVersion(),
    language: i18n.language,
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    latitude: -1,
    longitude: -1,
  });
}

async function updateClientInfo({ core }: ZeluClient): Promise<void> {
  await core.setClientInfo(clientInfo()).catch((failure) => logger.error('[auth] Failed to update the SDK client info:', failure));
}

function openMainWindow(desktop: DesktopShell, { apiBaseUrl, agentApiBaseUrl, storageScopeId }: ServerRuntimeConfig) {
  return desktop.openWindow({
    path: '/',
    bridgeScript: readFileSync(join(buildDirectory, 'bridge.js'), 'utf8'),
    scriptArguments: [
      encodeZeluPreloadState({
        app: { name: 'Zelu', platform: platform(), version: appVersion(), edition: APP_EDITION, buildInfo: BUILD_INFO },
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
