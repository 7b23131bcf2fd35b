import { i18n } from '../../../common/i18n/i18n.ts';
import type { SdkLogLevel } from '../../../common/preferences.ts';
import { dateFormatter } from '../../ui/dates.ts';

/** What the section "Diagnostics" knows, and how it words that. */

export type TokenStatus = 'available' | 'missing' | 'unavailable' | 'unknown';
export type CheckStatus = 'idle' | 'checking' | 'success' | 'warning' | 'error' | 'skipped';
export type ServerSource = 'default' | 'environment' | 'user-override';

export interface DiagnosticsCheck {
  readonly id: string;
  readonly label: string;
  readonly status: CheckStatus;
  readonly detail: string;
  /** Null while it hasn't run. */
  readonly durationMs: number | null;
  /** In ISO 8601; null until there is an outcome. */
  readonly checkedAt: string | null;
}

export interface RuntimeFacts {
  readonly appName: string;
  readonly appPackaged: boolean;
  readonly platform: string;
  readonly arch: string;
  readonly osVersion: string;
  readonly shellVersion: string;
  readonly browserEngineVersion: string;
  readonly scriptRuntimeVersion: string;
}

export interface ListeningFacts {
  readonly statePhase: string;
  readonly stateControl: string;
  readonly statusPhase: string;
  readonly activeChatId: string | number | null;
  readonly error: string | null;
}

export interface DiagnosticsData {
  readonly sdkLogLevel: SdkLogLevel;
  readonly accessTokenStatus: TokenStatus;
  readonly apiBaseUrl: string;
  readonly listening: ListeningFacts | null;
  readonly networkChecks: readonly DiagnosticsCheck[];
  readonly runtime: RuntimeFacts | null;
  readonly serverConfigured: boolean;
}

export const emptyDiagnosticsData = (): DiagnosticsData => ({
  sdkLogLevel: 'info',
  accessTokenStatus: 'unknown',
  apiBaseUrl: '',
  listening: null,
  networkChecks: [],
  runtime: null,
  serverConfigured: false,
});

/** Data may come from a main process of another version. */
export function normalizeDiagnosticsData(data: DiagnosticsData | null | undefined): DiagnosticsData {
  if (!data) return emptyDiagnosticsData();
  return Array.isArray(data.networkChecks) ? data : { ...data, networkChecks: [] };
}

// Labels

export function serverEnvironmentLabel(environment: string): string {
  if (environment === 'beta') return 'Beta';
  return environment === 'production' ? 'Production' : i18n.t('settings.diagnostics.server.custom');
}

export const serverSourceLabel = (source: ServerSource): string => i18n.t(`settings.diagnostics.server.source.${source}`);
export const tokenStatusLabel = (status: TokenStatus): string => i18n.t(`settings.diagnostics.token.${status}`);
export const checkStatusLabel = (status: CheckStatus): string => i18n.t(`settings.diagnostics.checkStatus.${status}`);

export function checkStatusTone(status: CheckStatus): 'success' | 'warning' | 'danger' | 'neutral' {
  if (status === 'success') return 'success';
  if (status === 'checking' || status === 'warning') return 'warning';
  return status === 'error' ? 'danger' : 'neutral';
}

// Values

export function formatDiagnosticValue(value: string | number | null): string {
  if (value === null || value === '') return i18n.t('settings.value.notSet');
  return typeof value === 'number' ? new Intl.NumberFormat(i18n.language).format(value) : value;
}

const MASKED_API_VALUE = '•'.repeat(12);

export function apiBaseUrlValue({ serverConfigured, apiBaseUrl }: DiagnosticsData, apiRevealed: boolean): string {
  if (!serverConfigured) return i18n.t('settings.diagnostics.server.notConfigured');
  return apiRevealed ? apiBaseUrl : MASKED_API_VALUE;
}

export const formatDuration = (durationMs: number): string => i18n.t('settings.diagnostics.durationMs', { value: Math.round(durationMs) });

export function formatTime(value: string): string {
  const time = new Date(value);
  if (Number.isNaN(time.getTime())) return value;
  return dateFormatter(i18n.language, { hour: '2-digit', minute: '2-digit', second: '2-digit' }).format(time);
}

/** What a check has found, how long it took, and when that was. */
export function checkSubtitle({ detail, durationMs, checkedAt }: Pick<DiagnosticsCheck, 'detail' | 'durationMs' | 'checkedAt'>): string {
  const parts = [detail, durationMs === null ? '' : formatDuration(durationMs), checkedAt === null ? '' : formatTime(checkedAt)];
  return parts.filter(Boolean).join(' · ') || i18n.t('settings.diagnostics.check.notRun');
}
