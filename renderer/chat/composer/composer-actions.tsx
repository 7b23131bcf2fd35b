import ArrowUp from 'lucide-react/icons/arrow-up';
import Check from 'lucide-react/icons/check';
import Mic from 'lucide-react/icons/mic';
import Plus from 'lucide-react/icons/plus';
import Square from 'lucide-react/icons/square';
import X from 'lucide-react/icons/x';
import { type MouseEvent, type PointerEvent, type ReactNode, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { takePickedFiles } from '../../ui/picked-files.ts';
import styles from './composer-actions.module.css';
import type { ComposerVoice } from './composer-controls.ts';
import { VoiceWaveform } from './voice-waveform.tsx';

/** A press with the mouse leaves the focus in the text field. */
export const keepFocus = { onMouseDown: (event: MouseEvent) => event.preventDefault() };

interface ActionButtonProps {
  label: string;
  tone: 'accent' | 'foreground';
  disabled: boolean;
  onClick: () => void;
  children: ReactNode;
}

/** The filled button. Those to send, stop and confirm take each other's place, where a double click would press two of them. */
function ActionButton({ label, tone, disabled, onClick, children }: ActionButtonProps) {
  return (
    <button
      type="button"
      className={`${styles.action} zelu-tooltip`}
      aria-label={label}
      data-tone={tone}
      disabled={disabled}
      onClick={({ detail }) => detail < 2 && onClick()}
      {...keepFocus}
    >
      {children}
      <Tooltip label={label} />
    </button>
  );
}

function SendButton({ disabled, onSend }: { disabled: boolean; onSend: () => void }) {
  const { t } = useTranslation();
  return (
    <ActionButton label={t('chat.composer.send')} tone="accent" disabled={disabled} onClick={onSend}>
      <ArrowUp {...iconStroke(18)} aria-hidden />
    </ActionButton>
  );
}

function StopButton({ disabled, onStop }: { disabled: boolean; onStop: () => void }) {
  const { t } = useTranslation();
  return (
    <ActionButton label={t('chat.composer.stop')} tone="foreground" disabled={disabled} onClick={onStop}>
      <Square size={12} fill="currentColor" strokeWidth={0} aria-hidden />
    </ActionButton>
  );
}

function ConfirmDictationButton({ voice: { status, onConfirm } }: { voice: ComposerVoice }) {
  const { t } = useTranslation();
  const isStopping = status === 'stopping';
  const label = t(isStopping ? 'chat.voice.stopping' : 'chat.voice.done');
  return (
    <ActionButton label={label} tone="accent" disabled={status !== 'recording'} onClick={onConfirm}>
      {isStopping ? <Spinner size={16} /> : <Check {...iconStroke(18)} aria-hidden />}
    </ActionButton>
  );
}

export function AddFilesButton({ disabled, onPick }: { disabled: boolean; onPick: (files: readonly File[]) => void }) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  const label = t('chat.composer.add');
  return (
    <>
      <input ref={input} type="file" multiple hidden onChange={({ target }) => onPick(takePickedFiles(target))} />
      <IconButton
        label={label}
        variant="ghost"
        size="md"
        shape="circle"
        className="zelu-tooltip"
        disabled={disabled}
        onClick={() => input.current?.click()}
      >
        <Plus {...iconStroke(18)} aria-hidden />
        <Tooltip label={label} />
      </IconButton>
    </>
  );
}

/** Stands in place of the button that adds files. */
export function CancelDictationButton({ voice: { status, onCancel } }: { voice: ComposerVoice }) {
  const { t } = useTranslation();
  const isStopping = status === 'stopping';
  const label = t(isStopping ? 'chat.voice.stopping' : 'chat.voice.cancel');
  return (
    <IconButton label={label} variant="ghost" size="md" shape="circle" className="zelu-tooltip" disabled={isStopping} onClick={onCancel}>
      <X {...iconStroke(18)} aria-hidden />
      <Tooltip label={label} />
    </IconButton>
  );
}

export interface MicrophoneButtonProps {
  voice: ComposerVoice;
  canSend: boolean;
  /** A listening has the microphone. */
  isTaken: boolean;
}

/** Dictation begins with the press, so that no word is lost. The click that follows it says nothing new. */
export function MicrophoneButton({ voice, canSend, isTaken }: MicrophoneButtonProps) {
  const { t } = useTranslation();
  const isAllowed = canSend && !isTaken;
  const start = () => isAllowed && voice.onStart();
  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    start();
  };
  const reason = canSend ? 'chat.voice.unavailable.listening' : 'chat.voice.unavailable.busy';
  const label = t(isAllowed ? 'chat.voice.start' : reason);
  return (
    <IconButton
      label={label}
      variant="ghost"
      size="md"
      shape="circle"
      className="zelu-tooltip"
      disabled={!isAllowed}
      onPointerDown={onPointerDown}
      // A click without a pointer comes from the keyboard or a screen reader.
      onClick={(event) => event.detail === 0 && start()}
      {...keepFocus}
    >
      <Mic {...iconStroke(18)} aria-hidden />
      <Tooltip label={label} />
    </IconButton>
  );
}

export interface ComposerActionsProps {
  voice: ComposerVoice | undefined;
  isDictating: boolean;
  /** A listening has the microphone. */
  isMicrophoneTaken: boolean;
  canSend: boolean;
  /** There is something to send, too. */
  isSendable: boolean;
  showStop: boolean;
  canStop: boolean;
  onSend: () => void;
  onStop: () => void;
}

/** What stands at the end of the composer's row. */
export function ComposerActions({ voice, isDictating, isMicrophoneTaken, canSend, isSendable, ...run }: ComposerActionsProps) {
  const content = () => {
    if (voice && isDictating) {
      return (
        <>
          <VoiceWaveform voice={voice} />
          <ConfirmDictationButton voice={voice} />
        </>
      );
    }
    if (run.showStop) return <StopButton disabled={!run.canStop} onStop={run.onStop} />;
    return (
      <>
        {voice && <MicrophoneButton voice={voice} canSend={canSend} isTaken={isMicrophoneTaken} />}
        <SendButton disabled={!isSendable} onSend={run.onSend} />
      </>
    );
  };
  return (
    <div className={styles.actions} data-with-voice={voice !== undefined || undefined}>
      {content()}
    </div>
  );
}
