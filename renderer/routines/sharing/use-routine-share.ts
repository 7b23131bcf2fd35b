import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Generation } from '../../../common/concurrency/generation.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { currentUser } from '../../store.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { SidekickEntry } from '../models.ts';
import { routineSharePreviewView } from './copy-view.ts';
import { type RoutinePreview, type RoutineShareApi, RoutineShareStaleError } from './share-clients.ts';
import type { RoutineShareSheetProps } from './share-sheet.tsx';
import { noteRoutineShared } from './shared-routines.ts';

interface Share {
  readonly open: boolean;
  /** Counts the reads. */
  readonly read: number;
  readonly state: RoutineShareSheetProps['state'];
  readonly preview: RoutinePreview | null;
  readonly linkStatus: RoutineShareSheetProps['linkStatus'];
  readonly url: string | null;
}

const NOTHING: Omit<Share, 'read' | 'open'> = { state: 'loading', preview: null, linkStatus: 'idle', url: null };

/** Gives a routine away: first its owner sees the copy, then a link is made for that very copy. */
export function useRoutineShare(api: RoutineShareApi) {
  const { t } = useTranslation();
  const [share, setShare] = useState<Share>({ ...NOTHING, open: false, read: 0 });
  const [reads] = useState(() => new Generation());
  const isCurrent = useRef<() => boolean>(() => false);
  const subject = useRef<SidekickEntry>(undefined);
  const change = (change: Partial<Share>) => setShare((share) => ({ ...share, ...change }));

  async function load(): Promise<void> {
    const routine = subject.current;
    if (!routine) return;
    const isWanted = reads.next();
    isCurrent.current = isWanted;
    setShare(({ read }) => ({ ...NOTHING, open: true, read: read + 1 }));
    try {
      const preview = await api.preview(routine);
      if (!isWanted()) return;
      noteRoutineShared(routine.id, preview.shared);
      change({ state: 'ready', preview, ...(preview.link && { url: preview.link.url, linkStatus: 'created' }) });
    } catch (failure) {
      if (!isWanted()) return;
      captureRendererException(failure, { error_origin: 'routine-share-preview' });
      change({ state: 'failed' });
    }
  }

  async function createLink({ snapshotId }: RoutinePreview): Promise<void> {
    const [isLatest, isSameUser] = [isCurrent.current, currentUser()];
    const isWanted = () => isLatest() && isSameUser();
    const routine = subject.current;
    change({ linkStatus: 'creating' });
    try {
      const { url } = await api.createLink({ snapshotId });
      if (routine && isSameUser()) noteRoutineShared(routine.id, true);
      if (!isWanted()) return;
      change({ url, linkStatus: 'created' });
      await copy(url);
    } catch (failure) {
      if (!isWanted()) return;
      change({ linkStatus: 'idle' });
      notify.error(t('sidekick.share.failed'));
      if (failure instanceof RoutineShareStaleError) await load();
      else captureRendererException(failure, { error_origin: 'routine-share-link' });
    }
  }

  /** The link is there, whether or not it can be copied. */
  async function copy(url: string): Promise<void> {
    try {
      await writeClipboardText(url);
      notify.success(t('sidekick.share.copied'));
    } catch (failure) {
      captureRendererException(failure, { error_origin: 'routine-share-copy' });
      notify.error(t('sidekick.share.failed'));
    }
  }

  const { preview, url, ...shown } = share;
  const sheet: RoutineShareSheetProps = {
    ...shown,
    preview: preview && routineSharePreviewView(preview),
    controls: {
      onClose() {
        isCurrent.current = reads.next();
        change({ open: false });
      },
      onRetry: () => void load(),
      onShare: () => void (preview && share.linkStatus === 'idle' && createLink(preview)),
      onCopy: () => void (url && copy(url)),
    },
  };
  return {
    onShare(routine: SidekickEntry) {
      subject.current = routine;
      void load();
    },
    sheet,
  };
}
