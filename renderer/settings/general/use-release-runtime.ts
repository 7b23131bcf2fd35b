import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { describeError } from '../../../common/describe-error.ts';
import type { ReleaseActionResult, ReleaseSnapshot, ServerOverride } from '../../../common/release.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { neverPushed, usePushedValue } from '../../pushed-values.ts';
import { notify } from '../../ui/notices/notify.ts';

/** An operation that is missing can't be done now. */
export interface ServerControls {
  readonly serverSwitching?: boolean;
  readonly savingWebViewBaseUrl?: boolean;
  /** Null stands for the usual servers. */
  onSetServerOverride?(override: ServerOverride): void;
  /** Null stands for the site that belongs to the servers. */
  onSetWebViewBaseUrlOverride?(address: string | null): void;
}

/** What comes of these shows in the release, and in messages of the main process. */
export interface UpdateControls {
  onCheckForUpdates?(): void;
  onDownloadUpdate?(): void;
  onInstallUpdate?(): void;
}

function updateControls(): UpdateControls {
  const { updates } = window.zelu ?? {};
  if (!updates) return {};
  const ask = (request: () => Promise<void>, errorOrigin: string) => () =>
    void request().catch((failure) => captureRendererException(failure, { error_origin: errorOrigin }));
  return {
    onCheckForUpdates: ask(updates.check, 'settings-check-updates'),
    onDownloadUpdate: ask(updates.download, 'settings-download-update'),
    onInstallUpdate: ask(updates.install, 'settings-install-update'),
  };
}

/** Which build runs, and with which servers; undefined until the main process has told it. The diagnostics can choose others. */
export function useReleaseRuntime(): {
  readonly release: ReleaseSnapshot | undefined;
  readonly updateControls: UpdateControls;
  readonly serverControls: ServerControls;
} {
  const runtime = window.zelu?.release;
  const release = usePushedValue({
    subscribe: runtime?.onChanged ?? neverPushed,
    getSnapshot: runtime?.getSnapshot,
    errorOrigin: 'settings-release',
  });
  const [serverSwitching, onSetServerOverride] = useReleaseAction('settings-server-override', runtime?.requestServerOverride);
  const [savingWebViewBaseUrl, onSetWebViewBaseUrlOverride] = useReleaseAction('settings-webview-url', runtime?.setWebViewBaseUrlOverride);
  return {
    release,
    updateControls: updateControls(),
    serverControls: { serverSwitching, savingWebViewBaseUrl, onSetServerOverride, onSetWebViewBaseUrlOverride },
  };
}

/** Runs a request of the release runtime, and tells the user what stood in its way. */
function useReleaseAction<T>(errorOrigin: string, request: ((value: T) => Promise<ReleaseActionResult>) | undefined) {
  const { t } = useTranslation();
  const [isRunning, setRunning] = useState(false);
  const run = async (value: T) => {
    setRunning(true);
    const tell = (description: string) => notify.error(t('settings.release.actionFailed'), { description });
    try {
      const result = await request?.(value);
      if (result?.status === 'failed') tell(result.message);
      else if (result && result.status !== 'ok' && result.status !== 'restart-required')
        tell(t(`settings.release.result.${result.status}`));
    } catch (failure) {
      captureRendererException(failure, { error_origin: errorOrigin });
      tell(describeError(failure));
    }
    setRunning(false);
  };
  return [isRunning, request && ((value: T) => void run(value))] as const;
}
