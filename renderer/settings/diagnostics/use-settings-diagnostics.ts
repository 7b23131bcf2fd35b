import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { holdsCapture } from '../../../common/capture.ts';
import { Generation } from '../../../common/concurrency/generation.ts';
import { describeError } from '../../../common/describe-error.ts';
import type { EnvironmentInfo } from '../../../common/diagnostics.ts';
import type { ListeningStateDiagnostics } from '../../../common/listening.ts';
import type { SdkLogLevel } from '../../../common/preferences.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { DiagnosticsControls } from '../controls.ts';
import { createDiagnosticsCheck, createSettingsDiagnosticsProbes, runSettingsDiagnosticsProbe } from './diagnostics-probes.ts';
import type { DiagnosticsCheck, DiagnosticsData, ListeningFacts, RuntimeFacts, TokenStatus } from './diagnostics-values.ts';
import { useDiagnosticLogExport } from './use-diagnostic-log-export.ts';

const environmentInfoToSettingsRuntime = ({ app, system, runtime }: EnvironmentInfo): RuntimeFacts => ({
  appName: app.name,
  appPackaged: app.packaged,
  ...system,
  shellVersion: runtime.shell,
  browserEngineVersion: runtime.browserEngine,
  scriptRuntimeVersion: runtime.scriptRuntime,
});

export function listeningDiagnosticsFromSnapshot({ state, captureStatus }: ListeningStateDiagnostics): ListeningFacts {
  return {
    statePhase: state.phase,
    stateControl: state.controlKind,
    statusPhase: captureStatus.phase,
    activeChatId: state.session?.chat_id ?? (holdsCapture(captureStatus) ? captureStatus.chatId : null),
    error: captureStatus.phase === 'error' ? captureStatus.error : null,
  };
}

interface Snapshot {
  readonly runtime: RuntimeFacts | null;
  readonly accessTokenStatus: TokenStatus;
  readonly listening: ListeningFacts | null;
  readonly sdkLogLevel: SdkLogLevel;
}

const UNKNOWN: Snapshot = { runtime: null, accessTokenStatus: 'unknown', listening: null, sdkLogLevel: 'info' };

/** What the main process says of itself. What it can't say keeps nothing else from being shown. */
async function readSnapshot(): Promise<Snapshot> {
  const { auth, diagnostics, listening, preferences } = window.zelu ?? {};
  const [environment, token, state, preference] = await Promise.allSettled([
    diagnostics?.getEnvironmentInfo(),
    auth?.getAccessToken(),
    listening?.getStateDiagnostics(),
    preferences?.get(),
  ]);
  const answerOf = <T>(result: PromiseSettledResult<T>) => (result.status === 'fulfilled' ? result.value : undefined);
  const [info, facts] = [answerOf(environment), answerOf(state)];
  return {
    runtime: info ? environmentInfoToSettingsRuntime(info) : null,
    accessTokenStatus: auth ? tokenStatus(token) : 'unavailable',
    listening: facts ? listeningDiagnosticsFromSnapshot(facts) : null,
    sdkLogLevel: answerOf(preference)?.sdkLogLevel ?? 'info',
  };
}

function tokenStatus(token: PromiseSettledResult<unknown>): TokenStatus {
  if (token.status === 'rejected') return 'unknown';
  return token.value ? 'available' : 'missing';
}

export interface SettingsDiagnosticsOptions {
  /** Somebody is signed in, and there is a server. */
  readonly enabled: boolean;
  readonly releaseApiBaseUrl: string | undefined;
}

/** What the diagnostics show and do. */
export function useSettingsDiagnostics({ enabled, releaseApiBaseUrl }: SettingsDiagnosticsOptions) {
  const { exporting, exportLogs } = useDiagnosticLogExport();
  const { snapshot, refreshSnapshot, ...logLevel } = useSnapshot();
  const { apiBaseUrl = '', agentApiBaseUrl = apiBaseUrl } = window.zelu?.config ?? {};
  const serverConfigured = apiBaseUrl.trim() !== '' && agentApiBaseUrl.trim() !== '';
  const checks = useNetworkChecks({ enabled, serverConfigured, onEnd: refreshSnapshot });
  const data: DiagnosticsData = {
    ...snapshot,
    apiBaseUrl: releaseApiBaseUrl ?? apiBaseUrl,
    serverConfigured,
    networkChecks: checks.networkChecks,
  };
  const controls: DiagnosticsControls = {
    ...logLevel,
    sdkLogLevel: snapshot.sdkLogLevel,
    runningNetworkDiagnostics: checks.isRunning,
    onRunNetworkDiagnostics: checks.run,
    onExportDiagnostics: exportLogs,
  };
  return { data, controls, exporting, exportLogs, refreshSnapshot };
}

function useSnapshot() {
  const { t } = useTranslation();
  const [snapshot, setSnapshot] = useState(UNKNOWN);
  const [sdkLogLevelSaving, setSaving] = useState(false);
  const reads = useRef(new Generation());

  const refreshSnapshot = useCallback(async () => {
    const isLatest = reads.current.next();
    const read = await readSnapshot();
    if (isLatest()) setSnapshot(read);
  }, []);
  useEffect(() => {
    void refreshSnapshot();
    const { current } = reads;
    return () => void current.next();
  }, [refreshSnapshot]);

  const onSetSdkLogLevel = async (level: SdkLogLevel) => {
    const update = window.zelu?.preferences?.update;
    if (!update) return;
    const show = (sdkLogLevel: SdkLogLevel) => setSnapshot((shown) => ({ ...shown, sdkLogLevel }));
    const before = snapshot.sdkLogLevel;
    show(level);
    setSaving(true);
    try {
      show((await update({ sdkLogLevel: level })).sdkLogLevel);
    } catch (failure) {
      show(before);
      notify.error(t('settings.system.preferences.updateFailed'), { description: describeError(failure, '') });
    }
    setSaving(false);
  };
  return { snapshot, refreshSnapshot, sdkLogLevelSaving, onSetSdkLogLevel };
}

interface NetworkCheckOptions {
  readonly enabled: boolean;
  readonly serverConfigured: boolean;
  readonly onEnd: () => Promise<void>;
}

function useNetworkChecks({ enabled, serverConfigured, onEnd }: NetworkCheckOptions) {
  const { t } = useTranslation();
  const [checked, setChecked] = useState<readonly DiagnosticsCheck[]>();
  const [isRunning, setRunning] = useState(false);
  // Their labels follow the language.
  const [probes, idle] = useMemo(() => {
    const probes = createSettingsDiagnosticsProbes();
    const detail = t('settings.diagnostics.check.notRun');
    return [probes, probes.map((probe) => createDiagnosticsCheck(probe, { status: 'idle', detail }))] as const;
  }, [t]);
  const setAll = (status: DiagnosticsCheck['status'], detail: string) =>
    setChecked(probes.map((probe) => createDiagnosticsCheck(probe, { status, detail })));

  const run = async () => {
    if (!serverConfigured) setAll('skipped', t('settings.diagnostics.server.notConfigured'));
    else if (!enabled) setAll('skipped', t('settings.diagnostics.server.signInRequired'));
    else {
      setRunning(true);
      setAll('checking', t('settings.diagnostics.check.running'));
      setChecked(await Promise.all(probes.map(runSettingsDiagnosticsProbe)));
      setRunning(false);
    }
    await onEnd();
  };
  return { isRunning, run, networkChecks: checked ?? idle };
}
