import { useLayoutEffect, useState } from 'react';

export interface LeavingMessageOptions {
  readonly draft: string;
  /** A message is on its way into the chat. */
  readonly submitting: boolean;
  readonly onDraftChange: (text: string) => void;
}

/**
 * The conversation shows a sent message at once. Its draft is kept until the chat has taken it, and returns if the chat doesn't.
 * What the user goes on to write meanwhile becomes the next draft, or stands below the one that has returned.
 */
export function useLeavingMessage({ draft, submitting, onDraftChange }: LeavingMessageOptions) {
  const [submitted, setSubmitted] = useState<string>();
  const [nextText, setNextText] = useState('');
  const isLeaving = submitting && draft === submitted;
  useLayoutEffect(() => {
    if (isLeaving || nextText === '') return;
    setNextText('');
    onDraftChange(draft === '' ? nextText : `${draft}\n${nextText}`);
  }, [isLeaving, nextText, draft, onDraftChange]);
  return { isLeaving: isLeaving || nextText !== '', nextText, setNextText, onSubmitted: () => setSubmitted(draft) };
}
