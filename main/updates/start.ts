import { join } from 'node:path';
import { platform } from '../../platform/desktop/system.ts';
import { UpdateFacility } from '../../platform/updates/facility.ts';
import { PUBLIC_KEY_FILE } from '../../platform/updates/signed-release.mjs';
import { captureMainEvent, captureMainException } from '../analytics/analytics.ts';
import type { Application } from '../application.ts';
import { claimEnding, releaseEnding } from '../diagnostics/ending.ts';
import { relaunchArgs } from '../diagnostics/relaunch.ts';
import { APP_EDITION, appVersion, buildDirectory, isPackaged } from '../shell/identity.ts';
import { expectedVersion, INACTIVE_SWITCH, installedSwitch, shouldLaunchInactive, updateFeedUrl } from '../shell/launch-settings.ts';
import { installAtEnd, installFailure, startAnewAfterEnd } from '../shell/launcher.ts';
import { AutoUpdateController } from './controller.ts';
import { menuStateFromOperation } from './menu-state.ts';
import { defaultUpdaterCacheDirectory, runAutoUpdatePreflight } from './preflight.ts';

/** Keeps Zelu current, and lets pages see to it. */
export function startUpdates(application: Application): AutoUpdateController {
  const { desktop, requests, lifecycle, listening, operationGate, updateRestart, fetchWithSystemProxy, main } = application;
  const updater = new UpdateFacility({
    currentVersion: appVersion(),
    publicKeyFile: join(buildDirectory, PUBLIC_KEY_FILE),
    cacheDirectory: defaultUpdaterCacheDirectory(),
    fetch: fetchWithSystemProxy,
    installAtEnd,
    async restart(version) {
      if (!claimEnding()) throw new Error('Zelu is ending already.');
      try {
        await startAnewAfterEnd([...relaunchArgs(), installedSwitch(version), ...(updateRestart.isUnnoticed ? [INACTIVE_SWITCH] : [])]);
      } catch (failure) {
        releaseEnding();
        throw failure;
      }
      void lifecycle.quitNow();
    },
  });
  lifecycle.onQuit(() => updater.dispose());

  const controller = new AutoUpdateController({
    updater,
    platform: platform(),
    isPackaged: isPackaged && APP_EDITION === 'production',
    currentVersion: appVersion(),
    expectedVersion: expectedVersion(),
    installFailure: installFailure(),
    startsUnnoticed: shouldLaunchInactive(),
    operationGate,
    restartForUpdate: updateRestart,
    canRestartAutomatically: () => listening?.supervisor.canRestartForUpdate() ?? false,
    mayDiscardEdits: (mayAsk) => (mayAsk ? lifecycle.mayQuit() : lifecycle.mayQuitUnasked()),
    updateFeedUrl: updateFeedUrl(),
    // Whoever quits during a download has given it up, and needs no word of that.
    showMessage: async (message) => (lifecycle.isQuitting ? message.buttons.length - 1 : desktop.showMessage(message)),
    runPreflight: runAutoUpdatePreflight,
    logger: console,
    captureEvent: captureMainEvent,
    captureException: captureMainException,
  });
  requests.handle('updates.check', () => void controller.checkForUpdates('settings'));
  requests.handle('updates.download', () => void controller.downloadAvailableUpdate());
  requests.handle('updates.install', () => controller.installDownloadedUpdate());
  requests.handle('updates.getState', () => menuStateFromOperation(operationGate.getState()));
  let told = menuStateFromOperation(operationGate.getState());
  lifecycle.onQuit(
    operationGate.subscribe((operation) => {
      const state = menuStateFromOperation(operation);
      if (state !== told) desktop.broadcast('updates.onStateChanged', state);
      told = state;
    }),
  );
  const stopFollowing = listening?.supervisor.onListeningIdle(() => controller.installMandatoryUpdateIfIdle());
  if (stopFollowing) lifecycle.onQuit(stopFollowing);
  main.onceShown(() => controller.startAutomaticChecks());
  return controller;
}
