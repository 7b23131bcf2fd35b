import { useChatVoiceInput } from '../../dictation/use-chat-voice-input.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import type { useChatRuntimeView } from '../runtime/use-chat-runtime.ts';
import type { ChatComposerProps } from './chat-composer.tsx';
import { useChatComposerRoutineControls } from './use-composer-routines.ts';
import { useChatComposerSkillControls } from './use-composer-skills.ts';
import { useListeningControls } from './use-listening-controls.ts';

/** What a composer has besides text, files and voice. */
export interface ComposerOffers {
  /** While a listening has the microphone, the composer leaves it alone. */
  readonly listening?: boolean;
  /** The user's skills, after a "/". */
  readonly skills?: boolean;
  /** The user's routines, after an "@". */
  readonly routines?: boolean;
}

/** What the composer of a conversation shows, and does there. */
export function useConversationComposer(
  { chat, composer, mainRunSuccessNonce }: ReturnType<typeof useChatRuntimeView>,
  { listening = false, skills = false, routines = false }: ComposerOffers,
  onOpenRoute: (target: WorkspaceOpenTarget) => void,
): ChatComposerProps {
  return {
    draft: composer.draft,
    onDraftChange: composer.setDraft,
    nextText: composer.nextText,
    onNextTextChange: composer.setNextText,
    attachments: chat.attachments,
    attachmentsFull: chat.attachmentsFull,
    onPickFiles: chat.attachFiles,
    onRemoveAttachment: chat.removeAttachment,
    onRetryAttachment: chat.retryAttachment,
    pageReference: composer.pageReference,
    onRemovePageReference: composer.removePageReference,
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
    voice: useChatVoiceInput({ draft: composer.draft, onDraftChange: composer.setDraft }),
    listening: useListeningControls(listening),
    skills: useChatComposerSkillControls(composer, onOpenRoute, mainRunSuccessNonce, skills),
    routines: useChatComposerRoutineControls(composer, onOpenRoute, routines),
  };
}
