import { failure } from '../../common/bridge-result.ts';
import { describeError } from '../../common/describe-error.ts';
import type { EnvironmentInfo } from '../../common/diagnostics.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { architecture, platform, systemVersion } from '../../platform/desktop/system.ts';
import { describeWriteFailure } from '../../platform/write-failure.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { APP_DISPLAY_NAME, appVersion, isPackaged } from '../shell/identity.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import { exportDiagnosticLogs } from './export.ts';
import { writeMainLog } from './logs.ts';
import { safeRelaunchApplication } from './relaunch.ts';

/** What pages can do when something has gone wrong. */
export function registerDiagnosticsIpc(
  requests: RequestRegistry,
  desktop: Desktop,
  auth: Pick<AuthManager, 'getState'>,
  logsDirectory: string,
): void {
  requests.handle('diagnostics.exportLogs', async (_, { window }) => {
    try {
      return await exportDiagnosticLogs({ desktop, logsDirectory, window, userProfile: () => auth.getState().userinfo });
    } catch (error) {
      writeMainLog('error', 'diagnostic log export failed', { error: describeError(error) });
      return failure('export-failed', describeWriteFailure(error, i18n.t('desktop.writeFailure.other')));
    }
  });
  requests.handle('diagnostics.getEnvironmentInfo', () => createEnvironmentInfo(desktop));
  requests.handle('diagnostics.relaunch', () => safeRelaunchApplication('renderer-requested-relaunch'));
  requests.handle('diagnostics.openDevTools', (_, { window }) => window.openDevTools());
}

async function createEnvironmentInfo(desktop: Pick<Desktop, 'versions'>): Promise<EnvironmentInfo> {
  const { chromium = '', node = '' } = await desktop.versions();
  return {
    app: { name: APP_DISPLAY_NAME, version: appVersion(), packaged: isPackaged },
    system: { platform: platform(), arch: architecture(), osVersion: systemVersion() },
    // The shell is a part of Zelu itself.
    runtime: { shell: appVersion(), browserEngine: chromium, scriptRuntime: node },
  };
}
