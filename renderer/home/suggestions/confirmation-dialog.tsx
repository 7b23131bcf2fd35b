import { useEffect, useEffectEvent } from 'react';
import { useTranslation } from 'react-i18next';
import type { HomeConfirmResult } from '../../../common/home-feed.ts';
import { connectorName } from '../../routines/details/connector-name.ts';
import type { RoutineDetailPage } from '../../routines/routine-detail-v2.ts';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { useStore } from '../../store.ts';
import { Button } from '../../ui/controls/button.tsx';
import { DialogChrome, focusBody } from '../../ui/dialogs/dialog-chrome.tsx';
import styles from './confirmation-dialog.module.css';
import type { HomeRoutineConfirmationStore } from './confirmation-store.ts';

export interface HomeRoutineConfirmationDialogProps {
  store: HomeRoutineConfirmationStore;
  onClose: () => void;
  onConfirmed: (result: HomeConfirmResult) => void;
}

/** What a suggested routine would do, with what it still needs. */
export function HomeRoutineConfirmationDialog({ store, onClose, onConfirmed }: HomeRoutineConfirmationDialogProps) {
  const { t } = useTranslation();
  const { review, detail, phase, error, stale } = useHomeRoutineConfirmationDialog(store, onConfirmed);
  return (
    <FeedRoutineConfirmation
      source={review.suggestion.reason ?? ''}
      routine={detail && toRoutine(detail)}
      loading={phase === 'loading'}
      submitting={phase === 'confirming'}
      authorizing={phase === 'authorizing' || phase === 'authorized'}
      needsConnector={phase === 'needs-connector'}
      canConfirm={detail !== null && !stale && (phase === 'review' || phase === 'needs-connector')}
      needsReload={!detail || stale}
      error={error ? t(stale ? 'forYou.feed.stale' : 'forYou.feed.loadFailed') : undefined}
      onConfirm={() => void store.confirm()}
      onReload={() => void store.reload()}
      onClose={onClose}
    />
  );
}

function useHomeRoutineConfirmationDialog(store: HomeRoutineConfirmationStore, onConfirmed: (result: HomeConfirmResult) => void) {
  const value = useStore(store);
  const { phase, result } = value;
  useEffect(() => {
    store.start();
    return store.stop;
  }, [store]);
  useEffect(() => {
    if (phase !== 'authorized') return;
    const look = () => {
      if (document.visibilityState === 'visible' && document.hasFocus()) void store.returnedToReview();
    };
    look();
    window.addEventListener('focus', look);
    document.addEventListener('visibilitychange', look);
    return () => {
      window.removeEventListener('focus', look);
      document.removeEventListener('visibilitychange', look);
    };
  }, [store, phase]);
  const confirmed = useEffectEvent(onConfirmed);
  useEffect(() => {
    if (result) confirmed(result);
  }, [result]);
  return value;
}

interface ShownRoutine {
  readonly name: string;
  readonly iconUrl: string;
  readonly instructions: string;
  readonly when: string;
  readonly references: readonly string[];
  readonly connectors: readonly string[];
}

const toRoutine = ({ sidekick, goalFull, references, connectors }: RoutineDetailPage): ShownRoutine => ({
  ...{ name: sidekick.name, iconUrl: sidekick.iconUrl, instructions: goalFull, when: sidekick.triggerText ?? '' },
  references: references.map(({ title, ref }) => title || ref),
  connectors: [...new Set(connectors.map(({ connector }) => connectorName(connector)))],
});

export interface FeedRoutineConfirmationProps {
  /** Why it is suggested. */
  source: string;
  routine: ShownRoutine | null;
  loading: boolean;
  submitting: boolean;
  authorizing: boolean;
  needsConnector: boolean;
  canConfirm: boolean;
  needsReload: boolean;
  error?: string | undefined;
  onConfirm: () => void;
  onReload: () => void;
  onClose: () => void;
}

export function FeedRoutineConfirmation({ source, routine, error, onConfirm, onReload, onClose, ...state }: FeedRoutineConfirmationProps) {
  const { t } = useTranslation();
  const { loading, submitting, authorizing, needsConnector, canConfirm, needsReload } = state;
  return (
    <DialogChrome
      open
      title={t('sidekick.create.title')}
      showClose
      busy={submitting}
      onClose={onClose}
      onOpenAutoFocus={focusBody}
      aria-describedby={undefined}
      footer={
        <>
          <Button disabled={submitting} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          {needsReload ? (
            <Button variant="primary" disabled={loading} onClick={onReload}>
              {t('forYou.feed.retry')}
            </Button>
          ) : (
            <Button variant="primary" pending={submitting || authorizing} disabled={!canConfirm} onClick={onConfirm}>
              {t(needsConnector ? 'settings.connectors.connect' : 'chat.card.connector.confirm')}
            </Button>
          )}
        </>
      }
    >
      <div className={styles.body}>
        {source && <p className={styles.source}>{source}</p>}
        {loading && <p role="status">{t('common.loading')}</p>}
        {routine && <Routine {...routine} />}
        {authorizing && <p role="status">{t('settings.connectors.authorizing')}</p>}
        {error && (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        )}
      </div>
    </DialogChrome>
  );
}

function Routine({ name, iconUrl, instructions, when, references, connectors }: ShownRoutine) {
  const { t } = useTranslation();
  const facts = [
    { label: t('sidekick.detail.instructions'), lines: [instructions] },
    { label: t('sidekick.detail.when'), lines: [when] },
    { label: t('sidekick.detail.references'), lines: references },
    { label: t('sidekick.detail.connectors'), lines: connectors },
  ];
  return (
    <>
      <header className={styles.routine}>
        <SidekickIcon icon="" iconUrl={iconUrl} large />
        <h3>{name}</h3>
      </header>
      <dl className={styles.rules}>
        {facts
          .filter(({ lines }) => lines.length > 0)
          .map(({ label, lines }) => (
            <div key={label}>
              <dt>{label}</dt>
              {lines.map((line) => (
                <dd key={line}>{line}</dd>
              ))}
            </div>
          ))}
      </dl>
    </>
  );
}
