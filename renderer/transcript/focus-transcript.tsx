import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { useLingeringLiveCaption } from '../listening/caption/lingering-caption.ts';
import { ListeningLiveTranscript } from '../listening/caption/live-transcript.tsx';
import { useMicrophoneLack } from '../listening/capture-state.ts';
import { FocusState } from '../listening/focus-state.tsx';
import { SkeletonBlock, SkeletonLine } from '../ui/surfaces/skeleton.tsx';
import { AnimatedWaveform } from '../ui/transitions/animated-waveform.tsx';
import styles from './focus-transcript.module.css';
import { Paragraphs, type ParagraphsProps } from './paragraphs.tsx';

/** The first words of a session stay so long, until they come back as a paragraph. */
const TRANSCRIPT_HANDOFF_LINGER_MS = 8000;

export interface TranscriptViewProps extends ParagraphsProps {
  /** The session runs. */
  live: boolean;
  onRetry: () => void;
}

export interface ListeningFocusTranscriptProps extends TranscriptViewProps {
  /** The words that are being spoken. */
  liveTranscript?: string;
  /** False where these words stand beside the transcript already. */
  showCaption?: boolean;
  presentation?: 'workspace' | 'floating';
}

/** The transcript of a listening session, which grows at its end. */
export function ListeningFocusTranscript({
  liveTranscript = '',
  showCaption = true,
  presentation = 'workspace',
  ...view
}: ListeningFocusTranscriptProps) {
  const { t } = useTranslation();
  const { transcript, live } = view;
  const caption = live ? liveTranscript : '';
  const words = useLingeringLiveCaption(caption.trimStart(), TRANSCRIPT_HANDOFF_LINGER_MS);
  const isPending = live && transcript.status === 'ready' && transcript.segments.length === 0 && words.visible;
  return (
    <section className={styles.transcript} aria-label={t('listening.workspace.transcript')} data-presentation={presentation}>
      {isPending ? (
        <div className={styles.pending} data-state={words.speaking ? 'speaking' : 'settling'} aria-live={showCaption ? 'polite' : 'off'}>
          <div>
            <AnimatedWaveform />
            <p dir="auto">{words.text}</p>
          </div>
        </div>
      ) : (
        <Transcript {...view} />
      )}
      {showCaption && <ListeningLiveTranscript text={isPending ? '' : caption} lingerMs={0} />}
    </section>
  );
}

/** Stands apart, so that the words that are being spoken don't draw it again. */
const Transcript = memo(function Transcript({ live, onRetry, ...paragraphs }: TranscriptViewProps) {
  const { t } = useTranslation();
  const { status, segments } = paragraphs.transcript;
  const liveMessage = useMicrophoneLack() ? 'settings.audioDevice.activeNone' : 'listening.workspace.transcriptListening';
  if (segments.length > 0) return <Paragraphs {...paragraphs} />;
  if (status === 'loading') return <TranscriptSkeleton />;
  if (status === 'error') return <FocusState message={t('listening.workspace.transcriptFailed')} onRetry={onRetry} />;
  return <FocusState message={t(live ? liveMessage : 'listening.workspace.transcriptEmpty')} />;
});

/** The widths of a speaker's line and of the text below it. */
const SKELETON_ROWS = [
  ['22%', '86%'],
  ['18%', '64%'],
  ['26%', '78%'],
] as const;

function TranscriptSkeleton() {
  return (
    <div aria-busy className={styles.skeleton}>
      {SKELETON_ROWS.map(([meta, text]) => (
        <div key={meta}>
          <SkeletonBlock width={20} height={20} radius="full" />
          <div>
            <SkeletonLine width={meta} height={18} />
            <SkeletonLine width={text} height={20} />
          </div>
        </div>
      ))}
    </div>
  );
}
