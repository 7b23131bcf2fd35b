import { useEffect } from 'react';
import { createLogger } from '../../common/logger.ts';
import { AccountStore, useStore } from '../store.ts';
import { useLatest } from '../use-latest.ts';
import { validListeningChatId } from './sidebar-control-model.ts';

const logger = createLogger('listening');

/** The session to which the user wants to add a note, until a component has opened the editor for it. */
const requestedChat = new AccountStore<number | null>(null);

/** Opens the listening page for a note that the user has asked for in the pill, which has no room to write in. */
export function useQuickCaptureNoteHandoff(openListening: (chatId: number) => void): void {
  const latest = useLatest(openListening);
  useEffect(() => {
    const listening = window.zelu?.listening;
    return listening?.onQuickCaptureNoteRequested?.(async () => {
      const { isCurrent } = requestedChat;
      try {
        const { session } = await listening.getState();
        const chatId = validListeningChatId(session?.chat_id);
        if (chatId === undefined || !isCurrent()) return;
        requestedChat.set(chatId);
        latest.current(chatId);
      } catch (failure) {
        logger.error('No note could be opened for the pill:', failure);
      }
    });
  }, [latest]);
}

/** Opens the note that is asked for. Of several components that could, one does. */
export function useRequestedNote(chatId: number | undefined, openNote: () => void): void {
  const latest = useLatest(openNote);
  const isRequested = useStore(requestedChat) === chatId;
  useEffect(() => {
    if (!isRequested || requestedChat.getSnapshot() === null) return;
    dropNoteRequest();
    latest.current();
  }, [isRequested, latest]);
}

/** Call it when the page that was to open the note is left, so that the note doesn't open at the next visit. */
export const dropNoteRequest = (): void => requestedChat.set(null);
