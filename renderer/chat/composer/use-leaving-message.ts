import { useLayoutEffect, useState } from 'react';

export interface LeavingMessageOptions {
  readonly draft: string;
  /** What was written since the message was sent. */
  readonly nextText: string;
  /** A message is on its way into the chat. */
  readonly submitting: boolean;
  readonly onDraftChange: (text: string) => void;
  readonly onNextTextChange: (text: string) => void;
}

/** The draft, with what was written below it while it was on its way. */
export const withNextText = (draft: string, nextText: string): string => [draft, nextText].filter(Boolean).join('\n');

/**
 * The conversation shows a sent message at once. Its draft is kept until the chat has taken it, and returns if the chat doesn't.
 * What the user goes on to write meanwhile becomes the next draft, or stands below the one that has returned.
 */
export function useLeavingMessage({ draft, nextText, submitting, onDraftChange, onNextTextChange }: LeavingMessageOptions) {
  const [submitted, setSubmitted] = useState<string>();
  useLayoutEffect(() => {
    if (submitting || nextText === '') return;
    onNextTextChange('');
    onDraftChange(withNextText(draft, nextText));
  }, [submitting, nextText, draft, onDraftChange, onNextTextChange]);
  return { isLeaving: (submitting && draft === submitted) || nextText !== '', onSubmitted: () => setSubmitted(draft) };
}
