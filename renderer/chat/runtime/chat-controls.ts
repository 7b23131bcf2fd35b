import type { MessageRefer, NewChatSession } from '../../workspace/chat-records.ts';
import type { ComposerAttachment } from '../composer/attachment-files.ts';
import type { SessionView } from '../session/session-view.ts';

export interface SendOptions {
  readonly refer?: MessageRefer;
  /** Goes to the assistant with the message and isn't shown. */
  readonly hiddenText?: string;
  /** The files in the composer stay there, and nothing waits for them. */
  readonly withoutAttachments?: boolean;
}

export interface AudioClip {
  readonly fileName: string;
  readonly contentType: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly resType: string;
}

/** What can be done with a conversation. The functions never change. */
export interface ChatCommands {
  send(text: string, options?: SendOptions, onAccepted?: () => void): void;
  selectSession(chatId: number, chatType?: string): void;
  startNewSession(request?: NewChatSession): void;
  stop(stopToken?: string): void;
  retry(): void;
  loadOlder(): void;
  claimPendingListeningRecapRefresh(chatId: number): boolean;
  attachFiles(files: readonly File[]): void;
  attachAudioFixture(createClip: () => AudioClip): void;
  removeAttachment(localId: string): void;
  retryAttachment(localId: string): void;
  clearAttachments(): void;
}

/** A conversation as the composer, the send queue and the views see it. */
export interface ChatControls extends ChatCommands {
  readonly selectedChatId: number | null;
  /** A chat is being created, or a message waits for its chat. */
  readonly creatingSession: boolean;
  readonly submittingMessage: boolean;
  /** Nothing was sent in this conversation yet. */
  readonly freshSession: boolean;
  readonly state: SessionView;
  readonly awaitingFirstToken: boolean;
  /** The error message from which the last run can be tried again. */
  readonly retryMessageKey?: string;
  /** Counts the runs that succeeded. */
  readonly mainRunSuccessNonce: number;
  readonly canRetry: boolean;
  readonly canSend: boolean;
  /** A message that leaves the composer's files alone could go, whatever state they are in. */
  readonly canSendWithoutAttachments: boolean;
  readonly canStop: boolean;
  readonly stopToken: string;
  readonly attachments: readonly ComposerAttachment[];
  readonly uploading: boolean;
  readonly attachmentsFull: boolean;
}
