/*
 * Draws the row of buttons for a running session and turns presses into calls to the main process.
 * The strip itself keeps only which menu is in front; whether the shell is open belongs to its
 * parent. The capture and mute controls each reveal a menu, whose place goes back to the parent
 * through a callback. Stopping and muting don't change the view by themselves: the buttons follow
 * the state that comes back, so a refused request leaves them as they were.
 */
import AudioLines from 'lucide-react/icons/audio-lines';
import BookmarkPlus from 'lucide-react/icons/bookmark-plus';
import Mic from 'lucide-react/icons/mic';
import MicOff from 'lucide-react/icons/mic-off';
import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CaptureMuteState } from '../../common/capture.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import type { ListeningState } from '../../common/listening.ts';
import type { FloatingWindowGrowth, FloatingWindowPart } from '../../common/pill.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import type { QuickCaptureControls } from '../captures/quick-capture-controls.ts';
import { useQuickCaptureRows } from '../captures/quick-capture-menu.tsx';
import { CaptureChannelMenuCard, useCaptureChannelActions } from '../listening/capture-channels.tsx';
import { useCaptureMute } from '../listening/capture-state.ts';
import { RecordingMark } from '../listening/listening-marks.tsx';
import { useListeningArtifacts } from '../listening/outputs/use-listening-artifacts.ts';
import { reportFailure } from '../listening/report-failure.ts';
import { validListeningChatId } from '../listening/sidebar-control-model.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { notify } from '../ui/notices/notify.ts';
import styles from './floating-window.module.css';
import { OrbButton } from './orb-button.tsx';
import { PillButton } from './pill-button.tsx';
import { PillMenu, type PillMenus, usePillMenu } from './pill-menu.tsx';
import { openQuickCaptureNoteInMainWindow, pickQuickCaptureFiles } from './requests.ts';

/**
 * `undefined` means that the menu takes no place.
 */
type MenuChange = (part: FloatingWindowPart | undefined) => void;

export interface ListeningStripProps {
  state: ListeningState;
  /**
   * Made by the parent, because files dropped on the shell go through the same controls.
   */
  capture: QuickCaptureControls;
  /** The pill can be seen, and stands still. */
  mayOpenMenus: boolean;
  expanded: boolean;
  growth: FloatingWindowGrowth;
  onToggleExpanded: () => void;
  /** Told where each menu stands while it is open. */
  onMuteMenuChange: MenuChange;
  onCaptureMenuChange: MenuChange;
}

/** What can be done while Zelu listens, here or on another device. */
export function ListeningStrip({
  state: { controlKind, session },
  capture,
  mayOpenMenus,
  expanded,
  growth,
  onToggleExpanded,
  onMuteMenuChange,
  onCaptureMenuChange,
}: ListeningStripProps) {
  const { t } = useTranslation();
  // With another control kind, as for a session on another device, the mute and stop buttons stay
  // visible but are disabled.
  const isCapturing = controlKind === 'stop';
  // Kept above both menus, so that `capture` and `mute` can know which of them is in front.
  const [front, toFront] = useState<string>();
  const menus = { mayOpen: mayOpenMenus, expanded, growth, front, toFront };
  // Not awaited: the strip stays until a new listening state arrives, and a failure is told in a
  // notice.
  const stop = () => void reportFailure(window.zelu?.listening.stop(), t('listening.closeWindow.stopFailed'), 'floating-listening-stop');
  // While an audio clip is recorded, its stop button replaces the whole capture control, together
  // with the menu. The test is against `null`, so a start time of 0 would count as recording too.
  return (
    <>
      <OrbButton />
      <PillButton
        label={t(expanded ? 'floatingWindow.tooltip.hideTimeline' : 'floatingWindow.tooltip.showTimeline')}
        action="timeline"
        aria-expanded={expanded}
        onClick={onToggleExpanded}
      >
        <AudioLines {...iconStroke(16)} aria-hidden />
      </PillButton>
      {capture.audioStartedAt === null ? (
        <QuickCaptureControl session={session} capture={capture} menus={menus} onMenuChange={onCaptureMenuChange} />
      ) : (
        <PillButton label={t('chat.quickCapture.recording.stop')} action="capture" onClick={capture.onStopAudio}>
          <RecordingMark />
        </PillButton>
      )}
      <div className={styles.segment}>
        <MuteControl isCapturing={isCapturing} menus={menus} onMenuChange={onMuteMenuChange} />
        <PillButton
          label={t('floatingWindow.tooltip.stopListening')}
          action="stop"
          className={styles.half}
          disabled={!isCapturing}
          onClick={stop}
        >
          <i className={styles.stopMark} aria-hidden />
        </PillButton>
      </div>
    </>
  );
}

interface QuickCaptureControlProps extends Pick<ListeningState, 'session'> {
  capture: QuickCaptureControls;
  menus: PillMenus;
  onMenuChange: MenuChange;
}

