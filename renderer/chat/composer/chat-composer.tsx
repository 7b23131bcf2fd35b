import Plus from 'lucide-react/icons/plus';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { CloseButton, IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import { notify } from '../../ui/notices/notify.ts';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';
import { FileChip } from '../feed/file-chip.tsx';
import type { ComposerAttachment } from './attachment-files.ts';
import styles from './chat-composer.module.css';
import { CancelDictationButton, ConfirmDictationButton, MicrophoneButton, SendButton, StopButton } from './composer-actions.tsx';
import type { ComposerRoutines, ComposerSkills, ComposerVoice } from './composer-controls.ts';
import type { PageReference } from './composer-model.ts';
import { VoiceWaveform } from './voice-waveform.tsx';

const CHAT_ATTACHMENT_MAX_BYTES = 52_428_800;
const CHAT_ATTACHMENT_MAX_LABEL = '50 MB';

export interface ChatComposerProps {
  draft: string;
  onDraftChange: (text: string) => void;
  attachments: readonly ComposerAttachment[];
  attachmentsFull: boolean;
  onPickFiles: (files: readonly File[]) => void;
  onRemoveAttachment: (localId: string) => void;
  /** The chat can take a message now. */
  canSend: boolean;
  /** A new chat is being created. */
  busy?: boolean;
  /** The last message is on its way into the chat. */
  submitting?: boolean;
  /** There is a run to stop. */
  showStop: boolean;
  canStop?: boolean;
  onStop: () => void;
  onSubmit: () => void;
  /** Each increment brings the focus. */
  focusNonce?: number;
  placeholder?: string;
  /** The chat is new and empty. */
  landing?: boolean;
  /** On the home page. */
  home?: boolean;
  bottomInset?: 'default' | 'controlBar';
  pageReference?: PageReference | null;
  onRemovePageReference?: () => void;
  annotationCount?: number;
  onRemoveAnnotations?: () => void;
  onRetryAttachment?: (localId: string) => void;
  voice?: ComposerVoice;
  /** While a listening starts, runs or ends, the microphone is taken. */
  listening?: { readonly kind: 'start' | 'stop' | 'busy' };
  skills?: ComposerSkills;
  routines?: ComposerRoutines;
}

/** Where the user writes. */
export function ChatComposer({
  draft,
  onDraftChange,
  attachments,
  attachmentsFull,
  onPickFiles,
  onRemoveAttachment,
  canSend,
  busy = false,
  submitting = false,
  showStop,
  canStop = true,
  onStop,
  onSubmit,
  focusNonce,
  placeholder,
  landing = false,
  voice,
  listening,
}: ChatComposerProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLTextAreaElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);
  const [submitted, setSubmitted] = useState<string>();
  /** The conversation shows it already. It is kept until the chat has taken it, and returns if the chat doesn't. */
  const isLeaving = submitting && draft === submitted;
  const text = isLeaving ? '' : draft;
  const tiles = isLeaving ? [] : attachments;
  const isMultiline = useIsMultiline(field, text);
  const isActive = useScreenActive();
  const isSendable = canSend && (draft.trim() !== '' || attachments.length > 0);
  const isDictating = voice !== undefined && voice.status !== 'idle';
  const ownLabel = placeholder ?? t(landing ? 'chat.session.placeholder' : 'chat.composer.placeholder');
  const label = isDictating ? t('chat.voice.listening') : ownLabel;

  // Whoever comes back to an unsent text goes on at its end.
  useLayoutEffect(() => {
    const end = field.current?.value.length ?? 0;
    field.current?.setSelectionRange(end, end);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each increment asks anew
  useEffect(() => {
    const element = field.current;
    if (!isActive || !element) return;
    element.focus({ preventScroll: true });
    // What was left unsent goes on at its end.
    if (element.selectionEnd === 0) element.setSelectionRange(element.value.length, element.value.length);
  }, [isActive, focusNonce]);

  const isTaken = listening?.kind === 'stop' || listening?.kind === 'busy';
  const submit = () => {
    if (isSendable && !showStop && !isDictating) {
      setSubmitted(draft);
      onSubmit();
    }
    field.current?.focus({ preventScroll: true });
  };
  const stop = () => {
    onStop();
    field.current?.focus({ preventScroll: true });
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // While an input method composes a word, Enter belongs to it.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing || event.keyCode === 229) return;
    event.preventDefault();
    submit();
  };
  const pick = (files: readonly File[]) => {
    const fitting = files.filter(({ size }) => size <= CHAT_ATTACHMENT_MAX_BYTES);
    if (fitting.length < files.length) {
      const description = t('chat.attachment.tooLarge').replace('{size}', CHAT_ATTACHMENT_MAX_LABEL);
      notify.error(t('chat.attachment.uploadError'), { description });
    }
    onPickFiles(fitting);
  };

  return (
    <div className={styles.composer} data-shape={isMultiline || tiles.length > 0 ? 'sheet' : 'pill'} aria-busy={busy || undefined}>
      {tiles.length > 0 && (
        <div className={styles.attachments}>
          {tiles.map((attachment) => (
            <AttachmentTile key={attachment.localId} attachment={attachment} onRemove={() => onRemoveAttachment(attachment.localId)} />
          ))}
        </div>
      )}
      <div className={styles.row}>
        <input
          ref={fileInput}
          type="file"
          multiple
          hidden
          onChange={({ target }) => {
            pick([...(target.files ?? [])]);
            // So that the same file can be chosen again.
            target.value = '';
          }}
        />
        {isDictating ? (
          <CancelDictationButton voice={voice} />
        ) : (
          <IconButton
            label={t('chat.composer.add')}
            variant="ghost"
            size="md"
            shape="circle"
            className="zelu-tooltip"
            disabled={attachmentsFull || busy}
            onClick={() => fileInput.current?.click()}
          >
            <Plus {...iconStroke(18)} aria-hidden />
            <Tooltip label={t('chat.composer.add')} />
          </IconButton>
        )}
        <textarea
          ref={field}
          rows={1}
          dir="auto"
          value={text}
          readOnly={busy || isLeaving || isDictating}
          placeholder={label}
          aria-label={label}
          onChange={({ target }) => onDraftChange(target.value)}
          onKeyDown={onKeyDown}
        />
        {isDictating ? (
          <>
            <VoiceWaveform voice={voice} />
            <ConfirmDictationButton voice={voice} />
          </>
        ) : showStop ? (
          <StopButton disabled={!canStop} onStop={stop} />
        ) : (
          <>
            {voice && <MicrophoneButton voice={voice} canSend={canSend} isTaken={isTaken} />}
            <SendButton disabled={!isSendable} onSend={submit} />
          </>
        )}
      </div>
    </div>
  );
}

function AttachmentTile({ attachment, onRemove }: { attachment: ComposerAttachment; onRemove: () => void }) {
  const { t } = useTranslation();
  const { fileName, status, errorMessage = t('chat.attachment.failed') } = attachment;
  const hasFailed = status === 'error';
  return (
    <div className={styles.tile} data-status={status}>
      <FileChip
        name={fileName}
        {...(hasFailed && { hint: errorMessage, mark: <TriangleAlert {...iconStroke(16)} role="img" aria-label={errorMessage} /> })}
        {...(status === 'uploading' && { mark: <Spinner size={14} label={t('chat.attachment.uploading')} /> })}
      >
        <CloseButton size="sm" label={`${t('chat.attachment.remove')}: ${fileName}`} onClick={onRemove} />
      </FileChip>
    </div>
  );
}

/** The field grows by itself; the box around it changes its corners with the second line. */
function useIsMultiline(field: { readonly current: HTMLTextAreaElement | null }, text: string): boolean {
  const [isMultiline, setMultiline] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text makes the height
  useLayoutEffect(() => {
    const element = field.current;
    if (element) setMultiline(element.clientHeight > 1.5 * Number.parseFloat(getComputedStyle(element).lineHeight));
  }, [field, text]);
  return isMultiline;
}
