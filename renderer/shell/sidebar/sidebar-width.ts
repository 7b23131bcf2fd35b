import { MIN_SHELL_WIDTH } from '../../../common/shell-width.ts';
import { WORKSPACE_SIDE_PANEL_MIN_WIDTH } from '../../workspace/side-panel-width.ts';

/** How wide the sidebar may be, and when it has to give way to the page. */

export const SIDEBAR_MIN_WIDTH = 200;
export const SIDEBAR_DEFAULT_WIDTH = 248;
const SIDEBAR_LARGEST_WIDTH = 360;

/** What must remain beside the sidebar. */
const workspaceWidth = (sidePanelOpen: boolean) => MIN_SHELL_WIDTH + (sidePanelOpen ? WORKSPACE_SIDE_PANEL_MIN_WIDTH : 0);

export const clampSidebarWidth = (width: number): number => Math.min(Math.max(width, SIDEBAR_MIN_WIDTH), SIDEBAR_LARGEST_WIDTH);

export const sidebarMaxWidth = (windowWidth: number, sidePanelOpen: boolean): number =>
  clampSidebarWidth(windowWidth - workspaceWidth(sidePanelOpen));

export const sidebarAutoCollapses = (windowWidth: number, width: number, sidePanelOpen: boolean): boolean =>
  windowWidth - width < workspaceWidth(sidePanelOpen);
