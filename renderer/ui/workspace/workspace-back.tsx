import { createContext, type ReactNode, useContext } from 'react';

/** Goes back in the workspace, or closes the panel that holds the page, and answers whether it did. */
type PopRoute = () => boolean;

const PopRouteContext = createContext<PopRoute>(() => false);

export function WorkspaceBackProvider({ popRoute, children }: { popRoute: PopRoute; children: ReactNode }) {
  return <PopRouteContext value={popRoute}>{children}</PopRouteContext>;
}

/** How a page leaves itself, for example after its item has been deleted. */
export const useWorkspaceRoutePop = (): PopRoute => useContext(PopRouteContext);
