import { useTranslation } from 'react-i18next';
import type { EnvironmentInfo } from '../../common/diagnostics.ts';
import { Button } from '../ui/controls/button.tsx';
import styles from './app-error-screen.module.css';

export type LogExportState =
  | { readonly phase: 'idle' | 'exporting' }
  | { readonly phase: 'saved'; readonly path: string }
  | { readonly phase: 'failed'; readonly message: string };

interface Row {
  readonly label: string;
  readonly value: string;
}

const PLATFORM_NAMES: Readonly<Record<string, string>> = { darwin: 'macOS', win32: 'Windows', linux: 'Linux' };

const platformDisplayName = (platform: string): string => PLATFORM_NAMES[platform] ?? platform;

export interface AppErrorScreenProps {
  crashBoundaryId: string;
  environment: EnvironmentInfo | null;
  logExport: LogExportState;
  canExportLogs: boolean;
  onRestart: () => void;
  onExportLogs: () => void;
}

export function AppErrorScreen(props: AppErrorScreenProps) {
  const { crashBoundaryId, environment, logExport, canExportLogs, onRestart, onExportLogs } = props;
  const { t } = useTranslation();
  return (
    <main role="alert" className={styles.screen} data-zelu-error-boundary={crashBoundaryId}>
      <h1>{t('errorBoundary.title')}</h1>
      <p className={styles.description}>{t('errorBoundary.description')}</p>
      {environment ? <Environment {...environment} /> : null}
      <div className={styles.actions}>
        {canExportLogs ? (
          <Button disabled={logExport.phase === 'exporting'} onClick={onExportLogs}>
            {t('errorBoundary.exportLogs.button')}
          </Button>
        ) : null}
        <Button tone="accent" onClick={onRestart}>
          {t('errorBoundary.restart')}
        </Button>
      </div>
      <ExportStatusLine logExport={logExport} />
    </main>
  );
}

function Environment({ app, system, runtime }: EnvironmentInfo) {
  const { t } = useTranslation();
  const version = app.packaged ? app.version : `${app.version} (${t('errorBoundary.environment.devBuild')})`;
  return (
    <>
      <EnvironmentSection
        title={t('errorBoundary.environment.systemTitle')}
        rows={[
          { label: t('errorBoundary.environment.os'), value: `${platformDisplayName(system.platform)} ${system.osVersion}` },
          { label: t('errorBoundary.environment.arch'), value: system.arch },
        ]}
      />
      <EnvironmentSection
        title={t('errorBoundary.environment.softwareTitle')}
        rows={[
          { label: t('errorBoundary.environment.appVersion'), value: version },
          { label: t('settings.diagnostics.field.shellVersion'), value: runtime.shell },
          { label: t('settings.diagnostics.field.browserEngineVersion'), value: runtime.browserEngine },
          { label: t('settings.diagnostics.field.scriptRuntimeVersion'), value: runtime.scriptRuntime },
        ]}
      />
    </>
  );
}

function EnvironmentSection({ title, rows }: { title: string; rows: readonly Row[] }) {
  return (
    <section className={styles.section}>
      <h2>{title}</h2>
      <dl>
        {rows.map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd data-text-selectable="true">{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

function ExportStatusLine({ logExport }: { logExport: LogExportState }) {
  const { t } = useTranslation();
  switch (logExport.phase) {
    case 'idle':
      return null;
    case 'exporting':
      return <p className={styles.status}>{t('errorBoundary.exportLogs.exporting')}</p>;
    case 'saved':
      return (
        <p className={styles.status} data-text-selectable="true">
          {t('errorBoundary.exportLogs.saved', { path: logExport.path })}
        </p>
      );
    case 'failed':
      return (
        <p className={styles.status} data-text-selectable="true">
          {t('errorBoundary.exportLogs.failed', { message: logExport.message })}
        </p>
      );
  }
}
