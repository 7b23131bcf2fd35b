import { i18n } from '../../../common/i18n/i18n.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { withTimeLimit } from '../../../common/time.ts';
import { connectorSdk } from '../../connectors/connectors.ts';
import { describeRequestFailure } from '../../server/describe-failure.ts';
import type { DiagnosticsCheck } from './diagnostics-values.ts';

/** The requests that the settings need, each tried by itself. */

const NETWORK_CHECK_TIMEOUT_MS = 10_000;

export interface DiagnosticsProbe {
  readonly id: string;
  readonly label: string;
  /** Fails with what the user is to read. */
  run(): Promise<unknown>;
}

const limited = (request: Promise<unknown>) =>
  withTimeLimit(request, NETWORK_CHECK_TIMEOUT_MS, () => new Error(i18n.t('settings.diagnostics.check.timedOut')));

async function readAccessToken(): Promise<void> {
  const token = await limited(Promise.resolve(window.zelu?.auth?.getAccessToken()));
  if (!token) throw new Error(i18n.t('settings.diagnostics.token.missing'));
}

export function createSettingsDiagnosticsProbes(): DiagnosticsProbe[] {
  const options = { timeoutMs: NETWORK_CHECK_TIMEOUT_MS };
  return [
    { id: 'auth.accessToken', label: i18n.t('settings.diagnostics.check.accessToken'), run: readAccessToken },
    { id: 'user.info', label: i18n.t('settings.diagnostics.check.userInfo'), run: () => zeluServerSdk.user.info(options) },
    { id: 'settings.tone', label: i18n.t('settings.diagnostics.check.tone'), run: () => zeluServerSdk.settings.tone(options) },
    { id: 'user.devices', label: i18n.t('settings.diagnostics.check.devices'), run: () => zeluServerSdk.user.devices(options) },
    { id: 'connectors.list', label: i18n.t('settings.diagnostics.check.connectors'), run: () => limited(connectorSdk.refresh()) },
  ];
}

type CheckOutcome = Pick<DiagnosticsCheck, 'status' | 'detail'> & Partial<Pick<DiagnosticsCheck, 'durationMs'>>;

export function createDiagnosticsCheck({ id, label }: Pick<DiagnosticsProbe, 'id' | 'label'>, outcome: CheckOutcome): DiagnosticsCheck {
  const isOver = outcome.status !== 'idle' && outcome.status !== 'checking';
  return { id, label, durationMs: null, checkedAt: isOver ? new Date().toISOString() : null, ...outcome };
}

export async function runSettingsDiagnosticsProbe(probe: DiagnosticsProbe): Promise<DiagnosticsCheck> {
  const start = performance.now();
  const end = (status: 'success' | 'error', detail: string) =>
    createDiagnosticsCheck(probe, { status, detail, durationMs: performance.now() - start });
  try {
    await probe.run();
    return end('success', i18n.t('settings.diagnostics.check.ok'));
  } catch (failure) {
    return end('error', describeProbeFailure(failure));
  }
}

function describeProbeFailure(failure: unknown): string {
  if (failure instanceof DOMException && failure.name === 'TimeoutError') return i18n.t('settings.diagnostics.check.timedOut');
  return describeRequestFailure(failure) || i18n.t('common.unknownError');
}
