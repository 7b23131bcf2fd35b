import { type KeyboardEvent, useId, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { LiquidGlass } from '../../glass/liquid-glass.tsx';
import { isComposing } from '../../ui/input-method.ts';
import { useLatest } from '../../use-latest.ts';
import type { SkillItem } from '../../workspace/chat-records.ts';
import type { ComposerAttachment } from './attachment-files.ts';
import { ComposerAttachmentTiles } from './attachment-tile.tsx';
import styles from './chat-composer.module.css';
import { AddFilesButton, CancelDictationButton, ComposerActions } from './composer-actions.tsx';
import { AnnotationChip, ComposerChips, PageReferenceChip, RoutineChip, SkillChip } from './composer-chips.tsx';
import type { ComposerRoutines, ComposerSkills, ComposerVoice } from './composer-controls.ts';
import type { PageReference } from './composer-model.ts';
import { draftFromSelectedSkillSuffix, draftKeepsSelectedSkill, type RoutineItem, selectedSkillDraftSuffix } from './mentions.ts';
import { ComposerReferenceMenu, referenceOptionId } from './reference-menu.tsx';
import { useComposerFiles, useFileDrop } from './use-composer-files.ts';
import { useComposerFocus, useInheritedFocus } from './use-composer-focus.ts';
import { useComposerHeight } from './use-composer-height.ts';
import { useLeavingMessage } from './use-leaving-message.ts';
import { useReferenceMenu } from './use-reference-menu.ts';

export interface ChatComposerProps {
  /** With the command of the selected skill at its head. */
  draft: string;
  onDraftChange: (text: string) => void;
  /** What is written while the last message is on its way. */
  nextText: string;
  onNextTextChange: (text: string) => void;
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

/** Where the user writes. */
export function ChatComposer(props: ChatComposerProps) {
  const { onDraftChange, onPickFiles, onRemoveAttachment, onRetryAttachment, onRemovePageReference, onRemoveAnnotations } = props;
  const { canSend, busy = false, submitting = false, showStop, canStop = true, attachmentsFull, focusNonce } = props;
  const { draft, nextText, onNextTextChange, home = false, landing = false, listening, skills, routines } = props;
  const { t } = useTranslation();
  const box = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLTextAreaElement>(null);
  const menuId = useId();

  const { isLeaving, onSubmitted } = useLeavingMessage({ draft, nextText, submitting, onDraftChange, onNextTextChange });
  const content = isLeaving ? { ...NOTHING, text: nextText } : contentOf(props);
  const { text, skill, routine, attachments, annotationCount, pageReference } = content;
  const hasChips = annotationCount > 0 || pageReference !== null || skill !== null || routine !== null;
  const isSendable = canSend && isWorthSending(content);
  const writeText = (next: string) => {
    if (isLeaving) onNextTextChange(next);
    else onDraftChange(skill ? draftFromSelectedSkillSuffix(next, skill) : next);
  };

  const keepWriting = () => field.current?.focus({ preventScroll: true });
  const voice = props.voice && withFocus(props.voice, keepWriting);
  const isDictating = voice !== undefined && voice.status !== 'idle';
  /** Whoever speaks sooner isn't heard yet. */
  const isHeard = isDictating && voice.status !== 'starting';
  const ownLabel = props.placeholder ?? t(landing ? 'chat.session.placeholder' : 'chat.composer.placeholder');
  const label = isHeard ? t('chat.voice.listening') : ownLabel;
  const placeholder = home && !isHeard ? (props.placeholder ?? t('home.chat.placeholder')) : label;

  const isMultiline = useComposerHeight(box, field, text);
  useComposerFocus(field, focusNonce, props.focusOnSight);
  const inheritedFocus = useInheritedFocus(field);
  const files = useComposerFiles({ count: props.attachments.length, onPickFiles, field });
  const { isOver, zone } = useFileDrop(!attachmentsFull, files.offer);
  const offers = isDictating || isLeaving ? { skills: undefined, routines: undefined } : { skills, routines };
  const { menu, onKeyDown: onMenuKey } = useReferenceMenu({ draft, text, ...offers, field, onDraftChange, writeText });

  const submit = () => {
    // The message is to hold what was pasted just before.
    if (files.holdForPaste(() => latestSubmit.current())) return;
    if (isSendable && !showStop && !isDictating) {
      // A command that was typed out, or came back with an old draft, means the same as a chosen one.
      const typed = skill ? undefined : skills?.items.find((item) => draftKeepsSelectedSkill(draft, item));
      if (typed) skills?.onSelect(typed);
      onSubmitted();
      props.onSubmit();
    }
    keepWriting();
  };
  const latestSubmit = useLatest(submit);
  const stop = () => {
    props.onStop();
    keepWriting();
  };
  const removeSkill = () => onDraftChange(text);
  const removeRoutine = () => routines?.onSelect(null);

  /** Answers whether there was something before the text to remove. */
  const removeBeforeText = (): boolean => {
    const { selectionStart, selectionEnd, readOnly } = field.current ?? {};
    if (selectionStart !== 0 || selectionEnd !== 0 || readOnly || !(routine || skill)) return false;
    if (routine) removeRoutine();
    else removeSkill();
    return true;
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (isComposing(event.nativeEvent)) return;
    const isTaken = onMenuKey(event) || (event.key === 'Backspace' && removeBeforeText());
    const sends = !isTaken && event.key === 'Enter' && !event.shiftKey;
    if (isTaken || sends) event.preventDefault();
    if (sends) submit();
  };

  const isSheet = isMultiline || attachments.length > 0 || hasChips;
  return (
    <div className={styles.frame}>
      <LiquidGlass
        className={styles.glass}
        radius={isSheet ? '2-5xl' : undefined}
        cornerSmoothing={isSheet ? 1 : 0}
        data-surface={undefined}
        aria-hidden
      />
      {menu && <ComposerReferenceMenu id={menuId} {...menu} />}
      <div
        ref={box}
        className={styles.composer}
        data-surface
        data-shape={isSheet ? 'sheet' : 'pill'}
        data-drag={isOver || undefined}
        data-home={home || undefined}
        aria-busy={busy || undefined}
        {...zone}
        {...inheritedFocus}
      >
        {attachments.length > 0 && (
          <ComposerAttachmentTiles attachments={attachments} onRemove={onRemoveAttachment} onRetry={onRetryAttachment} />
        )}
        {hasChips && (
          <ComposerChips>
            {annotationCount > 0 && <AnnotationChip count={annotationCount} onRemove={onRemoveAnnotations} />}
            {pageReference && <PageReferenceChip reference={pageReference} onRemove={onRemovePageReference} />}
            {skill && <SkillChip skill={skill} onOpen={skills?.onOpen} onRemove={removeSkill} />}
            {routine && <RoutineChip routine={routine} onOpen={routines?.onOpen} onRemove={removeRoutine} />}
          </ComposerChips>
        )}
        <div className={styles.row}>
          {isDictating ? (
            <CancelDictationButton voice={voice} />
          ) : (
            <AddFilesButton disabled={attachmentsFull || busy} onPick={(picked) => files.offer({ files: picked })} />
          )}
          <textarea
            ref={field}
            rows={1}
            dir="auto"
            autoComplete="off"
            value={text}
            readOnly={isDictating}
            placeholder={placeholder}
            aria-label={label}
            {...(menu && { 'aria-controls': menuId, 'aria-activedescendant': referenceOptionId(menuId, menu.highlightIndex) })}
            onChange={({ target }) => writeText(target.value)}
            onKeyDown={onKeyDown}
            onPaste={files.onPaste}
          />
          <ComposerActions
            {...{ voice, isDictating, canSend, isSendable, showStop, canStop }}
            isMicrophoneTaken={listening?.kind === 'stop' || listening?.kind === 'busy'}
            onSend={submit}
            onStop={stop}
          />
        </div>
      </div>
    </div>
  );
}

/** A pressed button gives its place to another one, and would take the focus with it. */
function withFocus({ onStart, onConfirm, onCancel, ...voice }: ComposerVoice, focus: () => void): ComposerVoice {
  const after = (act: () => void) => () => {
    act();
    focus();
  };
  return { ...voice, onStart: after(onStart), onConfirm: after(onConfirm), onCancel: after(onCancel) };
}

/** What the composer shows of a message. */
interface ComposerContent extends Pick<ChatComposerProps, 'attachments'> {
  /** Without the command of the skill, which has a chip instead. */
  readonly text: string;
  readonly skill: SkillItem | null;
  readonly routine: RoutineItem | null;
  readonly pageReference: PageReference | null;
  readonly annotationCount: number;
}

const NOTHING: ComposerContent = { text: '', skill: null, routine: null, attachments: [], pageReference: null, annotationCount: 0 };

function contentOf({
  draft,
  skills,
  routines,
  attachments,
  pageReference = null,
  annotationCount = 0,
}: ChatComposerProps): ComposerContent {
  const selected = skills?.selected ?? null;
  const suffix = selected ? selectedSkillDraftSuffix(draft, selected) : undefined;
  const skill = suffix === undefined ? null : selected;
  return { text: suffix ?? draft, skill, routine: routines?.selected ?? null, attachments, pageReference, annotationCount };
}

/** A page alone says nothing, but an entry of a listening can be sent as it is. */
const isWorthSending = ({ text, skill, routine, attachments, pageReference, annotationCount }: ComposerContent) =>
  text.trim() !== '' ||
  skill !== null ||
  routine !== null ||
  attachments.length > 0 ||
  annotationCount > 0 ||
  pageReference?.kind === 'timeline';
