import { useLayoutEffect, useMemo, useState } from 'react';
import type { TimelineItem } from '../../common/services/timeline.ts';
import { listeningMessageStatus, newestOfStories } from './timeline-rows.ts';

/** How long a message that was being written and came to nothing still says so. */
export const QUIET_LINE_MS = 4000;

/** Tells which stories have just gone quiet, by their collapse keys. */
export class QuietLines {
  #writing: ReadonlySet<string> = new Set();
  readonly #ends = new Map<string, number>();

  observe(items: readonly TimelineItem[], now: number): void {
    const states = new Map([...newestOfStories(items)].map(([key, item]) => [key, listeningMessageStatus(item)]));
    for (const key of this.#writing) if (states.get(key) === 'withdrawn') this.#ends.set(key, now + QUIET_LINE_MS);
    this.#writing = new Set([...states].filter(([, status]) => status === 'writing').map(([key]) => key));
    for (const [key, end] of this.#ends) if (end <= now || states.get(key) !== 'withdrawn') this.#ends.delete(key);
  }

  showing(): string[] {
    return [...this.#ends.keys()];
  }

  /** When the next one ends, or infinity. */
  nextExpiry(): number {
    return Math.min(...this.#ends.values());
  }
}

interface Shown {
  readonly lines: QuietLines;
  readonly keys: ReadonlySet<string>;
}

/** The stories of a live listening that have just gone quiet. Without a chat, none. */
export function useQuietLines(chatId: number | null, items: readonly TimelineItem[]): ReadonlySet<string> | undefined {
  const lines = useMemo(() => (chatId === null ? undefined : new QuietLines()), [chatId]);
  const [shown, setShown] = useState<Shown>();
  useLayoutEffect(() => {
    if (!lines) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const observe = () => {
      const now = performance.now();
      lines.observe(items, now);
      const keys = lines.showing();
      setShown((last) => {
        if (keys.length === 0) return undefined;
        const isSame = last?.lines === lines && last.keys.size === keys.length && keys.every((key) => last.keys.has(key));
        return isSame ? last : { lines, keys: new Set(keys) };
      });
      const next = lines.nextExpiry();
      if (Number.isFinite(next)) timer = setTimeout(observe, Math.max(1, next - now));
    };
    observe();
    return () => clearTimeout(timer);
  }, [lines, items]);
  return shown?.lines === lines ? shown?.keys : undefined;
}
