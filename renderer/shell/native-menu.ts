import { useEffect } from 'react';

export interface NativeMenuCommands {
  readonly openSettings?: (request: { readonly section: 'general' | 'account' }) => void;
  readonly toggleSidebar?: () => void;
  readonly openSearch?: () => void;
}

/** Carries out what the user chooses in the menus of the main process. Whoever can do a thing answers its command. */
export function useNativeMenuBridge({ openSettings, toggleSidebar, openSearch }: NativeMenuCommands): void {
  useEffect(() => (openSettings ? window.zelu?.menu?.onOpenSettings(openSettings) : undefined), [openSettings]);
  useEffect(() => (toggleSidebar ? window.zelu?.menu?.onToggleSidebar?.(toggleSidebar) : undefined), [toggleSidebar]);
  useEffect(() => (openSearch ? window.zelu?.menu?.onSearch?.(openSearch) : undefined), [openSearch]);
}
