import { useEffect } from 'react';

/** What the shell looks like after a restart, as the user left it on this device. */
export interface ShellState {
  /** The user's own choice, not what a narrow window makes of it. */
  readonly sidebarCollapsed: boolean;
  readonly memoryExpanded: boolean;
}

const SHELL_STATE_STORAGE_KEY = 'zelu.shell-state.v1';

export function restoreShellState(): ShellState {
  let stored: Partial<Record<keyof ShellState, unknown>> | null = null;
  try {
    stored = JSON.parse(localStorage.getItem(SHELL_STATE_STORAGE_KEY) ?? 'null');
  } catch {
    // A stored state that can't be read counts as none: the defaults are used.
  }
  return { sidebarCollapsed: stored?.sidebarCollapsed === true, memoryExpanded: stored?.memoryExpanded === true };
}

export function useShellStatePersistence({ sidebarCollapsed, memoryExpanded }: ShellState): void {
  useEffect(() => {
    try {
      localStorage.setItem(SHELL_STATE_STORAGE_KEY, JSON.stringify({ sidebarCollapsed, memoryExpanded }));
    } catch {
      // A state that can't be stored is lost with this window. The next start uses the last stored one.
    }
  }, [sidebarCollapsed, memoryExpanded]);
}
