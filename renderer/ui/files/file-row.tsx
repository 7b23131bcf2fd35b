import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../class-names.ts';
import { Spinner } from '../controls/spinner.tsx';
import { Tag } from '../controls/tag.tsx';
import { Card } from '../surfaces/card.tsx';
import { SkeletonBlock, SkeletonLine, SkeletonStack } from '../surfaces/skeleton.tsx';
import type { FileArtworkSource } from './artwork-kind.ts';
import { FileArtwork } from './file-artwork.tsx';
import styles from './file-row.module.css';

export interface FileRowRecord extends FileArtworkSource {
  readonly summary?: string;
  /** As it is to be read. */
  readonly time?: string;
  readonly deleted?: boolean;
  readonly statusLabel?: string;
  readonly versionCount?: number;
}

/** A row of a list, a denser one of the memory pages, or that one on a card of its own. */
export type FileRowAppearance = 'default' | 'directory' | 'card';

export interface FileRowProps<File extends FileRowRecord> {
  file: File;
  appearance?: FileRowAppearance;
  /** "sm" is for chat messages. */
  size?: 'lg' | 'sm';
  processing?: boolean;
  /** Takes the place of the file's drawing. */
  artwork?: ReactNode;
  hideType?: boolean;
  /** Without it, the row can't be pressed. */
  onOpen?: (file: File) => void;
}

const SLOT = { default: 62, directory: 60, card: 60 } as const;

export function FileRow<File extends FileRowRecord>({
  file,
  appearance = 'default',
  size = 'lg',
  processing = false,
  artwork,
  hideType = false,
  onOpen,
}: FileRowProps<File>) {
  const { title, summary, time, typeLabel, deleted, statusLabel, versionCount = 0 } = file;
  const type = hideType ? undefined : typeLabel;
  const hasMeta = appearance !== 'card' || Boolean(time || type || deleted || statusLabel || versionCount > 1);
  const attributes = {
    type: 'button',
    'data-memory-row': 'file',
    'data-appearance': appearance,
    'data-size': size,
    'data-deleted': deleted || undefined,
    'aria-busy': processing || undefined,
    disabled: !onOpen,
    className: styles.row,
    onClick: () => onOpen?.(file),
  } as const;
  const content = (
    <>
      {artwork ?? <FileArtwork file={file} size={size === 'sm' ? 40 : SLOT[appearance]} />}
      <span className={styles.information}>
        <span className={styles.content}>
          <span className={styles.title}>{title}</span>
          {processing ? <SkeletonLine width="80%" height={18} /> : summary && <span className={styles.summary}>{summary}</span>}
        </span>
        {hasMeta && <Meta time={time} type={type} deleted={deleted} statusLabel={statusLabel} versionCount={versionCount} />}
      </span>
    </>
  );
  if (appearance !== 'card') return <button {...attributes}>{content}</button>;
  return (
    <Card as="button" border="none" interactive={Boolean(onOpen)} {...attributes}>
      {content}
    </Card>
  );
}

type MetaProps = Pick<FileRowRecord, 'time' | 'deleted' | 'statusLabel'> & { type: string | undefined; versionCount: number };

function Meta({ time, type, deleted, statusLabel, versionCount }: MetaProps) {
  const { t } = useTranslation();
  return (
    <span className={styles.meta}>
      {time && <span className={styles.fact}>{time}</span>}
      {time && type && <span aria-hidden className={styles.dot} />}
      <span className={styles.kind}>
        {type && <span className={styles.fact}>{type}</span>}
        {deleted ? (
          <Tag shape="pill" tone="danger">
            {t('memory.files.status.deleted')}
          </Tag>
        ) : (
          statusLabel && <Tag shape="pill">{statusLabel}</Tag>
        )}
        {versionCount > 1 && <Tag shape="pill">{`v${versionCount}`}</Tag>}
      </span>
    </span>
  );
}

const TITLE_LINE = { width: '28%', height: 8 };

/** The place of a row that is still loading. With a label it says so. */
export function FileListSkeletonRow({ label }: { label?: string }) {
  return (
    <div className={styles.skeleton} {...(label && { role: 'status', 'aria-label': label })}>
      <span className={styles.slot}>
        <SkeletonBlock width={35} height={48} radius="sm" />
      </span>
      {label ? (
        <span className={styles.waiting}>
          <SkeletonLine {...TITLE_LINE} />
          <span aria-hidden>
            <Spinner size={12} />
            {label}
          </span>
        </span>
      ) : (
        <SkeletonStack lines={[TITLE_LINE, { width: '56%', height: 8 }]} />
      )}
    </div>
  );
}

/** Spaces directory rows, so that their drawings stand under the text above the list. */
export function FileDirectoryList({ className, ...attributes }: ComponentProps<'div'>) {
  return <div {...attributes} className={classNames(className, styles.directory)} data-file-list-appearance="directory" />;
}
