import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import type { PageLoad } from '../recaps/recap-state.ts';
import { notify } from '../ui/notices/notify.ts';

/** The next notice takes the place of the last one. */
const NOTICE_ID = 'recap-transcript-page';

/** "Load more" of a transcript, which tells how much came. */
export function useRecapTranscriptPaging({ loadPage }: { readonly loadPage: () => Promise<PageLoad> }): () => Promise<void> {
  const { t } = useTranslation();
  return useCallback(async () => {
    const page = await loadPage();
    if (page.status === 'failed') notify.error(t('recap.transcriptFailed'), { id: NOTICE_ID });
    else if (page.status === 'loaded' && page.addedRows > 0)
      notify.success(t('recap.transcriptLoadedToast', { count: page.addedRows }), { id: NOTICE_ID });
  }, [loadPage, t]);
}
