import type { ChatSurfaceProps } from '../feed/chat-surface.tsx';
import type { useChatRuntimeView } from './use-chat-runtime.ts';

type ChatRuntimeView = ReturnType<typeof useChatRuntimeView>;

/** What a composer shows of its conversation and does in it. Its host adds what else it offers. */
export function runtimeComposerProps({ chat, composer }: Pick<ChatRuntimeView, 'chat' | 'composer'>): ChatSurfaceProps['composer'] {
  return {
    draft: composer.draft,
    onDraftChange: composer.setDraft,
    attachments: chat.attachments,
    attachmentsFull: chat.attachmentsFull,
    onPickFiles: chat.attachFiles,
    onRemoveAttachment: chat.removeAttachment,
    onRetryAttachment: chat.retryAttachment,
    annotationCount: composer.annotations.length,
    onRemoveAnnotations: composer.clearAnnotations,
    canSend: chat.canSend,
    busy: chat.creatingSession,
    submitting: chat.creatingSession || chat.submittingMessage,
    showStop: chat.stopToken !== '',
    canStop: chat.canStop,
    onStop: () => chat.stop(chat.stopToken),
    onSubmit: composer.submit,
    focusNonce: composer.focusNonce,
  };
}
