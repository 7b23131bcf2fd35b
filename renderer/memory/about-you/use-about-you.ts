import { useEffect, useMemo } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { useSignedInAccountId, useSignedInDisplayName } from '../../server/auth-state.tsx';
import { ACCENT_AVATAR_TONE } from '../../ui/avatars/identity.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { capitalized, memoryPageSections, memoryPageWords, memoryPortraitView } from '../documents/document-model.ts';
import { heldMemorySummary, heldPortraitView, useKeptParagraphHeld, useRewrittenSummary } from '../documents/kept-portrait.ts';
import type { DocumentView } from '../documents/memory-document-page.tsx';
import { useCalloutLines } from '../documents/new-lines.ts';
import { useConflictResolution } from '../documents/use-conflict-resolution.ts';
import { useDocumentEditor } from '../documents/use-document-editor.ts';
import { trackAboutYouSectionToggled } from '../memory-analytics.ts';
import {
  ABOUT_YOU_READ_KEY,
  aboutYouLines,
  isAboutYouEntryGone,
  isAboutYouRevisionConflict,
  readAboutYouDocument,
  resolveAboutYouConflict,
} from './about-you-document.ts';
import { aboutYouEdit, showOwnAboutYou } from './about-you-edit.ts';
import { useAboutYouDocumentQuery } from './about-you-query.ts';
import { aboutYouLinesKey, useAboutYouCollapsedSections, useAboutYouNewness } from './about-you-state.ts';

/** The page about the user: the document, what has been added to it, and its editing. */
export function useAboutYouDocumentViewModel(enabled: boolean) {
  const accountId = useSignedInAccountId();
  const displayName = useSignedInDisplayName();
  const query = useAboutYouDocumentQuery(enabled);
  const { data: document, error, isValidating, mutate } = query;
  const isHeld = useKeptParagraphHeld(ABOUT_YOU_READ_KEY, { validating: isValidating, failed: error !== undefined });
  useRewrittenSummary(document?.head.summary, readAboutYouDocument);
  const lines = useMemo(() => document && aboutYouLines(document), [document]);
  const newLines = useCalloutLines(aboutYouLinesKey(accountId), lines);
  const { markViewed } = useAboutYouNewness(accountId, document?.updatedAt ?? null);
  useEffect(markViewed, [markViewed]);

  const { conflicts, resolveConflict } = useConflictResolution(document, {
    name: 'about-you',
    toastId: 'about-you-resolve',
    failed: 'memory.aboutYou.resolveFailed',
    resolve: (id, accept, { rev }) => resolveAboutYouConflict(id, accept, rev),
    show: (resolved) => showOwnAboutYou(accountId, resolved),
    isOutdated: (failure) => isAboutYouRevisionConflict(failure) || isAboutYouEntryGone(failure),
    readAgain: readAboutYouDocument,
  });
  const { language } = i18n;
  const minute = useMinute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: sources and times are in the user's language, and times pass
  const sections = useMemo(
    () => (document ? memoryPageSections(document.sections, document.entries, memoryPageWords()) : []),
    [document, language, minute],
  );
  const view: DocumentView = document
    ? {
        status: 'ready',
        name: capitalized(document.head.name ?? displayName),
        identity: document.head.identity,
        portrait: heldPortraitView(memoryPortraitView(heldMemorySummary(`about-you:${accountId ?? ''}`, document.head.summary)), isHeld),
        tone: ACCENT_AVATAR_TONE,
        sections,
        conflicts,
        newLines,
      }
    : { status: error === undefined ? 'loading' : 'error' };

  const { collapsed, toggle } = useAboutYouCollapsedSections(accountId);
  const editor = useDocumentEditor(aboutYouEdit(accountId), document);
  return {
    view,
    editor,
    collapsedSections: collapsed,
    toggleSection: (key: string) => trackAboutYouSectionToggled({ sectionKey: key, expanded: toggle(key) }),
    // The query itself tells of a failure.
    retry: () => void mutate().catch(() => {}),
    resolveConflict,
  };
}
