import { useEffect, useMemo, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import type { ZeluApiError } from '../../../common/server/errors.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import type { FileEditorControls, FileEditorState } from '../../files/editing/file-editor-controls.ts';
import { type KeptEditState, useKeptEdit } from '../../files/editing/kept-edit.ts';
import { fileActionErrorMessage } from '../../files/file-action-error.ts';
import { useSignedInAccountId, useSignedInDisplayName } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { aboutYouRevalidation } from '../../server/revalidation-options.ts';
import { ACCENT_AVATAR_TONE } from '../../ui/avatars/identity.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { useLatest } from '../../use-latest.ts';
import type { DocumentDraft } from '../documents/document-edit.ts';
import { capitalized, memoryPageSections, memoryPageWords, memoryPortraitView } from '../documents/document-model.ts';
import { heldMemorySummary, heldPortraitView, useKeptParagraphHeld } from '../documents/kept-portrait.ts';
import type { DocumentView } from '../documents/memory-document-page.tsx';
import { useCalloutLines } from '../documents/new-lines.ts';
import { trackAboutYouSectionToggled } from '../memory-analytics.ts';
import {
  ABOUT_YOU_READ_KEY,
  aboutYouDocumentQuery,
  aboutYouLines,
  isAboutYouEntryGone,
  isAboutYouRevisionConflict,
  resolveAboutYouConflict,
} from './about-you-document.ts';
import { aboutYouEdit, showOwnAboutYou } from './about-you-edit.ts';
import { aboutYouLinesKey, useAboutYouCollapsedSections, useAboutYouNewness } from './about-you-state.ts';

const logger = createLogger('about-you-document');

/** The document, the same for the page, the overview and the search. */
export function useAboutYouDocumentQuery(enabled: boolean) {
  const options = zeluQueryOptions({ enabled, cacheSettings: { revalidateOnFocus: true }, revalidate: aboutYouRevalidation });
  const query = useZeluQuery(aboutYouDocumentQuery, options);
  const { mutate } = query;
  useEffect(() => {
    if (!enabled) return;
    // The query itself tells of a failure.
    const readAgain = () => void mutate().catch(() => {});
    i18n.on('languageChanged', readAgain);
    return () => i18n.off('languageChanged', readAgain);
  }, [enabled, mutate]);
  return query;
}

/** The page about the user: the document, what has been added to it, and its editing. */
export function useAboutYouDocumentViewModel(enabled: boolean) {
  const accountId = useSignedInAccountId();
  const displayName = useSignedInDisplayName();
  const query = useAboutYouDocumentQuery(enabled);
  const { data: document, error, isValidating, mutate } = query;
  const isHeld = useKeptParagraphHeld(ABOUT_YOU_READ_KEY, { validating: isValidating, failed: error !== undefined });
  const lines = useMemo(() => document && aboutYouLines(document), [document]);
  const newLines = useCalloutLines(aboutYouLinesKey(accountId), lines);
  const { markViewed } = useAboutYouNewness(accountId, document?.updatedAt ?? null);
  useEffect(markViewed, [markViewed]);

  const { resolving, resolveConflict } = useConflictResolution(accountId, document?.rev, () => mutate());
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
        conflicts: document.conflicts.map((conflict) => ({ ...conflict, resolving: resolving.has(conflict.id) })),
        newLines,
      }
    : { status: error === undefined ? 'loading' : 'error' };

  const { collapsed, toggle } = useAboutYouCollapsedSections(accountId);
  const edit = aboutYouEdit(accountId);
  const onStart = () => {
    if (document) void edit.start(document);
  };
  return {
    view,
    editor: editorControls(useKeptEdit(edit), { onStart, onSave: () => void edit.save(), onCancel: () => void edit.cancel() }),
    collapsedSections: collapsed,
    toggleSection: (key: string) => trackAboutYouSectionToggled({ sectionKey: key, expanded: toggle(key) }),
    // The query itself tells of a failure.
    retry: () => void mutate().catch(() => {}),
    resolveConflict,
  };
}
