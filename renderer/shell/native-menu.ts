import { useEffect } from 'react';

export interface NativeMenuCommands {
  /** Does nothing while nobody is signed in. */
  readonly openSettings: (request: { readonly section: 'general' | 'account' }) => void;
  readonly toggleSidebar: () => void;
}

/** Carries out what the user chooses in the menus of the main process. */
export function useNativeMenuBridge({ openSettings, toggleSidebar }: NativeMenuCommands): void {
  useEffect(() => window.zelu?.menu?.onOpenSettings(openSettings), [openSettings]);
  useEffect(() => window.zelu?.menu?.onToggleSidebar?.(toggleSidebar), [toggleSidebar]);
}
