/*
 * Connects the capture menu with the listening session: it offers highlights, notes, screenshots,
 * picked files and audio, and sends each to the chat that was running when it was begun.
 * Highlights and notes go through create, which lets one run at a time and shows progress and
 * failure. Files and screenshots go to the shared uploads object instead. Both kinds run inside
 * useRunning, whose count makes the menu busy. Work that waits compares the user before and after,
 * so that nothing of a former user shows up in the next one's session.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ANALYTICS_EVENTS, captureRendererException, trackEvent } from '../analytics/analytics.ts';
import { useCaptureMute } from '../listening/capture-state.ts';
import { useListeningState } from '../listening/listening-state.ts';
import { useRequestedNote } from '../listening/note-handoff.ts';
import { currentUser, onAccountChange } from '../store.ts';
import type { QuickCaptureAudio } from './audio-clip.ts';
import { createQuickCapture, type NewQuickCapture } from './capture-requests.ts';
import { CaptureUploads } from './capture-uploads.ts';
import { useMenuReports } from './menu-reports.ts';
import { chooseCaptures } from './picked-files.ts';
import type { QuickCaptureControls } from './quick-capture-controls.ts';
import { showError, showProgress } from './quick-capture-notice.ts';
import { showScreenRecordingPermissionAlert } from './screen-recording-permission.ts';
import { menuGone, screenshotFile } from './screenshots.ts';

/** They outlive the page that has begun them, as does the notice of those that failed, but not the user's session. */
let uploads = new CaptureUploads();
// A new object rather than a cleared one: what still runs for the former user stays with the old
// object and can't mix with the next user's uploads.
onAccountChange(() => {
  uploads = new CaptureUploads();
});

interface OpenNote {
  readonly chatId: number;
  /** Tells it from other notes, however often it is saved. */
  readonly begunAt: number;
}

