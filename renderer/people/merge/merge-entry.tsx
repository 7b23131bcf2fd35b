import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Avatar } from '../../ui/avatars/avatar.tsx';
import { personIdentity } from '../../ui/avatars/identity.ts';
import { Card } from '../../ui/surfaces/card.tsx';
import styles from './merge-entry.module.css';
import type { PeopleMergeEntry } from './use-merge-questions.ts';

/** Each place of a cluster as left edge, top edge and size in px, by the number of faces. */
const CLUSTER_SLOTS: Readonly<Record<number, readonly (readonly [left: number, top: number, size: number])[]>> = {
  2: [
    [0, 22.4, 31],
    [22.5, 1, 25],
  ],
  3: [
    [0, 22.4, 31],
    [22.5, 1, 25],
    [34.5, 26.3, 25],
  ],
  4: [
    [0, 22.8, 31],
    [22.5, 1.4, 25],
    [34.5, 26.7, 25],
    [0, 0.7, 20],
  ],
};
const CLUSTER_WIDTH = 84;
const CLUSTER_HEIGHT = 55;
/** No face is larger than that of a person's card. */
const CLUSTER_MAX_SCALE = 36 / 31;
const MOST_FACES = 4;

type Face = PeopleMergeEntry['faces'][number];

/** The first faces, and how many others there are. */
export function FaceCluster({ faces, scale }: { faces: readonly Face[]; scale: number }) {
  const hidden = faces.length > MOST_FACES ? faces.length - MOST_FACES + 1 : 0;
  const slots = CLUSTER_SLOTS[Math.min(Math.max(faces.length, 2), MOST_FACES)] ?? [];
  const placeOf = (at: number) => {
    const [left = 0, top = 0, size = 20] = slots[at] ?? [];
    const diameter = Math.round(size * scale);
    return { left: Math.round(left * scale), top: Math.round(top * scale), width: diameter, height: diameter };
  };
  const first = hidden > 0 ? 1 : 0;
  return (
    <span
      className={styles.cluster}
      style={{ width: Math.round(CLUSTER_WIDTH * scale), height: Math.round(CLUSTER_HEIGHT * scale) }}
      aria-hidden
    >
      {hidden > 0 && (
        <span className={styles.others} style={placeOf(0)} data-long={hidden > 99 || undefined}>
          {`+${hidden}`}
        </span>
      )}
      {faces.slice(0, MOST_FACES - first).map(({ id, name }, at) => (
        <span key={id} style={placeOf(at + first)}>
          <Avatar size={placeOf(at + first).width} name={name} seedKey={personIdentity(id)} />
        </span>
      ))}
    </span>
  );
}

/** Invites the user to say who is the same person. */
export function PeopleMergeEntryCard({ entry: { count, faces, onOpen } }: { entry: PeopleMergeEntry }) {
  const { t } = useTranslation();
  const [scale, setScale] = useState(1);
  const measure = useCallback((box: HTMLElement | null) => {
    if (!box) return;
    const observer = new ResizeObserver(() => {
      const { clientWidth, clientHeight } = box;
      if (clientHeight === 0) return;
      const next = Math.min(CLUSTER_MAX_SCALE, clientHeight / CLUSTER_HEIGHT, clientWidth / CLUSTER_WIDTH);
      setScale((last) => (Math.abs(next - last) > 0.01 ? next : last));
    });
    observer.observe(box);
    return () => observer.disconnect();
  }, []);
  return (
    <Card
      as="button"
      border="none"
      interactive
      background="color-mix(in srgb, var(--zelu-tint-blue-strong) 80%, transparent)"
      hoverBackground="var(--zelu-tint-blue-strong)"
      className={styles.entry}
      data-people-merge-entry
      onClick={onOpen}
    >
      <span ref={measure} className={styles.faces}>
        <FaceCluster faces={faces} scale={scale} />
      </span>
      <span className={styles.title}>{t('memory.people.confirm.entry', { count })}</span>
    </Card>
  );
}