/** Shows what can be added to the session while the pointer or the focus is there. */
function QuickCaptureControl({ session, capture, menus, onMenuChange }: QuickCaptureControlProps) {
  const { t } = useTranslation();
  const { open: isRevealed, triggerRef, containerProps, close } = usePillMenu('capture', menus);
  // A capture at work closes the menu even if the pointer is still there, and disables the button.
  const open = isRevealed && !capture.busy;
  // Reads the latest `capture` without being a dependency of the effect below. Otherwise each new
  // `capture` object would report the menu as closed and opened again.
  const reportOpen = useEffectEvent((open: boolean) => capture.onMenuOpenChange(open));
  // The cleanup reports the closing, and it also runs when the control is removed with its menu
  // open, as when an audio clip begins.
  useEffect(() => {
    if (!open) return;
    reportOpen(true);
    return () => reportOpen(false);
  }, [open]);
  // The chat id is turned from undefined into `null`, and a missing listening id into an empty
  // text, so the hook can be called without a session too.
  const { recapNowDisabled, recapNow } = useListeningArtifacts({
    chatId: validListeningChatId(session?.chat_id) ?? null,
    listeningId: String(session?.listening_id ?? ''),
    open,
  });
  // Uses the shared rows, but replaces what opens a note: the pill has no room for one, so it is
  // written in the main window.
  const { rows } = useQuickCaptureRows(
    { ...capture, onOpenNote: openQuickCaptureNoteInMainWindow },
    {
      // Picked files end in the same `onPickedFiles` as dropped ones.
      pickFiles: (kind) => void pickQuickCaptureFiles(kind, capture.onPickedFiles),
      generateRecap: { disabled: recapNowDisabled, onSelect: recapNow },
    },
  );
  return (
    <div className={styles.revealing} {...containerProps}>
      <PillButton
        ref={triggerRef}
        label={t('floatingWindow.tooltip.quickCapture')}
        withoutHint={open}
        action="capture"
        aria-expanded={open}
        disabled={capture.busy}
      >
        <BookmarkPlus {...iconStroke(16)} aria-hidden />
      </PillButton>
      {open && (
        <PillMenu onPartChange={onMenuChange} growth={menus.growth}>
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms. */}
          <div role="group" aria-label={t('chat.quickCapture.entry')} className={styles.menu}>
            {rows.map(({ key, label, icon: Icon, separatorBefore, disabled, onSelect }) => (
              <button
                key={key}
                type="button"
                data-action-key={key}
                data-separated={separatorBefore}
                disabled={disabled}
                onClick={() => {
                  // Closes first, as the pointer is still over the menu and would keep it open
                  // while the chosen action, such as picking files, goes on.
                  close();
                  onSelect();
                }}
              >
                {Icon && <Icon {...iconStroke(14)} aria-hidden />}
                <span>{label}</span>
              </button>
            ))}
          </div>
        </PillMenu>
      )}
    </div>
  );
}

/**
 * Changes only the channels named in `patch`: `{ microphone: true }` mutes the microphone and says
 * nothing about the system audio. It handles its own failures and doesn't reject for a refused
 * request, which is why the callers can drop the promise.
 */
async function setMuted(patch: Partial<CaptureMuteState>): Promise<void> {
  try {
    await window.zelu?.listening.setCaptureMute(patch);
  } catch (failure) {
    // The failure is both recorded and shown, since the button alone would only seem not to react.
    captureRendererException(failure, { error_origin: 'floating-capture-mute' });
    notify.error(i18n.t('meeting.capsule.live.muteFailed'), { id: 'listening-mute-failed' });
  }
}

interface MuteControlProps {
  isCapturing: boolean;
  menus: PillMenus;
  onMenuChange: MenuChange;
}

/** Mutes all that is recorded, and offers each source while the pointer or the focus is there. */
function MuteControl({ isCapturing, menus, onMenuChange }: MuteControlProps) {
  const { t } = useTranslation();
  const mute = useCaptureMute();
  const { state, paused } = mute;
  // In this state `true` means muted, so each toggle sends the opposite of the present value for
  // its own channel.
  const channels = useCaptureChannelActions(mute, {
    onToggleMicrophone: () => void setMuted({ microphone: !state.microphone }),
    onToggleSystemAudio: () => void setMuted({ systemAudio: !state.systemAudio }),
  });
  const { open: isRevealed, triggerRef, containerProps } = usePillMenu('mute', menus);
  // Without a channel to mute there is nothing to offer: the menu stays closed and the button is
  // disabled.
  const open = isRevealed && channels.length > 0;
  const Icon = paused ? MicOff : Mic;
  // The main button sends one value for both channels. If only the microphone is muted and
  // `paused` is false, `data-gated` marks the half-muted state and a press mutes both; once
  // `paused` is true, a press sends `false` for both, including the one that had been muted
  // before.
  return (
    <div className={styles.revealing} {...containerProps}>
      <PillButton
        ref={triggerRef}
        label={t(paused ? 'floatingWindow.tooltip.unmute' : 'floatingWindow.tooltip.mute')}
        withoutHint
        action="mute"
        className={styles.half}
        aria-pressed={paused}
        aria-expanded={open}
        data-gated={(!paused && channels.some(({ muted }) => muted)) || undefined}
        disabled={!isCapturing || channels.length === 0}
        onClick={() => void setMuted({ microphone: !paused, systemAudio: !paused })}
      >
        <Icon {...iconStroke(16)} aria-hidden />
      </PillButton>
      {open && (
        <PillMenu onPartChange={onMenuChange} growth={menus.growth}>
          <CaptureChannelMenuCard channels={channels} disabled={!isCapturing} />
        </PillMenu>
      )}
    </div>
  );
}
