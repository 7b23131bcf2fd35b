import { useEffect, useMemo } from 'react';
import { useSignedInAccountId } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { documentLines } from '../documents/new-lines.ts';
import { ABOUT_YOU_IMPORT_INVALIDATION } from '../import/import-status.ts';
import { aboutYouDocumentQuery, aboutYouLines } from './about-you-document.ts';
import { aboutYouLinesKey, useAboutYouNewness } from './about-you-state.ts';

const revalidate = { onReconnect: true, onInvalidation: (keys: ReadonlySet<string>) => keys.has(ABOUT_YOU_IMPORT_INVALIDATION) };

/** The document, the same for the page, the overview and the search. */
export function useAboutYouDocumentQuery(enabled: boolean) {
  const options = zeluQueryOptions({ enabled, cacheSettings: { revalidateOnFocus: true }, revalidate });
  return useZeluQuery(aboutYouDocumentQuery, options);
}

/** What the overview says of the document. */
export interface AboutYouNews {
  readonly updatedAt: number | null;
  /** Something was added since the user last looked at it. */
  readonly unseen: boolean;
}

export function useAboutYouNews(enabled: boolean): AboutYouNews | undefined {
  const accountId = useSignedInAccountId();
  const { data: document } = useAboutYouDocumentQuery(enabled);
  const updatedAt = document?.updatedAt ?? null;
  const { unseen } = useAboutYouNewness(accountId, updatedAt);
  const linesKey = aboutYouLinesKey(accountId);
  useEffect(() => {
    if (linesKey && document) void documentLines(linesKey).begin(aboutYouLines(document));
  }, [linesKey, document]);
  const isKnown = document !== undefined;
  return useMemo(() => (isKnown ? { updatedAt, unseen } : undefined), [isKnown, updatedAt, unseen]);
}
