import { Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { SkeletonBlock, SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import type { HomeFeedStatus, OnHomeAction } from '../records.ts';
import itemStyles from './feed-item.module.css';
import styles from './feed-page.module.css';

const LOADING_ROWS = [
  { caption: 112, title: '58%', body: ['100%', '76%'] },
  { caption: 88, title: '70%', body: ['100%', '52%'] },
  { caption: 128, title: '46%', body: ['92%', '64%'] },
] as const;

/** Stands in the place of the rows. */
export function FeedStatus({ status, onAction }: { status: HomeFeedStatus; onAction: OnHomeAction }) {
  if (status.kind === 'loading') return <LoadingFeed />;
  return (
    <div className={styles.status} role="status">
      <p>{status.title}</p>
      {status.kind === 'empty' && status.message && <p className={styles.statusMessage}>{status.message}</p>}
      {status.kind === 'failed' && (
        <Button size="sm" shape="pill" onClick={() => onAction({ type: 'retryLoading' })}>
          {status.retryTitle}
        </Button>
      )}
    </div>
  );
}

function LoadingFeed() {
  const { t } = useTranslation();
  return (
    <div role="status" aria-busy aria-label={t('common.loading')}>
      {LOADING_ROWS.map(({ caption, title, body }, index) => (
        <Fragment key={title}>
          {index > 0 && <hr className={styles.rule} />}
          <div className={itemStyles.item}>
            <SkeletonBlock width={40} height={40} radius="full" />
            <div className={styles.skeleton}>
              <SkeletonLine width={caption} height={16} />
              <SkeletonLine width={title} height={20} />
              {body.map((width) => (
                <SkeletonLine key={width} width={width} height={20} />
              ))}
            </div>
          </div>
        </Fragment>
      ))}
    </div>
  );
}
