import Check from 'lucide-react/icons/check';
import { type CSSProperties, type Ref, useEffect, useState } from 'react';
import { Avatar } from '../../ui/avatars/avatar.tsx';
import { personAvatarTone, personIdentity } from '../../ui/avatars/identity.ts';
import { PEOPLE_MERGE_LAYOUTS, type PeopleMergeLayout, type RestPose } from './layouts.ts';
import styles from './merge-pair.module.css';
import type { PeopleMergeCardPerson, PeopleMergeQuestionView } from './merge-questions.ts';
import { NameWithArrow } from './name-with-arrow.tsx';

const FACE_SIZE = 56;
/** A card that was pressed stays lifted while its page opens. */
const OPENING_HOLD_MS = 900;

const restStyle = ({ x, y, turn, scale }: RestPose) => ({ translate: `${x}px ${y}px`, rotate: `${turn}deg`, scale: String(scale) });

const cardGround = ({ id }: PeopleMergeCardPerson) =>
  `color-mix(in srgb, ${personAvatarTone(personIdentity(id)).accent} 10%, var(--zelu-surface))`;

interface PairProps {
  question: PeopleMergeQuestionView;
  layout: PeopleMergeLayout;
  /** The next pair is taking its place. */
  leaving: boolean;
  pairRef?: Ref<HTMLDivElement>;
  /** Nothing happens while it is missing. */
  onOpenPerson: ((person: PeopleMergeCardPerson) => void) | undefined;
}

/** The two cards of a question. The left one is who remains. */
export function Pair({ question, layout, leaving, pairRef, onOpenPerson }: PairProps) {
  const poses = PEOPLE_MERGE_LAYOUTS[layout];
  const card = { onOpen: onOpenPerson };
  return (
    <div
      ref={pairRef}
      className={styles.pair}
      data-merge-question={question.id}
      data-layout={layout}
      data-leaving={leaving || undefined}
      aria-hidden={leaving || undefined}
      inert={leaving}
    >
      <PersonCard {...card} person={question.upper} pose={poses.left} isRemaining />
      <PersonCard {...card} person={question.lower} pose={poses.right} />
    </div>
  );
}

interface PersonCardProps {
  person: PeopleMergeCardPerson;
  pose: RestPose;
  isRemaining?: boolean;
  onOpen: PairProps['onOpenPerson'];
}

function PersonCard({ person, pose, isRemaining = false, onOpen }: PersonCardProps) {
  const { id, name, openable, detail } = person;
  const [isOpening, setOpening] = useState(false);
  useEffect(() => {
    if (!isOpening) return;
    const timer = setTimeout(() => setOpening(false), OPENING_HOLD_MS);
    return () => clearTimeout(timer);
  }, [isOpening]);
  const open = () => {
    if (!onOpen) return;
    setOpening(true);
    onOpen(person);
  };
  return (
    <button
      type="button"
      disabled={!openable}
      className={styles.card}
      style={{ ...restStyle(pose), '--ground': cardGround(person) } as CSSProperties}
      data-merge-part="card"
      data-opening={isOpening || undefined}
      onClick={open}
    >
      {isRemaining && (
        <span className={styles.shine} aria-hidden>
          <span data-merge-part="sheen" />
        </span>
      )}
      <span className={styles.face} data-merge-part={isRemaining ? 'face' : undefined}>
        <Avatar size={FACE_SIZE} name={name} seedKey={personIdentity(id)} />
        {isRemaining && (
          <span className={styles.tick} data-merge-part="tick" aria-hidden>
            <Check size={11} strokeWidth={3} />
          </span>
        )}
      </span>
      <span className={styles.words}>
        {openable ? (
          <NameWithArrow name={name} />
        ) : (
          <span className={styles.name} data-clamped data-tooltip={name}>
            {name}
          </span>
        )}
        {detail && (
          <span className={styles.detail} data-tooltip={detail}>
            {detail}
          </span>
        )}
      </span>
    </button>
  );
}
