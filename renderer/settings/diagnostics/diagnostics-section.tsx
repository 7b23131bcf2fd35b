import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { BuildInfo } from '../../../common/preload-state.ts';
import type { ReleaseSnapshot } from '../../../common/release.ts';
import { Button } from '../../ui/controls/button.tsx';
import { SegmentedControl } from '../../ui/controls/segmented-control.tsx';
import type { DiagnosticsControls, SettingsStatus } from '../controls.ts';
import { ControlGroup, ControlRow, ListRow } from '../rows.tsx';
import { useMultiTap } from '../use-multi-tap.ts';
import {
  apiBaseUrlValue,
  checkStatusLabel,
  checkStatusTone,
  checkSubtitle,
  type DiagnosticsCheck,
  type DiagnosticsData,
  type ListeningFacts,
  normalizeDiagnosticsData,
  type RuntimeFacts,
  tokenStatusLabel,
} from './diagnostics-values.ts';
import { type Fact, FactGrid } from './fact-grid.tsx';
import { ServerGroup, SettingsWebViewDiagnostics } from './server-groups.tsx';

const API_REVEAL_TAPS = 10;
const SHORT_COMMIT_LENGTH = 8;
const LOG_LEVELS = ['info', 'debug', 'trace'] as const;

export interface DiagnosticsSectionProps {
  buildInfo: BuildInfo | null | undefined;
  diagnosticsData: DiagnosticsData | undefined;
  status: SettingsStatus;
  diagnostics: DiagnosticsControls;
  release: ReleaseSnapshot | undefined;
}

/** For whoever looks into a fault: what runs here, what it reaches, and its logs. */
export function DiagnosticsSection({ buildInfo, diagnosticsData, status, diagnostics, release }: DiagnosticsSectionProps) {
  const { t } = useTranslation();
  const data = normalizeDiagnosticsData(diagnosticsData);
  const [apiRevealed, setApiRevealed] = useState(false);
  const tapVersion = useMultiTap(API_REVEAL_TAPS, () => setApiRevealed(!apiRevealed));
  return (
    <>
      <ControlGroup title={t('settings.diagnostics.group.software')}>
        <SoftwareFacts buildInfo={buildInfo} runtime={data.runtime} onVersionTap={tapVersion} />
      </ControlGroup>
      <ControlGroup title={t('settings.diagnostics.group.network')}>
        <FactGrid
          facts={[
            { label: t('settings.diagnostics.field.apiBaseUrl'), value: apiBaseUrlValue(data, apiRevealed) },
            { label: t('settings.diagnostics.field.accessToken'), value: tokenStatusLabel(data.accessTokenStatus) },
          ]}
        />
        <NetworkChecks checks={data.networkChecks} diagnostics={diagnostics} />
      </ControlGroup>
      {release && (
        <>
          <ServerGroup release={release} controls={diagnostics} />
          <SettingsWebViewDiagnostics webView={release.webView} controls={diagnostics} />
        </>
      )}
      {data.listening && (
        <ControlGroup title={t('settings.diagnostics.group.listening')}>
          <ListeningState listening={data.listening} />
        </ControlGroup>
      )}
      <ControlGroup title={t('settings.diagnostics.group.logs')}>
        <LogRows
          sdkLogLevel={diagnostics.sdkLogLevel ?? data.sdkLogLevel}
          exporting={status.exportingDiagnostics}
          diagnostics={diagnostics}
        />
      </ControlGroup>
    </>
  );
}

interface SoftwareFactsProps extends Pick<DiagnosticsSectionProps, 'buildInfo'> {
  runtime: RuntimeFacts | null;
  onVersionTap(): void;
}

