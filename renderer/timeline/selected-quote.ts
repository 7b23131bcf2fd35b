import type { TimelineReplyReference } from './timeline-reply.ts';

/** Quotes what the user has selected of a message, if the selection lies wholly in it. */
export function quoteSelection(reference: TimelineReplyReference, message: HTMLElement | null): TimelineReplyReference {
  const selection = window.getSelection();
  const isInside = message?.contains(selection?.anchorNode ?? null) && message.contains(selection?.focusNode ?? null);
  const title = isInside ? String(selection).replace(/\s+/g, ' ').trim() : '';
  return title ? { ...reference, title, refer: { ...reference.refer, quoted_text: title } } : reference;
}
