/*
 * Renders the pill and tells the main process which parts of its window are in use. The listening
 * state, a meeting to ask about and the user's own opening of the shell give one mode, and the
 * mode and the direction of growth give the shell's rectangle. That rectangle sets the styles and
 * the place of the notices. Open menus and notices report their own parts back up, and these join
 * the shell in the hit region. The region follows the settled mode, which may lag behind the one
 * that is drawn, so a shrinking shell isn't cut off.
 */
import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { createLogger } from '../../common/logger.ts';
import {
  FIRST_FLOATING_WINDOW_GROWTH,
  FLOATING_WINDOW_SHADOW_PADDING,
  FLOATING_WINDOW_VIEWPORT,
  type FloatingWindowGrowth,
  type FloatingWindowPart,
  type FloatingWindowRect,
} from '../../common/pill.ts';
import { AudioClipNotices, useQuickCaptureAudio } from '../captures/audio-clip.ts';
import { useQuickCapture } from '../captures/use-quick-capture.ts';
import { useFileDrop } from '../chat/composer/use-composer-files.ts';
import { useKeptFocus } from '../listening/kept-focus.ts';
import { useListeningStateSnapshot } from '../listening/listening-state.ts';
import { validListeningChatId } from '../listening/sidebar-control-model.ts';
import { MissingMicrophoneStatus, SidebarListeningSwitchStatus } from '../listening/sidebar-listening-control.tsx';
import { useSidebarListeningControl } from '../listening/use-sidebar-listening-control.ts';
import { useZeluQueryRevalidationSource } from '../shell/revalidation-source.ts';
import { CloseButton } from '../ui/controls/icon-button.tsx';
import { FileDropOverlay } from '../ui/messages/file-drop-overlay.tsx';
import { ZeluToaster } from '../ui/notices/toaster.tsx';
import { useWindowAttention } from '../ui/notices/window-attention.ts';
import { usePressGuard } from '../ui/press-guard.ts';
import { AlertNotices } from './alert-notices.ts';
import styles from './floating-window.module.css';
import {
  FLOATING_WINDOW_EXPANDED_CONTROLS_INSET,
  floatingWindowMode,
  floatingWindowRectGrows,
  floatingWindowShellRadius,
  floatingWindowShellRect,
} from './geometry.ts';
import { ListeningStrip } from './listening-strip.tsx';
import { PictureHandoff } from './picture-handoff.ts';
import { FloatingListeningPreview } from './preview.tsx';
import { dismissFloatingMeeting, dismissFloatingWindow, onFloatingWindowGrowthChanged } from './requests.ts';
import { StartFace } from './start-face.tsx';
import { useLayerParts } from './use-layer-parts.ts';
import { useFloatingMeeting, useMeetingPose } from './use-meeting-pose.ts';
import { useHitRegion, useSettledMode } from './use-shell-region.ts';
import { useWindowDrag } from './use-window-drag.ts';
import { useFloatingWindowVisibility } from './use-window-visibility.ts';

const logger = createLogger('floating-window');

/** In the main window, a press on the session opens its page. From the pill, the user stays in the program that they work in. */
const stayInFloatingWindow = () => {};

/** As the shell opens, the button that mutes comes to the place of the one that was pressed for it. */
const movingControlAt = (target: Element) => target.closest<HTMLElement>('[data-action="timeline"], [data-action="mute"]')?.dataset.action;

/** Between the shell and the notices below it. */
const NOTICES_GAP = 6;
/** Below the notices, where the shell leaves no room for them. */
const NOTICES_MARGIN = 8;
/**
 * The idle shell is only 80 wide, too narrow for a text.
 */
const NOTICES_MIN_WIDTH = 260;
const NOTICE_RADIUS = 12;