/** Carries out what a capture menu asks for. Each capture stays with the chat that was running when it was begun. */
export function useQuickCapture({ audio }: { audio: QuickCaptureAudio }): QuickCaptureControls {
  const { t } = useTranslation();
  const { session, isThisDevice } = useListeningState();
  const { paused } = useCaptureMute();
  const { isRunning: busy, run } = useRunning();
  const [note, setNote] = useState<OpenNote>();
  const isCreating = useRef(false);
  const isTakingScreenshot = useRef(false);

  const chatId = session?.chat_id;
  const isRecording = session?.status === 'recording';
  const menu = useMenuReports(chatId);
  const openNote = () => {
    if (chatId === undefined) return;
    // The time of opening, not of saving, becomes the note's highlightedAtMs. The chat is fixed
    // here as well, so the note goes to it even if another session is running by the time it is
    // saved.
    const fresh = { chatId, begunAt: Date.now() };
    // The one that is being written goes before.
    setNote((open) => open ?? fresh);
  };
  useRequestedNote(chatId, openNote);

  /** Answers whether it is saved. A second press while the first is under way does nothing. */
  async function create(chat: number, capture: NewQuickCapture, progressTitle: string, onFailure: () => void): Promise<boolean> {
    // A ref, because it changes at once. State would still hold the old value for a second press
    // that comes before the next drawing.
    if (isCreating.current) return false;
    isCreating.current = true;
    // Taken before the wait, so that the check afterwards can tell whether the account has changed
    // meanwhile.
    const isSameUser = currentUser();
    showProgress(progressTitle);
    // A rejected call counts as not saved, just like an answer that isn't ok. Both reach
    // onFailure, and the flag below is reset either way.
    const isSaved = await run(() => createQuickCapture(chat, capture)).then(
      ({ ok }) => ok,
      () => false,
    );
    isCreating.current = false;
    // After a change of user, neither the menu reports nor the notices may be touched, so this
    // leaves before both branches.
    if (!isSameUser()) return false;
    if (isSaved) {
      menu.settle();
      uploads.settleNotice();
    } else onFailure();
    return isSaved;
  }

  async function highlight(chat: number, highlightedAtMs: number): Promise<void> {
    const isSaved = await create(
      chat,
      { captureType: 'highlight', highlightedAtMs },
      t('chat.quickCapture.toast.highlighting'),
      // A retry is meant for the same moment.
      () => showError(t('chat.quickCapture.alert.highlightFailed'), { retry: () => void highlight(chat, highlightedAtMs) }),
    );
    if (isSaved) trackEvent(ANALYTICS_EVENTS.CAPTURE_CREATED, { capture_type: 'highlight', chat_id: String(chat) });
  }

  async function takeScreenshot(chat: number): Promise<void> {
    const isSameUser = currentUser();
    await menuGone();
    const answer = await window.zelu?.screenshot.captureInteractive();
    if (!answer || !isSameUser()) return;
    // Only the upload counts as busy, not the time in which the user picks a part of the screen.
    // Returning its promise keeps a second screenshot off until the upload call has settled.
    if (answer.ok) return run(() => uploads.add(chat, [screenshotFile(answer.png, new Date())]));
    if (answer.reason === 'permission-denied') void showScreenRecordingPermissionAlert();
    // With any other reason, it ends without a notice.
    if (answer.reason === 'failed') showError(t('chat.quickCapture.alert.captureFailed'));
  }

  return {
    visible: chatId !== undefined,
    canHighlight: isRecording,
    canScreenshot: window.zelu?.screenshot !== undefined,
    canCaptureAudio: isThisDevice && isRecording && !paused && !busy && !audio.recording && !audio.saving,
    audioStartedAt: audio.startedAt,
    busy,
    noteOpen: note !== undefined,
    onMenuOpenChange: menu.onOpenChange,
    onEntrySelected: menu.onEntrySelected,
    onPickedFiles(picked, kind, isIncomplete = false) {
      // An incomplete pick goes on even when it is empty, so that it is reported as hasRejected.
      // With no files left to upload, no progress title is passed.
      if (chatId === undefined || (picked.length === 0 && !isIncomplete)) return;
      const { files, hasRejected } = chooseCaptures(picked, kind);
      const progressTitle = t(kind === 'media' ? 'chat.quickCapture.toast.capturingMedia' : 'chat.quickCapture.toast.capturingFile');
      const options = { hasRejected: hasRejected || isIncomplete, ...(files.length > 0 && { progressTitle }) };
      void run(() => uploads.add(chatId, files, options));
    },
    onScreenshot() {
      if (chatId === undefined || isTakingScreenshot.current) return;
      isTakingScreenshot.current = true;
      takeScreenshot(chatId)
        .catch((failure) => {
          captureRendererException(failure, { error_origin: 'quick-capture-screenshot' });
          showError(t('chat.quickCapture.alert.captureFailed'));
        })
        .finally(() => {
          isTakingScreenshot.current = false;
        });
    },
    onHighlight() {
      if (chatId !== undefined && isRecording) void highlight(chatId, Date.now());
    },
    onCaptureAudio: audio.onStart,
    onStopAudio: audio.onStop,
    onOpenNote: openNote,
    onCloseNote() {
      // The note stays open until a running save is answered. A highlight under way holds the
      // closing off too, as both use create.
      if (isCreating.current) return;
      menu.onNoteClosed();
      setNote(undefined);
    },
    async onSaveNote(title, body) {
      if (!note) return false;
      const typedTitle = title.trim();
      // A title of blanks only is left out altogether instead of being sent as an empty one.
      const isSaved = await create(
        note.chatId,
        { captureType: 'note', highlightedAtMs: note.begunAt, text: body, ...(typedTitle && { title: typedTitle }) },
        t('chat.quickCapture.toast.savingNote'),
        () => showError(t('chat.quickCapture.alert.saveFailed')),
      );
      // After a failure the note stays open and keeps its begunAt, so another try is saved under
      // the same moment.
      if (isSaved) setNote(undefined);
      return isSaved;
    },
  };
}

/** Whether any of the operations is under way. */
function useRunning() {
  // A count, since operations overlap: when one of two uploads ends, it goes from 2 to 1 and the
  // menu is still busy.
  const [count, setCount] = useState(0);
  const run = async <T>(operation: () => Promise<T>): Promise<T> => {
    setCount((count) => count + 1);
    try {
      return await operation();
    } finally {
      // Runs after a failure too; otherwise one rejected operation would leave the menu busy for
      // good.
      setCount((count) => count - 1);
    }
  };
  return { isRunning: count > 0, run };
}
