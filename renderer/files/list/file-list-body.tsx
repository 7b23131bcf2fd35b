import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { TopicLoadMore } from '../../memory/topics/topic-pieces.tsx';
import { FileDirectoryList, FileListSkeletonRow, FileRow } from '../../ui/files/file-row.tsx';
import { EmptyState, LoadFailedState } from '../../ui/messages/state-message.tsx';
import { useMemoryBodyStatus } from '../../ui/transitions/body-status.ts';
import { CrossFade } from '../../ui/transitions/cross-fade.tsx';
import type { FileListItem } from '../file-list.ts';
import type { FileListView } from './use-file-list-view.ts';

interface ListedFileProps {
  file: FileListItem;
  hideType?: boolean | undefined;
  /** Has to stay the same function, or every row is drawn anew with it. */
  onOpen: (file: FileListItem) => void;
}

export interface FileListBodyProps extends Omit<ListedFileProps, 'file'> {
  view: FileListView;
  onRetry: () => void;
  onLoadMore: () => void;
}

/** The files of a list, or why there are none to see. */
export function FileListBody(props: FileListBodyProps) {
  const { activeTab, status, files } = props.view;
  const shown = useMemoryBodyStatus(status, files.length > 0);
  return (
    <CrossFade phaseKey={`${activeTab} ${shown}`}>
      <ShownFiles {...props} status={shown} />
    </CrossFade>
  );
}

const PLACEHOLDERS = ['a', 'b', 'c', 'd'];

function ShownFiles({ status, view, onRetry, onLoadMore, ...row }: FileListBodyProps & { status: string }) {
  const { t } = useTranslation();
  const { files, hasMore, loadingMore } = view;
  switch (status) {
    case 'pending':
      return null;
    case 'loading':
      return (
        <FileDirectoryList aria-busy>
          {PLACEHOLDERS.map((key) => (
            <FileListSkeletonRow key={key} />
          ))}
        </FileDirectoryList>
      );
    case 'error': {
      const action = { label: t('common.retry'), onClick: onRetry };
      return <LoadFailedState title={t('memory.files.error.title')} text={t('memory.files.error.text')} action={action} />;
    }
    case 'unavailable':
      return <EmptyState title={t('memory.files.unavailable.title')} text={t('memory.files.unavailable.text')} />;
  }
  if (files.length === 0) return <EmptyState title={t('memory.files.empty.title')} text="" />;
  return (
    <>
      <FileDirectoryList>
        {files.map((file) => (
          <ListedFile key={file.id} file={file} {...row} />
        ))}
      </FileDirectoryList>
      {hasMore && <TopicLoadMore loading={loadingMore} onLoadMore={onLoadMore} />}
    </>
  );
}

const ListedFile = memo(({ file, hideType, onOpen }: ListedFileProps) => {
  const { t } = useTranslation();
  if (file.recapProcessing) return <FileListSkeletonRow label={t('recap.generating')} />;
  return <FileRow file={file} appearance="directory" hideType={hideType} onOpen={onOpen} />;
});