/** The small window above all others: it starts, shows and steers listening while the user works elsewhere. */
export function FloatingWindowRoot() {
  useZeluQueryRevalidationSource({ reportsTasks: false });
  const { t } = useTranslation();
  const visible = useFloatingWindowVisibility();
  const { focused } = useWindowAttention();
  const [isPointedAt, setPointedAt] = useState(false);
  // Reset during render, further down, when no session is left. React then renders again at once,
  // so an open shell without a session never reaches the screen.
  const [expanded, setExpanded] = useState(false);

  const { state, hydrated } = useListeningStateSnapshot();
  // A session that broke off on this device isn't recorded any more. The pill offers to resume it, as if none was running.
  const isListening = state.session !== null && state.controlKind !== 'recover';
  // Undefined for an id that can't be used; the open shell then shows no preview.
  const chatId = validListeningChatId(state.session?.chat_id);
  // The next session begins collapsed.
  if (expanded && !isListening) setExpanded(false);
  const { model, microphoneMissing, switchHere } = useSidebarListeningControl(stayInFloatingWindow);
  // Set while the session can be switched to this device. In the status line it goes before the
  // missing microphone.
  const remote = isListening && model.type === 'switch' ? model : undefined;
  const hasStatus = remote !== undefined || (isListening && model.type === 'listening' && microphoneMissing);
  // `null` stands for "not known yet". Before the first listening state has arrived, a meeting
  // must not be asked about, or the question could appear in the middle of a session.
  const question = useMeetingPose({ meeting: useFloatingMeeting(), isListening: hydrated ? isListening : null, visible });
  // A session goes before a meeting. With both `expanded` and `hasStatus` the mode is
  // `expanded-status`, which is 434 high instead of 402.
  const mode = floatingWindowMode(isListening, expanded, hasStatus, question.holds);
  const [growth, setGrowth] = useState(FIRST_FLOATING_WINDOW_GROWTH);
  // The effect returns what the subscription returns, so it ends with the component.
  useEffect(() => onFloatingWindowGrowthChanged(setGrowth), []);
  const shellRect = floatingWindowShellRect(mode, growth);

  const shell = useRef<HTMLElement>(null);
  // Each holds the place of a menu while it is open, and undefined otherwise. They are kept here
  // because the hit region and the close button depend on them.
  const [muteMenu, setMuteMenu] = useState<FloatingWindowPart>();
  const [captureMenu, setCaptureMenu] = useState<FloatingWindowPart>();
  const notices = useNoticesPart(shellRect, growth);
  // When the pill grows upwards, the close button is at the corner of the status line. An open menu covers both.
  const isCloseCovered = growth.up && hasStatus && (muteMenu ?? captureMenu) !== undefined;
  // While the pill asks, the cross is shown without pointer or focus, because it is the way to
  // decline.
  const showsClose = question.asks || ((isPointedAt || focused) && !isCloseCovered);
  const settled = useSettledMode(mode, shell);
  // True only while the larger shell still counts and the new one is larger in neither direction.
  // From `listening` (193 by 42) to `idle` (80 by 42) it shrinks; from `meeting` (302 by 48) to
  // `listening-status` (193 by 74) it doesn't, as the height grows. The direction of growth can be
  // left out, since only sizes are compared.
  const shrinks = settled !== undefined && settled !== mode && !floatingWindowRectGrows(floatingWindowShellRect(settled), shellRect);
  // Takes `settled` and not `mode`: with `mode`, the region would become small while the large
  // shell is still being drawn.
  useHitRegion(settled, growth, showsClose, [muteMenu, captureMenu, notices.part, ...useLayerParts()]);

  const pressGuard = usePressGuard(movingControlAt);
  const drag = useWindowDrag(visible);
  // The key changes when the header's buttons are exchanged, for example from `true:stop` to
  // `false:recover` when a session breaks off.
  const focus = useKeptFocus<HTMLDivElement>(`${isListening}:${state.controlKind}`);
  const capture = useQuickCapture({ audio: useQuickCaptureAudio() });
  // Dropped files go the same way as picked ones. Nothing can be dropped while the pill is hidden
  // or capturing isn't offered.
  const drop = useFileDrop(visible && capture.visible, ({ files, unreadable }) => capture.onPickedFiles(files, 'mixed', unreadable));

  // One button with two tasks: while the pill asks, it declines the meeting and leaves the pill to
  // go by itself; otherwise it dismisses the pill.
  const close = () => {
    if (!question.asks) {
      logger.info('Close button clicked');
      return dismissFloatingWindow();
    }
    logger.info('Meeting prompt dismissed');
    // The cross remains on the page and soon closes the pill instead. If it kept the focus, a
    // further Enter or Space would do that.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    dismissFloatingMeeting();
  };

  // Flags are written as `|| undefined` so that React leaves the attribute out. A `false` would be
  // written as text, and a selector such as `[data-expanded]` would match it. The preview's key
  // makes another session start with a fresh preview.
  return (
    <>
      <AudioClipNotices />
      <AlertNotices />
      <PictureHandoff />
      <main
        ref={shell}
        className={styles.shell}
        data-shell-part="floating-window"
        data-mode={mode}
        data-listening={isListening || undefined}
        data-meeting={question.holds || undefined}
        data-expanded={expanded || undefined}
        data-status={hasStatus || undefined}
        data-visible={visible || undefined}
        data-grows-up={growth.up || undefined}
        data-grows-right={growth.right || undefined}
        data-shrinking={shrinks || undefined}
        style={
          {
            '--pill-shadow-padding': `${FLOATING_WINDOW_SHADOW_PADDING}px`,
            '--pill-radius': `${floatingWindowShellRadius(mode)}px`,
            '--pill-width': `${shellRect.width}px`,
            '--pill-height': `${shellRect.height}px`,
            '--pill-controls-inset': `${FLOATING_WINDOW_EXPANDED_CONTROLS_INSET}px`,
          } as CSSProperties
        }
        {...pressGuard}
        onPointerEnter={() => setPointedAt(true)}
        onPointerLeave={() => setPointedAt(false)}
        {...drop.zone}
      >
        <div {...focus} className={styles.header} {...drag.controls}>
          {isListening ? (
            <ListeningStrip
              state={state}
              capture={capture}
              mayOpenMenus={visible && !drag.isDragging}
              expanded={expanded}
              growth={growth}
              onToggleExpanded={() => setExpanded(!expanded)}
              onMuteMenuChange={setMuteMenu}
              onCaptureMenuChange={setCaptureMenu}
            />
          ) : (
            <StartFace question={question} visible={visible} controlKind={state.controlKind} />
          )}
        </div>
        {hasStatus && (
          <div className={styles.status} {...drag.text}>
            {remote ? (
              <SidebarListeningSwitchStatus model={remote} presentation="floating" onSwitch={switchHere} onOpen={stayInFloatingWindow} />
            ) : (
              <MissingMicrophoneStatus />
            )}
          </div>
        )}
        {expanded && chatId !== undefined && <FloatingListeningPreview key={chatId} chatId={chatId} visible={visible} />}
        {drop.isOver && <FileDropOverlay compact={!expanded} label={t('chat.quickCapture.dropFiles')} />}
        <CloseButton
          label={t(question.asks ? 'floatingWindow.meeting.dismiss' : 'common.closePlain')}
          size="sm"
          className={styles.close}
          data-shown={showsClose || undefined}
          onClick={close}
        />
      </main>
      <ZeluToaster countsWithoutFocus className={styles.notices} onHeightChange={notices.setHeight} />
    </>
  );
}

