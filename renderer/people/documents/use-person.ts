import { useEffect, useMemo, useState } from 'react';
import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import type { ZeluApiError } from '../../../common/server/errors.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { fileActionErrorMessage } from '../../files/file-action-error.ts';
import { memoryPageSections, memoryPageWords, memoryPortraitView, memorySourcesPhrase } from '../../memory/documents/document-model.ts';
import { heldMemorySummary, heldPortraitView, useKeptParagraphHeld } from '../../memory/documents/kept-portrait.ts';
import type { DocumentView } from '../../memory/documents/memory-document-page.tsx';
import { useCalloutLines } from '../../memory/documents/new-lines.ts';
import { useConflictResolution } from '../../memory/documents/use-conflict-resolution.ts';
import { useDocumentEditor } from '../../memory/documents/use-document-editor.ts';
import { useServerRoute, useSignedInAccountId } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { listeningRecapListRevalidation } from '../../server/revalidation-options.ts';
import { currentUser, useStore } from '../../store.ts';
import { personAvatarTone, personIdentity } from '../../ui/avatars/identity.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { avatarFileProblem, uploadAvatarImage } from '../avatar-file.ts';
import { personLinesKey } from './people-actions.ts';
import { patchPeopleList } from './people-list.ts';
import { markPersonViewed, personContentVersion } from './people-newness.ts';
import {
  isPersonGone,
  isPersonRevisionConflict,
  type PersonDocumentData,
  personDocumentQuery,
  personLines,
  personReadKey,
  putPersonDocument,
  readPersonDocument,
  resolvePersonConflict,
  setPersonAvatar,
  shownPersonDocument,
} from './person-document.ts';
import { PERSON_HEADLINE_MAX_LENGTH, personEdit, showOwnPerson } from './person-edit.ts';
import type { PersonHeadline } from './person-edit-head.tsx';
import { usePeopleListQuery } from './use-people.ts';

const logger = createLogger('people-documents');

/** The page about a person: the document, what has been added to it, the photo, and its editing. */
export function usePersonDocumentViewModel(personId: string) {
  const accountId = useSignedInAccountId();
  const { enabled } = useServerRoute();
  const cacheSettings = { revalidateOnFocus: true, keepPreviousData: false };
  // What a meeting adds is there once its recap is.
  const options = zeluQueryOptions({ enabled, cacheSettings, revalidate: listeningRecapListRevalidation });
  const query = useZeluQuery(personDocumentQuery, personId, options);
  const { data: document, error, isValidating, mutate } = query;

  const edit = personEdit(accountId, personId);
  const editor = useDocumentEditor(edit, document);
  const typedHeadline = useStore(edit.headline);
  const { status } = editor.state;
  const isEditing = status === 'ready' || status === 'saving';
  const removeRecord = useWorkspaceRecordRemoval();
  // What the user has typed about somebody who is gone can still be copied.
  const isOver = isPersonGone(error) && !isEditing;
  useEffect(() => {
    if (isOver) removeRecord({ routeId: 'memory.people', personId });
  }, [isOver, removeRecord, personId]);

  // Who has become one with somebody else is found by the old id, too.
  const currentId = document?.id || personId;
  const listedName = useListedPerson(accountId, currentId, document);
  const lines = useMemo(() => document && personLines(document), [document]);
  const newLines = useCalloutLines(personLinesKey(accountId, currentId), lines);
  const { conflicts, resolveConflict } = useConflictResolution(document, {
    name: 'person',
    toastId: 'person-document-resolve',
    failed: 'memory.people.document.resolveFailed',
    resolve: (id, accept, { rev }) => resolvePersonConflict(personId, id, accept, rev),
    show: (resolved) => showOwnPerson(accountId, personId, resolved),
    isOutdated: (failure) => isPersonRevisionConflict(failure) || isPersonGone(failure),
    readAgain: () => readPersonDocument(personId),
  });

  const isHeld = useKeptParagraphHeld(personReadKey(personId), { validating: isValidating, failed: error !== undefined });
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
        name: document.name || i18n.t('memory.people.unknownPerson'),
        identity: document.headline || null,
        portrait: heldPortraitView(memoryPortraitView(heldMemorySummary(personReadKey(personId), document.summary)), isHeld),
        tone: personAvatarTone(personIdentity(currentId)),
        sections,
        conflicts,
        newLines,
      }
    : { status: error === undefined ? 'loading' : 'error' };

  const [collapsedSections, setCollapsed] = useState<ReadonlySet<string>>(new Set());
  const toggleSection = (key: string) => {
    const next = new Set(collapsedSections);
    if (!next.delete(key)) next.add(key);
    setCollapsed(next);
  };
  const { uploading, onPick } = usePersonPhoto(personId);
  const headline: PersonHeadline = {
    value: typedHeadline ?? document?.headline ?? '',
    maxLength: PERSON_HEADLINE_MAX_LENGTH,
    disabled: status === 'saving',
    onChange: (value) => edit.headline.set(value),
  };
  return {
    currentId,
    title: document?.name ?? listedName,
    avatar: document ? { name: document.name, seedKey: personIdentity(currentId), imageUrl: document.avatarUrl, uploading, onPick } : null,
    headline: isEditing ? headline : null,
    view,
    ...personPageNotes(document),
    editor,
    resolveConflict,
    // The query itself tells of a failure.
    retry: () => void mutate().catch(() => {}),
    collapsedSections,
    toggleSection,
  };
}

