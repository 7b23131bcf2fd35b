import { useCallback, useEffect, useRef, useState } from 'react';
import { useLatest } from '../use-latest.ts';

/** What the user has set, in place of what the server says. */
interface Override {
  readonly value: boolean;
  /** The change is on its way. Until it is answered, nothing else counts. */
  readonly pending: boolean;
}

/** Answers false when the server refused the change. */
type Write = () => unknown;

/**
 * A yes or no of the server that the user can change: the new value shows at once, and the old one again when the
 * server refuses it. An accepted value stays until the server's own is another one.
 */
export function useTodoOptimisticFlag(server: boolean): readonly [shown: boolean, apply: (value: boolean, write: Write) => void] {
  const [override, setOverride] = useState<Override>();
  const latest = useLatest(server);
  const newest = useRef(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the server has another value
  useEffect(() => setOverride((old) => (old?.pending ? old : undefined)), [server]);

  const apply = useCallback(
    (value: boolean, write: Write) => {
      const own = ++newest.current;
      const settle = (answer: unknown) => {
        if (own !== newest.current) return;
        setOverride(answer !== false && latest.current !== value ? { value, pending: false } : undefined);
      };
      setOverride({ value, pending: true });
      try {
        const answer = write();
        if (answer instanceof Promise) answer.then(settle, () => settle(false));
        else settle(answer);
      } catch {
        settle(false);
      }
    },
    [latest],
  );
  return [override?.value ?? server, apply];
}
