import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { setupI18n } from '../common/i18n/i18n.ts';
import { normalizeUiLanguage } from '../common/i18n/languages.ts';
import { createLogger } from '../common/logger.ts';
import { encodeZeluPreloadState } from '../common/preload-state.ts';
import type { DesktopWindow } from '../platform/desktop/api.ts';
import { systemLocale } from '../platform/desktop/locale.ts';
import type { DesktopShell } from '../platform/desktop/shell.ts';
import { environment } from '../platform/environment.mjs';
import { removeTemporaryFiles } from '../platform/owner-only-file.ts';
import { flushDesktopRuntimeAnalyticsForExit } from './analytics/runtime-sampler.ts';
import type { Application, OpenedApplication } from './application.ts';
import { PageRequests } from './bridge/requests.ts';
import { startFeatures } from './features.ts';
import { registerI18nIpc } from './i18n/requests.ts';
import { configureCore } from './native/configure-core.ts';
import { startNativeRuntime } from './native/start.ts';
import { FloatingWindow } from './pill/window.ts';
import { registerAppearanceIpc } from './shell/appearance.ts';
import { createDesktopClientInfoProvider } from './shell/client-info.ts';
import { pageHeaders } from './shell/content-security-policy.ts';
import { getOrCreateDeviceId } from './shell/device-id.ts';
import { windowIconPath } from './shell/icons.ts';
import { buildDirectory } from './shell/identity.ts';
import { updateFeedUrl } from './shell/launch-settings.ts';
import { ENDING_SIGNALS, endInOrder, onReload, serversReady } from './shell/launcher.ts';
import { Lifecycle } from './shell/lifecycle.ts';
import { firstEntrySize, MainWindow } from './shell/main-window.ts';
import { installOsDeepLinks } from './shell/os-links.ts';
import { createPageStartState } from './shell/page-start-state.ts';
import { PreferenceStore, registerPreferencesIpc } from './shell/preference-store.ts';
import { prepareQuitQuestion } from './shell/quit-question.ts';
import { resolveServerRuntimeConfig } from './shell/server-config.ts';
import { markStartupPhase } from './shell/startup-timing.ts';
import { registerStorageCopies, StorageCopies } from './shell/storage-copies.ts';
import { UpdateRestart } from './shell/update-restart.ts';
import { mayRestoreSession } from './shell/user-data.ts';
import { MainWindowPlacement } from './shell/window-placement.ts';
import { registerAccountDeletion } from './sign-in/account-deletion.ts';
import { AuthManager } from './sign-in/manager.ts';
import { registerAuthIpc, revalidateAuthOnWindowFocus } from './sign-in/requests.ts';
import { allowsLoginStart, ReleaseOperationGate } from './updates/operation-gate.ts';

/**
 * Zelu's main process: first the main window, then the native runtime and the sign-in, then everything in `features.ts`.
 * `entry.ts` has begun to start Chromium by then.
 * Whatever starts tells `lifecycle` how to release it. Quitting runs through those in the same order: `onQuit` while
 * the windows are still there, `onFlush` for what must be waited for, `onWindowsClosed` for what pages may add to until
 * then, `onEnd` just before the end.
 */

const logger = createLogger('main');

/** A page that has shown nothing by then has failed, or the computer is very busy. */
const PAINT_PATIENCE_MS = 2000;
/** How long quitting may take once the launcher has ended. */
const ORPHAN_PATIENCE_MS = 15_000;

export async function start(desktop: DesktopShell, userDataDirectory: string): Promise<void> {
  const application = await openApplication(desktop, userDataDirectory);
  const { main, requests } = application;
  // Starting the services keeps this process busy, which the page needs to come up.
  const services = painted(main.window).then(() => startServices(application));
  requests.handle('window.whenReady', () => services);
  try {
    await services;
    markStartupPhase('main services ready');
  } catch (failure) {
    logger.error('Zelu has started only in part:', failure);
    main.quitsWhenClosed = true;
  }
  for (const channel of requests.endStartUp()) logger.error(`Nothing answers "${channel}", although pages are offered it`);
}

/** Resolves when a window shows its first page, or should have done so by then. */
async function painted(window: DesktopWindow): Promise<void> {
  const isPainted = new Promise<void>((resolve) => window.once('first-paint', resolve));
  await Promise.race([isPainted, sleep(PAINT_PATIENCE_MS, undefined, { ref: false })]);
}