/** Who is looked at is no news in the lists, and has the same photo there. Answers the name that they have there. */
function useListedPerson(accountId: number | null, personId: string, document: PersonDocumentData | undefined): string {
  const listed = usePeopleListQuery().data?.people.find(({ id }) => id === personId);
  const version = listed && personContentVersion(listed).updatedAt;
  useEffect(() => {
    if (version !== undefined) markPersonViewed(accountId, { id: personId, updatedAt: version });
  }, [accountId, personId, version]);
  const avatarUrl = document?.avatarUrl;
  const isPhotoOld = listed !== undefined && avatarUrl !== undefined && listed.avatarUrl !== avatarUrl;
  useEffect(() => {
    if (!isPhotoOld) return;
    patchPeopleList((people) => people.map((person) => (person.id === personId ? { ...person, avatarUrl } : person)));
  }, [isPhotoOld, personId, avatarUrl]);
  return listed?.name ?? '';
}

function usePersonPhoto(personId: string) {
  const [uploading, setUploading] = useState(false);
  const replacePhoto = async (file: File) => {
    const isCurrent = currentUser();
    setUploading(true);
    try {
      const uploaded = await uploadAvatarImage(file);
      if (!isCurrent()) return;
      const avatarUrl = await setPersonAvatar(personId, uploaded);
      logger.info('person avatar set');
      const shown = shownPersonDocument(personId);
      if (isCurrent() && shown) putPersonDocument(personId, { ...shown, avatarUrl });
    } catch (failure) {
      logger.warn(`person avatar failed status=${(failure as Partial<ZeluApiError> | null)?.status}`);
      if (!isCurrent()) return;
      if (!isPersonGone(failure)) captureRendererException(failure, { error_origin: 'person-avatar' });
      notify.error(i18n.t('memory.people.avatar.failed'), { id: 'person-avatar', description: fileActionErrorMessage(failure) });
    } finally {
      setUploading(false);
    }
  };
  const onPick = (file: File) => {
    const problem = avatarFileProblem(file);
    if (problem) notify.error(problem, { id: 'person-avatar' });
    else void replacePhoto(file);
  };
  return { uploading, onPick };
}

/** What stands above the portrait, and at the end of a page without one. */
export function personPageNotes(document: Pick<PersonDocumentData, 'name' | 'entries'> | undefined) {
  if (!document) return { portraitSource: '', footNote: '' };
  const name = document.name || i18n.t('memory.people.unknownPerson');
  const sources = memorySourcesPhrase(document.entries, memoryPageWords());
  return sources
    ? {
        portraitSource: i18n.t('memory.people.portraitSource', { name, sources }),
        footNote: i18n.t('memory.people.footNote.met', { name, sources }),
      }
    : { portraitSource: i18n.t('memory.people.portraitSourceBare', { name }), footNote: i18n.t('memory.people.footNote.later', { name }) };
}
