import Link from 'lucide-react/icons/link';
import ListTodo from 'lucide-react/icons/list-todo';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { HomeArtifact, HomeDeliveryAnswer } from '../../common/home-feed.ts';
import { FileChip } from '../chat/feed/file-chip.tsx';
import { OutputFileIcon, outputFileIconKind } from '../chat/outputs/output-file-icon.tsx';
import { Markdown } from '../content/markdown/markdown.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { DialogChrome, focusBody } from '../ui/dialogs/dialog-chrome.tsx';
import styles from './delivery-dialog.module.css';

export interface HomeDeliveryContentProps {
  delivery: HomeDeliveryAnswer;
  /** There is something to read, and it has been painted. */
  onVisible: () => void;
  onArtifact: (artifact: HomeArtifact) => void;
}

export interface HomeDeliveryDialogProps extends Omit<HomeDeliveryContentProps, 'delivery'> {
  /** Null closes it. */
  delivery: HomeDeliveryAnswer | null;
  onClose: () => void;
}

/** What a routine has found, whole, above the home page. */
export function HomeDeliveryDialog({ delivery, onClose, ...content }: HomeDeliveryDialogProps) {
  // It still shows while the dialog goes.
  const [last, setLast] = useState(delivery);
  if (delivery && delivery !== last) setLast(delivery);
  return (
    <DialogChrome
      open={delivery !== null}
      onClose={onClose}
      title={(last?.resolved_artifact ?? last)?.title}
      className={styles.dialog}
      onOpenAutoFocus={focusBody}
    >
      {last && <HomeDeliveryContent delivery={last} {...content} />}
    </DialogChrome>
  );
}

const isOpenedElsewhere = ({ target }: HomeArtifact) => target.kind === 'resource' || target.kind === 'external_link';

export function HomeDeliveryContent({ delivery, onVisible, onArtifact }: HomeDeliveryContentProps) {
  const { t } = useTranslation();
  const { resolved_artifact: resolved } = delivery;
  const body = (resolved ? resolved.body : delivery.body)?.trim() ?? '';
  const artifacts = resolved ? [resolved].filter((artifact) => !body && isOpenedElsewhere(artifact)) : delivery.artifacts;
  const isReadable = body !== '' || (!resolved && artifacts.length > 0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each delivery is seen anew
  useEffect(() => {
    if (!isReadable) return;
    const frame = requestAnimationFrame(onVisible);
    return () => cancelAnimationFrame(frame);
  }, [delivery, isReadable, onVisible]);

  if (!body && artifacts.length === 0) return <p role="status">{t('forYou.feed.contentUnavailable')}</p>;
  return (
    <>
      {body && <Markdown text={body} typography="document" appear={false} />}
      {artifacts.length > 0 && (
        <div className={styles.artifacts}>
          {artifacts.map((artifact) => (
            <button key={artifact.artifact_id} type="button" className={styles.artifact} onClick={() => onArtifact(artifact)}>
              <FileChip name={artifact.title} mark={<ArtifactMark artifact={artifact} />} />
            </button>
          ))}
        </div>
      )}
    </>
  );
}

function ArtifactMark({ artifact: { kind, title } }: { artifact: HomeArtifact }) {
  if (kind === 'todo' || kind === 'task') return <ListTodo {...iconStroke(16)} aria-hidden />;
  if (kind === 'link') return <Link {...iconStroke(16)} aria-hidden />;
  return <OutputFileIcon kind={outputFileIconKind(kind, title)} />;
}