/** Brings up the main window. What fails here ends the launch, and no window is left. */
async function openApplication(
  desktop: DesktopShell,
  userDataDirectory: string,
): Promise<OpenedApplication & { readonly requests: PageRequests }> {
  removeTemporaryFiles(userDataDirectory);
  const preferences = await PreferenceStore.load(userDataDirectory);
  const config = resolveServerRuntimeConfig(preferences.serverOverride);
  updateFeedUrl();

  setupI18n([], { language: normalizeUiLanguage(systemLocale()) });
  desktop.setPageHeaders(pageHeaders(config));
  desktop.apiServer = config.apiBaseUrl;
  const lifecycle = new Lifecycle({
    mayQuit: (mayAsk) => mayQuit(mayAsk),
    closeWindows: () => desktop.close(),
    exit: () => process.exit(),
  });
  // The first of all handlers, so that its report tells of a Zelu that still runs.
  lifecycle.onQuit(flushDesktopRuntimeAnalyticsForExit);
  followLauncher(desktop, lifecycle);

  const requests = new PageRequests(desktop);
  registerPreferencesIpc(requests, desktop, preferences);
  const storageCopies = new StorageCopies(userDataDirectory, config.storageScopeId);
  registerStorageCopies(requests, lifecycle, storageCopies);
  await registerAppearanceIpc(requests, desktop, userDataDirectory);
  const followLanguage = registerI18nIpc(requests);

  const deviceId = getOrCreateDeviceId(userDataDirectory);
  await desktop.whenReady;
  markStartupPhase('desktop ready');
  const placement = await MainWindowPlacement.load(desktop, userDataDirectory);
  // Starting anew runs no other step of quitting.
  process.once('exit', () => placement.save());
  const bridgeScript = readFileSync(join(buildDirectory, 'bridge.js'), 'utf8');
  const startState = () => createPageStartState(config, deviceId, desktop.themeSource);
  const pageAt = (path: string) => ({ path, bridgeScript, scriptArguments: [encodeZeluPreloadState(startState())] });
  const main = new MainWindow({
    desktop,
    lifecycle,
    preferences,
    placement,
    bridgeScript,
    startState: startState(),
    entrySize: firstEntrySize(mayRestoreSession(userDataDirectory, config.storageScopeId), preferences.get()),
  });
  const mayQuit = prepareQuitQuestion(requests, main);
  const links = installOsDeepLinks(requests, main);
  // This link is taken before that of any second start, since the newest link counts. The page fetches it when it can follow links.
  links.handleArgv(process.argv);
  desktop.onSecondStart((words) => {
    main.focus();
    links.handleArgv(words);
  });
  desktop.onQuitRequested(() => void lifecycle.quit());
  // A development setting opens one more page, such as "/?floating=1".
  const { ZELU_DEV_PAGE: path } = environment;
  if (path) desktop.openWindow(pageAt(path));
  const openLink = links.handleUrl;
  return {
    userDataDirectory,
    preferences,
    config,
    deviceId,
    desktop,
    lifecycle,
    requests,
    main,
    storageCopies,
    followLanguage,
    pageAt,
    openLink,
  };
}

/** Brings up the native runtime and the sign-in, on which all features stand, and then the features. */
async function startServices(opened: OpenedApplication): Promise<void> {
  const { userDataDirectory, preferences, config, desktop, lifecycle, requests, deviceId, main, storageCopies } = opened;
  await serversReady(config.environment);
  const { runtime, client, fetchWithSystemProxy } = startNativeRuntime({
    userDataDirectory,
    config,
    logLevel: preferences.get().sdkLogLevel,
  });
  lifecycle.onEnd(() => runtime.shutdown());
  const isConnected = await configureCore(client.core, config, deviceId);
  const auth = new AuthManager({
    userDataDirectory,
    config,
    auth: isConnected ? client.auth : undefined,
    fetch: fetchWithSystemProxy,
    clientInfo: createDesktopClientInfoProvider(deviceId),
    openPage: (url) => desktop.openExternal(url),
    onAccountDeleted() {
      desktop.forgetPages();
      void storageCopies.forgetAccount();
    },
  });
  const operationGate = new ReleaseOperationGate();
  registerAuthIpc(requests, desktop, auth, () => allowsLoginStart(operationGate.getState()));
  registerAccountDeletion(requests, auth, () => desktop.forgetPages());
  revalidateAuthOnWindowFocus(auth, main.window);
  lifecycle.onQuit(() => {
    auth.cancelGoogleLogin();
    auth.cancelAppleLogin();
  });
  const pill = new FloatingWindow({ desktop, pageAt: opened.pageAt, icon: windowIconPath() });
  const updateRestart = new UpdateRestart(() => application);
  const services = { runtime, client, isConnected, fetchWithSystemProxy, auth, pill };
  const application: Application = { ...opened, ...services, operationGate, updateRestart };
  const isComplete = await startFeatures(application, logger);
  if (!isComplete) main.quitsWhenClosed = true;
}

/** A signal, as from a terminal that is closed, quits in order and without asking, and so does the end of the launcher. */
function followLauncher(desktop: DesktopShell, lifecycle: Lifecycle): void {
  endInOrder();
  for (const signal of ENDING_SIGNALS) process.on(signal, () => void lifecycle.quitNow());
  // Without the launcher, nothing else would end this process if it hangs.
  const quitAlone = () => {
    setTimeout(() => process.exit(1), ORPHAN_PATIENCE_MS).unref();
    void lifecycle.quitNow();
  };
  process.on('disconnect', quitAlone);
  process.on('SIGTERM', () => process.connected && process.send?.({ type: 'quitting' }));
  // The launcher may have ended before this listener was there.
  if (process.connected === false) quitAlone();
  onReload(() => {
    for (const window of desktop.windows) window.reload();
  });
}
