import { createContext, type ReactNode, useCallback, useContext, useRef, useState } from 'react';

const ViewStateContext = createContext<Map<string, unknown> | undefined>(undefined);

/** Keeps for the pages inside how they were left, also when they have been unmounted meanwhile. */
export function WorkspaceViewStateProvider({ children }: { children: ReactNode }) {
  const [values] = useState(() => new Map<string, unknown>());
  return <ViewStateContext value={values}>{children}</ViewStateContext>;
}

type Change<T> = T | ((previous: T) => T);

/** State that a page finds again when it comes back. Components with the same key share it only as they begin. */
export function usePersistentState<T>(key: string, initial: T): [T, (change: Change<T>) => void] {
  const values = useContext(ViewStateContext);
  const [value, setValue] = useState<T>(() => (values?.has(key) ? (values.get(key) as T) : initial));
  const latest = useRef(value);
  const change = useCallback(
    (change: Change<T>) => {
      latest.current = change instanceof Function ? change(latest.current) : change;
      values?.set(key, latest.current);
      setValue(latest.current);
    },
    [values, key],
  );
  return [value, change];
}
