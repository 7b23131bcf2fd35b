import { type Ref, useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import type { DocumentAnnotation } from '../../chat/composer/annotations.ts';
import { keepFocus } from '../../chat/composer/composer-actions.tsx';
import type { SelectionCapture } from '../../content/correction/types.ts';
import { useChatVoiceInput } from '../../dictation/use-chat-voice-input.ts';
import { useFloatingPanelDismiss } from '../../ui/panels/use-floating-panel-dismiss.ts';
import styles from './annotation-layer.module.css';
import { ChatEditPopover } from './chat-edit-popover.tsx';
import { flashPassage, highlightPassages } from './passage-highlights.ts';
import { type Place, placeAtPassage } from './popover-place.ts';
import { renderedContext } from './rendered-context.ts';
import { type Anchor, boxOf, type Passages, usePassages } from './use-passages.ts';

/** The annotations of the chat beside a document. */
export interface ChatAnnotations {
  /** Those of all documents. */
  readonly annotations: readonly DocumentAnnotation[];
  readonly onAdd: (annotation: DocumentAnnotation) => void;
  readonly onUpdate: (id: string, comment: string) => void;
  readonly onRemove: (id: string) => void;
}

export interface ChatEditAnnotationLayerProps extends ChatAnnotations {
  /** Holds the document. This layer lies over it, as large as it is. */
  host: Element;
  resourceId: string;
  resourceName: string;
  /** What the user has selected. */
  capture: SelectionCapture | null;
  /** Called once there is nothing more to be done with the selection. */
  onCaptureConsumed: () => void;
}

/** Lets the user mark passages of a document for the chat beside it, and say what should become of each. */
export function ChatEditAnnotationLayer(props: ChatEditAnnotationLayerProps) {
  const { host, resourceId, resourceName, capture, onCaptureConsumed, onAdd, onUpdate, onRemove } = props;
  const annotations = useMemo(() => props.annotations.filter((each) => each.resourceId === resourceId), [props.annotations, resourceId]);
  const passages = usePassages(host, annotations);
  const { ranges, anchors } = passages;
  const [editedId, setEditedId] = useState<string | null>(null);
  const [comment, setComment] = useState('');
  const voice = useChatVoiceInput({ draft: comment, onDraftChange: setComment });
  const layer = useRef<HTMLDivElement>(null);

  useEffect(() => {
    highlightPassages([...ranges.values()]);
    return () => highlightPassages([]);
  }, [ranges]);

  const edited = annotations.find(({ id }) => id === editedId);
  const editedRange = edited && ranges.get(edited.id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: It flashes when it is opened, and not when its text is drawn anew.
  useEffect(() => editedRange && flashPassage(editedRange), [editedId]);

  const edit = useCallback(({ id, comment }: DocumentAnnotation) => {
    setComment(comment);
    setEditedId(id);
  }, []);
  const close = useCallback(() => {
    setEditedId(null);
    if (voice.status !== 'idle') voice.onCancel();
    onCaptureConsumed();
  }, [voice, onCaptureConsumed]);

  // Who selects a part of a marked passage wants to see what they said of it.
  const selected = capture && annotations.find(({ id }) => overlaps(capture.range, ranges.get(id)));
  useEffect(() => {
    if (!selected) return;
    getSelection()?.removeAllRanges();
    edit(selected);
    onCaptureConsumed();
  }, [selected, edit, onCaptureConsumed]);

  const pin = async (capture: SelectionCapture) => {
    const passage = await describePassage(capture);
    onAdd({ ...passage, id: crypto.randomUUID(), resourceId, resourceName, comment: '' });
    getSelection()?.removeAllRanges();
    close();
  };

  const prompted = edited || selected ? null : capture;
  const popover = usePopoverPlace(host, edited ? 'below' : 'above', editedRange ?? prompted?.range, passages, `${comment}${voice.status}`);
  useFloatingPanelDismiss({ open: edited !== undefined || prompted !== null, triggerRef: layer, panelRef: popover.ref, onClose: close });

  return (
    <div ref={layer} className={styles.layer}>
      <AnchorButtons anchors={anchors} onPress={(pressed) => annotations.filter(({ id }) => id === pressed).forEach(edit)} />
      {prompted && <AddToChat ref={popover.ref} place={popover.place} onPress={() => void pin(prompted)} />}
      {edited && (
        <ChatEditPopover
          key={edited.id}
          ref={popover.ref}
          comment={comment}
          voice={voice}
          place={popover.place}
          onChange={setComment}
          onConfirm={() => {
            onUpdate(edited.id, comment.trim());
            close();
          }}
          onCancel={close}
          onDelete={() => {
            onRemove(edited.id);
            close();
          }}
        />
      )}
    </div>
  );
}

/** The numbers beside the passages. */
function AnchorButtons({ anchors, onPress }: { anchors: readonly Anchor[]; onPress: (id: string) => void }) {
  const { t } = useTranslation();
  return anchors.map(({ id, number, top, left }) => (
    <button
      key={id}
      type="button"
      className={styles.anchor}
      aria-label={t('chat.edit.anchor', { index: number })}
      style={{ top, left }}
      onClick={() => onPress(id)}
      {...keepFocus}
    >
      {number}
    </button>
  ));
}

/** What can be done with a selection. */
function AddToChat({ ref, place, onPress }: { ref: Ref<HTMLDivElement>; place: Place | null; onPress: () => void }) {
  const { t } = useTranslation();
  return (
    <div ref={ref} role="menu" className={styles.prompt} data-measuring={!place} style={place ?? undefined}>
      <button type="button" role="menuitem" onClick={onPress} {...keepFocus}>
        {t('chat.edit.addToChat')}
      </button>
    </div>
  );
}

/** Ranges that only touch don't. */
const overlaps = (range: Range, other: Range | undefined): boolean =>
  other !== undefined &&
  range.compareBoundaryPoints(Range.START_TO_END, other) > 0 &&
  range.compareBoundaryPoints(Range.END_TO_START, other) < 0;

/** By what the passage is found again: in the stored text, or in what is drawn where signs of Markdown interrupt it. */
async function describePassage({ field, fieldElement, selectedText, renderedOccurrenceIndex, sourceMatch }: SelectionCapture) {
  const { resolveCorrection } = await import('../../content/correction/resolve-correction.ts');
  const stored = sourceMatch && resolveCorrection(field, selectedText, renderedOccurrenceIndex);
  const { occurrenceIndex, contextBefore, contextAfter } = stored || {
    occurrenceIndex: renderedOccurrenceIndex,
    ...renderedContext(fieldElement, selectedText, renderedOccurrenceIndex),
  };
  return { fieldPath: field.fieldPath, selectedText, occurrenceIndex, renderedOccurrenceIndex, contextBefore, contextAfter };
}

/** Measures what belongs to a passage, and places it there. `content` changes whenever its size may. */
function usePopoverPlace(host: Element, side: 'above' | 'below', range: Range | undefined, { layout }: Passages, content: string) {
  const ref = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<Place | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: It is measured anew after each of these changes.
  useLayoutEffect(() => {
    const element = ref.current;
    const next = element && placeAtPassage(side, range && boxOf(range, host), sizeOf(element), sizeOf(host));
    setPlace((last) => (isEqual(last, next) ? last : next));
  }, [host, side, range, layout, content]);
  return { ref, place };
}

const sizeOf = (element: Element) => {
  const { width, height } = element.getBoundingClientRect();
  return { width, height };
};
