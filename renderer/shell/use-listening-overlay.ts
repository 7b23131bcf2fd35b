import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { ListeningState } from '../../common/listening.ts';
import { useListeningStateSnapshot } from '../listening/listening-state.ts';
import { moveFocus } from '../ui/move-focus.ts';

/** Whether the listening page lies over the workspace, and of which session it is. */

/** How long the page waits for a session to begin. If it opened later, it would cover other work that the user has turned to. */
export const LOCAL_START_TIMEOUT_MS = 30_000;

export interface OverlayRequest {
  /** Null for the session that this device is starting. */
  readonly chatId: number | null;
  /** The page opens once the device that starts the session hears something. */
  readonly waitForLocalCapture: boolean;
  readonly sawLocalStart: boolean;
}

type Decision = OverlayRequest | { readonly open: number | null } | undefined;

/** Answers the request as it goes on waiting, or which session the page opens on; nothing when the request is over. */
export function decideOverlayRequest(
  request: OverlayRequest,
  { phase, isThisDevice, captureReady, session }: Pick<ListeningState, 'phase' | 'isThisDevice' | 'captureReady' | 'session'>,
): Decision {
  const sessionChatId = session?.chat_id ?? null;
  const isOfSession = request.chatId === null || sessionChatId === null || request.chatId === sessionChatId;
  const isLocalStart = isOfSession && (phase === 'starting' || (isThisDevice && phase === 'recording'));
  if (isLocalStart) {
    if (phase === 'recording' && captureReady && sessionChatId !== null) return { open: sessionChatId };
    const chatId = request.chatId ?? sessionChatId;
    return request.sawLocalStart && chatId === request.chatId ? request : { ...request, chatId, sawLocalStart: true };
  }
  if (request.sawLocalStart) return undefined;
  return request.waitForLocalCapture ? request : { open: request.chatId };
}

/** An output of a session that the user has opened from its page. Going back from it leads to that page again. */
interface OutputReturn {
  readonly url: string;
  readonly listeningChatId: number;
  /** The workspace's page below, when the output was opened. */
  readonly originKey: number;
  /** The output's own page, once it shows. */
  readonly outputKey?: number;
}

export interface WorkspacePlace {
  readonly activeUrl: string;
  /** Each page that the user comes to has another one. */
  readonly currentKey: number;
}

const SESSION_STATUS = '[data-shell-part=sidebar-listening-control] [data-action=status]';

export function useListeningOverlay({ activeUrl, currentKey }: WorkspacePlace) {
  const { state, hydrated } = useListeningStateSnapshot();
  const [open, setOpen] = useState(false);
  const [listeningChatId, setListeningChatId] = useState<number | null>(null);
  const [request, setRequest] = useState<OverlayRequest | null>(null);
  const [outputReturn, setOutputReturn] = useState<OutputReturn | null>(null);
  const lastKey = useRef(currentKey);
  /** The step back that is under way. The user may still be asked whether to leave the page. */
  const stepBack = useRef<OutputReturn | null>(null);
  /** The element that had the focus before the page opened, and gets it back. */
  const focusBefore = useRef<Element | null>(null);

  const openOn = useCallback((chatId: number | null) => {
    focusBefore.current ??= document.activeElement;
    setListeningChatId(chatId);
    setOpen(true);
  }, []);
  useLayoutEffect(() => {
    if (open) return;
    const before = focusBefore.current;
    focusBefore.current = null;
    // The button that started the session may have gone. What shows the session stands in its place.
    if (before === document.body || before?.isConnected === false) moveFocus(document.querySelector<HTMLElement>(SESSION_STATUS));
    else if (before instanceof HTMLElement) moveFocus(before);
  }, [open]);

  // Before the page is painted: a navigation never shows the overlay over the new page.
  useLayoutEffect(() => {
    if (lastKey.current !== currentKey) {
      lastKey.current = currentKey;
      const returned = stepBack.current?.originKey === currentKey ? stepBack.current : null;
      stepBack.current = null;
      if (returned) openOn(returned.listeningChatId);
      else setOpen(false);
      return setRequest(null);
    }
    if (!request || (!hydrated && window.zelu?.listening)) return;
    const decision = decideOverlayRequest(request, state);
    if (decision && 'open' in decision) {
      openOn(decision.open);
      setRequest(null);
    } else setRequest(decision ?? null);
  }, [currentKey, hydrated, request, state, openOn]);

  const isWaiting = request?.waitForLocalCapture === true && !request.sawLocalStart;
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setRequest(null), LOCAL_START_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isWaiting]);

  useLayoutEffect(() => {
    if (!outputReturn || outputReturn.outputKey !== undefined || currentKey === outputReturn.originKey) return;
    // The user may have come to another page instead.
    setOutputReturn(activeUrl === outputReturn.url ? { ...outputReturn, outputKey: currentKey } : null);
  }, [currentKey, activeUrl, outputReturn]);

  const show = useCallback(
    (chatId: number | null, waitForLocalCapture = false) => setRequest({ chatId, waitForLocalCapture, sawLocalStart: false }),
    [],
  );
  const dismiss = useCallback(() => {
    setOpen(false);
    setRequest(null);
  }, []);

  const canReturnFromOutput = outputReturn?.outputKey === currentKey;
  return {
    open,
    listeningChatId,
    show,
    dismiss,
    bindListeningChatId: setListeningChatId,
    rememberOutputReturn: (url: string, sourceChatId: number) =>
      setOutputReturn({
        url,
        listeningChatId: sourceChatId,
        originKey: currentKey,
        ...(url === activeUrl && { outputKey: currentKey }),
      }),
    canReturnFromOutput,
    /** Answers whether there was such a way back. */
    returnFromOutput(popWorkspace: () => boolean): boolean {
      if (!canReturnFromOutput) return false;
      setOutputReturn(null);
      if (outputReturn.originKey !== currentKey) {
        stepBack.current = outputReturn;
        if (popWorkspace()) return true;
        stepBack.current = null;
      }
      show(outputReturn.listeningChatId);
      return true;
    },
  };
}
