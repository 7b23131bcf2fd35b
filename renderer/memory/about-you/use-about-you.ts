import { useEffect, useMemo, useRef, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import type { ZeluApiError } from '../../../common/server/errors.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { type FileEditorControls, fileEditorState } from '../../files/editing/file-editor-controls.ts';
import { useKeptEdit } from '../../files/editing/kept-edit.ts';
import { fileActionErrorMessage } from '../../files/file-action-error.ts';
import { useSignedInAccountId, useSignedInDisplayName } from '../../server/auth-state.tsx';
import { currentUser } from '../../store.ts';
import { ACCENT_AVATAR_TONE } from '../../ui/avatars/identity.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { capitalized, memoryPageSections, memoryPageWords, memoryPortraitView } from '../documents/document-model.ts';
import { heldMemorySummary, heldPortraitView, useKeptParagraphHeld } from '../documents/kept-portrait.ts';
import type { DocumentView } from '../documents/memory-document-page.tsx';
import { useCalloutLines } from '../documents/new-lines.ts';
import { trackAboutYouSectionToggled } from '../memory-analytics.ts';
import {
  ABOUT_YOU_READ_KEY,
  type AboutYouDocument,
  aboutYouLines,
  isAboutYouEntryGone,
  isAboutYouRevisionConflict,
  readAboutYouDocument,
  resolveAboutYouConflict,
} from './about-you-document.ts';
import { aboutYouEdit, showOwnAboutYou } from './about-you-edit.ts';
import { useAboutYouDocumentQuery } from './about-you-query.ts';
import { aboutYouLinesKey, useAboutYouCollapsedSections, useAboutYouNewness } from './about-you-state.ts';

const logger = createLogger('about-you-document');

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

  const { resolving, resolveConflict } = useConflictResolution(accountId, document);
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
  const kept = useKeptEdit(edit);
  const { draft, progress } = kept;
  const editor: FileEditorControls = {
    state: fileEditorState(kept),
    dirty: progress.isChanged,
    history: { ...progress, onUndo: () => draft?.editing.undo(), onRedo: () => draft?.editing.redo() },
    onStart: () => document && void edit.start(document),
    onSave: () => void edit.save(),
    onCancel: () => void edit.cancel(),
  };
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

/** Lets the user choose between their own lines and what Zelu has found. */
function useConflictResolution(accountId: number | null, document: AboutYouDocument | undefined) {
  const [resolving, setResolving] = useState<ReadonlySet<string>>(new Set());
  const running = useRef(new Set<string>());
  const resolveConflict = async (id: string, accept: boolean): Promise<void> => {
    if (running.current.has(id) || !document?.conflicts.some((conflict) => conflict.id === id)) return;
    const isCurrent = currentUser();
    const mark = (change: () => void) => {
      change();
      setResolving(new Set(running.current));
    };
    mark(() => running.current.add(id));
    try {
      const resolved = await resolveAboutYouConflict(id, accept, document.rev);
      logger.info(`about-you conflict resolved accept=${accept} rev=${resolved.rev}`);
      if (isCurrent()) await showOwnAboutYou(accountId, resolved);
    } catch (failure) {
      if (!isCurrent()) return;
      if (!isAboutYouRevisionConflict(failure) && !isAboutYouEntryGone(failure)) reportFailure(failure);
      await readAboutYouDocument().catch(() => {});
    } finally {
      mark(() => running.current.delete(id));
    }
  };
  return { resolving, resolveConflict: (id: string, accept: boolean) => void resolveConflict(id, accept) };
}

function reportFailure(failure: unknown): void {
  const { status, code } = failure as Partial<ZeluApiError>;
  logger.warn(`about-you resolve failed status=${status} code=${code}`);
  captureRendererException(failure, { error_origin: 'about-you-resolve' });
  notify.error(i18n.t('memory.aboutYou.resolveFailed'), { id: 'about-you-resolve', description: fileActionErrorMessage(failure) });
}
