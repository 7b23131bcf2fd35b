import Pause from 'lucide-react/icons/pause';
import Play from 'lucide-react/icons/play';
import RotateCw from 'lucide-react/icons/rotate-cw';
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDurationMs } from '../../content/cards/components/values.ts';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { notify } from '../../ui/notices/notify.ts';
import type { AudioControls, FileAction } from '../file-controls.ts';
import type { ResourceActions } from '../file-view.ts';
import styles from './audio-player.module.css';

const clock = (seconds: number) => formatDurationMs(Math.floor(seconds) * 1000);
const finite = (seconds: number) => (Number.isFinite(seconds) ? seconds : 0);

interface FileAudioPlayerProps {
  resource: ResourceActions;
  busy: FileAction | null;
  controls: AudioControls;
}

/** Plays a recording, whose bytes are fetched with the first press. */
export function FileAudioPlayer({ resource, busy, controls: { state, onLoad } }: FileAudioPlayerProps) {
  const { t } = useTranslation();
  const audio = useRef<HTMLAudioElement>(null);
  /** The user has pressed Play before there was any sound. */
  const isAwaited = useRef(false);
  const [isPlaying, setIsPlaying] = useState(false);
  const [isBuffering, setIsBuffering] = useState(false);
  const [currentTime, setCurrentTime] = useState(0);
  const [duration, setDuration] = useState(0);
  const [playbackFailed, setPlaybackFailed] = useState(false);

  const isReady = state?.status === 'ready';
  const failure = state?.status === 'error' ? state : playbackFailed;
  useFailureNotice(failure, resource.resourceId);

  const stop = () => {
    setIsPlaying(false);
    setIsBuffering(false);
  };
  const fail = () => {
    isAwaited.current = false;
    stop();
    setPlaybackFailed(true);
  };
  const play = () => {
    isAwaited.current = false;
    setPlaybackFailed(false);
    // A pause that comes before the first sound ends the start, which is no failure.
    audio.current?.play().catch((error: DOMException) => error.name !== 'AbortError' && fail());
  };
  const press = () => {
    if (isReady && audio.current && !playbackFailed) {
      if (audio.current.paused) play();
      else audio.current.pause();
    } else if (onLoad) {
      isAwaited.current = true;
      if (busy !== null) return;
      setPlaybackFailed(false);
      onLoad(resource);
    }
  };

  const isPending = state?.status === 'loading' || busy === 'audio' || isBuffering;
  const look = failure ? 'error' : isPending ? 'loading' : isPlaying ? 'playing' : 'paused';
  const label = t(isPending ? 'common.loading' : failure ? 'common.retry' : isPlaying ? 'common.pause' : 'common.play');
  const Icon = failure ? RotateCw : isPlaying ? Pause : Play;
  const times = [clock(currentTime), duration > 0 ? clock(duration) : '—:—'];
  const progress = duration > 0 ? Math.min(100, (currentTime / duration) * 100) : 0;
  return (
    <div className={styles.player} data-state={look}>
      {isReady && (
        // biome-ignore lint/a11y/useMediaCaption: Recordings of the user have none.
        <audio
          key={state.url}
          ref={audio}
          src={state.url}
          preload="metadata"
          hidden
          onLoadedMetadata={({ currentTarget }) => {
            setCurrentTime(0);
            setDuration(finite(currentTarget.duration));
            if (isAwaited.current) play();
          }}
          onTimeUpdate={({ currentTarget }) => setCurrentTime(currentTarget.currentTime)}
          onDurationChange={({ currentTarget }) => setDuration(finite(currentTarget.duration))}
          onPlaying={() => {
            setIsPlaying(true);
            setIsBuffering(false);
          }}
          onWaiting={() => setIsBuffering(true)}
          onCanPlay={() => setIsBuffering(false)}
          onPause={stop}
          onEnded={stop}
          onError={fail}
        />
      )}
      <IconButton
        label={label}
        shape="circle"
        className="zelu-tooltip"
        disabled={(!isReady && !onLoad) || (busy !== null && busy !== 'audio')}
        onClick={press}
      >
        {isPending ? <Spinner size={16} /> : <Icon {...iconStroke(16)} fill={failure ? 'none' : 'currentColor'} aria-hidden />}
        <Tooltip label={label} />
      </IconButton>
      <input
        type="range"
        className={styles.position}
        style={{ '--played': `${progress}%` } as CSSProperties}
        min={0}
        max={duration || 1}
        step={0.1}
        value={currentTime}
        disabled={!isReady || duration === 0 || Boolean(failure)}
        aria-label={t('memory.files.audio.position')}
        aria-valuetext={times.join(' / ')}
        onChange={({ currentTarget }) => {
          const position = Number(currentTarget.value);
          if (audio.current) audio.current.currentTime = position;
          setCurrentTime(position);
        }}
      />
      <span className={styles.times}>{times.join(' / ')}</span>
    </div>
  );
}

/** Each failure is told once, and its notice goes when it is over. */
function useFailureNotice(failure: object | boolean, resourceId: string): void {
  const { t } = useTranslation();
  const told = useRef<object | boolean>(false);
  useEffect(() => {
    if (failure === told.current) return;
    told.current = failure;
    const id = `file-audio-error:${resourceId}`;
    if (failure) notify.error(t('memory.files.detail.loadFailed'), { id });
    else notify.dismiss(id);
  }, [failure, resourceId, t]);
}
