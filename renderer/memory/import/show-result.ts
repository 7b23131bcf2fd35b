import { i18n } from '../../../common/i18n/i18n.ts';
import type { MemoryImportCompletion } from '../../../common/memory-import.ts';
import { notifyZeluQueryInvalidations } from '../../server/revalidation.ts';
import { notify } from '../../ui/notices/notify.ts';
import { ABOUT_YOU_IMPORT_INVALIDATION, memoryImportAgentLabels } from './import-status.ts';

/** A notice about an import takes the place of the last one about it. */
export const concernOf = (batchId: string) => ({ id: `memory-import:${batchId}` });

/** Tells the user how an import has ended. A partial one reads like a complete one: what counts is what was added. */
export function showResult({ source, batchId, status }: MemoryImportCompletion, onOpenAboutYou?: () => void): void {
  const concern = concernOf(batchId);
  switch (status.state) {
    case 'written':
    case 'partial': {
      const { written } = status;
      notifyZeluQueryInvalidations(new Set([ABOUT_YOU_IMPORT_INVALIDATION])).catch(() => {});
      if (written === 0) return void notify.info(i18n.t('memory.import.nothingNew'), concern);
      const action = onOpenAboutYou && { label: i18n.t('memory.import.view'), onClick: onOpenAboutYou };
      return void notify.success(i18n.t('memory.import.written', { written }), { ...concern, action });
    }
    case 'nothing_new':
      return void notify.info(i18n.t('memory.import.nothingNew'), concern);
    case 'unrecognized':
      return void notify.warning(i18n.t('memory.import.unrecognized'), concern);
    case 'stalled': {
      const agent = source !== 'paste' && memoryImportAgentLabels[source];
      return void notify.info(agent ? i18n.t('memory.import.reason.interrupted', { agent }) : i18n.t('memory.import.incomplete'), concern);
    }
    case 'failed':
      return void notify.warning(i18n.t(FAILURE_TEXT[status.failure ?? 'other']), concern);
  }
}

const FAILURE_TEXT = {
  content_expired: 'memory.import.reason.contentExpired',
  organize_failed: 'memory.import.reason.organizeFailed',
  other: 'memory.import.incomplete',
} as const;
