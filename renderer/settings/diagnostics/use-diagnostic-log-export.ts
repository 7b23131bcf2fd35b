import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { captureRendererException } from '../../analytics/analytics.ts';
import { notify } from '../../ui/notices/notify.ts';

/** Saves the diagnostic logs where the user wants them, and says how that went. */
export function useDiagnosticLogExport() {
  const { t } = useTranslation();
  const [exporting, setExporting] = useState(false);
  const fail = (description: string) => notify.error(t('settings.system.diagnostics.exportLogs.failed'), { description });

  const exportLogs = async (): Promise<void> => {
    const diagnostics = window.zelu?.diagnostics;
    if (!diagnostics) return void fail(t('settings.system.diagnostics.exportLogs.unavailable'));
    setExporting(true);
    try {
      const answer = await diagnostics.exportLogs();
      if (answer.ok) notify.success(t('settings.system.diagnostics.exportLogs.saved'));
      else if (answer.reason !== 'cancelled') fail(answer.message);
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'settings-export-diagnostics' });
      fail(failure instanceof Error ? failure.message : t('common.unknownError'));
    } finally {
      setExporting(false);
    }
  };

  return { exporting, exportLogs };
}
