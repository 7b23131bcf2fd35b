import ChevronRight from 'lucide-react/icons/chevron-right';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useApiKeyDrafts } from '../connectors/api-key-drafts.ts';
import { ConnectorDetailDialog } from '../connectors/connector-details.tsx';
import { ConnectorRow } from '../connectors/connector-row.tsx';
import { Spinner } from '../ui/controls/spinner.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import { SkeletonBlock, SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import { offeredConnectors } from './connector-choice.ts';
import styles from './connectors.module.css';
import { Notice } from './talk.tsx';
import type { ConnectorOnboarding } from './use-connector-onboarding.ts';

export interface ConnectorCardProps {
  onboarding: ConnectorOnboarding;
  busy: boolean;
  /** The question is answered: the card only shows what is connected. */
  readOnly: boolean;
}

/** The apps that the user may connect, with all others a press away. */
export function ConnectorCard({ onboarding, busy, readOnly }: ConnectorCardProps) {
  const { t } = useTranslation();
  const [hasMore, setHasMore] = useState(false);
  const [openName, setOpenName] = useState<string | null>(null);
  const apiKeyDrafts = useApiKeyDrafts();
  const { bundles, connectors, controls, loading, error, retry } = onboarding;
  const rows = offeredConnectors(bundles, connectors);
  const row = { controls, apiKeyDrafts, locked: busy, readOnly, onOpen: readOnly ? undefined : setOpenName };
  const isEmpty = !loading && !error && bundles.length + connectors.length === 0;
  return (
    <section aria-label={t('onboarding.connectors.title')} aria-busy={loading}>
      {error && <Notice text={error} onRetry={readOnly ? undefined : retry} />}
      {isEmpty && <Notice text={t('settings.connectors.empty')} />}
      {loading && rows.length === 0 && <LoadingRows />}
      {rows.length > 0 && (
        <ul className={styles.card} data-surface>
          {rows.map((connector) => (
            <ConnectorRow key={connector.name} {...row} connector={connector} size="page" />
          ))}
        </ul>
      )}
      {!readOnly && (
        <button type="button" className={styles.more} onClick={() => setHasMore(true)}>
          {t('onboarding.connectors.more')}
          <ChevronRight size={14} strokeWidth={1.75} aria-hidden />
        </button>
      )}
      <DialogChrome
        open={hasMore && !readOnly}
        onClose={() => setHasMore(false)}
        title={t('onboarding.connectors.more')}
        aria-busy={loading}
      >
        {loading && <Spinner label={t('common.loading')} />}
        {!loading && connectors.length === 0 && <Notice text={t('settings.connectors.empty')} />}
        <ul className={styles.list}>
          {connectors.map((connector) => (
            <ConnectorRow key={connector.name} {...row} connector={connector} />
          ))}
        </ul>
      </DialogChrome>
      <ConnectorDetailDialog
        connector={readOnly ? undefined : [...bundles, ...connectors].find(({ name }) => name === openName)}
        controls={controls}
        apiKeyDrafts={apiKeyDrafts}
        locked={busy}
        onClose={() => setOpenName(null)}
      />
    </section>
  );
}

function LoadingRows() {
  return (
    <div className={styles.card} aria-hidden>
      {[0, 1].map((row) => (
        <div key={row} className={styles.loading}>
          <SkeletonBlock width={40} height={40} radius="xl" />
          <span className={styles.loadingLines}>
            <SkeletonLine width="36%" height={18} />
            <SkeletonLine width="72%" height={14} />
          </span>
          <SkeletonBlock width={68} height={30} radius="full" />
        </div>
      ))}
    </div>
  );
}
