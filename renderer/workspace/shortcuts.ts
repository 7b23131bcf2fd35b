import { useEffect, useEffectEvent, useState } from 'react';
import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { sidebarShortcutRouteIds } from './navigation/primary-navigation.ts';
import { hasShortcutModifier, isShortcutModifierKey, shortcutDigit } from './navigation/shortcut-keys.ts';
import type { WorkspaceTopRouteId } from './navigation/targets.ts';
import { hasOpenLayer, isPageCovered } from './open-layers.ts';

/** The keys that the workspace answers wherever the focus is. */

export type ShellShortcutIntent =
  | { readonly kind: 'toggle-sidebar' | 'toggle-global-search' }
  | { readonly kind: 'open-sidebar-route'; readonly routeId: WorkspaceTopRouteId };

/** What a press of a key asks of the workspace. Digits open places only while the sidebar shows which digit belongs to which. */
export function resolveShellShortcutIntent(
  event: KeyboardEvent,
  platform: string,
  sidebarHidden: boolean,
): ShellShortcutIntent | undefined {
  if (!hasShortcutModifier(event, platform) || event.repeat) return undefined;
  if (isPlainShortcut(event, 'b')) return event.defaultPrevented || isTextField(event.target) ? undefined : { kind: 'toggle-sidebar' };
  if (isPlainShortcut(event, 'k') || isPlainShortcut(event, 'g')) return { kind: 'toggle-global-search' };
  const digit = sidebarHidden ? undefined : shortcutDigit(event);
  const routeId = digit && sidebarShortcutRouteIds()[digit - 1];
  return routeId ? { kind: 'open-sidebar-route', routeId } : undefined;
}

/** Whether the press is of that letter, with nothing but the modifier of shortcuts. */
export const isPlainShortcut = ({ key, shiftKey, altKey }: KeyboardEvent, letter: string): boolean =>
  key.toLowerCase() === letter && !shiftKey && !altKey;

const NO_TEXT_TYPES = ['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'];

/** Whether what is typed there becomes text. */
export function isTextField(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) return !NO_TEXT_TYPES.includes(target.type);
  return target instanceof Element && target.closest('textarea, [contenteditable]:not([contenteditable="false"])') !== null;
}

export interface ShellShortcuts {
  readonly enabled: boolean;
  readonly platform: string;
  readonly sidebarHidden: boolean;
  readonly toggleSidebar: () => void;
  readonly toggleGlobalSearch: () => void;
  readonly openSidebarRoute: (routeId: WorkspaceTopRouteId) => void;
}

/** Answers the shortcuts, and tells whether their modifier is held, so that the sidebar can show the digits. */
export function useShellShortcuts({
  enabled,
  platform,
  sidebarHidden,
  toggleSidebar,
  toggleGlobalSearch,
  openSidebarRoute,
}: ShellShortcuts) {
  const [shortcutModifierDown, setModifierDown] = useState(false);

  const press = useEffectEvent((event: KeyboardEvent) => {
    if (isShortcutModifierKey(event, platform)) setModifierDown(true);
    const intent = resolveShellShortcutIntent(event, platform, sidebarHidden);
    if (!intent || (intent.kind !== 'toggle-global-search' && isPageCovered())) return;
    event.preventDefault();
    if (intent.kind === 'open-sidebar-route') return openSidebarRoute(intent.routeId);
    if (intent.kind === 'toggle-sidebar') return toggleSidebar();
    // The search is open now, so the sidebar hides its digits, although the modifier may still be held.
    setModifierDown(false);
    toggleGlobalSearch();
  });
  /** The modifier may have been released while another window had the focus. */
  const check = useEffectEvent((event: KeyboardEvent | PointerEvent) => {
    if (!hasShortcutModifier(event, platform)) setModifierDown(false);
  });

  useEffect(() => {
    if (!enabled) return;
    const disposers = new Disposers();
    const forget = () => setModifierDown(false);
    disposers.add(listen(window, 'keydown', (event) => press(event)));
    disposers.add(listen(window, 'keyup', (event) => check(event)));
    disposers.add(listen(window, 'pointerdown', (event) => check(event), true));
    for (const name of ['blur', 'focus', 'pagehide'] as const) disposers.add(listen(window, name, forget));
    disposers.add(listen(document, 'visibilitychange', forget));
    disposers.add(forget);
    return () => disposers.dispose();
  }, [enabled]);

  return { shortcutModifierDown };
}

/** Whether Escape means "back": nothing nearer to the user has a use for it. */
export const isBackPress = ({
  key,
  repeat,
  defaultPrevented,
  isComposing,
  target,
  shiftKey,
  altKey,
  ctrlKey,
  metaKey,
}: KeyboardEvent): boolean =>
  key === 'Escape' &&
  !(repeat || defaultPrevented || isComposing || shiftKey || altKey || ctrlKey || metaKey) &&
  !isTextField(target) &&
  !hasOpenLayer();

export interface EscapeBackNavigation {
  readonly enabled: boolean;
  readonly canGoBack: boolean;
  readonly goBack: () => void;
}

export function useEscapeBackNavigation({ enabled, canGoBack, goBack }: EscapeBackNavigation): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (!canGoBack || !isBackPress(event)) return;
    event.preventDefault();
    goBack();
  });
  useEffect(() => (enabled ? listen(window, 'keydown', (event) => press(event)) : undefined), [enabled]);
}

interface Events extends WindowEventMap, Pick<DocumentEventMap, 'visibilitychange'> {}

function listen<N extends keyof Events>(target: EventTarget, name: N, listener: (event: Events[N]) => void, capture = false): Disposer {
  target.addEventListener(name, listener as (event: Event) => void, capture);
  return () => target.removeEventListener(name, listener as (event: Event) => void, capture);
}
