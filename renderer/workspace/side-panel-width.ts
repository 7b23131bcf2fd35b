/** How wide the panel at the right of a page is. */

export const WORKSPACE_SIDE_PANEL_MIN_WIDTH = 320;
export const WORKSPACE_SIDE_PANEL_DEFAULT_WIDTH = 400;
/** What a page keeps beside its panel. */
const WORKSPACE_MAIN_MIN_WIDTH = 600;

/** "push" makes the page narrower, "overlay" lies over it. */
export type WorkspaceSidePanelMode = 'push' | 'overlay';

export const workspaceSidePanelMode = (workspaceWidth: number): WorkspaceSidePanelMode =>
  workspaceWidth - WORKSPACE_SIDE_PANEL_MIN_WIDTH < WORKSPACE_MAIN_MIN_WIDTH ? 'overlay' : 'push';

export const workspaceSidePanelMaxWidth = (workspaceWidth: number): number =>
  Math.max(WORKSPACE_SIDE_PANEL_MIN_WIDTH, workspaceWidth - WORKSPACE_MAIN_MIN_WIDTH);

export function clampWorkspaceSidePanelWidth(requestedWidth: number, workspaceWidth: number): number {
  const width = Math.min(requestedWidth, workspaceSidePanelMaxWidth(workspaceWidth));
  return Math.round(Math.max(WORKSPACE_SIDE_PANEL_MIN_WIDTH, width));
}
