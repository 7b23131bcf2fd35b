import Laptop from 'lucide-react/icons/laptop-minimal';
import Mic from 'lucide-react/icons/mic';
import MicOff from 'lucide-react/icons/mic-off';
import Smartphone from 'lucide-react/icons/smartphone';
import Square from 'lucide-react/icons/square';
import Watch from 'lucide-react/icons/watch';
import type { ReactNode } from 'react';
import { LiquidGlass } from '../../glass/liquid-glass.tsx';
import plainGround from '../../glass/on-plain-ground.module.css';
import { useKeptFocus } from '../../listening/kept-focus.ts';
import { ListeningWave, PlaySign } from '../../listening/listening-marks.tsx';
import { classNames } from '../../ui/class-names.ts';
import { Button } from '../../ui/controls/button.tsx';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import type { HomeListeningControlState, OnHomeAction } from '../records.ts';
import styles from './feed-listening-control.module.css';

export interface FeedListeningControlProps {
  state: HomeListeningControlState;
  onAction: OnHomeAction;
}

/** Starts, shows and ends listening, as the sidebar's control does. */
export function FeedListeningControl({ state, onAction }: FeedListeningControlProps) {
  const { phase, title, detail, actionTitle, capturePending = false, reminder = false, link } = state;
  const isBusy = phase === 'starting' || phase === 'stopping' || phase === 'switching';
  const isLive = phase === 'listening' || phase === 'stopping';
  const isRemote = phase === 'remote' || phase === 'switching';
  const isPending = isLive && capturePending;
  const focus = useKeptFocus<HTMLElement>(`${phase}:${isPending}`);
  return (
    <section
      {...focus}
      className={styles.control}
      aria-label={title}
      data-phase={phase}
      data-busy={isBusy || undefined}
      data-capture-pending={isPending || undefined}
      data-reminder={reminder || undefined}
      data-link={link}
    >
      {isBusy ? (
        <div className={classNames(styles.surface, styles.flat)} data-surface>
          {controls()}
        </div>
      ) : (
        <LiquidGlass
          className={classNames(styles.surface, plainGround.onPlainGround)}
          contentClassName={styles.content}
          radius="2-5xl"
          interactive
        >
          {controls()}
        </LiquidGlass>
      )}
    </section>
  );

  function controls(): ReactNode {
    return (
      <>
        <button
          type="button"
          className={styles.main}
          data-action="main"
          aria-label={actionTitle}
          disabled={isBusy || isPending}
          onClick={() => onAction(isLive || isRemote ? { type: 'openListening' } : { type: 'startListening', itemId: null })}
        >
          <span className={styles.glyph} aria-hidden>
            {glyph()}
          </span>
          <span className={styles.texts}>
            <span>{title}</span>
            {detail && <span className={styles.detail}>{detail}</span>}
          </span>
        </button>
        {isLive && <LiveButtons state={state} isBusy={isBusy} onAction={onAction} />}
        {isRemote && (
          <Button size="compact" data-action="switch" disabled={isBusy} onClick={() => onAction({ type: 'takeOverListening' })}>
            {state.switchLabel ?? actionTitle}
          </Button>
        )}
      </>
    );
  }

  function glyph(): ReactNode {
    if (isRemote) return <DeviceIcon device={state.remoteDevice} />;
    if (isLive) return <ListeningWave loading={isBusy || isPending} />;
    return isBusy ? <Spinner size={18} /> : <PlaySign size={18} />;
  }
}

function DeviceIcon({ device }: { device: HomeListeningControlState['remoteDevice'] }) {
  const Icon = device === 'laptop' ? Laptop : device === 'phone' ? Smartphone : Watch;
  return <Icon {...iconStroke(18)} aria-hidden />;
}

interface LiveButtonsProps extends FeedListeningControlProps {
  isBusy: boolean;
}

function LiveButtons({ state: { muted, microphoneAvailable, muteLabel, stopLabel }, isBusy, onAction }: LiveButtonsProps) {
  const Microphone = muted ? MicOff : Mic;
  return (
    <>
      <IconButton
        label={muteLabel}
        variant="ghost"
        size="md"
        data-action="microphone"
        aria-pressed={muted}
        disabled={isBusy || !microphoneAvailable}
        onClick={() => onAction({ type: 'toggleListeningMicrophone' })}
      >
        <Microphone {...iconStroke(20)} aria-hidden />
      </IconButton>
      <span className={styles.divider} />
      <IconButton
        label={stopLabel}
        variant="ghost"
        size="md"
        data-action="stop"
        disabled={isBusy}
        onClick={() => onAction({ type: 'stopListening' })}
      >
        <Square {...iconStroke(14)} fill="currentColor" aria-hidden />
      </IconButton>
    </>
  );
}
