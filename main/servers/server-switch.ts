import { isCaptureBusy } from '../../common/capture.ts';
import { isEqual } from '../../common/equal.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { ReleaseActionResult } from '../../common/release.ts';
import { type Environment, environment as launchEnvironment } from '../../platform/environment.mjs';
import { captureMainException } from '../analytics/analytics.ts';
import type { Application } from '../application.ts';
import { safeRelaunchApplication } from '../diagnostics/relaunch.ts';
import {
  normalizeServerOverride,
  resolveServerRuntimeConfig,
  type ServerEnvironment,
  type ServerOverride,
  type ServerRuntimeConfig,
} from '../shell/server-config.ts';
import { failed, failedWith } from './results.ts';

type SwitchHost = Pick<Application, 'config' | 'preferences' | 'operationGate' | 'auth' | 'listening' | 'lifecycle' | 'desktop'>;

interface SwitchOptions {
  readonly env?: Environment;
  readonly relaunch?: (reason: string) => Promise<boolean>;
}

/**
 * Has Zelu use other servers, or the usual ones again: the user agrees, is signed out, and Zelu starts anew.
 * From the question on, nothing else may begin that a restart would cut off.
 */
export async function requestServerOverride(
  host: SwitchHost,
  wanted: ServerOverride,
  tellAll: () => void,
  { env = launchEnvironment, relaunch = safeRelaunchApplication }: SwitchOptions = {},
): Promise<ReleaseActionResult> {
  const { config, preferences, operationGate } = host;
  const saved = preferences.serverOverride;
  if (config.environmentOverrideActive) {
    if (wanted !== null) return failed('Server selection is controlled by the launch environment.');
    if (saved !== null) {
      await preferences.setServerOverride(null);
      tellAll();
    }
    return { status: 'ok' };
  }

  let override: ServerOverride;
  let target: ServerRuntimeConfig;
  try {
    override = normalizeServerOverride(wanted);
    target = resolveServerRuntimeConfig(override, { ZELU_BUILT_IN_SERVERS: env.ZELU_BUILT_IN_SERVERS });
  } catch (failure) {
    return failedWith(failure);
  }
  if (isEqual(override, saved)) return { status: 'ok' };
  const blocker = serverSwitchBlocker(host);
  if (blocker) return blocker;

  const environment = serverEnvironmentForOverride(override);
  const lease = operationGate.acquire({ phase: 'switching-server', target: environment });
  if (!lease) return { status: 'busy' };
  let isRestarting = false;
  try {
    if (!(await confirmServerSwitch(host, target, environment))) return { status: 'ok' };
    // The pages end with this process, and with them what the user has typed and not saved.
    if (!(await host.lifecycle.mayQuit())) return { status: 'ok' };
    const blocker = serverSwitchBlocker(host);
    if (blocker) return blocker;
    await preferences.setServerOverride(override);
    await host.auth.logout().catch((failure) => captureMainException(failure, { error_origin: 'server-switch', action: 'logout' }));
    tellAll();
    isRestarting = await relaunch('server-environment-changed');
    return isRestarting ? { status: 'restart-required' } : failed(i18n.t('settings.diagnostics.server.manualRestart'));
  } catch (failure) {
    return failedWith(failure);
  } finally {
    if (!isRestarting) lease.release();
  }
}

/** What a switch would cut off. */
function serverSwitchBlocker({ auth, listening }: Pick<SwitchHost, 'auth' | 'listening'>): ReleaseActionResult | undefined {
  if (auth.isInteractiveLoginActive()) return { status: 'login-in-progress' };
  if (!listening) return undefined;
  const { supervisor, coordinator } = listening;
  if (supervisor.isDictationActive()) return { status: 'dictation-active' };
  const isListening =
    isCaptureBusy(supervisor.getCaptureStatus().phase) || coordinator.isRemoteSessionActive() || coordinator.isRecoveringLocalSession();
  return isListening ? { status: 'capture-active' } : undefined;
}

const serverEnvironmentForOverride = (override: ServerOverride): ServerEnvironment =>
  override === null ? 'production' : override === 'beta' ? 'beta' : 'custom';

const environmentLabel = (environment: ServerEnvironment): string =>
  environment === 'custom' ? i18n.t('settings.diagnostics.server.custom') : { production: 'Production', beta: 'Beta' }[environment];

async function confirmServerSwitch(
  { desktop, config }: Pick<SwitchHost, 'desktop' | 'config'>,
  target: ServerRuntimeConfig,
  targetEnvironment: ServerEnvironment,
): Promise<boolean> {
  const { t } = i18n;
  const button = await desktop.showMessage({
    type: 'warning',
    title: t('settings.diagnostics.server.confirm.title'),
    detail: t('settings.diagnostics.server.confirm.detail', {
      currentEnvironment: environmentLabel(config.environment),
      currentApiUrl: config.apiBaseUrl,
      currentAgentUrl: config.agentApiBaseUrl,
      targetEnvironment: environmentLabel(targetEnvironment),
      targetApiUrl: target.apiBaseUrl,
      targetAgentUrl: target.agentApiBaseUrl,
    }),
    buttons: [t('settings.diagnostics.server.confirm.continue'), t('common.cancel')],
    defaultButton: 1,
  });
  return button === 0;
}
