import { useEffect, useLayoutEffect, useRef, useState } from 'react';

export const LIVE_CAPTION_LINGER_MS = 3000;

export interface LingeringCaption {
  /** The last words while nobody speaks: a caption that fades out keeps them. */
  readonly text: string;
  readonly visible: boolean;
  readonly speaking: boolean;
}

/** Keeps the last words for a while after speech has stopped, or until `releaseKey` changes during that silence. */
export function useLingeringLiveCaption(text: string, lingerMs: number, releaseKey?: unknown): LingeringCaption {
  const speaking = text !== '';
  const lastText = useRef('');
  const [lingering, setLingering] = useState(false);

  useEffect(() => {
    if (speaking) {
      lastText.current = text;
      setLingering(true);
      return;
    }
    const timer = setTimeout(() => setLingering(false), lingerMs);
    return () => clearTimeout(timer);
  }, [text, speaking, lingerMs]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new key releases the words, and never the next ones.
  useLayoutEffect(() => {
    if (!speaking) setLingering(false);
  }, [releaseKey]);

  return { text: speaking ? text : lastText.current, visible: speaking || lingering, speaking };
}
