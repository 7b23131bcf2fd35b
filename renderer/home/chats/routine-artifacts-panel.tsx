import { type RefObject, useId, useLayoutEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { OutputError } from '../../chat/outputs/outputs-panel.tsx';
import { Button } from '../../ui/controls/button.tsx';
import { FileArtwork } from '../../ui/files/file-artwork.tsx';
import {
  ArtifactPanel,
  ArtifactPanelList,
  ArtifactPanelMessage,
  ArtifactPanelRow,
  ArtifactPanelSkeletonRow,
  ArtifactPanelTitle,
} from '../../ui/panels/artifact-panel.tsx';
import styles from './routine-artifacts-panel.module.css';
import type { HomeRoutineArtifactRow, useHomeRoutineArtifacts } from './use-routine-artifacts.ts';

export interface HomeRoutineArtifactsPanelProps extends ReturnType<typeof useHomeRoutineArtifacts> {
  id: string;
  panelRef: RefObject<HTMLDivElement | null>;
  onOpen: (row: HomeRoutineArtifactRow) => void;
}

/** Lists all that a routine has made. It opens again where the user has left it. */
export function HomeRoutineArtifactsPanel(props: HomeRoutineArtifactsPanelProps) {
  const { id, panelRef, state, items, scrollTop, next, retry, rememberScroll, onOpen } = props;
  const { loaded, loading, failed, nextCursor } = state;
  const { t } = useTranslation();
  const titleId = useId();
  useLayoutEffect(() => {
    if (panelRef.current) panelRef.current.scrollTop = scrollTop;
  }, [panelRef, scrollTop]);
  return (
    <ArtifactPanel
      id={id}
      ref={panelRef}
      className={styles.panel}
      labelledBy={titleId}
      busy={loading}
      compactRows
      solid
      onScroll={({ currentTarget }) => rememberScroll(currentTarget.scrollTop)}
    >
      <ArtifactPanelTitle id={titleId}>{t('listening.workspace.artifacts')}</ArtifactPanelTitle>
      <ArtifactPanelList>
        {items.map((row) => (
          <ArtifactPanelRow
            key={row.id}
            icon={<FileArtwork file={row} size={40} />}
            title={row.title}
            meta={row.typeLabel}
            onClick={() => onOpen(row)}
          />
        ))}
        {loading && <ArtifactPanelSkeletonRow />}
      </ArtifactPanelList>
      {failed && <OutputError onRetry={retry}>{t('resource.loadFailed')}</OutputError>}
      {!failed && loaded && items.length === 0 && <ArtifactPanelMessage>{t('memory.files.empty.title')}</ArtifactPanelMessage>}
      {!failed && nextCursor && (
        <Button size="sm" className={styles.more} disabled={loading} onClick={next}>
          {t('common.loadMore')}
        </Button>
      )}
    </ArtifactPanel>
  );
}
