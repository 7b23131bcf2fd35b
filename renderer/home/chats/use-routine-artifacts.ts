import { useEffect, useMemo, useState } from 'react';
import type { HomeRoutineArtifact } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { filePreviewKind } from '../../files/preview-kind.ts';
import { useStore } from '../../store.ts';
import type { FileArtworkSource } from '../../ui/files/artwork-kind.ts';
import { homeArtifactFormat, homeImageUrl } from '../feed/artifact-content.ts';
import type { HomeChatDetail, HomeChatEntry } from './navigation.ts';
import { HomeRoutineArtifactsStore, routineArtifactId } from './routine-artifacts-store.ts';

export interface HomeRoutineArtifactRow extends FileArtworkSource {
  readonly id: string;
  readonly typeLabel: string;
  /** What a press shows. The server finds the artifact anew for it. */
  readonly detail: HomeChatDetail;
}

export function homeRoutineArtifactItem(item: HomeRoutineArtifact): HomeRoutineArtifactRow {
  const { delivery, artifact, viewed_target: viewedTarget } = item;
  const { artifact_id, title, kind, mime_type: mimeType = '', thumbnail, target } = artifact;
  const typeLabel = homeArtifactFormat(title, mimeType) || i18n.t('memory.kind.artifact');
  const thumbnailUrl = homeImageUrl(thumbnail);
  return {
    ...{ id: routineArtifactId(item), title, typeLabel },
    ...(target.kind === 'resource' && { resourceId: target.resource_id }),
    ...(thumbnailUrl && { thumbnailUrl }),
    previewKind: filePreviewKind({ fileType: '', previewMode: '', artifactType: kind, format: typeLabel, mimeType }),
    detail: {
      ...{ title, receipt: null, ...(viewedTarget && { viewedTarget }) },
      target: { kind: 'delivery', delivery, tab: 'artifacts', anchor: { kind: 'artifact', artifact_id } },
    },
  };
}

/** All that a routine has made, where the home page has asked the chat for it. */
export function useHomeRoutineArtifacts(entry: HomeChatEntry | null) {
  const routineId = entry?.opening.artifacts ? entry.opening.routineId : '';
  const [owned, setOwned] = useState(() => ({ entry, store: new HomeRoutineArtifactsStore(routineId) }));
  if (owned.entry !== entry) setOwned({ entry, store: new HomeRoutineArtifactsStore(routineId) });
  const { store } = owned;
  useEffect(() => {
    if (!routineId) return;
    store.start();
    return () => store.stop();
  }, [store, routineId]);
  const state = useStore(store);
  const items = useMemo(() => state.items.map(homeRoutineArtifactItem), [state.items]);
  const { scrollTop, next, retry, rememberScroll } = store;
  return { state, items, scrollTop, next, retry, rememberScroll };
}