function SoftwareFacts({ buildInfo, runtime, onVersionTap }: SoftwareFactsProps) {
  const { t } = useTranslation();
  const runtimeFacts = (facts: RuntimeFacts): Fact[] => [
    { label: t('settings.diagnostics.field.appName'), value: facts.appName },
    {
      label: t('settings.diagnostics.field.packageState'),
      value: t(facts.appPackaged ? 'settings.diagnostics.packageState.packaged' : 'settings.diagnostics.packageState.development'),
    },
    { label: t('settings.diagnostics.field.platform'), value: `${facts.platform} ${facts.arch}` },
    { label: t('settings.diagnostics.field.osVersion'), value: facts.osVersion },
    { label: t('settings.diagnostics.field.shellVersion'), value: facts.shellVersion },
    { label: t('settings.diagnostics.field.browserEngineVersion'), value: facts.browserEngineVersion },
    { label: t('settings.diagnostics.field.scriptRuntimeVersion'), value: facts.scriptRuntimeVersion },
  ];
  return (
    <FactGrid
      facts={[
        { label: t('settings.field.appVersion'), value: buildInfo?.version, onClick: onVersionTap },
        { label: t('settings.field.buildCommit'), value: buildInfo?.commitHash.slice(0, SHORT_COMMIT_LENGTH) },
        ...(runtime ? runtimeFacts(runtime) : []),
      ]}
    />
  );
}

function NetworkChecks({ checks, diagnostics }: { checks: readonly DiagnosticsCheck[]; diagnostics: DiagnosticsControls }) {
  const { t } = useTranslation();
  const { runningNetworkDiagnostics: isRunning, onRunNetworkDiagnostics } = diagnostics;
  return (
    <>
      <ControlRow label={t('settings.diagnostics.networkCheck.label')} help={t('settings.diagnostics.networkCheck.help')}>
        <Button variant="primary" size="sm" disabled={isRunning || !onRunNetworkDiagnostics} onClick={onRunNetworkDiagnostics}>
          {t(isRunning ? 'settings.diagnostics.networkCheck.running' : 'settings.diagnostics.networkCheck.button')}
        </Button>
      </ControlRow>
      {checks.map((check) => (
        <ListRow
          key={check.id}
          title={check.label}
          subtitle={checkSubtitle(check)}
          subtitleLines="all"
          pill={checkStatusLabel(check.status)}
          tone={checkStatusTone(check.status)}
        />
      ))}
    </>
  );
}

function ListeningState({ listening }: { listening: ListeningFacts }) {
  const { t } = useTranslation();
  return (
    <FactGrid
      facts={[
        { label: t('settings.diagnostics.field.listeningState'), value: listening.statePhase },
        { label: t('settings.diagnostics.field.listeningControl'), value: listening.stateControl },
        { label: t('settings.diagnostics.field.pipelineState'), value: listening.statusPhase },
        { label: t('settings.diagnostics.field.activeChat'), value: listening.activeChatId },
        { label: t('settings.diagnostics.field.lastError'), value: listening.error },
      ]}
    />
  );
}

interface LogRowsProps extends Pick<DiagnosticsData, 'sdkLogLevel'> {
  exporting: boolean;
  diagnostics: DiagnosticsControls;
}

function LogRows({ sdkLogLevel, exporting, diagnostics }: LogRowsProps) {
  const { t } = useTranslation();
  const { sdkLogLevelSaving = false, onSetSdkLogLevel, onExportDiagnostics } = diagnostics;
  return (
    <>
      <ControlRow label={t('settings.diagnostics.logLevel.label')} help={t('settings.diagnostics.logLevel.help')}>
        <SegmentedControl
          label={t('settings.diagnostics.logLevel.label')}
          options={LOG_LEVELS.map((value) => ({ value, label: t(`settings.diagnostics.logLevel.${value}`) }))}
          value={sdkLogLevel}
          size="sm"
          saving={sdkLogLevelSaving}
          disabled={!onSetSdkLogLevel}
          onChange={(level) => onSetSdkLogLevel?.(level)}
        />
      </ControlRow>
      <ControlRow label={t('settings.system.diagnostics.exportLogs.label')} help={t('settings.system.diagnostics.exportLogs.help')}>
        <Button variant="primary" size="sm" disabled={exporting || !onExportDiagnostics} onClick={onExportDiagnostics}>
          {t(exporting ? 'settings.system.diagnostics.exportLogs.exporting' : 'settings.system.diagnostics.exportLogs.button')}
        </Button>
      </ControlRow>
    </>
  );
}
