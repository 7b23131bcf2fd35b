import { useEffect, useRef, useState } from 'react';

const SHOWN_MS = 1500;

/** Whether a copy button shows for a moment that it has copied, and the function that makes it do so. */
export function useCopied(shownMs = SHOWN_MS): [isCopied: boolean, showCopied: () => void] {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const showCopied = () => {
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), shownMs);
  };
  return [isCopied, showCopied];
}
