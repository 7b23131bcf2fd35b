import Plus from 'lucide-react/icons/plus';
import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../../ui/controls/icon-button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Tooltip } from '../../ui/controls/tooltip.tsx';
import type { ComposerAttachment } from './attachment-files.ts';
import { ComposerAttachmentTile } from './attachment-tile.tsx';
import styles from './chat-composer.module.css';
import { CancelDictationButton, ConfirmDictationButton, MicrophoneButton, SendButton, StopButton } from './composer-actions.tsx';
import { AnnotationChip, PageReferenceChip, RoutineChip, SkillChip } from './composer-chips.tsx';
import type { ComposerRoutines, ComposerSkills, ComposerVoice } from './composer-controls.ts';
import type { PageReference } from './composer-model.ts';
import { draftFromSelectedSkillSuffix, selectedSkillDraftSuffix } from './mentions.ts';
import { useObjectTrackingMotion } from './object-motion.ts';
import { ComposerReferenceMenu, referenceOptionId } from './reference-menu.tsx';
import { useComposerFiles, useFileDrop } from './use-composer-files.ts';
import { useComposerFocus } from './use-composer-focus.ts';
import { useComposerHeight } from './use-composer-height.ts';
import { useReferenceMenu } from './use-reference-menu.ts';
import { VoiceWaveform } from './voice-waveform.tsx';

export interface ChatComposerProps {
  /** With the command of the selected skill at its head. */
  draft: string;
  onDraftChange: (text: string) => void;
  attachments: readonly ComposerAttachment[];
  attachmentsFull: boolean;
  onPickFiles: (files: readonly File[]) => void;
  onRemoveAttachment: (localId: string) => void;
  onRetryAttachment?: (localId: string) => void;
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
  /** Whether it takes the focus whenever it comes into sight, too. */
  focusOnSight?: boolean;
  placeholder?: string;
  /** The chat is new and empty. */
  landing?: boolean;
  /** On the home page. */
  home?: boolean;
  pageReference?: PageReference | null;
  onRemovePageReference?: () => void;
  annotationCount?: number;
  onRemoveAnnotations?: () => void;
  voice?: ComposerVoice;
  /** While a listening starts, runs or ends, the microphone is taken. */
  listening?: { readonly kind: 'start' | 'stop' | 'busy' };
  skills?: ComposerSkills;
  routines?: ComposerRoutines;
}

const NOTHING = { draft: '', attachments: [], annotationCount: 0, pageReference: null, skill: null, routine: null };

