import { i18n } from '../../../common/i18n/i18n.ts';
import { createLogger } from '../../../common/logger.ts';
import type { ZeluApiError } from '../../../common/server/errors.ts';
import { captureRendererException } from '../../analytics/analytics.ts';
import { fileActionErrorMessage } from '../../files/file-action-error.ts';
import { forgetCalloutLines } from '../../memory/documents/new-lines.ts';
import { useSignedInAccountId } from '../../server/auth-state.tsx';
import { currentUser } from '../../store.ts';
import { confirm } from '../../ui/dialogs/alert-queue.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useWorkspaceRecordRemoval } from '../../workspace/record-removal.tsx';
import { patchPeopleList, readPeopleList } from './people-list.ts';
import { deletePeople, isPersonGone, mergePeople, readPersonDocument, renamePerson, shownPersonDocument } from './person-document.ts';
import { setPending } from './use-people.ts';

/** Making one of several people, and forgetting somebody. Both go on while the user does something else. */

const logger = createLogger('people-documents');

interface NamedPerson {
  readonly id: string;
  readonly name: string;
}

type AccountId = number | null;

/** Where it is kept which lines about somebody the user has seen. */
export const personLinesKey = (accountId: AccountId, personId: string) =>
  accountId === null || !personId ? undefined : `zelu.memory.people.seen-entries.${accountId}.${personId}`;

export function forgetPersonLines(accountId: AccountId, personIds: readonly string[]): void {
  for (const key of personIds.map((id) => personLinesKey(accountId, id))) if (key) forgetCalloutLines(key);
}

/** Reads the list anew, and the document of somebody if it is shown. Never fails: the queries themselves tell of that. */
export async function refreshPeople(...personIds: readonly string[]): Promise<void> {
  const shown = personIds.filter((id) => shownPersonDocument(id) !== undefined);
  await Promise.allSettled([readPeopleList(), ...shown.map(readPersonDocument)]);
}

const nameOf = ({ name }: NamedPerson) => name || i18n.t('memory.people.unknownPerson');
const statusOf = (failure: unknown) => String((failure as Partial<ZeluApiError> | null)?.status);

function reportFailure(action: 'merge' | 'delete', failure: unknown): void {
  logger.warn(`${action === 'merge' ? 'people merge' : 'person delete'} failed status=${statusOf(failure)}`);
  if (!isPersonGone(failure)) captureRendererException(failure, { error_origin: `people-${action}` });
  const title = i18n.t(action === 'merge' ? 'memory.people.merge.failed' : 'memory.people.document.deleteFailed');
  notify.error(title, { id: 'people-action', description: fileActionErrorMessage(failure) });
}

/** Keeps a mark on people until the lists show what has become of them. */
async function withMark(kind: 'merging' | 'deleting', ids: readonly string[], target: readonly string[], run: () => Promise<void>) {
  const isCurrent = currentUser();
  setPending(kind, ids, true);
  try {
    await run();
  } catch (failure) {
    if (isCurrent()) reportFailure(kind === 'merging' ? 'merge' : 'delete', failure);
  }
  if (isCurrent()) await refreshPeople(...target);
  setPending(kind, ids, false);
}

/** Everybody becomes the first of them, who keeps their name. Answers whether that has begun. */
export function usePeopleMerge(): (people: readonly NamedPerson[]) => Promise<boolean> {
  const accountId = useSignedInAccountId();
  return async (people) => {
    const [target] = people;
    if (!target || people.length < 2) return false;
    const confirmed = await confirm({
      title: i18n.t('memory.people.merge.title', { number: people.length }),
      description: i18n.t('memory.people.merge.message', { name: nameOf(target) }),
      confirmLabel: i18n.t('memory.people.merge.button'),
      cancelLabel: i18n.t('common.cancel'),
    });
    if (!confirmed) return false;
    const ids = people.map(({ id }) => id);
    void withMark('merging', ids, [target.id], async () => {
      const merged = await mergePeople(ids, target.id);
      logger.info(`people merged count=${ids.length}`);
      forgetPersonLines(accountId, [...ids, merged.id]);
      patchPeopleList((people) => people.filter(({ id }) => id === merged.id || !ids.includes(id)));
      if (!target.name || merged.name === target.name) return;
      await renamePerson(merged.id, target.name).catch((failure) => logger.warn(`merged person rename failed status=${statusOf(failure)}`));
    });
    return true;
  };
}

/** `openedAs` is the id of the page, where that was opened by an earlier one. */
export function usePersonDelete(): (person: NamedPerson, openedAs?: string) => Promise<void> {
  const accountId = useSignedInAccountId();
  const removeRecord = useWorkspaceRecordRemoval();
  return async (person, openedAs = person.id) => {
    const { id } = person;
    const confirmed = await confirm({
      title: i18n.t('memory.people.document.deleteTitle', { name: nameOf(person) }),
      description: i18n.t('memory.people.document.deleteMessage'),
      confirmLabel: i18n.t('common.delete'),
      cancelLabel: i18n.t('common.cancel'),
      tone: 'danger',
      layout: 'spacious',
    });
    if (!confirmed) return;
    const deletion = withMark('deleting', [id], [], async () => {
      await deletePeople([id]).catch((failure) => {
        if (!isPersonGone(failure)) throw failure;
      });
      logger.info('person deleted');
      forgetPersonLines(accountId, [id]);
      patchPeopleList((people) => people.filter((each) => each.id !== id));
    });
    removeRecord({ routeId: 'memory.people', personId: openedAs });
    await deletion;
  };
}
