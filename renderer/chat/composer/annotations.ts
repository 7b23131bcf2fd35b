/*
 * Turns the passages a user marked in documents into the parts of a chat message: the text the
 * user sees, a structured reference, and a hidden text that explains the passages to the
 * assistant. All three are built from the same list, whose order gives the numbers in the
 * reference and the hidden text. The first annotation has a special part: its document names the
 * view and fills the fallback sentence. With no annotations, each function falls back to the plain
 * message.
 */
import type { MessageRefer } from '../../workspace/chat-records.ts';

/** A passage that the user marked in a document beside the chat, with what should become of it. */
export interface DocumentAnnotation {
  readonly id: string;
  readonly resourceId: string;
  readonly resourceName: string;
  readonly fieldPath: string;
  readonly selectedText: string;
  /** Counts the equal texts before it. */
  readonly occurrenceIndex: number;
  readonly renderedOccurrenceIndex: number;
  readonly contextBefore: string;
  readonly contextAfter: string;
  /** Empty until the user writes one. */
  readonly comment: string;
}

export const CHAT_EDIT_QUICK_ACTION_ANNOTATE = 'annotate';
export const CHAT_EDIT_QUICK_ACTION_INSTRUCT = 'edit_selection';

/** The user's text, else the comments, else a sentence that asks for the change. */
export function annotationVisibleText(
  annotations: readonly DocumentAnnotation[],
  draft: string,
  fallbackMessage: (resourceName: string) => string,
): string {
  const text = draft.trim();
  const first = annotations[0];
  if (text || !first) return text;
  const comments = annotations.map(({ comment }) => comment.trim()).filter(Boolean);
  // One comment stands without a number. The numbers count only the comments that aren't blank:
  // "a", "" and "b" become "1. a" and "2. b".
  if (comments.length > 1) return comments.map((comment, index) => `${index + 1}. ${comment}`).join('\n');
  return comments[0] ?? fallbackMessage(first.resourceName);
}

export function annotationRefer(annotations: readonly DocumentAnnotation[], base: MessageRefer | undefined): MessageRefer | undefined {
  const first = annotations[0];
  if (!first) return base;
  // The base is spread first, so its other fields stay while an editor of its own is replaced.
  // Resource ids are joined without repeats, the base's first: A in the base and marks in B, A and
  // B give A, B.
  return {
    ...base,
    resource_ids: [...new Set([...(base?.resource_ids ?? []), ...annotations.map(({ resourceId }) => resourceId)])],
    editor: {
      view: { resource_id_str: first.resourceId, resource_name: first.resourceName, field_path: first.fieldPath },
      selection: {
        annotations: annotations.map(({ resourceId, selectedText, occurrenceIndex, comment }, index) => ({
          index: index + 1,
          resource_id_str: resourceId,
          text: selectedText,
          occurrence_index: occurrenceIndex,
          comment,
        })),
      },
      quick_action: CHAT_EDIT_QUICK_ACTION_ANNOTATE,
    },
  };
}

const INTRODUCTION =
  "The user annotated passages of the referenced document in the artifact preview. Each annotation is a selected passage plus the user's comment about it.";
const ORDER =
  'Apply the requested changes directly to the referenced file in place — edit only the annotated passages (and whatever the comments explicitly ask for), keep everything else unchanged, then reply briefly with what changed.';

/** Tells the assistant what the marked passages are. The numbers run through all documents. */
export function annotationHiddenText(annotations: readonly DocumentAnnotation[]): string | undefined {
  if (annotations.length === 0) return undefined;
  // Numbered before they are grouped, so that each number equals the index in annotationRefer.
  // Marks in documents A, B and A give a block for A with 1 and 3 and one for B with 2.
  const numbered = annotations.map((annotation, index) => ({ annotation, number: index + 1 }));
  // A set keeps the order of insertion, so the blocks follow the first mark in each document.
  const blocks = [...new Set(annotations.map(({ resourceId }) => resourceId))].map((resourceId) => {
    const entries = numbered.filter(({ annotation }) => annotation.resourceId === resourceId);
    return [
      `<document-annotations resource_id="${resourceId}" name=${JSON.stringify(entries[0]?.annotation.resourceName)}>`,
      ...entries.flatMap(({ annotation, number }) => annotationLines(annotation, number)),
      '</document-annotations>',
    ].join('\n');
  });
  return [INTRODUCTION, ...blocks, ORDER].join('\n\n');
}

/**
 * The occurrence is counted from 1 here, so an occurrenceIndex of 0 reads as occurrence 1, while
 * annotationRefer passes it on from 0. JSON.stringify quotes the passages and escapes their line
 * breaks, which keeps each entry to its four lines.
 */
function annotationLines(annotation: DocumentAnnotation, number: number): string[] {
  const comment = annotation.comment.trim();
  return [
    `${number}. Selected text (occurrence ${annotation.occurrenceIndex + 1}): ${JSON.stringify(annotation.selectedText)}`,
    `   Context before: ${JSON.stringify(annotation.contextBefore)}`,
    `   Context after: ${JSON.stringify(annotation.contextAfter)}`,
    `   Comment: ${comment ? JSON.stringify(comment) : '(none — revise this passage as the message asks)'}`,
  ];
}