/** Where the user writes. */
export function ChatComposer(props: ChatComposerProps) {
  const { onDraftChange, onPickFiles, onRemoveAttachment, onRetryAttachment, onRemovePageReference, onRemoveAnnotations } = props;
  const { canSend, busy = false, submitting = false, showStop, canStop = true, attachmentsFull, focusNonce } = props;
  const { home = false, landing = false, voice, listening, skills, routines } = props;
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);
  const tiles = useRef<HTMLDivElement>(null);
  const menuId = useId();

  const [submitted, setSubmitted] = useState<string>();
  /** The conversation shows it already. It is kept until the chat has taken it, and returns if the chat doesn't. */
  const isLeaving = submitting && props.draft === submitted;
  const { draft, attachments, annotationCount, pageReference, skill, routine } = isLeaving ? NOTHING : writtenContent(props);
  const suffix = skill ? selectedSkillDraftSuffix(draft, skill) : undefined;
  const shownSkill = suffix === undefined ? null : skill;
  const text = suffix ?? draft;
  const writeText = (next: string) => onDraftChange(shownSkill ? draftFromSelectedSkillSuffix(next, shownSkill) : next);

  const isDictating = voice !== undefined && voice.status !== 'idle';
  const isTimelineReply = pageReference?.kind === 'timeline';
  const hasContent = draft.trim() !== '' || attachments.length > 0 || annotationCount > 0 || routine !== null || isTimelineReply;
  const isSendable = canSend && hasContent;
  const hasChips = annotationCount > 0 || pageReference !== null || shownSkill !== null || routine !== null;
  const ownLabel = props.placeholder ?? t(landing ? 'chat.session.placeholder' : 'chat.composer.placeholder');
  const label = isDictating ? t('chat.voice.listening') : ownLabel;
  const placeholder = home && !isDictating ? (props.placeholder ?? t('home.chat.placeholder')) : label;

  const isMultiline = useComposerHeight(box, field, text);
  useComposerFocus(field, focusNonce, props.focusOnSight);
  useObjectTrackingMotion(tiles, attachments.map(({ localId, status, resIdStr = '' }) => `${localId}:${status}:${resIdStr}`).join('|'));
  const files = useComposerFiles({ count: props.attachments.length, onPickFiles, field });
  const { isOver, zone } = useFileDrop(!attachmentsFull, files.offer);
  const offers = isDictating ? { skills: undefined, routines: undefined } : { skills, routines };
  const { menu, onKeyDown: onMenuKey } = useReferenceMenu({ draft, text, ...offers, field, onDraftChange, writeText });

  // Whoever comes back to an unsent text goes on at its end.
  useLayoutEffect(() => {
    const end = field.current?.value.length ?? 0;
    field.current?.setSelectionRange(end, end);
  }, []);

  const keepWriting = () => field.current?.focus({ preventScroll: true });
  const submit = () => {
    if (isSendable && !showStop && !isDictating) {
      setSubmitted(draft);
      props.onSubmit();
    }
    keepWriting();
  };
  const stop = () => {
    props.onStop();
    keepWriting();
  };
  const removeSkill = () => onDraftChange(text);
  const removeRoutine = () => routines?.onSelect(null);

  /** Answers whether there was something before the text to remove. */
  const removeBeforeText = (): boolean => {
    const { selectionStart, selectionEnd } = field.current ?? {};
    if (selectionStart !== 0 || selectionEnd !== 0 || !(routine || shownSkill)) return false;
    if (routine) removeRoutine();
    else removeSkill();
    return true;
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // While an input method composes a word, the keys belong to it.
    if (event.nativeEvent.isComposing || event.keyCode === 229) return;
    const isTaken = onMenuKey(event) || (event.key === 'Backspace' && removeBeforeText());
    const sends = !isTaken && event.key === 'Enter' && !event.shiftKey;
    if (isTaken || sends) event.preventDefault();
    if (sends) submit();
  };

  return (
    <div className={styles.frame}>
      {menu && <ComposerReferenceMenu id={menuId} {...menu} />}
      <div
        ref={box}
        className={styles.composer}
        data-shape={isMultiline || attachments.length > 0 || hasChips ? 'sheet' : 'pill'}
        data-drag={isOver || undefined}
        data-home={home || undefined}
        aria-busy={busy || undefined}
        {...zone}
      >
        {attachments.length > 0 && (
          <div ref={tiles} className={styles.attachments}>
            {attachments.map((attachment) => (
              <div key={attachment.localId} data-chat-motion-key={attachment.localId}>
                <ComposerAttachmentTile
                  attachment={attachment}
                  onRemove={() => onRemoveAttachment(attachment.localId)}
                  onRetry={() => onRetryAttachment?.(attachment.localId)}
                />
              </div>
            ))}
          </div>
        )}
        {hasChips && (
          <div className={styles.chips}>
            {annotationCount > 0 && <AnnotationChip count={annotationCount} onRemove={onRemoveAnnotations} />}
            {pageReference && <PageReferenceChip reference={pageReference} onRemove={onRemovePageReference} />}
            {shownSkill && <SkillChip skill={shownSkill} onOpen={skills?.onOpen} onRemove={removeSkill} />}
            {routine && <RoutineChip routine={routine} onOpen={routines?.onOpen} onRemove={removeRoutine} />}
          </div>
        )}
        <div className={styles.row}>
          <input
            ref={fileInput}
            type="file"
            multiple
            hidden
            onChange={({ target }) => {
              files.offer({ files: [...(target.files ?? [])] });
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
            placeholder={placeholder}
            aria-label={label}
            {...(menu && { 'aria-controls': menuId, 'aria-activedescendant': referenceOptionId(menuId, menu.highlightIndex) })}
            onChange={({ target }) => writeText(target.value)}
            onKeyDown={onKeyDown}
            onPaste={files.onPaste}
          />
          <div className={styles.actions} data-with-voice={voice !== undefined || undefined}>
            {isDictating ? (
              <>
                <VoiceWaveform voice={voice} />
                <ConfirmDictationButton voice={voice} />
              </>
            ) : showStop ? (
              <StopButton disabled={!canStop} onStop={stop} />
            ) : (
              <>
                {voice && (
                  <MicrophoneButton voice={voice} canSend={canSend} isTaken={listening?.kind === 'stop' || listening?.kind === 'busy'} />
                )}
                <SendButton disabled={!isSendable} onSend={submit} />
              </>
            )}
          </div>
        </div>
      </div>
    </div>
  );
}

const writtenContent = ({ draft, attachments, annotationCount = 0, pageReference = null, skills, routines }: ChatComposerProps) => ({
  draft,
  attachments,
  annotationCount,
  pageReference,
  skill: skills?.selected ?? null,
  routine: routines?.selected ?? null,
});
