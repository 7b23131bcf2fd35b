import { useTranslation } from 'react-i18next';
import { OverviewPeopleBlock } from '../people/overview/overview-people.tsx';
import { Button } from '../ui/controls/button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Tag } from '../ui/controls/tag.tsx';
import { FileDirectoryList, FileListSkeletonRow, FileRow } from '../ui/files/file-row.tsx';
import { memoryIcon } from '../ui/images/memory-icons.ts';
import { Card } from '../ui/surfaces/card.tsx';
import { SectionHeader } from '../ui/surfaces/section-header.tsx';
import { SkeletonBlock, SkeletonLine, SkeletonStack } from '../ui/surfaces/skeleton.tsx';
import { useLatchedMemoryPhase } from '../ui/transitions/body-status.ts';
import { CrossFade } from '../ui/transitions/cross-fade.tsx';
import type { MemorySection } from '../workspace/navigation/targets.ts';
import type { MemoryDirectoryTile } from './memory-data.ts';
import styles from './memory-overview.module.css';
import { type RecentRecaps, useMemorySection } from './section-context.ts';

/** The first page of the memory: its parts, the people in it, and the newest recaps. */
export function MemoryOverview() {
  const { data, loading, openSection, recentRecaps, people } = useMemorySection();
  const phase = useLatchedMemoryPhase(loading);
  return (
    <CrossFade phaseKey={phase}>
      {phase === 'loading' && <OverviewSkeleton tiles={data.dirs} />}
      {phase === 'ready' && (
        <div className={styles.overview}>
          <div className={styles.tiles}>
            {data.dirs.map((dir) => (
              <DirTile key={dir.id} dir={dir} onOpen={openSection} />
            ))}
          </div>
          {people && <OverviewPeopleBlock {...people} onOpenAll={() => openSection('people')} />}
          {recentRecaps && <RecentRecapBlock {...recentRecaps} onOpenAll={() => openSection('recaps')} />}
        </div>
      )}
    </CrossFade>
  );
}

const DIRECTORY_BACKGROUNDS: Readonly<Partial<Record<MemorySection, string>>> = {
  topics: 'var(--zelu-accent-soft)',
  files: 'var(--zelu-tint-stone-strong)',
  skills: 'var(--zelu-tint-lynch-strong)',
};

/** Soft enough to lie beside white. */
const softened = (color: string | undefined) => color && `color-mix(in srgb, ${color} 62%, var(--zelu-background))`;

function DirTile({ dir, onOpen }: { dir: MemoryDirectoryTile; onOpen: (section: MemorySection) => void }) {
  const { id, label, icon, count, badge } = dir;
  const Icon = memoryIcon(icon);
  return (
    <Card
      as="button"
      border="none"
      elevation="none"
      interactive
      background={softened(DIRECTORY_BACKGROUNDS[id])}
      className={styles.tile}
      data-memory-hue={id}
      onClick={() => onOpen(id)}
    >
      <span className={styles.top}>
        <span className={styles.chip}>
          <Icon {...iconStroke(18)} aria-hidden />
        </span>
        {badge ? (
          <Tag shape="pill" tone="accent">
            {badge}
          </Tag>
        ) : (
          <span className={styles.count}>{count}</span>
        )}
      </span>
      <span className={styles.label}>{label}</span>
    </Card>
  );
}

function RecentRecapBlock({ files, loading, error, onRetry, onOpen, onOpenAll }: RecentRecaps & { onOpenAll: () => void }) {
  const { t } = useTranslation();
  const action = files.length > 0 ? { label: t('common.all'), onClick: onOpenAll } : undefined;
  return (
    <section>
      <SectionHeader size="md" title={t('memory.overview.recent')} action={action} />
      {loading ? (
        <RecapSkeleton />
      ) : error ? (
        <div className={styles.placeholder}>
          <p>{t('memory.files.error.title')}</p>
          <Button size="compact" onClick={onRetry}>
            {t('common.retry')}
          </Button>
        </div>
      ) : files.length > 0 ? (
        <FileDirectoryList>
          {files.map((file) =>
            file.recapProcessing ? (
              <FileListSkeletonRow key={file.id} label={t('recap.generating')} />
            ) : (
              <FileRow key={file.id} file={file} appearance="directory" hideType onOpen={onOpen} />
            ),
          )}
        </FileDirectoryList>
      ) : (
        <p className={styles.placeholder}>{t('memory.overview.noRecent')}</p>
      )}
    </section>
  );
}

const PLACEHOLDERS = ['a', 'b', 'c', 'd'];

function OverviewSkeleton({ tiles }: { tiles: readonly MemoryDirectoryTile[] }) {
  return (
    <div className={styles.overview} aria-busy>
      <div className={styles.tiles}>
        {tiles.map(({ id }) => (
          <Card key={id} border="none" elevation="none" className={styles.tile}>
            <span className={styles.top}>
              <SkeletonBlock width={36} height={36} radius="full" />
              <SkeletonLine width={24} height={12} />
            </span>
            <SkeletonLine width="52%" height={12} />
          </Card>
        ))}
      </div>
      <div>
        <SkeletonLine width={96} height={20} />
        <RecapSkeleton />
      </div>
    </div>
  );
}

const RECAP_LINES = [
  { width: '36%', height: 20 },
  { width: '72%', height: 20 },
  { width: '18%', height: 16 },
];

function RecapSkeleton() {
  return (
    <FileDirectoryList aria-busy>
      {PLACEHOLDERS.map((key) => (
        <div key={key} className={styles.recap}>
          <SkeletonBlock width={35} height={48} radius="sm" />
          <SkeletonStack gap={0} lines={RECAP_LINES} />
        </div>
      ))}
    </FileDirectoryList>
  );
}
