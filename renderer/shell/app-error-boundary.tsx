import { Component, type ErrorInfo, type ReactNode } from 'react';
import type { EnvironmentInfo } from '../../common/diagnostics.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { AppErrorScreen, type LogExportState } from './app-error-screen.tsx';

interface State {
  readonly failed: boolean;
  readonly environment: EnvironmentInfo | null;
  readonly logExport: LogExportState;
}

const diagnostics = () => window.zelu?.diagnostics;

/** Replaces the whole page when anything in it fails while it is drawn. */
export class AppErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { failed: false, environment: null, logExport: { phase: 'idle' } };

  static getDerivedStateFromError(): Partial<State> {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    captureRendererException(error, { error_boundary: 'renderer-root', component_stack: componentStack ?? '' });
    diagnostics()
      ?.getEnvironmentInfo()
      .then((environment) => this.setState({ environment }))
      .catch(() => {});
  }

  readonly #restart = () => {
    const relaunched = diagnostics()?.relaunch();
    if (relaunched) relaunched.catch(() => {});
    else window.location.reload();
  };

  readonly #exportLogs = async () => {
    this.setState({ logExport: { phase: 'exporting' } });
    this.setState({ logExport: await exportLogs() });
  };

  override render(): ReactNode {
    const { failed, environment, logExport } = this.state;
    if (!failed) return this.props.children;
    return (
      <AppErrorScreen
        crashBoundaryId="renderer-root"
        environment={environment}
        logExport={logExport}
        canExportLogs={diagnostics() !== undefined}
        onRestart={this.#restart}
        onExportLogs={() => void this.#exportLogs()}
      />
    );
  }
}

async function exportLogs(): Promise<LogExportState> {
  try {
    const answer = await diagnostics()?.exportLogs();
    if (answer?.ok) return { phase: 'saved', path: answer.path };
    if (!answer || answer.reason === 'cancelled') return { phase: 'idle' };
    return { phase: 'failed', message: answer.message };
  } catch (failure) {
    return { phase: 'failed', message: (failure as Partial<Error>).message || i18n.t('common.unknownError') };
  }
}
