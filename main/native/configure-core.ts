import type { Disposer } from '../../common/concurrency/disposers.ts';
import { createLogger } from '../../common/logger.ts';
import { ApplicationState, type CoreProxy, SetEnvironmentError } from '../../common/services/core.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { currentAppLanguage, desktopSdkClientInfo } from '../shell/client-info.ts';
import type { ServerRuntimeConfig } from '../shell/server-config.ts';

/** What the main process tells the core service: the servers, this installation, and whether the computer sleeps. */

const logger = createLogger('main');

/** Answers whether the core service has accepted servers and client. Without that, nobody can sign in. */
export async function configureCore(core: CoreProxy, config: ServerRuntimeConfig, deviceId: string): Promise<boolean> {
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
    await core.setClientInfo(desktopSdkClientInfo(deviceId, currentAppLanguage()));
  } catch (failure) {
    logger.error('[auth] Failed to configure the SDK runtime:', failure);
    return false;
  }
  logger.info(`The core service uses ${config.apiBaseUrl} and ${config.agentApiBaseUrl}`);
  return true;
}

/** Tells the core service of a new language. */
export async function updateClientInfo(core: CoreProxy, deviceId: string): Promise<void> {
  await core
    .setClientInfo(desktopSdkClientInfo(deviceId, currentAppLanguage()))
    .catch((failure) => logger.warn('[auth] Failed to update the SDK client info:', failure));
}

/** Tells the core service when the computer goes to sleep and wakes up. */
export function registerSdkApplicationState(core: CoreProxy, desktop: Pick<Desktop, 'onSuspend' | 'onResume'>): Disposer {
  const tell = (state: number) => () =>
    void core
      .setApplicationState({ state })
      .catch((failure) => logger.warn('[native-backend] Failed to update application state', failure));
  const disposers = [
    desktop.onSuspend(tell(ApplicationState.APPLICATION_STATE_BACKGROUND)),
    desktop.onResume(tell(ApplicationState.APPLICATION_STATE_FOREGROUND)),
  ];
  return () => {
    for (const dispose of disposers) dispose();
  };
}
