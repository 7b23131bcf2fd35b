import { useEffect } from 'react';
import { isTextField } from './shortcuts.ts';

export interface NativeMenuCommands {
  readonly openSettings?: (request: { readonly section: 'general' | 'account' }) => void;
  readonly toggleSidebar?: () => void;
  readonly openSearch?: () => void;
}

/** Carries out what the user chooses in the menus of the main process. Each component passes the commands that it can carry out. */
export function useNativeMenuBridge({ openSettings, toggleSidebar, openSearch }: NativeMenuCommands): void {
  useEffect(() => (openSettings ? window.zelu?.menu?.onOpenSettings(openSettings) : undefined), [openSettings]);
  useEffect(() => (toggleSidebar ? window.zelu?.menu?.onToggleSidebar?.(toggleSidebar) : undefined), [toggleSidebar]);
  useEffect(() => (openSearch ? window.zelu?.menu?.onSearch?.(openSearch) : undefined), [openSearch]);
}

/** Tells the menus whether a text field has the focus, since it has its own use for some of their keys. */
export function reportTextEditingFocus(): void {
  let reported = false;
  const report = (focused: boolean) => {
    if (focused === reported) return;
    reported = focused;
    window.zelu?.menu?.setTextEditingFocus(focused);
  };
  document.addEventListener('focusin', ({ target }) => report(isTextField(target)));
  document.addEventListener('focusout', ({ relatedTarget }) => report(isTextField(relatedTarget)));
}
