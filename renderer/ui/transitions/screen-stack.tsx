import { Activity, createContext, memo, type ReactNode, type UIEvent, useContext, useLayoutEffect, useRef } from 'react';
import { classNames } from '../class-names.ts';
import { useLayerChange } from './layer-change.ts';
import styles from './screen-stack.module.css';

/**
 * A stack of screens, of which one is shown. The others stay as the user left them, hidden:
 * they keep their state and scroll position, while their effects rest.
 */

export interface ScreenEntry {
  /** Unique in the stack, and higher for each screen above. */
  readonly key: number;
}

export interface ScreenStackProps<Entry extends ScreenEntry> {
  entries: readonly Entry[];
  currentKey: number;
  /** How the latest change of the current screen looks. */
  transition: 'push' | 'pop' | 'none';
  renderScreen(entry: Entry, active: boolean): ReactNode;
  /** Wraps a screen in what must live on while the screen is hidden. */
  wrapScreen?(entry: Entry, screen: ReactNode): ReactNode;
  /** Keeps by key how far the screens are scrolled, also for those that leave the entries and may return. */
  scrollMemory?: Map<number, number>;
  className?: string;
}

const ScreenActiveContext = createContext(true);
const ScreenKeyContext = createContext<number | undefined>(undefined);

/** Whether the calling component's screen is the one that is shown. */
export const useScreenActive = (): boolean => useContext(ScreenActiveContext);

/** The key of the calling component's screen; none outside a stack. */
export const useScreenKey = (): number | undefined => useContext(ScreenKeyContext);

export function ScreenStack<Entry extends ScreenEntry>({
  entries,
  currentKey,
  transition,
  renderScreen,
  wrapScreen = (_, screen) => screen,
  scrollMemory,
  className,
}: ScreenStackProps<Entry>) {
  const { leaving, direction, state, onTransitionEnd } = useLayerChange(currentKey, {
    direction: transition === 'none' ? undefined : transition,
    motion: 'nav',
    property: 'transform',
  });
  // What was last known of each layer: a popped screen is drawn until it has left.
  const lastEntries = useRef<ReadonlyMap<number, Entry>>(new Map());
  const ownOffsets = useRef(new Map<number, number>());
  const offsets = scrollMemory ?? ownOffsets.current;
  const currentLayer = useRef<HTMLDivElement>(null);

  const layers = new Map(entries.map((entry) => [entry.key, entry]));
  const popped = leaving !== undefined && !layers.has(leaving) ? lastEntries.current.get(leaving) : undefined;
  if (popped) layers.set(popped.key, popped);

  useLayoutEffect(() => {
    lastEntries.current = layers;
    for (const key of ownOffsets.current.keys()) if (!layers.has(key)) ownOffsets.current.delete(key);
  });

  useLayoutEffect(() => {
    if (currentLayer.current) currentLayer.current.scrollTop = offsets.get(currentKey) ?? 0;
  }, [currentKey, offsets]);

  const roleOf = (key: number) => {
    if (key === currentKey) return 'enter';
    return key === leaving ? 'leave' : 'hidden';
  };

  return (
    <div className={classNames(styles.viewport, className)}>
      {[...layers.values()]
        .sort((one, other) => one.key - other.key)
        .map((entry) => {
          const role = roleOf(entry.key);
          const isCurrent = role === 'enter';
          return (
            <div
              key={entry.key}
              ref={isCurrent ? currentLayer : undefined}
              className={styles.layer}
              data-screen-key={entry.key}
              data-role={role}
              data-state={isCurrent ? state : undefined}
              data-direction={role === 'hidden' ? undefined : direction}
              aria-hidden={!isCurrent || undefined}
              // A hidden layer reads 0. One that leaves may have been scrolled just before the press that opened the next.
              onScroll={role === 'hidden' ? undefined : (event) => rememberOffset(offsets, entry.key, event)}
              onTransitionEnd={role === 'leave' ? onTransitionEnd : undefined}
            >
              <ScreenKeyContext value={entry.key}>
                <ScreenActiveContext value={isCurrent}>
                  {wrapScreen(entry, <Screen hidden={role === 'hidden'} render={() => renderScreen(entry, isCurrent)} />)}
                </ScreenActiveContext>
              </ScreenKeyContext>
            </div>
          );
        })}
    </div>
  );
}

/** Hidden screens aren't drawn again until they are shown. */
const Screen = memo(
  ({ hidden, render }: { hidden: boolean; render(): ReactNode }) => <Activity mode={hidden ? 'hidden' : 'visible'}>{render()}</Activity>,
  (last, next) => last.hidden && next.hidden,
);

/** React hands on the scroll events of what stands inside the layer, too. */
function rememberOffset(offsets: Map<number, number>, key: number, { target, currentTarget }: UIEvent): void {
  if (target === currentTarget) offsets.set(key, currentTarget.scrollTop);
}
