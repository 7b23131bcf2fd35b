import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import styles from './transcript-row.module.css';
import type { RecapTranscriptRow } from './transcript-rows.ts';
import { TranscriptSpeakerAvatar, TranscriptSpeakerMeta } from './transcript-speaker.tsx';

export type AssignSpeaker = (row: RecapTranscriptRow) => void;

/** A paragraph with its speaker. */
export const TranscriptRow = memo(function TranscriptRow({
  row,
  onAssignSpeaker,
}: {
  row: RecapTranscriptRow;
  onAssignSpeaker?: AssignSpeaker;
}) {
  const { t } = useTranslation();
  const assign = onAssignSpeaker && row.canAssign ? () => onAssignSpeaker(row) : undefined;
  const { speakerIndex, speakerLabelId, speakerLabel, isUser } = row;
  const avatar = <TranscriptSpeakerAvatar {...{ speakerIndex, speakerLabelId, speakerLabel, isUser }} />;
  return (
    <article className={styles.row} data-transcript-row data-side={row.side}>
      {assign ? (
        // The keyboard gets to the name.
        <button type="button" tabIndex={-1} aria-label={speakerLabel} className={styles.avatar} onClick={assign}>
          {avatar}
        </button>
      ) : (
        avatar
      )}
      <div>
        <TranscriptSpeakerMeta
          speakerLabel={speakerLabel}
          sourceLabel={row.side === 'local' ? t('listening.workspace.transcriptMicrophone') : undefined}
          timeLabel={row.timeLabel}
          onEditSpeaker={assign}
        />
        <p dir="auto">{row.text}</p>
      </div>
    </article>
  );
});
