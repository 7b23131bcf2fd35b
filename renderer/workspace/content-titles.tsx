import { createContext, type ReactNode, useContext, useLayoutEffect } from 'react';
import { AccountStore, useStore } from '../store.ts';
import type { WorkspaceOpenTarget } from './navigation/targets.ts';
import { workspaceOpenTargetToUrl } from './navigation/urls.ts';

/** The titles that pages have told of their content, so that the title bar knows them before a page has loaded again. */

export const MAX_WORKSPACE_CONTENT_TITLES = 500;

/** By workspace URL, the one that was told first in front. */
export type ContentTitles = ReadonlyMap<string, string>;

type ReportContentTitle = (url: string, title: string | null) => void;

/** Null forgets the title. */
export function withContentTitle(titles: ContentTitles, url: string, title: string | null): ContentTitles {
  if (title === (titles.get(url) ?? null)) return titles;
  const next = new Map(titles);
  next.delete(url);
  if (title !== null) next.set(url, title);
  for (const oldest of next.keys()) {
    if (next.size <= MAX_WORKSPACE_CONTENT_TITLES) break;
    next.delete(oldest);
  }
  return next;
}

const contentTitles = new AccountStore<ContentTitles>(new Map());
const reportContentTitle: ReportContentTitle = (url, title) => contentTitles.set(withContentTitle(contentTitles.getSnapshot(), url, title));

export const useWorkspaceContentTitleRegistry = () => ({ contentTitles: useStore(contentTitles), reportContentTitle });

const WorkspaceContentTitleContext = createContext<ReportContentTitle | null>(null);

export function WorkspaceContentTitleProvider({ report, children }: { report: ReportContentTitle; children: ReactNode }) {
  return <WorkspaceContentTitleContext value={report}>{children}</WorkspaceContentTitleContext>;
}

/** Tells the workspace what the page is called. While the title is undefined or blank, the last one stays; null removes it. */
export function useWorkspaceContentTitle(target: WorkspaceOpenTarget | null, title: string | null | undefined): void {
  const report = useContext(WorkspaceContentTitleContext);
  const url = target && workspaceOpenTargetToUrl(target);
  const text = title === null ? null : title?.trim();
  useLayoutEffect(() => {
    if (report && url && (text || text === null)) report(url, text);
  }, [report, url, text]);
}
