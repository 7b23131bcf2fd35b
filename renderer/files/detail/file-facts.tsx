import ChevronDown from 'lucide-react/icons/chevron-down';
import Trash2 from 'lucide-react/icons/trash-2';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { Tag } from '../../ui/controls/tag.tsx';
import { Card } from '../../ui/surfaces/card.tsx';
import { SkeletonBlock } from '../../ui/surfaces/skeleton.tsx';
import type { FileDeletion, FileSource, FileVersion, FileVersionsView } from '../file-view.ts';
import { versionSummary } from './file-detail-menu.ts';
import styles from './file-facts.module.css';

/** What stands under a file: where it comes from, how it was before, and the way to delete it. */

const Fact = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className={styles.fact}>
    <h2>{title}</h2>
    {children}
  </section>
);

export interface FileSourceTopicsProps {
  source?: FileSource | undefined;
  topics: readonly string[];
}

export function FileSourceTopics({ source, topics }: FileSourceTopicsProps) {
  const { t } = useTranslation();
  return (
    <aside className={styles.facts}>
      {source && (
        <Fact title={t('memory.files.source')}>
          <Card border="none" className={styles.source}>
            <p>{source.label}</p>
            {source.title && <p>{source.title}</p>}
            {source.quote && <blockquote>{`“${source.quote}”`}</blockquote>}
            {source.time && <p className={styles.muted}>{source.time}</p>}
          </Card>
        </Fact>
      )}
      {topics.length > 0 && (
        <Fact title={t('memory.section.topics')}>
          <div className={styles.topics}>
            {topics.map((topic) => (
              <Tag key={topic} shape="pill">
                {topic}
              </Tag>
            ))}
          </div>
        </Fact>
      )}
    </aside>
  );
}

export interface FileVersionsControls {
  readonly onLoadMore?: () => void;
  readonly onRetry?: () => void;
}

export interface FileVersionsPanelProps {
  view: FileVersionsView;
  controls: FileVersionsControls;
}

export function FileVersionsPanel({ view, controls }: FileVersionsPanelProps) {
  const { t } = useTranslation();
  if (view.status === 'unavailable') return null;
  return (
    <Fact title={t('memory.files.versions.title')}>
      <Versions view={view} controls={controls} />
    </Fact>
  );
}

function Versions({ view: { status, versions, hasMore, loadingMore }, controls: { onRetry, onLoadMore } }: FileVersionsPanelProps) {
  const { t } = useTranslation();
  if (status === 'loading') return [1, 2, 3].map((row) => <SkeletonBlock key={row} height={48} radius="xl" />);
  if (status === 'error') {
    return (
      <>
        <p className={styles.muted}>{t('memory.files.versions.loadFailed')}</p>
        {onRetry && (
          <Button size="compact" onClick={onRetry}>
            {t('common.retry')}
          </Button>
        )}
      </>
    );
  }
  if (versions.length === 0) return <p className={styles.muted}>{t('memory.files.versions.empty')}</p>;
  return (
    <>
      <ol className={styles.versions}>
        {versions.map((version) => (
          <Version key={version.id} version={version} />
        ))}
      </ol>
      {hasMore && onLoadMore && (
        <Button size="compact" disabled={loadingMore} aria-busy={loadingMore} onClick={onLoadMore}>
          {loadingMore ? <Spinner size={14} /> : <ChevronDown {...iconStroke(14)} aria-hidden />}
          {t(loadingMore ? 'common.loading' : 'common.loadMore')}
        </Button>
      )}
    </>
  );
}

function Version({ version }: { version: FileVersion }) {
  const { t } = useTranslation();
  return (
    <li>
      <span>{`v${version.versionNo}`}</span>
      <span className={styles.muted}>{[versionSummary(version), version.time].filter(Boolean).join(' · ')}</span>
      {version.current && <Tag shape="pill">{t('memory.files.versions.current')}</Tag>}
    </li>
  );
}

export interface FileDeleteRowProps {
  state: FileDeletion;
  onDelete: () => void;
}

export function FileDeleteRow({ state: { available, status, error }, onDelete }: FileDeleteRowProps) {
  const { t } = useTranslation();
  if (!available) return null;
  const isPending = status === 'pending';
  return (
    <section className={styles.fact}>
      {status === 'error' && error && (
        <p role="alert" className={styles.alert}>
          <TriangleAlert {...iconStroke(14)} aria-hidden />
          {error}
        </p>
      )}
      <Button tone="danger" size="compact" disabled={isPending} aria-busy={isPending} onClick={onDelete}>
        {isPending ? <Spinner size={15} /> : <Trash2 {...iconStroke(16)} aria-hidden />}
        {t(isPending ? 'memory.files.delete.deleting' : 'memory.files.delete.action')}
      </Button>
    </section>
  );
}
