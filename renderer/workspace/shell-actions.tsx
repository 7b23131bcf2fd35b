import { createContext, type ReactNode, useContext } from 'react';

/** What pages may ask of the shell around them. */
export interface WorkspaceShellActions {
  readonly openGlobalSearch: () => void;
  /** Opens the settings where apps are connected. */
  readonly openConnectorsSettings: () => void;
}

const ShellActions = createContext<WorkspaceShellActions | undefined>(undefined);

export function WorkspaceShellActionsProvider({ actions, children }: { actions: WorkspaceShellActions; children: ReactNode }) {
  return <ShellActions value={actions}>{children}</ShellActions>;
}

/** Nothing for pages that stand alone. */
export const useWorkspaceShellActions = (): WorkspaceShellActions | undefined => useContext(ShellActions);
