import { useTranslation } from 'react-i18next';
import type { ListeningControl } from '../../common/listening.ts';
import { createLogger } from '../../common/logger.ts';
import styles from './floating-window.module.css';
import { CountdownRing } from './marks.tsx';
import { OrbButton } from './orb-button.tsx';
import { PillButton } from './pill-button.tsx';
import { dismissFloatingMeeting, requestListeningStartInMainWindow } from './requests.ts';
import type { MeetingPose } from './use-meeting-pose.ts';

const logger = createLogger('floating-window');

export interface StartFaceProps {
  question: MeetingPose;
  visible: boolean;
  controlKind: ListeningControl;
}

/** Starts listening, and asks whether to when a meeting has begun. */
export function StartFace({ question: { holds, asks, meeting }, visible, controlKind }: StartFaceProps) {
  const { t } = useTranslation();
  return (
    <>
      <OrbButton />
      <p className={styles.question} aria-hidden={!holds || undefined} aria-live="polite">
        {holds && (
          <>
            <span>{t('floatingWindow.meeting.title')}</span>
            {meeting?.meetingApp && <span className={styles.meetingApp}>{meeting.meetingApp}</span>}
          </>
        )}
      </p>
      <PillButton
        label={t(controlKind === 'recover' ? 'chat.listening.button.recover' : 'floatingWindow.tooltip.startListening')}
        withoutHint={holds}
        action="start"
        className={styles.start}
        disabled={controlKind === 'busy'}
        onClick={() => {
          if (controlKind !== 'stop') requestListeningStartInMainWindow();
        }}
      >
        <svg width="16" height="16" viewBox="0 0 16 16" fill="currentColor" aria-hidden>
          <path d="M4.5 3.1c0-.8.9-1.3 1.6-.9l7.1 4.9c.6.4.6 1.3 0 1.8l-7.1 4.9c-.7.4-1.6 0-1.6-.9z" />
        </svg>
        {holds && visible && (
          <CountdownRing
            running={asks}
            onEnd={() => {
              logger.info('Meeting prompt timed out');
              dismissFloatingMeeting();
            }}
          />
        )}
      </PillButton>
    </>
  );
}
