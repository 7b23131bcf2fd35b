import { createContext, useContext } from 'react';
import type { ChatSession } from './chat-records.ts';
import type { WorkspaceOpenTarget } from './navigation/targets.ts';

/** Opens something that a chat has made, so that the way back leads to that chat. */
export type OpenOutput = (target: WorkspaceOpenTarget, chat: ChatSession) => void;

export const OpenOutputContext = createContext<OpenOutput>(() => {});

export const useOpenOutput = (): OpenOutput => useContext(OpenOutputContext);
