import type { TFunction } from 'i18next';
import type { ContentTitles } from '../../workspace/content-titles.tsx';
import { isWorkspaceTopRouteId, type WorkspaceTopRouteId, workspaceRouteLabelKey } from '../../workspace/navigation/targets.ts';
import type { WorkspaceLocation } from '../../workspace/navigation/urls.ts';

export interface BackAction {
  readonly label: string;
  readonly onBack: () => void;
}

export interface PanelHeading {
  /** Empty for pages that show a title of their own. */
  readonly title: string;
  readonly back: BackAction | null;
}

export interface PanelHeadingOptions {
  readonly location: WorkspaceLocation;
  readonly contentTitles: ContentTitles;
  readonly canGoBack: boolean;
  readonly goBack: () => void;
  readonly openTopRoute: (route: WorkspaceTopRouteId) => void;
  readonly t: TFunction;
}

/** What the title bar says about the current page, and where its back button leads. */
export function panelHeading({ location, contentTitles, canGoBack, goBack, openTopRoute, t }: PanelHeadingOptions): PanelHeading {
  const { url, routeId, detailTarget } = location;
  const contentTitle = contentTitles.get(url);
  // The page about the user is headed by their name.
  const isRecord = detailTarget !== null || routeId === 'memory.about-you';
  const showsTitle = routeId === 'chat' ? contentTitle !== undefined : isRecord || canGoBack;
  const title = showsTitle ? (contentTitle ?? t(workspaceRouteLabelKey(routeId))) : '';
  if (canGoBack) return { title, back: { label: t('common.back'), onBack: goBack } };
  if (!routeId.startsWith('memory.') || !isWorkspaceTopRouteId(routeId)) return { title, back: null };
  // The sections of the memory stand below its overview, also when nothing was opened before them.
  const parent = detailTarget ? routeId : 'memory';
  return { title, back: { label: t('common.back'), onBack: () => openTopRoute(parent) } };
}

/** The page draws up to the window's top while it shows only itself. */
export const hidesPanelTitlebar = ({ routeId, detailTarget }: WorkspaceLocation, back: BackAction | null): boolean =>
  routeId === 'for-you' && detailTarget === null && back === null;
