import Pencil from 'lucide-react/icons/pencil';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ownLabelId } from '../../common/speakers.ts';
import { useSignedInAccountId } from '../server/auth-state.tsx';
import { Avatar } from '../ui/avatars/avatar.tsx';
import { personIdentity, speakerAvatarColor, speakerAvatarMark } from '../ui/avatars/identity.ts';
import { classNames } from '../ui/class-names.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Tooltip } from '../ui/controls/tooltip.tsx';
import type { RecapTranscriptRow } from './transcript-rows.ts';
import styles from './transcript-speaker.module.css';

const AVATAR_SIZE = 20;

type Speaker = Pick<RecapTranscriptRow, 'speakerIndex' | 'speakerLabelId' | 'speakerLabel' | 'isUser'>;

/** A known person has the colour that lists of people give them. */
export function TranscriptSpeakerAvatar({ speakerIndex, speakerLabelId, speakerLabel, isUser = false }: Speaker) {
  const account = useSignedInAccountId();
  const labelId = speakerLabelId ?? (isUser && account !== null ? ownLabelId(account) : undefined);
  const look = labelId
    ? { name: speakerLabel, seedKey: personIdentity(labelId) }
    : { initial: speakerAvatarMark(speakerIndex), fill: speakerAvatarColor(speakerIndex) };
  return <Avatar size={AVATAR_SIZE} {...look} />;
}

export interface TranscriptSpeakerMetaProps {
  speakerLabel: string;
  timeLabel?: string;
  /** Where the words were heard. */
  sourceLabel?: string;
  onEditSpeaker?: () => void;
}

/** The line above a paragraph: who said it, and when. */
export function TranscriptSpeakerMeta({ speakerLabel, timeLabel, sourceLabel, onEditSpeaker }: TranscriptSpeakerMetaProps) {
  const { t } = useTranslation();
  const name = (
    <>
      <SpeakerName name={speakerLabel} />
      {onEditSpeaker && <Pencil {...iconStroke(12)} aria-hidden />}
      {sourceLabel && (
        <>
          <Dot />
          {sourceLabel}
        </>
      )}
    </>
  );
  return (
    <div className={styles.meta}>
      {onEditSpeaker ? (
        <button type="button" className={classNames(styles.edit, 'zelu-tooltip')} onClick={onEditSpeaker}>
          {name}
          <Tooltip label={t('recap.speakerEditName')} />
        </button>
      ) : (
        name
      )}
      {timeLabel && (
        <>
          <Dot />
          {timeLabel}
        </>
      )}
    </div>
  );
}

/** A name that the speaker gets while the paragraph is on screen fades in. */
function SpeakerName({ name }: { name: string }) {
  const [firstName] = useState(name);
  return (
    <span key={name} dir="auto" className={styles.name} data-renamed={name !== firstName || undefined}>
      {name}
    </span>
  );
}

const Dot = () => (
  <>
    {' '}
    <span aria-hidden>·</span>{' '}
  </>
);
