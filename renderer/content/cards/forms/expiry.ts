import { useEffect, useState } from 'react';

/** The longest wait that a timer can be set to. */
const MAX_TIMEOUT_DELAY_MS = 2 ** 31 - 1;

const timeLeft = (expiresAt: number) => expiresAt * 1000 - Date.now();

/** `expiresAt` in seconds. */
export const isCardFormExpired = (expiresAt: number | undefined): boolean => expiresAt !== undefined && timeLeft(expiresAt) <= 0;

/** Turns true by itself when the moment comes. */
export function useCardFormExpired(expiresAt: number | undefined): boolean {
  const [isExpired, setExpired] = useState(() => isCardFormExpired(expiresAt));
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const settle = () => {
      const left = expiresAt === undefined ? Number.POSITIVE_INFINITY : timeLeft(expiresAt);
      setExpired(left <= 0);
      if (left > 0 && expiresAt !== undefined) timer = setTimeout(settle, Math.min(left, MAX_TIMEOUT_DELAY_MS));
    };
    settle();
    return () => clearTimeout(timer);
  }, [expiresAt]);
  return isExpired;
}
