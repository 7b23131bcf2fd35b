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
  return (
    <article className={styles.row} data-transcript-row data-side={row.side}>
      <TranscriptSpeakerAvatar speakerIndex={row.speakerIndex} speakerLabelId={row.speakerLabelId} speakerLabel={row.speakerLabel} />
      <div>
        <TranscriptSpeakerMeta
          speakerLabel={row.speakerLabel}
          sourceLabel={row.side === 'local' ? t('listening.workspace.transcriptMicrophone') : undefined}
          timeLabel={row.timeLabel}
          onEditSpeaker={onAssignSpeaker && row.canAssign ? () => onAssignSpeaker(row) : undefined}
        />
        <p dir="auto">{row.text}</p>
      </div>
    </article>
  );
});