/** Where the notices stand: next to the shell on the side to which it grows, or over its end where there is no room. */
function useNoticesPart({ x, y, width, height }: FloatingWindowRect, { up, right }: FloatingWindowGrowth) {
  // Stays 0 until the toaster reports a height.
  const [noticesHeight, setHeight] = useState(0);
  const noticesWidth = Math.max(width, NOTICES_MIN_WIDTH);
  // Lines the notices up with the edge that stays in place. For a shell of 80 and notices of 260,
  // they start at `x` when it grows to the right and at `x - 180` when it grows to the left, so
  // the right edges meet.
  const left = right ? x : x + width - noticesWidth;
  // `availTop` isn't part of the standard `Screen` type and may be missing, in which case the
  // usable area is taken to start at 0.
  const { availTop = 0, availHeight } = screen as Screen & { readonly availTop?: number };
  // In the window's own coordinates. With the window 30 pixels above the usable area this is 38;
  // with the window fully below its top edge it is 8.
  const highest = Math.max(0, availTop - window.screenY) + NOTICES_MARGIN;
  // The end of the window or of the screen, whichever comes first. With 300 pixels of screen left
  // below the window's top and notices of 60, this is 300 - 8 - 60 = 232.
  const lowest = Math.min(FLOATING_WINDOW_VIEWPORT.height, availTop + availHeight - window.screenY) - NOTICES_MARGIN - noticesHeight;
  // The notices keep to the visible area even at the cost of covering the shell. If a shell that
  // grows down ends at 260, they would start at 266; with a limit of 232 they cover its last 28
  // pixels.
  const top = up ? Math.max(highest, y - NOTICES_GAP - noticesHeight) : Math.max(0, Math.min(y + height + NOTICES_GAP, lowest));
  // Runs before the browser paints, so the notices aren't seen at their former place. The values
  // are set on the root element because the toaster stands outside the shell and couldn't inherit
  // them from there.
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    style.setProperty('--pill-notices-left', `${left}px`);
    style.setProperty('--pill-notices-top', `${top}px`);
    style.setProperty('--pill-notices-width', `${noticesWidth}px`);
  }, [left, top, noticesWidth]);
  // Without notices there is no part, so an empty strip beside the shell takes no clicks from the
  // program below.
  const part: FloatingWindowPart | undefined =
    noticesHeight > 0
      ? { x: left, y: top, width: noticesWidth, height: noticesHeight, cornerRadius: NOTICE_RADIUS, needsRoom: true }
      : undefined;
  return { part, setHeight };
}
